/*
 * Runs the popup for a single chest: its contents, its price or remaining time, and the buttons
 * that fit the popup type. One of the SetInfo overloads must be called before the popup comes in,
 * as Init and SetUI read what it stored. While a chest is being unlocked, OnUpdate follows the
 * time left and brings up the open button at the end. Closing, unlocking and opening are refused
 * while an answer from the server is awaited. A successful opening removes the chest, closes the
 * popup and passes the rewards to RevealChest.
 */
#include "game/lobby/economy/chests/panel_box_popup.h"

#include <algorithm>

#include "core/text.h"
#include "game/foundation/common_texts.h"
#include "game/kit/items.h"
#include "game/kit/money.h"
#include "game/kit/pictures.h"
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/economy/chests/panel_tutorial_win_chest.h"
#include "game/lobby/economy/chests/ui_win_chest_box.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/services/ads_manager.h"
#include "game/managers/state/chest_manager.h"
#include "game/managers/state/equipment_manager.h"
#include "game/managers/state/shop_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/chest_unlock.h"
#include "game/screens/answers.h"
#include "game/screens/open_popup.h"
#include "ui/texts.h"
#include "ui/touch_area.h"

COMPONENT(PanelBoxPopup, UIPopupPanel)

static bool HasAdverts() { return ConfigValue("Chest_Time_Reduce_By_Ad_OnOff") == 1; }
static QueltoNetwork& Network() { return QueltoNetwork::Instance(); }

// -- setup. Each overload sets only the members for which it has parameters, and always replaces the callback.

void PanelBoxPopup::SetInfo(DateTime openTime, int32_t chestID, uint8_t slot, EChestType type, Type popupType,
                            FollowUp onUnlock) {
    // Only a starting value: OnUpdate replaces it with the time in the chest's record if it finds
    // one.
    m_openTime = openTime;
    SetInfo(chestID, slot, type, popupType, std::move(onUnlock));
}
void PanelBoxPopup::SetInfo(int32_t chestID, uint8_t slot, EChestType type, Type popupType, FollowUp onUnlock) {
    m_chestID = chestID;
    m_chestSlot = slot;
    m_eChestType = type;
    m_popupType = popupType;
    m_callBack = std::move(onUnlock);
}
void PanelBoxPopup::SetInfo(int32_t chestID, int32_t price, int32_t productID, int32_t bonusRate, EChestType type,
                            Type popupType) {
    // Read only for the type SHOP. A shop chest has no slot, so m_chestSlot isn't touched.
    m_offer = {.productID = productID, .price = price, .bonusRate = bonusRate};
    m_eChestType = type;
    SetInfo(chestID, popupType);
}
void PanelBoxPopup::SetInfo(int32_t chestID, Type popupType) {
    m_chestID = chestID;
    m_popupType = popupType;
    // Without this, a popup used before could still hold the previous chest's follow-up.
    m_callBack = {};
}

// Null for an unknown chest ID, so callers test it.
const CRefChestInfo* PanelBoxPopup::ChestRow() const { return DataManager::GetRefChestInfo(m_chestID); }

// -- opening and closing

void PanelBoxPopup::OnEnable() { Listen(Network().OnEndProduct, &PanelBoxPopup::OnEndProduct); }

void PanelBoxPopup::OnIn(bool) {
    // OnUpdate stops once this is set, so it must be cleared for the next chest to be timed.
    m_isUnlocked = false;
    Clicked(BtnClose).Set(this, [this] { Close(); });
    // Init comes first because it hides all optional parts, including the bonus that SetUI may
    // show again.
    Init();
    SetUI();
    if (m_popupType == Type::START_UNLOCK) PointHandInTutorial(BtnStartUnlock);
    // Points at whichever of the two buttons Init has enabled.
    if (m_popupType == Type::UNLOCKING) PointHandInTutorial(HasAdverts() ? BtnCash : BtnOnlyCash);
}

void PanelBoxPopup::Close() {
    // The popup stays until a pending request is answered, since the answer may bring rewards that
    // it has to pass on.
    if (!Waiting::HasWait(*this)) OutNow();
}

// Only the first chest has a tutorial.
bool PanelBoxPopup::IsInTutorial() const {
    return m_chestID == ConfigValue("TutorialChestRewardID") && PanelTutorialWinChest::IsTutorial();
}
void PanelBoxPopup::PointHandInTutorial(const Ref<Object>& button) {
    if (IsInTutorial()) PanelTutorialWinChest::PlayStep2(this, button);
}

// -- display

void PanelBoxPopup::Init() {
    // Everything optional is hidden first, as the popup may have shown a different type before.
    // Each case then shows only what it needs.
    for (const auto& part : {objTime, objOtherBoxUnlocking, objBonusRate, BtnCash, BtnAD, BtnOnlyCash, BtnOpen,
                             BtnComfirm, BtnWinChestOpenNow, BtnStartUnlock})
        Show(part, false);
    const auto enableButton = [this](const Ref<Object>& button, std::function<void()> onTap) {
        Show(button);
        Clicked(button).Set(this, [onTap = std::move(onTap)] { onTap(); });
    };
    // The button callbacks keep a copy of this, as they run long after Init has returned.
    const auto openNow = [this] { OpenNow(EOpenChestOptions::Retry | EOpenChestOptions::ReduceOpenTime); };
    switch (m_popupType) {
        case Type::START_UNLOCK: return enableButton(BtnStartUnlock, [this] { StartUnlock(); });
        case Type::SHOP:
            return enableButton(BtnOnlyCash,
                                [this] { ShopManager::Instance().Buy(m_offer.productID, EShopType::Chest); });
        case Type::UNLOCKING:
            Show(objTime);
            // With adverts on, paying shares the popup with the video button and uses BtnCash.
            // Otherwise BtnOnlyCash stands alone.
            enableButton(HasAdverts() ? BtnCash : BtnOnlyCash, [=, this] {
                if (IsInTutorial()) PanelTutorialWinChest::PlayEnd();
                openNow();
            });
            if (!HasAdverts()) return;
            return enableButton(BtnAD, [this] { AdsManager::Instance().Show({this, &PanelBoxPopup::RewardAds}); });
        case Type::WIN_CHEST_BUY_NOW: Show(objOtherBoxUnlocking); return enableButton(BtnWinChestOpenNow, openNow);
        case Type::CONFIRM: return enableButton(BtnComfirm, [this] { Close(); });
        default: return;
    }
}

void PanelBoxPopup::SetUI() {
    const CRefChestInfo* row = ChestRow();
    if (!row) return;
    const CRefChestInfo& chest = *row;
    const auto* goldRows = DataManager::GetRefGoldProb(chest.GoldGroupID);
    // The smallest amount in the chest's gold group: rows with 120, 80 and 200 give 80. The test
    // for an empty list is needed because min must not be called on one.
    const int32_t leastGold =
        goldRows && !goldRows->empty() ? std::ranges::min(*goldRows, {}, &CRefGoldProb::Amount).Amount : 0;
    labelChestName->SetTerm(chest.ChestName);
    labelMinGold->SetText(Format("{0:n0}", leastGold));
    labelTotalItemCount->SetText(Format("x{0}", chest.TotalAmount));
    ShowChest(texIconTop, texIconBottom, m_chestID, 2);
    SetGuarantees(chest);

    labelOtherBoxUnlockingCost->SetText(Format("{0:n0}", chest.OpenCost));
    // The tutorial chest is announced as opening instantly. For others OpenTime is in minutes, so
    // 180 becomes 10,800 seconds.
    if (m_chestID == ConfigValue("TutorialChestRewardID"))
        labelStartUnlockTime->SetTerm("BoxBtnOpenInstantly");
    else
        labelStartUnlockTime->SetText(CommonDefine::GetSimpleTimeText(TimeSpan::OfSeconds(chest.OpenTime * 60.0)));
    if (m_popupType != Type::SHOP) return;
    // This label has two uses: the offer's price here, and in OnUpdate the price of opening now
    // when adverts are off.
    labelBuyCash->SetText(Format("{0:N0}", m_offer.price));
    Show(objBonusRate, m_offer.bonusRate > 0);
    labelBonusRate->SetTerm("EquipmentBonusText", Format("{0:n0}", m_offer.bonusRate));
}

// Shows the two best grades that the chest guarantees, the better one last.
void PanelBoxPopup::SetGuarantees(const CRefChestInfo& chest) {
    std::vector<std::pair<int32_t, EEquipGrade>> guarantees;
    for (const auto& [amount, grade] :
         {std::pair(chest.MinRareAmount, EEquipGrade::Rare), std::pair(chest.MinEpicAmount, EEquipGrade::Epic),
          std::pair(chest.MinLegendAmount, EEquipGrade::Legend)})
        if (amount > 0) guarantees.emplace_back(amount, grade);
    // The list runs from Rare to Legend, so the first entry is the lowest. With 5 Rare, 2 Epic and
    // 1 Legend, Rare is dropped and the popup shows x2 and x1.
    if (guarantees.size() > 2) guarantees.erase(guarantees.begin());
    // Fills up to two entries with an amount of 0, which SetGuarantee hides. A chest that
    // guarantees only Rare items thus uses just the first place.
    guarantees.resize(2);
    SetGuarantee(m_minGuarantee_1, guarantees[0].first, guarantees[0].second);
    SetGuarantee(m_minGuarantee_2, guarantees[1].first, guarantees[1].second);
    if (uiGridGuarantee) uiGridGuarantee->Reposition();
}

void PanelBoxPopup::SetGuarantee(const ChestBoxMinGuarantee& guarantee, int32_t amount, EEquipGrade grade) {
    Show(guarantee.objContents, amount > 0);
    if (amount <= 0) return;
    guarantee.labelValue->SetText(Format("x{0:n0}", amount));
    WriteInGradeColor(guarantee.labelGrade, EquipmentManager::GetGrade(int32_t(grade)), int32_t(grade));
    guarantee.spIcon->SetSprite(GradeSprite("IconLevel", int32_t(grade)));
}

// Reads the chest's record each frame, since watching a video shortens the time.
void PanelBoxPopup::OnUpdate() {
    if (m_popupType != Type::UNLOCKING || m_isUnlocked) return;
    const auto& chests = ChestManager::Instance().GetListWinChestInfo();
    const auto winChest = std::ranges::find(chests, m_chestSlot, &CWinChestInfo::Slot);
    // The slot alone isn't enough, as it could hold a different chest. Without a match the last
    // known time stays in use.
    if (winChest != chests.end() && winChest->ChestID == m_chestID) m_openTime = winChest->OpenTime;
    const TimeSpan timeLeft = QueltoNetwork::GetRemainTime(m_openTime);
    m_isUnlocked = timeLeft.TotalSeconds() <= 0;
    // Runs once per opening, because m_isUnlocked ends later calls at the top. The paid and video
    // buttons give way to the open button.
    if (m_isUnlocked) {
        labelUnlockingTime->SetText("-");
        for (const auto& button : {BtnCash, BtnAD, BtnOnlyCash}) Show(button, false);
        Show(BtnOpen);
        // The time is up, so unlike openNow in Init this request doesn't ask to reduce it.
        Clicked(BtnOpen).Set(this, [this] { OpenNow(EOpenChestOptions::Retry); });
        PointHandInTutorial(BtnOpen);
        return;
    }
    labelUnlockingTime->SetText(TimeLeft(timeLeft));
    labelReduceTime->SetText(TimeLeft(TimeSpan::OfSeconds(SecondsSavedByAd(timeLeft))));
    const CRefChestInfo* chest = ChestRow();
    if (!chest) return;
    // Must match the button chosen in Init: labelOpenCash goes with BtnCash and labelBuyCash with
    // BtnOnlyCash. The price depends on the time left and is therefore written each frame.
    const Maybe<Label>& priceLabel = HasAdverts() ? labelOpenCash : labelBuyCash;
    priceLabel->SetText(Format("{0:n0}", OpenNowPrice(*chest, timeLeft)));
}

// -- requests

void PanelBoxPopup::StartUnlock() {
    // A second tap before the answer would send the request twice.
    if (Waiting::HasWait(*this)) return;
    AwaitAnswer(
        Network().OnUnlockWinChestAck, this, [this](EErrorCode code) { OnUnlockWinChestAck(code); },
        [this] { OutNow(); });  // closes if no answer arrives: the home screen shows whether the unlocking has begun
    Network().UnlockWinChestReq(m_chestSlot);
}

// Shared by OpenNow and RewardAds, as either request can end with an opened chest.
void PanelBoxPopup::AwaitChest() {
    AwaitAnswer(Network().OnOpenChestAck, this,
                [this](const auto& info, EErrorCode code) { OnOpenChestAck(info, code); });
}

void PanelBoxPopup::OpenNow(EOpenChestOptions options) {
    if (Waiting::HasWait(*this)) return;
    AwaitChest();
    Network().OpenChestReq(EChestType::Win, m_chestSlot, options);
}

// Asks the server to shorten the unlocking time after a video. If it opens the chest instead, shows the rewards.
void PanelBoxPopup::RewardAds() {
    AwaitChest();
    // Two answers are possible, and each one ends the wait for the other: this one if the time was
    // only shortened, OnOpenChestAck if the chest was opened. A wait left over would keep the
    // popup from closing.
    AwaitAnswer(Network().OnReduceOpenWinChestTimeAck, this,
                [this](EErrorCode) { StopAwaitingAnswer(Network().OnOpenChestAck, this); });
    Network().ReduceOpenWinChestTimeReq(m_chestSlot);
}

void PanelBoxPopup::OnUnlockWinChestAck(EErrorCode code) {
    // After a refusal the popup stays open, so the player can try again.
    if (code != EErrorCode::SUCCESS) return UIPopupPanelManager::Instance().SetNoticeError(int(code));
    m_callBack();
    OutNow();
}

void PanelBoxPopup::OnOpenChestAck(const std::optional<CChestRewardInfo>& info, EErrorCode code) {
    StopAwaitingAnswer(Network().OnReduceOpenWinChestTimeAck, this);
    if (code != EErrorCode::SUCCESS || !info) return;  // QueltoNetwork reports failures to the player
    PlaySound(audioBuy);
    // Removed here so that the chest no longer counts as won once its rewards are shown.
    ChestManager::Instance().RemoveWinChestInfo(m_chestSlot);
    OutNow();
    const bool isTutorialChest = m_chestID == ConfigValue("TutorialChestRewardID");
    // Finish is called for the tutorial chest only, and what it returns runs after the rewards
    // have been shown. Other chests pass an empty follow-up.
    const FollowUp onEnd = isTutorialChest ? PanelTutorialWinChest::Finish() : FollowUp();
    RevealChest(*info, m_eChestType, onEnd, m_chestSlot);
}
