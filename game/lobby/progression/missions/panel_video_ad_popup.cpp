/*
 * Runs a series of rewards for watched videos, with the progress kept in AccountManager and
 * redrawn from there by Init. After a video, ShowVideoAds remembers the balance and sends a
 * request. The answer updates the account and calls Init, which draws the steps and counts the
 * money up from the remembered balance. A chest comes in an answer of its own and is revealed
 * before Init runs again. OnUpdate watches the reset time and asks for the next series.
 */
#include "game/lobby/progression/missions/panel_video_ad_popup.h"

#include <algorithm>

#include "game/foundation/common_texts.h"
#include "game/kit/money.h"
#include "game/lobby/bars/panel_outgame_top.h"
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/progression/missions/effect_move_money.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/services/ads_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/net/protocol/extension_method.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/money_text.h"
#include "game/screens/answers.h"
#include "game/screens/open_popup.h"
#include "game/screens/screen_assets.h"
#include "ui/texts.h"
#include "ui/touch_area.h"

COMPONENT(UIObjectVideoAdItem, MonoBehaviourObject)
COMPONENT(PanelVideoAdPopup, UIPopupPanel)

static AccountManager& Account() { return AccountManager::Instance(); }
static QueltoNetwork& Network() { return QueltoNetwork::Instance(); }

// Takes the first chest listed for the step's item and arena. The result can be null, so callers
// check it before use.
static const CRefChestInfo* ChestOf(const CRefVideoAds& step) {
    const std::vector<int32_t> chestIDs = DataManager::GetArenaChestIDList(step.ItemID, step.ArenaID);
    return chestIDs.empty() ? nullptr : DataManager::GetRefChestInfo(chestIDs.front());
}

// -- a video's step

void UIObjectVideoAdItem::Init(const CRefVideoAds& step) {
    // With 3 videos rewarded, steps 1 and 2 show the check mark, step 3 also shows the effect and
    // plays its animation, and step 4 still shows its info.
    const int32_t collectedCount = Account().VideoRewardCount;
    labelNumber->SetText(std::to_string(step.RewardCnt));
    const auto type = EItemType(step.ProductType);
    if (IsMoney(type)) {
        const std::string amount =
            type == EItemType::Cash ? IntException::ToCash(step.Amount) : IntException::ToGold(step.Amount);
        for (const Maybe<Label>& label : {labelAmount, labelCheckAmout}) label->SetText(amount);
        const RewardLook look = LookOf(type, 0, 0);
        ShowImage(textureIcon, look.image, look.imageKind);
    }
    Show(objInfo, collectedCount < step.RewardCnt);
    Show(objCheck, collectedCount >= step.RewardCnt);
    Show(objFx, collectedCount == step.RewardCnt);
    if (collectedCount == step.RewardCnt && animCheck) animCheck->Play();
}

// -- opening and closing

void PanelVideoAdPopup::OnWake() {
    for (const Ref<Object>& button : {btnClose, btnOk}) Clicked(button).Set(this, [this] { OutNow(); });
    Clicked(btnVideo).Set(this, [this] { AdsManager::Instance().Show({this, &PanelVideoAdPopup::ShowVideoAds}); });
}
void PanelVideoAdPopup::OnEnable() { Listen(Network().OnRewardVideoAdsAck, &PanelVideoAdPopup::OnRewardVideoAdsAck); }

void PanelVideoAdPopup::SetPreMoney(double gold, double cash) {
    m_gold = int64_t(gold);
    m_cash = int64_t(cash);
}

// Requests the next series of rewards when the current one expires, and shows it when it has arrived.
void PanelVideoAdPopup::OnUpdate() {
    const TimeSpan timeLeft = QueltoNetwork::GetRemainTime(Account().VideoRewardResetTime);
    labelResetTimer->SetText(CommonDefine::GetSimpleTimeText(timeLeft));
    const bool isTimeUp = timeLeft < TimeSpan();
    // Compares the two flags to act only on a change. Time up without a request sends one; time up
    // with a request waits; time left after a request means that the new series has arrived, so
    // Init draws it. Otherwise only the timer text changes.
    if (isTimeUp == m_rollingRequest) return;
    if (!isTimeUp) return Init();
    m_rollingRequest = true;
    Network().RequestVideoAdsInfo();
}

// -- display

void PanelVideoAdPopup::Init() {
    // Without this, OnUpdate would call Init again on each update once the new series has arrived.
    m_rollingRequest = false;
    // A count still running would overwrite the balances written below. ShowSteps may start these
    // routines again, so they have to stop first.
    for (const char* routine : {"FlyMoney", "Gold", "Cash"}) Stop(routine);
    for (const auto& part : {objType1, objType2, objType3, objBoxCheck, objBoxFX, btnOk, btnVideo}) Show(part, false);
    Show(objBoxInfo);
    labelRewardMsg->SetText("");
    labelCoin->SetText(IntException::ToGold(Account().Gold()));
    labelCash->SetText(IntException::ToCash(Account().Cash()));
    const std::vector<CRefVideoAds>* steps = DataManager::GetListRefVideoAds(Account().VideoRewardArenaID);
    // Without steps, the layouts and both the video and OK buttons stay hidden.
    if (!steps || steps->empty()) return;
    ShowSteps(*steps);
    ShowFinalStep(steps->back());
    if (const CRefVideoAds* step = DataManager::GetRefVideoAds(steps->back().ArenaID, Account().VideoRewardCount))
        ShowEarnedReward(*step);
}

void PanelVideoAdPopup::ShowSteps(const std::vector<CRefVideoAds>& steps) {
    // The number of steps picks the layout: 7 steps show objType2 and fill up to 6 cells, since
    // ShowFinalStep draws the seventh. Any other number than 5, 7 or 9 shows no layout.
    const std::tuple<size_t, Ref<Object>, const Cells*> layouts[] = {
        {5, objType1, &itemType1}, {7, objType2, &itemType2}, {9, objType3, &itemType3}};
    for (const auto& [stepCount, layout, cells] : layouts) {
        if (stepCount != steps.size()) continue;
        Show(layout);
        for (size_t i = 0; i < std::min(cells->size(), stepCount - 1); ++i) {
            const Ref<UIObjectVideoAdItem>& cell = (*cells)[i];
            cell->Init(steps[i]);
            // Only the step just reached sends money flying. If Init runs again at the same step,
            // the count starts and ends at the same balance, as the first run has already moved
            // the remembered one forward.
            if (steps[i].RewardCnt == Account().VideoRewardCount)
                PlayMoneyEffect(EItemType(steps[i].ProductType), cell->Host());
        }
    }
}

void PanelVideoAdPopup::ShowFinalStep(const CRefVideoAds& step) {
    labelBoxNumber->SetText(std::to_string(step.RewardCnt));
    const CRefChestInfo* chest = ChestOf(step);
    // The number is already written by now; without a chest, the name and picture keep their
    // earlier content.
    if (!chest) return;
    for (const Maybe<Label>& label : {labelBoxName, labelBoxCheckName}) label->SetTerm(chest->ChestName);
    ShowImage(textureBoxImage, "IconSmallChest^" + chest->ChestIconID, QueltoAssetEnum::IconSmallChest);
}

// Shows the last video's reward. A chest is the end of the series, so the button for the next video stays hidden.
void PanelVideoAdPopup::ShowEarnedReward(const CRefVideoAds& step) {
    const auto type = EItemType(step.ProductType);
    if (IsMoney(type)) {
        // Money leaves the series open, so the button for the next video comes back after Init has
        // hidden it.
        labelRewardMsg->SetTerm(type == EItemType::Cash ? "VideoAdCash" : "VideoAdCoins", step.Amount);
        return Show(btnVideo);
    }
    const CRefChestInfo* chest = type == EItemType::Chest ? ChestOf(step) : nullptr;
    if (!chest) return;
    labelRewardMsg->SetTerm("VideoAdBox", Texts::Translate(chest->ChestName), step.Amount);
    Show(objBoxInfo, false);
    for (const auto& part : {btnOk, objBoxCheck, objBoxFX}) Show(part);
    if (animBoxCheck) animBoxCheck->Play();
}

// -- money

// Both gold and cash fly to the gold counter.
void PanelVideoAdPopup::PlayMoneyEffect(EItemType type, const Ref<Object>& from) {
    if (!IsMoney(type)) return;
    const bool isGold = type == EItemType::Gold;
    const Ref<PanelOutgameTop> topBar = PrefabManager::Shown<PanelOutgameTop>();
    if (isGold) {
        // The top bar goes first because this popup's own PlayGoldEffect overwrites m_gold with
        // the new balance, and both have to count from the old one. The cash branch keeps the same
        // order.
        if (topBar) topBar->PlayGoldEffect(m_gold);
        PlayGoldEffect(m_gold);
    } else {
        if (topBar) topBar->PlayCashEffect(m_cash);
        PlayCashEffect(m_cash);
    }
    PlaySound(isGold ? audioGetCoin : audioGetCash);
    // The gold label gives the flight its destination, so without it the money only counts up.
    if (labelCoin)
        Restart("FlyMoney",
                FlyMoney(isGold ? effectCoin : effectCash, Host(), from->Position(), labelCoin->Host()->Position()));
}
void PanelVideoAdPopup::PlayGoldEffect(int64_t oldGold) {
    // The old balance is a copy, so it survives this assignment. Going from 100 to 150, the label
    // counts from 100 while m_gold already holds 150 for the next call.
    m_gold = Account().Gold();
    Restart("Gold", CountTo(labelCoin, oldGold, m_gold));
}
void PanelVideoAdPopup::PlayCashEffect(int64_t oldCash) {
    m_cash = Account().Cash();
    Restart("Cash", CountTo(labelCash, oldCash, m_cash));
}

// -- the next video

const CRefVideoAds* PanelVideoAdPopup::NextVideo() {
    const AccountManager& account = Account();
    // An arena of 0 means that the account has no series yet, so the highest unlocked arena is
    // used. After 3 rewards, this looks up step 4.
    return DataManager::GetRefVideoAds(
        account.VideoRewardArenaID ? account.VideoRewardArenaID : account.MaxUnlockArenaID,
        account.VideoRewardCount + 1);
}

void PanelVideoAdPopup::ApplyProgress(const CPData_RewardVideoAdsAck& data) {
    Account().VideoRewardArenaID = data.ArenaID;
    Account().VideoRewardCount = data.RewardCnt;
    Account().VideoRewardResetTime = data.NextResetTime;
}

void PanelVideoAdPopup::ShowVideoAds() {
    // Taken before the request, because PlayMoneyEffect needs the balance without the new reward.
    SetPreMoney(double(Account().Gold()), double(Account().Cash()));
    const CRefVideoAds* nextVideo = NextVideo();
    // The step is looked up before the answer raises the count. For a chest, the wait is set up
    // before the request goes out, so that its answer finds a listener.
    if (nextVideo && nextVideo->ProductType == int32_t(EItemType::Chest))
        AwaitAnswer(Network().OnOpenChestAck, this,
                    [this](const auto& reward, EErrorCode code) { OnOpenChest(reward, code); });
    Network().RequestRewardVideoAds();
}

void PanelVideoAdPopup::OnRewardVideoAdsAck(const CPData_RewardVideoAdsAck& data) {
    // Done before the result is checked, so that a failure also lets the player tap again.
    UIPopupPanelManager::Instance().CloseTouchDefence();
    // On failure no chest will follow, and a wait left behind could react to a chest opened
    // elsewhere.
    if (!QueltoNetwork::IsSucceeded(data.Result)) return StopAwaitingAnswer(Network().OnOpenChestAck, this);
    // Init reads the progress from the account, so the account has to be updated first.
    ApplyProgress(data);
    Init();
}

void PanelVideoAdPopup::OnOpenChest(const std::optional<CChestRewardInfo>& reward, EErrorCode code) {
    if (!QueltoNetwork::IsSucceeded(code) || !reward) return;  // QueltoNetwork reports failures to the player
    // The popup may be closed while the chest is being revealed, so the callback redraws it only
    // if it still exists and is active.
    const auto onEnd = [self = Ref<PanelVideoAdPopup>(this)] {
        if (self && self->IsActive()) self->Init();
    };
    RevealChest(*reward, EChestType::VideoAD, onEnd);
}
