// UIPanelEquip: the card's requests to the server, and the handling of the answers.
#include "game/lobby/equipment/cards/ui_panel_equip.h"

#include "game/foundation/frame_routines.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/shop_manager.h"
#include "game/screens/answers.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "ui/touch_area.h"

static QueltoNetwork& Network() { return QueltoNetwork::Instance(); }

UIPopupPanel& UIPanelEquip::Popup() const { return *Host()->Above<UIPopupPanel>(); }
// Asks about the slot from SlotToEquip, the one that Equip() sends, which need not be m_SlotType
// itself.
bool UIPanelEquip::IsEquipped() const { return IsEquippedIn(SlotToEquip(m_SlotType), m_EquipID); }

void UIPanelEquip::BindButtons() {
    const auto bindButton = [this](const Ref<Object>& button, void (UIPanelEquip::*call)()) {
        // The check runs at each tap, not when the button is bound. It drops taps while an answer
        // is pending, so a double tap doesn't send two requests, and while a level-up is shown.
        Clicked(button).Set(this, [=, this] {
            if (!IsRuning()) (this->*call)();
        });
    };
    bindButton(m_btnEquip, &UIPanelEquip::Equip);
    bindButton(BtnEquipLimited, &UIPanelEquip::Equip);
    bindButton(m_btnUpgrade, &UIPanelEquip::LevelUp);
    bindButton(BtnConfirm, &UIPanelEquip::ClosePopup);
    bindButton(NoConsumableBuy.Btn, &UIPanelEquip::BuyDailyOffer);
    bindButton(ConsumableBuy_1.Btn, &UIPanelEquip::BuySmallPack);
    bindButton(ConsumableBuy_2.Btn, &UIPanelEquip::BuyLargePack);
    // Bound without that check, because m_isLevelUp is still true when this button appears and the
    // tap that ends the level-up would be ignored.
    Clicked(BtnLevelUpOut).Set(this, [this] { OnLevelUpOut(); });
}

void UIPanelEquip::ClosePopup() { Popup().Out(); }

// -- equipping

void UIPanelEquip::Equip() {
    // For an equipped item the button just closes the card, without a request.
    if (IsEquipped()) return Popup().Out();
    // The handler is registered before the request goes out, so that even an immediate answer
    // finds it. The other requests keep the same order.
    AwaitAnswer(Network().OnAttachEquipAck, this, [this](EErrorCode code) {
        if (code == EErrorCode::SUCCESS) return Popup().OutNow();
        UIPopupPanelManager::Instance().SetNoticeError(int(code));
    });
    Network().AttachEquipReq(SlotToEquip(m_SlotType), m_EquipID);
}

// -- level-up

void UIPanelEquip::LevelUp() {
    AwaitAnswer(Network().OnLevelUpEquipAckEvent, this, [this](EErrorCode code, int32_t) {
        if (code == EErrorCode::SUCCESS) return PlayLevelUp();
        ShowRefusal(code);
    });
    Network().LevelUpEquipReq(m_EquipID);
}

// The wait covers the time up to the answer. From then on m_isLevelUp takes over, until Init
// clears it at the end of the outro.
bool UIPanelEquip::IsRuning() const { return m_isLevelUp || Waiting::HasWait(*this); }

void UIPanelEquip::PlayLevelUp() {
    m_isLevelUp = true;
    for (const Ref<UIEquipStatNormalInfo>& row : m_infoList) row->PlayEffectBG();
    // m_state and m_EquipLevel still describe the item before the level-up, since the card isn't
    // filled again until the outro is over. The animation therefore gets the old card count, cost
    // and level.
    Restart("LevelUp", ::PlayLevelUp(this, {.player = aniEquipPopup,
                                            .clip = "EquipLevelUp",
                                            .sound = audioLevelUp,
                                            .readyMark = m_equipUpgradeEffect,
                                            .cards = m_cardAmount,
                                            .level = labelEquipLevel,
                                            .rows = m_infoList,
                                            .ownedCards = m_state.count,
                                            .requiredCards = m_state.level.cards,
                                            .oldLevel = m_EquipLevel,
                                            .closeButton = BtnLevelUpOut}));
}

bool UIPanelEquip::IsLevelUpOutState() const { return BtnLevelUpOut && BtnLevelUpOut->IsActive(); }

void UIPanelEquip::OnLevelUpOut() {
    // Hidden first, so that a second tap can't start the outro again. The other buttons stay
    // blocked, as m_isLevelUp is still set.
    Show(BtnLevelUpOut, false);
    for (const Ref<UIEquipStatNormalInfo>& row : m_infoList) row->PlayEffectBG(UIEquipStatNormalInfo::ALREADY_HIDDEN);
    Restart("LevelUp", PlayLevelUpOutro());
}
Routine UIPanelEquip::PlayLevelUpOutro() {
    co_await Utility::CoPlayCallback(aniEquipPopup, "EquipLevelUpOutro");
    // Has to be the last step: Init stops the routine named "LevelUp", which is this one. A card
    // opened at level 4 is filled again at level 5.
    ShowAtLevel(m_EquipLevel + 1);
}

void UIPanelEquip::ShowAtLevel(int32_t level) {
    // The stored count is from the time the card was opened or last filled, so it is read again;
    // otherwise the offer would keep the previous purchase's price.
    if (m_curationData) m_curationData->BuyCount = ShopManager::Instance().GetBuyCount(m_EquipID);
    Init(m_EquipID, level, m_SlotType, m_curationData);
}

// -- buying

void UIPanelEquip::BuyPack(int32_t count) {
    AwaitAnswer(Network().OnBuyWeaponAck, this, [this](EErrorCode code) {
        if (code != EErrorCode::SUCCESS) return ShowRefusal(code);
        Refresh();
        OnPackBought(m_EquipID, m_SlotType);
    });
    Network().BuyWeaponReq(m_EquipID, count);
}

// QueltoNetwork informs the player if the purchase fails.
void UIPanelEquip::BuyDailyOffer() {
    if (!m_curationData) return;
    AwaitAnswer(Network().OnBuyEquipAck, this, [this](EErrorCode code) {
        // Too little gold or cash closes the card; other errors leave it open and unchanged.
        if (code == EErrorCode::NOT_ENOUGH_GOLD || code == EErrorCode::NOT_ENOUGH_CASH) return Popup().Out();
        if (code != EErrorCode::SUCCESS) return;
        // Must come before Refresh(), which reads the count back to find the next price.
        ShopManager::Instance().AddBuyCount(m_EquipID);
        ShopManager::Instance().Save();
        Refresh();
    });
    // Purchases are numbered from 1: after two today, this asks for number 3, the same number that
    // ShowDailyOffer() used for the price.
    ShopManager::Instance().BuyEquip(m_EquipID, m_curationData->BuyCount + 1);
}
