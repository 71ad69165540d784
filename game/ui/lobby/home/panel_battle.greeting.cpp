// The home screen: what greets the player after it has come in, one thing at a time.
#include <algorithm>

#include "core/text.h"
#include "game/content/client_version.h"
#include "game/foundation/rules/common_define.h"
#include "game/lobby/state/account_manager.h"
#include "game/lobby/state/chest_manager.h"
#include "game/lobby/state/equipment_manager.h"
#include "game/lobby/state/gift_manager.h"
#include "game/lobby/state/mission_manager.h"
#include "game/lobby/state/rank_manager.h"
#include "game/lobby/state/shop_manager.h"
#include "game/net/quelto_network.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/ui/framework/open_popup.h"
#include "game/ui/lobby/economy/panel_offer_unlock_popup.h"
#include "game/ui/lobby/economy/panel_roulette.h"
#include "game/ui/lobby/economy/ui_win_chest_box.h"
#include "game/ui/lobby/hints/panel_tutorial_win_chest.h"
#include "game/ui/lobby/home/panel_battle.h"
#include "game/ui/lobby/progression/panel_league_reward_popup.h"
#include "game/ui/lobby/progression/panel_login_news_popup.h"
#include "game/ui/lobby/progression/panel_rank_change.h"
#include "game/ui/lobby/progression/panel_rate_popup.h"
#include "game/ui/lobby/progression/panel_result_week_division_popup.h"
#include "game/ui/lobby/progression/panel_result_week_rank_popup.h"
#include "io/preferences.h"
#include "ui/texts.h"

static AccountManager& Account() { return AccountManager::Instance(); }
static RankManager& Ranks() { return RankManager::Instance(); }
static int32_t Config(std::string_view key) { return DataManager::GetRefCommonconfigValueToInt(key); }

// -- the chain

void PanelBattle::PlayPopup(bool isFirst) {
    // An empty list ends the chain: the hold on touches is closed and the closing steps begin.
    if (m_listPopup.empty()) {
        UIPopupPanelManager::Instance().CloseTouchDefence();
        PlayClosing();
        return;
    }
    UIPopupPanelManager::Instance().HoldTouches(this);
    const auto next = [this] {
        // The list may have emptied during the wait. Going back through PlayPopup takes the ending
        // branch instead of reading the front of an empty list.
        if (m_listPopup.empty()) return PlayPopup(true);  // the screen was entered anew meanwhile
        // The step leaves the list before it runs, so it may queue further steps or restart the
        // chain without being run twice or destroyed while it works.
        const auto step = std::move(m_listPopup.front());
        m_listPopup.pop_front();
        step();
    };
    // Drops a step that is still waiting, so two calls close together do not advance the chain
    // twice. A first call then runs at once, later ones after half a second.
    Stop("NextGreeting");
    if (isFirst)
        next();
    else
        Start("NextGreeting", After(0.5f, next));
}

// Queues a popup; fill runs only when its turn comes. It has to store goOn where the popup calls
// it on closing, because nothing else starts the next step once the popup is open.
template <class Popup, class Fill>
void PanelBattle::Greet(bool isSound, Fill fill) {
    m_listPopup.push_back([=, this] {
        // The popup may outlive the home screen, so goOn holds a Ref and does nothing once the
        // screen is gone.
        const auto goOn = [self = Ref<PanelBattle>(this)] {
            if (self) self->PlayPopup(false);
        };
        // A popup that does not open passes the turn on at once, otherwise the chain would stand
        // still with touches held.
        if (!OpenPopup<Popup>(isSound, [&](Popup& popup) { fill(popup, goOn); })) goOn();
    });
}

// -- who queues what

void PanelBattle::QueueFirstGreetings() {
    // Steps run from the front of the list, so the order of these calls is the order in which the
    // player sees them.
    m_listPopup.push_back([this] { PlayFirstIntro(); });
    SetWinChest();
    if (const auto& result = Account().PlayerResultInfo; result && result->RewardTrophy > 0)
        m_listPopup.push_back([this] { PalyTrophyEffect(); });
    if (Account().IsArenaUnlock) m_listPopup.push_back([this] { PlayArenaUnlock(); });
    SetArenaUnlockReward();
    SetGiftPopup();
    SetUnlockOffer();
}

// Draws the chests the player already had and holds back the one just won, whose slot matches
// RewardChestSlot, until its own step has played.
void PanelBattle::SetWinChest() {
    const auto& result = Account().PlayerResultInfo;
    // The flag stays on the screen between entries, so it is reset before the chests are looked
    // through.
    m_isWinChestEffect = false;
    for (const CWinChestInfo& chest : ChestManager::Instance().GetListWinChestInfo()) {
        if (result && result->RewardChestSlot == chest.Slot)
            m_isWinChestEffect = true;  // it still has to fly there
        else
            DrawWinChest(chest);
    }
    Show(objBoxGetEffect, false);
    if (m_isWinChestEffect) {
        for (const Ref<UIWinChestBox>& slot : uiWinChestInfos)
            if (slot) slot->PlayBoxEffectAnimation(false);
        m_listPopup.push_back([this] { PlayNewWinChestBox(); });
    } else if (result && (result->RewardGold > 0 || result->RewardTrophy > 0 ||
                          (result->KillCnt >= 1 && MissionManager::Instance().KillDailyChestCount() >= 1))) {
        // Reached only without a new chest. With no gold, no trophies and 2 kills, the step is
        // queued only if KillDailyChestCount is at least 1.
        m_listPopup.push_back([this] { PlayResultGoodsEffect(); });
    }
}

void PanelBattle::SetArenaUnlockReward() {
    if (!Account().IsArenaUnlock || Config("ArenaUnlockGiftOnOff") == 0) return;
    using CommonDefine::eWeaponAttackType;
    const auto& weapons = DataManager::DicRefWeapon();
    // One matching weapon is enough. With MaxUnlockArenaID 4, a grade 2 weapon of stage 4 counts,
    // but one of grade 3, a thrown one or a consumable does not.
    const bool isBringingWeapons = std::any_of(weapons.begin(), weapons.end(), [](const CRefWeapon& weapon) {
        return weapon.WeaponType != int32_t(eWeaponAttackType::THROW) &&
               weapon.WeaponType != int32_t(eWeaponAttackType::CONSUMABLE) && weapon.Grade <= 2 &&
               weapon.AppearanceStage == Account().MaxUnlockArenaID;
    });
    if (isBringingWeapons) m_listPopup.push_back([this] { PlayArenaUnlockReward(); });
}

void PanelBattle::SetGiftPopup() {
    GiftManager& gifts = GiftManager::Instance();
    // Gifts wait until the player has at least one play behind them, even if some have already
    // arrived.
    if (gifts.GetCount() <= 0 || Account().TotalPlayCount <= 0) {
        gifts.IsPanelBattleRecvGiftProcessing = false;
        return;
    }
    // A queued gift rules out the rating question. VaildRatePopup reads this flag, so SetRatePopup
    // has to run after the methods that clear it.
    m_isShowRatePopUp = false;
    m_listPopup.push_back([] { GiftManager::Instance().PlayGiftPopUp(); });
}

void PanelBattle::SetUnlockOffer() {
    if (!ShopManager::Instance().IsUnlockOfferShowWindow()) return;
    m_isShowRatePopUp = false;
    Greet<PanelOfferUnlockPopup>(true, [this](PanelOfferUnlockPopup& popup, std::function<void()> goOn) {
        popup.onOut = [goOn, self = Ref<PanelBattle>(this)] {
            // The arena steps were chosen from this flag while queuing. Clearing it when the offer
            // closes keeps the next entry from queuing them again, and the side pages are rebuilt
            // before the chain goes on.
            Account().IsArenaUnlock = false;
            if (self) self->SetRollingPage();
            goOn();
        };
    });
}

void PanelBattle::GreetWithRanking(ERankingType type, bool isChange) {
    // Generic, because the two panels are different types that share the fields rankingType and
    // onClose.
    const auto fill = [type](auto& popup, std::function<void()> goOn) {
        popup.rankingType = type;
        popup.onClose = std::move(goOn);
    };
    m_isShowRatePopUp = false;
    if (isChange)
        Greet<PanelRankChange>(false, fill);
    else
        Greet<PanelResultWeekRankPopup>(false, fill);
}

void PanelBattle::SetChangeRank() {
    // Gold rush goes first, so when both ranks have changed only its panel is queued. A finished
    // ranking is left to SetPrevRankPopup, which shows its result.
    if (Ranks().IsChangeRankGoldRush() && !Ranks().IsGoldRushFinish())
        GreetWithRanking(ERankingType::GoldRush, true);
    else if (Ranks().IsChangeRank() && !Ranks().IsLeagueFinish())
        GreetWithRanking(ERankingType::League, true);
    Ranks().ChangeRankClesr();
}

void PanelBattle::SetPrevRankPopup() {
    const auto reward = [this](ERankingType type) {
        m_isShowRatePopUp = false;
        Greet<PanelLeagueRewardPopup>(true, [type](PanelLeagueRewardPopup& popup, std::function<void()> goOn) {
            popup.rankingType = type;
            popup.onClose = std::move(goOn);
        });
    };
    // Each result is queued before its reward, and gold rush before the league. A finished league
    // brings two panels, the rank and then the division.
    if (Ranks().IsGoldRushFinish()) GreetWithRanking(ERankingType::GoldRush, false);
    if (Ranks().IsRankGiftGoldRush()) reward(ERankingType::GoldRush);
    if (Ranks().IsLeagueFinish()) {
        GreetWithRanking(ERankingType::League, false);
        Greet<PanelResultWeekDivisionPopup>(true, [](PanelResultWeekDivisionPopup& popup, std::function<void()> goOn) {
            popup.onClose = std::move(goOn);
        });
    }
    if (Ranks().IsRankGift()) reward(ERankingType::League);
    // The questions above are asked while queuing and the steps carry only the type, so clearing
    // has to come after them but need not wait for the popups.
    Ranks().PrevClear(true, true, true, true);
}

// -- the question for a rating

void PanelBattle::SetRatePopup() {
    if (!VaildRatePopup()) return;
    Greet<PanelRatePopup>(true, [](PanelRatePopup& popup, std::function<void()> goOn) { popup.SetCallBack(goOn); });
}

bool PanelBattle::VaildRatePopup() const {
    if (Account().IsRatePlayPopUp || Account().RatePopup()) return false;
    const int32_t day = Preferences::GetInt(CommonDefine::playerprefs_popuprateday, -1);
    // Only the day of the month is compared: a stored 5 holds the question back on a 5th, while
    // the default of -1 never does.
    if (day >= 0 && day == DateTime::LocalNow().Day()) return false;
    const int32_t systems = Config("Review_Popup_OS");
    // Settings 0 and 1 both turn the question off. It also needs a battle result, and no other
    // popup that has cleared the flag.
    if (!m_isShowRatePopUp || !Account().PlayerResultInfo || systems == 0 || systems == 1) return false;
    if (Account().GameConnectCount() < Config("Review_Popup_Start_Session")) return false;

    // Due at the first number of wins, and again after each further so many.
    const int32_t start = Config("Review_Popup_Start"), further = Config("Review_Popup_Continue");
    // With start 3, further 5 and a count of 0, 3 wins are due. At 4 wins the loop raises the
    // count to 1 and the next target is 8. The count is kept in the account, so asking can change
    // it.
    const int32_t wins = Account().ConnectWinCnt;
    while (further > 0 && wins > start + further * Account().RatePopCnt) ++Account().RatePopCnt;
    // Without a positive further the loop is skipped and only the start number itself is due.
    return wins == start + std::max(further, 0) * Account().RatePopCnt;
}

// -- the end of the chain

void PanelBattle::PlayClosing() {
    ShowFreeChest(true);
    // While the chest tutorial runs, the news waits for its end callback. Roulette and weapon
    // notice are left out on this path, since nothing is passed to follow the news.
    if (PanelTutorialWinChest::IsTutorial) {
        PanelTutorialWinChest::onEndCallback = [self = Ref<PanelBattle>(this)] {
            if (self) self->PlayLoginNews({});
        };
        OpenPopup<PanelTutorialWinChest>(false);
        return;
    }
    PlayLoginNews([self = Ref<PanelBattle>(this)] {
        if (!self) return;
        // At most one of the two follows: the free roulette if it is due, otherwise the notice
        // about the throwing weapon.
        if (self->VaildFreeRoulette())
            self->PlayRoulettePopup();
        else
            self->TellOfEmptyThrowingWeapon();
    });
}

void PanelBattle::PlayLoginNews(std::function<void()> then) {
    const bool isAfterBattle = Account().PlayerResultInfo.has_value();
    // After a battle the news is due only up to the first play; without one, only from the first
    // play on. A TotalPlayCount of 5 therefore gives no news after a battle, but may on a plain
    // entry.
    const bool isDue = Account().IsLoginNews() && m_isFirst &&
                       (isAfterBattle ? Account().TotalPlayCount <= 1 : Account().TotalPlayCount >= 1);
    // The table is searched only when the news is due, and an empty result counts as no news.
    const bool hasNews =
        isDue &&
        !DataManager::GetRefLoginPopups(ClientVersion::GetVersion(3), QueltoNetwork::Instance().ServerTime()).empty();
    if (hasNews) {
        ShopManager::Instance().Load();
        // An opened popup takes over the follow-up and runs it from onOut. If it does not open,
        // control falls through to the direct call, so the follow-up is not lost.
        if (OpenPopup<PanelLoginNewsPopup>(true, [&](PanelLoginNewsPopup& popup) { popup.onOut = then; })) return;
    }
    if (then) then();
}

bool PanelBattle::VaildFreeRoulette() const {
    if (!m_isFirst || Config("FreeRouletteOnOff") != 1 || Account().TotalPlayCount == 0 ||
        !Account().IsRouletteFreeChance() || Account().PlayerResultInfo ||
        Account().GameConnectCount() < Config("FreeRouletteSessionCount"))
        return false;
    // A text that does not parse gives no date, and the roulette then counts as due.
    const auto last = Parse<DateTime>(Preferences::GetText(CommonDefine::playerprefs_popupFreeRouletteDay));
    // The factor makes the setting a number of hours: 24 asks for 86,400 seconds since the last
    // time.
    return !last || (DateTime::LocalNow() - *last).TotalSeconds() >= Config("FreeRouletteDay") * 3600.0;
}

void PanelBattle::PlayRoulettePopup() {
    // Stored before the popup opens, so the waiting time starts even if it fails to open.
    Preferences::Set(CommonDefine::playerprefs_popupFreeRouletteDay, DateTime::LocalNow().ToText());
    OpenPopup<PanelRoulette>(false, [](PanelRoulette& roulette) { roulette.SetType(true); });
}

bool PanelBattle::VaildThrowingEquipLimitedGuide() const {
    const auto item = EquipmentManager::Instance().GetMyEquipment(EEquipSlot::ThrowWeapon);
    const CRefWeapon* weapon = item ? DataManager::GetRefWeapon(item->ID) : nullptr;
    // A weapon row is found only through an item, so testing weapon first guarantees that item can
    // be followed for its count.
    return Account().PlayerResultInfo && !EquipmentManager::Instance().IsThrowingEquipLimitedCount && weapon &&
           weapon->Haveview != 0 && item->Count < 1;
}

void PanelBattle::TellOfEmptyThrowingWeapon() {
    if (!VaildThrowingEquipLimitedGuide()) return;
    // Set before the notice, so returning to the lobby does not repeat it while the flag stays
    // set.
    EquipmentManager::Instance().IsThrowingEquipLimitedCount = true;
    const auto item = EquipmentManager::Instance().GetMyEquipment(EEquipSlot::ThrowWeapon);
    // The check at the top has established both the item and its weapon row; without it these
    // pointers could be null.
    const std::string name = Texts::Translate(DataManager::GetRefWeapon(item->ID)->WeaponName);
    UIPopupPanelManager::Instance().SetNoticePopup(Texts::Translate("nothavemaintext", name, name),
                                                   Texts::Translate("nothavetitletext"),
                                                   NoticeType::ThrowingEquipLimitedCount, NoticeButtonType::Ok);
}
