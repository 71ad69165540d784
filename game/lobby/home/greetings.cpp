/*
 * Queues popups for the battle panel and shows them one at a time. The Set methods check whether a
 * popup is due and append a step to m_steps; PlayPopup runs the front step, and the callback from
 * NextStepCallback leads back to PlayPopup when that popup ends. Once the queue is empty, touches
 * are released and hints, news, the free roulette or a stock notice follow. Popups appear in the
 * order in which they were queued, and SetRatePopup has to be called after the methods that clear
 * m_mayAskForRating, because it reads that flag at once.
 */
#include "game/lobby/home/greetings.h"

#include <algorithm>

#include "core/flag.h"
#include "core/text.h"
#include "game/content/client_version.h"
#include "game/foundation/frame_routines.h"
#include "game/kit/items.h"
#include "game/lobby/economy/chests/panel_tutorial_win_chest.h"
#include "game/lobby/economy/offers/panel_offer_unlock_popup.h"
#include "game/lobby/economy/roulette/prizes.h"
#include "game/lobby/equipment/cards/panel_unlock_bonus_popup.h"
#include "game/lobby/home/panel_battle.h"
#include "game/lobby/progression/panel_rate_popup.h"
#include "game/lobby/progression/rankings/panel_league_reward_popup.h"
#include "game/lobby/progression/rankings/panel_rank_change.h"
#include "game/lobby/progression/rankings/panel_result_week_division_popup.h"
#include "game/lobby/progression/rankings/panel_result_week_rank_popup.h"
#include "game/lobby/progression/social/panel_login_news_popup.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/equipment_manager.h"
#include "game/managers/state/gift_manager.h"
#include "game/managers/state/rank_manager.h"
#include "game/managers/state/shop_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/common_define.h"
#include "game/screens/open_popup.h"
#include "io/preferences.h"
#include "ui/texts.h"

static AccountManager& Account() { return AccountManager::Instance(); }
static RankManager& Ranks() { return RankManager::Instance(); }

// -- running the steps

void Greetings::ResetGreetings(bool isFirstEntry) {
    m_steps.clear();
    m_isFirstEntry = isFirstEntry;
}

void Greetings::PlayPopup(AtOnce immediate) {
    // Only one wait may be pending. Otherwise an older one could also take a step and open a
    // second popup on top of the first.
    Me().Stop("NextGreeting");
    const auto hasQuestion = [] { return UIPopupPanelManager::Instance().HasQuestion(); };
    if (hasQuestion()) {  // the next popup or hint would cover the notice
        Me().Start("NextGreeting", Utility::StateCall(hasQuestion, [=, this] { PlayPopup(immediate); }));
        return;
    }
    if (m_steps.empty()) {
        UIPopupPanelManager::Instance().CloseTouchDefence();
        ShowHintsAndNews();
        return;
    }
    // Touches are blocked before the pause, so the player can't start something else between two
    // popups. The block is lifted once the queue is empty.
    UIPopupPanelManager::Instance().BlockTouches(&Me());
    if (!immediate) {
        // The delayed call goes through all the checks again, as a notice may have appeared during
        // the half second.
        Me().Start("NextGreeting", After(0.5f, [this] { PlayPopup(AT_ONCE); }));
        return;
    }
    // The step leaves the queue before it runs, because it can lead to changes in m_steps.
    // ResetGreetings, for example, would otherwise destroy the function while it is executing.
    const Step step = std::move(m_steps.front());
    m_steps.pop_front();
    step();
}

// A popup may end after the panel is gone, so the reference is tested when the callback runs. The
// callback asks for the pause before the next step.
Greetings::Step Greetings::NextStepCallback() {
    return [self = Ref<PanelBattle>(&Me())] {
        if (self) self->PlayPopup(!AT_ONCE);
    };
}

template <class Popup, class Fill>
void Greetings::Enqueue(Fill fill, WithSound hasSound) {
    // The step runs later, so fill and hasSound are captured by copy. If the popup can't be
    // opened, onEnd is called here; otherwise nothing would continue the queue.
    m_steps.push_back([=, this] {
        const Step onEnd = NextStepCallback();
        if (!OpenPopup<Popup>([&](Popup& popup) { fill(popup, onEnd); }, hasSound)) onEnd();
    });
}

// -- gifts, offers and rankings

void Greetings::SetArenaUnlockReward() {
    // Unlike the gift, offer and ranking popups, this one leaves m_mayAskForRating alone, so a
    // request for a rating may still follow.
    if (!Account().IsArenaUnlock || ConfigValue("ArenaUnlockGiftOnOff") == 0) return;
    if (PanelUnlockBonusPopup::NewWeapons().empty()) return;
    Enqueue<PanelUnlockBonusPopup>([](PanelUnlockBonusPopup& popup, Step onEnd) { popup.SetCallBack(onEnd); });
}

void Greetings::SetGiftPopup() {
    GiftManager& gifts = GiftManager::Instance();
    // Gifts wait until the player has played at least once. Since no step is queued here, the
    // processing flag is cleared at this point.
    if (gifts.GetCount() <= 0 || Account().TotalPlayCount <= 0) {
        gifts.IsPanelBattleRecvGiftProcessing = false;
        return;
    }
    m_mayAskForRating = false;
    Enqueue([] { GiftManager::Instance().PlayGiftPopUp(); });
}

void Greetings::ShowNewGifts() {
    // Drops the steps that are still waiting. Passing false also keeps the login news and the free
    // roulette from following, since both require a first entry.
    ResetGreetings(false);
    SetGiftPopup();
    PlayPopup(AT_ONCE);
}

void Greetings::SetUnlockOffer() {
    if (!ShopManager::Instance().IsUnlockOfferShowWindow()) return;
    m_mayAskForRating = false;
    Enqueue<PanelOfferUnlockPopup>([this](PanelOfferUnlockPopup& popup, Step onEnd) {
        popup.onOut = [onEnd, self = Ref<PanelBattle>(&Me())] {
            // Cleared when the popup goes out, not when it is queued, and outside the check of
            // self, so it happens even if the panel no longer exists.
            Account().IsArenaUnlock = false;
            if (self) self->SetRollingPage();
            onEnd();
        };
    });
}

template <class Popup>
void Greetings::EnqueueRankingPopup(ERankingType type) {
    m_mayAskForRating = false;
    const auto fill = [type](Popup& popup, Step onEnd) {
        popup.rankingType = type;
        popup.onClose = std::move(onEnd);
    };
    Enqueue<Popup>(fill, SILENTLY);  // these popups have their own sound
}

// Queues at most one popup. A change in the gold rush takes precedence over one in the league, and
// a ranking that has finished is left to SetPrevRankPopup.
void Greetings::SetChangeRank() {
    if (Ranks().IsChangeRankGoldRush() && !Ranks().IsGoldRushFinish())
        EnqueueRankingPopup<PanelRankChange>(ERankingType::GoldRush);
    else if (Ranks().IsChangeRank() && !Ranks().IsLeagueFinish())
        EnqueueRankingPopup<PanelRankChange>(ERankingType::League);
    Ranks().ChangeRankClesr();
}

void Greetings::SetPrevRankPopup() {
    const auto enqueueReward = [this](ERankingType type) {
        m_mayAskForRating = false;
        // Doesn't use Enqueue, because the reward has to be checked again when the step runs,
        // possibly long after it was queued.
        m_steps.push_back([this, type] {
            const auto fillPopup = [&](PanelLeagueRewardPopup& popup) {
                popup.rankingType = type;
                popup.onClose = NextStepCallback();
            };
            const bool hasReward = RankGift::Of(type).has_value();  // false if the player has received it meanwhile
            // Without a reward the popup isn't even tried. In that case, as when opening fails,
            // the queue moves on at once.
            if (!hasReward || !OpenPopup<PanelLeagueRewardPopup>(fillPopup)) NextStepCallback()();
        });
    };
    if (Ranks().IsGoldRushFinish()) EnqueueRankingPopup<PanelResultWeekRankPopup>(ERankingType::GoldRush);
    if (Ranks().IsRankGiftGoldRush()) enqueueReward(ERankingType::GoldRush);
    // A finished league queues two popups, first the rank and then the division, and its reward
    // comes after both.
    if (Ranks().IsLeagueFinish()) {
        EnqueueRankingPopup<PanelResultWeekRankPopup>(ERankingType::League);
        Enqueue<PanelResultWeekDivisionPopup>(
            [](PanelResultWeekDivisionPopup& popup, Step onEnd) { popup.onClose = std::move(onEnd); });
    }
    if (Ranks().IsRankGift()) enqueueReward(ERankingType::League);
    // Has to stay below the four checks above, since it is given the same results and gifts that
    // they ask for.
    Ranks().PrevClear({.leagueResult = true, .goldRushResult = true, .leagueGift = true, .goldRushGift = true});
}

// -- request for a rating

void Greetings::SetRatePopup() {
    if (!VaildRatePopup()) return;
    Enqueue<PanelRatePopup>([](PanelRatePopup& popup, Step onEnd) { popup.SetCallBack(onEnd); });
}

// Despite being const, this isn't a pure check: it can advance the account's RatePopCnt, so
// calling it has an effect.
bool Greetings::VaildRatePopup() const {
    if (Account().IsRatePlayPopUp || Account().RatePopup()) return false;
    // The default of -1 stands for no stored day and so never blocks the popup.
    const int32_t lastShownDay = Preferences::GetInt(CommonDefine::playerprefs_popuprateday, -1);
    if (lastShownDay >= 0 && lastShownDay == DateTime::LocalNow().Day()) return false;
    const int32_t enabledSystems = ConfigValue("Review_Popup_OS");
    const bool isEnabled = enabledSystems != 0 && enabledSystems != 1;  // both values disable it
    // The request comes only after a battle, and not if one of the methods above has queued a
    // popup that clears m_mayAskForRating.
    if (!m_mayAskForRating || !Account().PlayerResultInfo || !isEnabled) return false;
    if (Account().GameConnectCount() < ConfigValue("Review_Popup_Start_Session")) return false;

    // The popup is due after `winsUntilPopup` wins in this session. If it can't open then, after `winsUntilRetry` more.
    const int32_t winsUntilPopup = ConfigValue("Review_Popup_Start"),
                  winsUntilRetry = ConfigValue("Review_Popup_Continue");
    // With 3 and then 5 wins the popup is due at 3, 8 and 13 wins. At 4 wins the loop raises
    // RatePopCnt from 0 to 1, so the next match is 3 + 5 * 1 = 8. If the retry setting is 0 or
    // less, the loop is skipped and only the first number counts.
    const int32_t wins = Account().ConnectWinCnt;
    while (winsUntilRetry > 0 && wins > winsUntilPopup + winsUntilRetry * Account().RatePopCnt) ++Account().RatePopCnt;
    return wins == winsUntilPopup + std::max(winsUntilRetry, 0) * Account().RatePopCnt;
}

// -- after the last step

void Greetings::ShowHintsAndNews() {
    constexpr bool alwaysPlaysSound = true;
    Me().ShowFreeChest(alwaysPlaysSound);
    if (PanelTutorialWinChest::IsTutorial()) {
        OpenPopupSilently<PanelTutorialWinChest>([this](PanelTutorialWinChest& hint) {
            hint.onEndCallback = [self = Ref<PanelBattle>(&Me())] {
                // The empty callback ends the chain after the news, so neither the roulette nor
                // the stock notice follows the tutorial's hint.
                if (self) self->PlayLoginNews({});
            };
        });
        return;
    }
    // At most one of the two follows the news, and the roulette comes first. If no news is shown,
    // the callback runs right away.
    PlayLoginNews([self = Ref<PanelBattle>(&Me())] {
        if (!self) return;
        if (self->VaildFreeRoulette())
            self->PlayRoulettePopup();
        else
            self->ShowEmptyThrowingWeaponNotice();
    });
}

// Calls then when the popup goes out, or directly if none was opened, so the caller's chain
// continues either way. An empty callback is allowed.
void Greetings::PlayLoginNews(Step then) {
    const bool isAfterBattle = Account().PlayerResultInfo.has_value();
    // Without a battle just before, the player must have played at least once; after a battle, at
    // most once. So news can follow the first battle but not the fifth, and a first entry with 5
    // battles played can show it again.
    const bool isNewsDue = Account().IsLoginNews() && m_isFirstEntry &&
                           (isAfterBattle ? Account().TotalPlayCount <= 1 : Account().TotalPlayCount >= 1);
    const bool hasNews =
        isNewsDue &&
        !DataManager::GetRefLoginPopups(ClientVersion::GetVersion(3), QueltoNetwork::Instance().ServerTime()).empty();
    if (hasNews) {
        ShopManager::Instance().Load();
        // The popup gets a copy of then, so it can still be called below if opening fails.
        if (OpenPopup<PanelLoginNewsPopup>([&](PanelLoginNewsPopup& popup) { popup.onOut = then; })) return;
    }
    if (then) then();
}

bool Greetings::VaildFreeRoulette() const {
    if (!m_isFirstEntry || ConfigValue("FreeRouletteOnOff") != 1 || Account().TotalPlayCount == 0 ||
        !Account().IsRouletteFreeChance() || Account().PlayerResultInfo ||
        Account().GameConnectCount() < ConfigValue("FreeRouletteSessionCount"))
        return false;
    // Empty if no time is stored, which counts as due. Otherwise a setting of 24 requires 24 *
    // 3600 = 86400 seconds to have passed.
    const auto lastShownTime = Preferences::GetPastTime(CommonDefine::playerprefs_popupFreeRouletteDay);
    const double popupIntervalHours = ConfigValue("FreeRouletteDay");  // the setting is in hours, despite its name
    return !lastShownTime || (DateTime::LocalNow() - *lastShownTime).TotalSeconds() >= popupIntervalHours * 3600;
}

void Greetings::PlayRoulettePopup() {
    // Saved before the wheel opens, so the interval runs from this offer even if the player
    // doesn't spin.
    Preferences::Set(CommonDefine::playerprefs_popupFreeRouletteDay, DateTime::LocalNow().ToText());
    Me().OpenRoulette(FREE_WHEEL);
}

bool Greetings::VaildThrowingEquipLimitedGuide() const {
    // Empty if nothing is equipped in this slot; the condition below tests it before reading the
    // ID and the count.
    const auto item = EquipmentManager::Instance().GetMyEquipment(EEquipSlot::ThrowWeapon);
    return Account().PlayerResultInfo && !EquipmentManager::Instance().IsThrowingEquipLimitedCount && item &&
           ItemLook::Of(item->ID).isHiddenIfUnowned && item->Count < 1;
}

void Greetings::ShowEmptyThrowingWeaponNotice() {
    if (!VaildThrowingEquipLimitedGuide()) return;
    // Blocks further notices, as the check above fails while the flag is set.
    EquipmentManager::Instance().IsThrowingEquipLimitedCount = true;
    // Can be used without a test, because the check above succeeds only if an item is equipped.
    const auto item = EquipmentManager::Instance().GetMyEquipment(EEquipSlot::ThrowWeapon);
    const std::string name = Texts::Translate(ItemLook::Of(item->ID).name);
    UIPopupPanelManager::Instance().SetNoticePopup(Texts::Translate("nothavemaintext", name, name),
                                                   Texts::Translate("nothavetitletext"),
                                                   NoticeType::ThrowingEquipLimitedCount, NoticeButtonType::Ok);
}
