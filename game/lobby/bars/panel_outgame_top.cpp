/*
 * Fills the lobby's top bar from the account's data and animates its numbers. Init writes the
 * name, money and trophies, and the events registered in OnEnable run it or a part of it again.
 * While the account holds a battle result, that battle's gold and trophies are subtracted from
 * what Init shows, so that the Play...Effect methods can count them up. Gold and cash each have a
 * Counter, through which a plain write knows whether a count to the same amount is already
 * running. The gauge has no stored state: it is worked out from the claimed rewards whenever it is
 * set.
 */
#include "game/lobby/bars/panel_outgame_top.h"

#include <algorithm>

#include "core/text.h"
#include "game/foundation/frame_routines.h"
#include "game/kit/money.h"
#include "game/kit/pictures.h"
#include "game/lobby/bars/profiles.h"
#include "game/lobby/bars/tutorial_trophy_click.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/services/facebook_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/gift_manager.h"
#include "game/managers/state/shop_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "game/screens/lobby_screens.h"
#include "ui/texts.h"
#include "ui/touch_area.h"

COMPONENT(PanelOutgameTop, UIPopupPanel)

static AccountManager& Account() { return AccountManager::Instance(); }

// Rewards of the last battle that the bar doesn't show yet, because the home screen is about to count them up.
static int32_t PendingTrophies() {
    const auto& result = Account().PlayerResultInfo;
    // A negative reward counts as 0. With 95 trophies left after a loss of 5, subtracting -5 would
    // show 100 instead of 95.
    return result ? std::max(result->RewardTrophy, 0) : 0;
}
static int32_t PendingGold() {
    const auto& result = Account().PlayerResultInfo;
    return result ? std::max(result->RewardGold, 0) : 0;
}

// Returns false during a purchase or a series of gifts: Init then leaves the money alone, as it is counted up later.
static bool IsGoodsView() {
    Ref<ShopManager> shop = ShopManager::Instance_noneCreate();
    // A null shop manager counts as no purchase in progress.
    return !(shop && shop->IsPurchaseProcessing()) && !GiftManager::Instance().IsPanelBattleRecvGiftProcessing;
}

static void Write(const Ref<Label>& label, int64_t number) {
    if (label) label->SetText(Format("{0:n0}", number));
}

void PanelOutgameTop::OnWake() {
    Clicked(btnSettings).Set(this, [] { LobbyScreens::Get().OpenOptions(); });
    Clicked(btnProfile).Set(this, [] { OpenProfile(OwnProfile()); });
    // The callback is the one that TutorialTrophyClick sets to end its hint, so the hint is gone
    // before the trophy road opens.
    Clicked(btnTrophy).Set(this, [this] {
        OnClickTrophy();
        LobbyScreens::Get().OpenTrophyRoad();
    });
}

void PanelOutgameTop::OnEnable() {
    Listen(Account().OnNotifyMoneyInfoEvent, &PanelOutgameTop::OnNotifyMoneyInfo);
    Listen(Account().OnTrophiesChanged, &PanelOutgameTop::ShowTrophies);
    Listen(QueltoNetwork::Instance().OnInterlockFacebookAck, &PanelOutgameTop::SetName);
    Listen(Texts::OnLanguageChanged, &PanelOutgameTop::Init);  // number formats depend on it
}

void PanelOutgameTop::OnIn(bool) {
    Clicked(btnGameMoney).Set(this, [] { LobbyScreens::Get().OpenShop(EShopType::Gold); });
    Clicked(btnCash).Set(this, [] { LobbyScreens::Get().OpenShop(EShopType::Cash); });
    Init();
}

void PanelOutgameTop::Init() {
    SetName();
    // Init also runs on each money notification. Writing the amounts during a purchase or gift
    // would show the end amount before it is counted up. With 1,200 gold of which 200 are pending,
    // the label gets 1,000. Cash has no pending part.
    if (IsGoodsView()) {
        ShowAmount(m_goldCounter, labelGameMoney, Account().Gold() - PendingGold());
        ShowAmount(m_cashCounter, labelCash, Account().Cash());
    }
    ShowTrophies();
}

void PanelOutgameTop::ShowTrophies() {
    Write(labelTrophy, Account().TotalTrophy - PendingTrophies());
    if (trophyCollectGauge) SetGauge(Account().TrophyCollectCount() - PendingTrophies());
    // SetTutorialTrophy checks the full trophy count, so it has to wait until the bar shows that
    // count too. Otherwise the hint could point at a gauge that isn't full yet.
    if (PendingTrophies() == 0) SetTutorialTrophy();
}

void PanelOutgameTop::SetName() {
    const std::string socialID = FacebookManager::Instance().FacebookID();
    CommonDefine::SetFacebookNameORPID(labelUserName, socialID, Account().PID());
    // The picture is loaded only when the id changes. The first call always loads one, since an
    // unset m_portraitID differs even from an empty id.
    if (m_portraitID != socialID) ShowPortrait(textureProfile, socialID);
    m_portraitID = socialID;
}

// -- the trophy road

float PanelOutgameTop::Road::Progress(float count) const {
    // The share of the current step, not of the whole road: from 100 to a step at 300, a count of
    // 150 gives 0.25. It needs a nextStep with a Trophycount other than `from`, and it doesn't
    // clamp the result.
    return (count - float(from)) / float(nextStep->Trophycount - from);
}

PanelOutgameTop::Road PanelOutgameTop::RoadToNextReward() const {
    const auto& claimedRewards = Account().ListTrophyRewardInfo();
    int32_t from = 0;
    // The first unclaimed step in list order wins, even if later ones are claimed. With steps at
    // 50, 120 and 200 and only the first claimed, the result is the step at 120 with `from` 50.
    // The list has to be in ascending order for this. Once all are claimed, nextStep stays null.
    for (const Step* step : DataManager::GetListTrophyCollect()) {
        if (std::ranges::find(claimedRewards, step->ID) == claimedRewards.end()) return {step, from};
        from = step->Trophycount;
    }
    return {};
}

void PanelOutgameTop::TrophyCollectRefresh() {
    // Uses the full count, without holding back pending trophies as ShowTrophies does.
    if (trophyCollectGauge) SetGauge(Account().TrophyCollectCount());
}

// Callers check trophyCollectGauge first, as it is used here without a test.
void PanelOutgameTop::SetGauge(int32_t count) {
    const Road road = RoadToNextReward();
    if (!road.nextStep) return ShowRoadEnd();
    // The count can be far beyond this step if the player hasn't claimed its reward. The bar then
    // stays at this reward instead of moving on to the next one.
    if (count >= road.nextStep->Trophycount) {
        ShowRewardReady();
    } else {
        trophyCollectGauge->SetValue(road.Progress(float(count)));
        PlayDefaultTrophyClip();
    }
    SetTrophyCollectIcon(EItemType(road.nextStep->Itemtype), road.nextStep->ItemID);
}

void PanelOutgameTop::ShowRoadEnd() {
    trophyCollectGauge->SetValue(0);
    IconTrophyCollect->SetSprite("");
    PlayDefaultTrophyClip();
}

void PanelOutgameTop::ShowRewardReady() {
    if (!aniTrophy) return;
    aniTrophy->Play("OutgameTopTrophyReward");
    trophyCollectGauge->SetValue(1);
}

void PanelOutgameTop::PlayDefaultTrophyClip() {
    if (aniTrophy) Restart("Trophy", Utility::CoPlayCallback(aniTrophy, "OutgameTopTrophyDefault"));
}

// A type that isn't handled here, or a chest without a row, leaves the previous sprite in place.
void PanelOutgameTop::SetTrophyCollectIcon(EItemType type, int32_t itemID) {
    static const std::pair<CommonDefine::eIDType, const char*> s_equipmentSprites[] = {
        {CommonDefine::eIDType::WEAPON, "IconTrophy_Equip"},
        {CommonDefine::eIDType::HELMET, "IconTrophy_Helmet"},
        {CommonDefine::eIDType::ARMOR, "IconTrophy_Armor"},
        {CommonDefine::eIDType::SHIELD, "IconTrophy_Shield"},
        {CommonDefine::eIDType::VEHICLE, "IconTrophy_Vehicle"},
        {CommonDefine::eIDType::CONSUMABLE, "IconTrophy_Grenade"}};
    if (type == EItemType::Cash) IconTrophyCollect->SetSprite("IconTrophy_Cash");
    if (type == EItemType::Gold) IconTrophyCollect->SetSprite("IconTrophy_Coin");
    // For a chest the step's item ID is a chest reward ID, which has to be turned into a chest ID
    // before the row can be found. Grade 5 and above gets the advanced box, grade 4 still the
    // plain one.
    if (type == EItemType::Chest)
        if (const CRefChestInfo* chest =
                DataManager::GetRefChestInfo(DataManager::GetRefChestRewardIDToChestID(itemID)))
            IconTrophyCollect->SetSprite(chest->ChestGrade >= 5 ? "IconTrophy_AdvancedBox" : "IconTrophy_Box");
    if (type == EItemType::Equip)
        for (const auto& [kind, sprite] : s_equipmentSprites)
            if (DataManager::IDToType(itemID) == int32_t(kind)) IconTrophyCollect->SetSprite(sprite);
}

void PanelOutgameTop::SetTutorialTrophy() {
    const std::vector<const Step*> road = DataManager::GetListTrophyCollect();
    // The hint is due from the first step on: if that is at 50, a count of 49 shows nothing.
    if (road.empty() || Account().TrophyCollectCount() < road.front()->Trophycount) return;
    if (TutorialTrophyClick::IsCompleteTutorial()) return;
    // ShowTrophies comes here repeatedly, so an existing hint component is reused instead of
    // adding another one.
    Ref<TutorialTrophyClick> hint = Host()->Get<TutorialTrophyClick>();
    if (!hint) hint = Host()->Add<TutorialTrophyClick>();
    hint->SetInfo(this, objTutorialTrophy);
}

// -- counting up money and trophies

void PanelOutgameTop::Count(Counter& counter, const Ref<Label>& label, int64_t from, int64_t to) {
    // Two routines writing to one label would make it flicker between their numbers, so the old
    // one ends first. The target is kept for ShowAmount to compare.
    counter.routine.Stop();
    counter = {Start(CountTo(label, from, to)), to};
}

void PanelOutgameTop::ShowAmount(Counter& counter, const Ref<Label>& label, int64_t amount) {
    // Suppose a count from 1,000 to 1,200 is running. A refresh with 1,200 lets it finish, while
    // one with 1,500 stops it and writes 1,500 at once.
    if (counter.routine.IsRunning() && counter.to == amount) return;
    counter.routine.Stop();
    Write(label, amount);
}

void PanelOutgameTop::PlayGoldEffect(int64_t beforeGold) {
    // With nothing to count, the amount is written directly, unless a count to it is still
    // running.
    if (beforeGold == Account().Gold()) return ShowAmount(m_goldCounter, labelGameMoney, beforeGold);
    PlayGoldEffect(beforeGold, Account().Gold());
}
void PanelOutgameTop::PlayGoldEffect(int64_t beforeGold, int64_t curGold) {
    Count(m_goldCounter, labelGameMoney, beforeGold, curGold);
}
void PanelOutgameTop::PlayCashEffect(int64_t beforeCash) {
    if (beforeCash == Account().Cash()) return ShowAmount(m_cashCounter, labelCash, beforeCash);
    PlayCashEffect(beforeCash, Account().Cash());
}
void PanelOutgameTop::PlayCashEffect(int64_t beforeCash, int64_t curCash) {
    Count(m_cashCounter, labelCash, beforeCash, curCash);
}

void PanelOutgameTop::PlayTrophyEffect(int64_t beforeTrophy) {
    if (beforeTrophy == Account().TotalTrophy) return;
    Start(CountTo(labelTrophy, beforeTrophy, Account().TotalTrophy));
    if (aniTrophy) aniTrophy->Play("UI_PanelOutgameTop_Point");
    if (!trophyCollectGauge) return;

    const Road road = RoadToNextReward();
    if (!road.nextStep) return ShowRoadEnd();
    SetTrophyCollectIcon(EItemType(road.nextStep->Itemtype), road.nextStep->ItemID);
    // The gauge starts at the count before the battle, so the battle result must still be in the
    // account when this is called. Without it `from` equals `amount` and the gauge doesn't move.
    const float amount = float(Account().TrophyCollectCount()), from = amount - float(PendingTrophies());
    // The road is captured by value, so the gauge keeps heading for the same step even if a reward
    // is claimed meanwhile. From 40 to 60 trophies on a step from 0 to 100, it stands at 0.5 after
    // half a second.
    Start(Utility::CoUpdate(1, [=, this, elapsed = 0.f](float delta, bool isDone) mutable {
        elapsed += delta;
        // The last call uses exactly 1, since the summed frame times needn't add up to a full
        // second.
        const float progress = isDone ? 1 : std::clamp(elapsed, 0.f, 1.f);
        trophyCollectGauge->SetValue(road.Progress(from + (amount - from) * progress));
        if (!isDone) return;
        // The closing clip is chosen only now, so that it doesn't cut off the clip that
        // accompanies the count.
        if (amount >= float(road.nextStep->Trophycount))
            ShowRewardReady();
        else
            PlayDefaultTrophyClip();
    }));
}

// -- clips before and after the match search

void PanelOutgameTop::PlayIntro() {
    if (Ref<ClipPlayer> player = AnimationObject()) player->Play("OutgameTopIntro");
}
void PanelOutgameTop::PlayOutro() {
    if (Ref<ClipPlayer> player = AnimationObject()) player->Play("OutgameTopOutro");
}
Vector3 PanelOutgameTop::GameMoneyPosition() const {
    return labelGameMoney ? labelGameMoney->Host()->Position() : Vector3();
}
Vector3 PanelOutgameTop::CashPosition() const { return labelCash ? labelCash->Host()->Position() : Vector3(); }
