// The card of one item, at the right edge. It doesn't darken the screen that opened it.
#pragma once
#include "core/flag.h"
#include "game/lobby/equipment/cards/ui_panel_equip.h"
#include "game/lobby/equipment/equip_3d_viewer.h"
#include "game/net/protocol/enums.h"
#include "game/refdata/common_enums.h"
#include "game/screens/ui_popup_panel.h"

class PanelEquipPopup : public UIPopupPanel {
public:
    Ref<UIPanelEquip> m_uiPanelEquip;
    Ref<Equip3DViewer> m_3dViewer;
    Ref<Object> m_btnOk, objLoading;
    FIELDS(m_uiPanelEquip, m_3dViewer, m_btnOk, objLoading)
    OPERATIONS(OnBackButton)

    using IsDailyOffer = Flag<struct IsDailyOfferTag>;
    static constexpr IsDailyOffer DAILY_OFFER = true;
    // Call it before the popup opens. Only the shop's daily offer needs `equipType` and `buyCount`, today's purchases.
    void Init(int32_t equipID, int32_t equipLevel, EEquipSlot slot, IsDailyOffer isDailyOffer = false,
              EEquipType equipType = EEquipType::None, int32_t buyCount = 0);
    static void MakePixelPerfect(const Ref<Sprite>& icon, float size);  // `size` is the longer side

    void OnIn(bool isFirstCall) override;
    void OnBackButton() override;

protected:
    void OnEnable() override;

private:
    void ShowModel();
    void OnViewerCompleted();
    void ShowPicture(bool isShown);
    void RefreshCard();  // unless it waits for an answer or shows a level-up
    void OnNotifyEquipInfo(CommonDefine::eNotifyEquipInfoType change);

    int32_t m_equipID = 0, m_equipLevel = 0;
    EEquipSlot m_equipSlot{};
    bool m_isCuration = false;
    EEquipType m_equipType{};
    int32_t m_buyCount = 0;
};
