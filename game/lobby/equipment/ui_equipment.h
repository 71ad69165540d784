// An older equipment view: stacked lists, cells for equipped items, and a choice of cars. Not used yet.
#pragma once
#include "game/lobby/equipment/ui_equipment_list.h"

class UIEquipment : public MonoBehaviourObject {
public:
    using ItemData = EquipmentItemData;
    struct EquipmentData {
        Ref<Object> Button;
        Maybe<Sprite> Image;
        Maybe<Label> Level, Count;
        FIELDS(Button, Image, Level, Count)
    };
    Ref<Object> buttonCancel;
    Maybe<Label> labelCarName;
    Ref<Object> buttonSelectLeft, buttonSelectRight, buttonWeapon_1, buttonWeapon_2, buttonWeaponCancel;
    std::vector<EquipmentData> equipmentData;  // one per equipment slot, from the helmet to the third weapon
    std::vector<Ref<UIEquipmentList>> equipmentList;
    std::vector<Ref<Object>> objectDrag;
    FIELDS(buttonCancel, labelCarName, buttonSelectLeft, buttonSelectRight, buttonWeapon_1, buttonWeapon_2,
           buttonWeaponCancel, equipmentData, equipmentList, objectDrag)
    OPERATIONS(Init, Play)

    void Init();  // fills the lists from the tables
    void Play() {}
    void AllUnSelelct();
    void ActvieSelectWeapon(bool isActive);
    void ChangeList(CommonDefine::eEquipmentType type);  // brings its list to the front

protected:
    void OnWake() override;

private:
    void SelectCar(int step);
    void OnChangeEquipment(MessageData::ChangeEquipment message);
    void OnSelectWeapon(MessageData::SelectWeapon message);
    Routine MoveLists(size_t count);

    int m_selectCarID = 0, m_carMaxIndex = 0;
    int32_t m_selectWeaponID = 0;
    CommonDefine::eEquipmentListType m_selectWeaponListType{};
    bool m_isWaitingWear = false;
};
