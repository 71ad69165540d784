// The inventory tab: the equipped items, the selected one in 3D, and the items that fit into its slot.
#pragma once
#include "core/flag.h"
#include "game/lobby/equipment/equip_3d_viewer.h"
#include "game/lobby/equipment/ui_outgame_equip_category.h"
#include "game/screens/ui_popup_panel.h"

class SelectEquipmentViewer;

class PanelEquip : public UIPopupPanel {
public:
    struct EquipSlotGradeColor {
        Color Top, Bottom;
        FIELDS(Top, Bottom)
    };
    std::vector<Ref<UIOutgameEquipSlot>> m_uiEquippedEquipmentSlot;
    Ref<UIOutgameEquipCategory> m_uiEquipCategory;
    Ref<Object> m_lockArenaInfo;
    Ref<Equip3DViewer> m_equip3dViewer;
    Ref<Picture> m_textureCar, m_textureEquip;
    std::vector<EquipSlotGradeColor> arrEquipGradeColor;  // background of the category's cells by grade, Normal first
    FIELDS(m_uiEquippedEquipmentSlot, m_uiEquipCategory, m_lockArenaInfo, m_equip3dViewer, m_textureCar, m_textureEquip,
           arrEquipGradeColor)

    void SetCategoryType(EEquipSlot slot) { m_currentSlotType = slot; }  // selected when the tab opens
    EEquipSlot CurrentSlottype() const { return m_currentSlotType; }
    void SetNewMark(EEquipSlot slot, int32_t id, bool isShown);  // the "new" badge of the item's cell, if any
    static constexpr UIOutgameEquipSlot::IsRefresh REFRESH = true;
    void CallBackBtnEquippedEquipment(EEquipSlot slot, UIOutgameEquipSlot::IsRefresh isRefresh);

    void OnIn(bool isFirstCall) override;
    void OnBackButton() override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Ref<UIOutgameEquipSlot> CellOf(EEquipSlot slot) const;
    void InitEquippedEquipmentSlot();
    void SetWeaponEquip();
    void ShowBadges(EEquipSlot slot);
    void OnNotifyEquipInfo();

    void Change3DViewer();
    void ShowVehicle();
    void ReturnVehicle();
    void BorrowVehicle(Ref<Object> vehicle);
    void ChangeVehicleParent(const Ref<Object>& parent);

    Ref<SelectEquipmentViewer> m_figure;  // the lobby's character; this screen borrows its vehicle
    Ref<Object> m_vehicleTrans;           // the borrowed vehicle, or null
    Ref<Object> goPos;                    // the borrowed vehicle's parent
    EEquipSlot m_currentSlotType = EEquipSlot::Weapon1;
};
