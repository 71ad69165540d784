// Compares an item with the one that is equipped in its slot.
#pragma once
#include "game/lobby/equipment/cards/ui_equip_compare_info.h"
#include "game/lobby/equipment/cards/ui_equip_compare_stat.h"
#include "game/screens/ui_popup_panel.h"

class PanelEquipComparePopup : public UIPopupPanel {
public:
    Ref<Object> BtnClose;
    Ref<UIEquipCompareInfo> uiEquiped, uiEquipCompare;
    // The table has a layout for 8 or more rows (A), one for 6 or 7 (B), and one for fewer (C).
    Ref<UIEquipCompareStat> uiEquipCompareStat_A, uiEquipCompareStat_B, uiEquipCompareStat_C;
    FIELDS(BtnClose, uiEquiped, uiEquipCompare, uiEquipCompareStat_A, uiEquipCompareStat_B, uiEquipCompareStat_C)

    void Init(int32_t equipID, int32_t equipLevel, EEquipSlot slot);  // call it before the popup opens
    void OnIn(bool isFirstCall) override;
    void OnBackButton() override { OutNow(); }

private:
    void SetEquippedItem();
    void SetComparedItem();
    void SetStat();
    void BindButtons(const Ref<UIEquipCompareInfo>& card);
    void Equip();
    void LevelUp(Ref<UIEquipCompareInfo> card);
    void ShowLevelUp(const UIEquipCompareInfo& card);
    void LevelUpEffectCallBack(int32_t equipID);
    void BuyPack(Ref<UIEquipCompareInfo> card, int32_t count);

    int32_t m_equipID = 0, m_equipLevel = 0;
    EEquipSlot m_slotType{};
};
