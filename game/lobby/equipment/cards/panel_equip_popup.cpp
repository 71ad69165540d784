/*
 * Hosts the card of one item together with its 3D model. Init stores the arguments, OnIn passes
 * them to m_uiPanelEquip and starts the model, and the viewer reports back through
 * OnViewerCompleted. Equipment and language changes redraw the card through RefreshCard, but not
 * while the card is running, and the back button respects the same state.
 */
#include "game/lobby/equipment/cards/panel_equip_popup.h"

#include <algorithm>

#include "game/managers/state/equipment_manager.h"
#include "game/managers/state/shop_manager.h"
#include "ui/texts.h"
#include "ui/touch_area.h"

COMPONENT(PanelEquipPopup, UIPopupPanel)

void PanelEquipPopup::Init(int32_t equipID, int32_t equipLevel, EEquipSlot slot, IsDailyOffer isDailyOffer,
                           EEquipType equipType, int32_t buyCount) {
    m_equipID = equipID;
    m_equipLevel = equipLevel;
    m_equipSlot = slot;
    m_isCuration = isDailyOffer;
    m_equipType = equipType;
    m_buyCount = buyCount;
}

void PanelEquipPopup::OnEnable() {
    Listen(EquipmentManager::Instance().OnNotifyEquipInfoEvent, &PanelEquipPopup::OnNotifyEquipInfo);
    Listen(Texts::OnLanguageChanged, &PanelEquipPopup::RefreshCard);
}

void PanelEquipPopup::OnIn(bool) {
    Clicked(m_btnOk).Set(this, [this] { OutNow(); });
    ShowModel();
    if (!m_uiPanelEquip) return;
    std::optional<UIPanelEquip::CurationData> curation;
    // The optional stays empty for an ordinary item, so the type and the purchase count reach the
    // card only for a daily offer.
    if (m_isCuration) curation = {m_equipType, m_buyCount};
    m_uiPanelEquip->Init(m_equipID, m_equipLevel, m_equipSlot, curation);
}

void PanelEquipPopup::ShowModel() {
    Show(objLoading);
    ShowPicture(false);
    // Without a viewer no completion would be reported, and the loading mark would stay, so the
    // last step is called directly.
    if (m_3dViewer)
        m_3dViewer->Play(m_equipID, {this, &PanelEquipPopup::OnViewerCompleted});
    else
        OnViewerCompleted();
}
void PanelEquipPopup::OnViewerCompleted() {
    const Ref<Object> stage = m_3dViewer ? m_3dViewer->m_tweenRotation->Host() : nullptr;
    Show(objLoading, false);
    // A loaded model lies two levels below the stage, as a child of its first child. If either
    // level is empty, the picture is shown. The tests must keep this order, because Child(0) needs
    // a stage that has children.
    ShowPicture(!stage || stage->Count() == 0 || stage->Child(0)->Count() == 0);
}
// The picture replaces a model that can't be loaded.
void PanelEquipPopup::ShowPicture(bool isShown) {
    if (m_uiPanelEquip) Show(m_uiPanelEquip->spIcon, isShown);
}

void PanelEquipPopup::RefreshCard() {
    if (m_uiPanelEquip && !m_uiPanelEquip->IsRuning()) m_uiPanelEquip->Refresh();
}

void PanelEquipPopup::OnNotifyEquipInfo(CommonDefine::eNotifyEquipInfoType change) {
    // The shop is told about a level-up even when RefreshCard then skips the card because it is
    // running.
    if (change == CommonDefine::eNotifyEquipInfoType::LEVELUP) ShopManager::Instance().onEquipItemRefresh();
    RefreshCard();  // a new login may show that the item has been equipped, although the answer was lost
}

void PanelEquipPopup::OnBackButton() {
    // A running card swallows the back button, except in the level-up's closing state, where back
    // ends the level-up and not the popup.
    if (!m_uiPanelEquip || !m_uiPanelEquip->IsRuning()) return UIPopupPanel::OnBackButton();
    if (m_uiPanelEquip->IsLevelUpOutState()) m_uiPanelEquip->OnLevelUpOut();
}

void PanelEquipPopup::MakePixelPerfect(const Ref<Sprite>& icon, float size) {
    if (!icon || size <= 0) return;
    icon->TakeNativeSize();
    // The 1 avoids a division by zero for a sprite without a size. For a size of 200, a 400 by 300
    // sprite gets the scale 0.5 and becomes 200 by 150.
    const float scale = size / float(std::max({icon->width, icon->height, 1}));
    icon->SetWidth(int(float(icon->width) * scale));
    icon->SetHeight(int(float(icon->height) * scale));
    icon->Host()->SetLocalScale({1, 1, 1});
}
