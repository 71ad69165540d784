// The older equipment view's lists, one for each kind of equipment, and their rows. Not used yet.
#pragma once
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "game/lobby/equipment/message_data.h"
#include "ui/label.h"
#include "ui/layout.h"
#include "ui/scroll_view.h"
#include "ui/sprite.h"

class CustomDragScrollView;

struct EquipmentItemData {
    int32_t ID = 0;
    std::string ImageName, Name;
    int32_t Level = 0, Count = 0, MaxCount = 0;
};

class UIEquipmentItem : public MonoBehaviourObject {
public:
    using eEquipmentListType = CommonDefine::eEquipmentListType;
    using eEquipmentType = CommonDefine::eEquipmentType;
    Ref<Object> buttonSelect;
    Ref<Sprite> spriteSelect;
    Maybe<Sprite> spriteIcon;
    Maybe<Label> labelLevel, labelCount;
    Ref<Object> buttonUpgrade, buttonInformation, buttonWear, buttonRelieve;
    Ref<Grid> table;
    FIELDS(buttonSelect, spriteSelect, spriteIcon, labelLevel, labelCount, buttonUpgrade, buttonInformation, buttonWear,
           buttonRelieve, table)

    void Init(const EquipmentItemData& data, eEquipmentListType listType, int32_t id,
              const std::vector<Ref<ScrollView>>& views);
    // Takes the slot as an argument because a row's list type alone doesn't give it:
    // eEquipmentListType and eEquipmentType are separate enums, and the row stores one value of
    // each.
    void Play(eEquipmentType type);  // puts this item into the given equipment slot
    void UnSelelct();
    // Returns 0 until m_id has been set, since that is its starting value.
    int32_t ID() const { return m_id; }

protected:
    void OnWake() override;

private:
    void OnSelect();
    void OnWear();
    void OnTakeOff();
    void Equip(eEquipmentType type);
    void Unequip();
    void OnSelectEquipment(MessageData::SelectEquipment message);
    void OnSelectWeapon(MessageData::SelectWeapon message);
    void OnChangeEquipment(MessageData::ChangeEquipment message);
    // Derived from m_type alone, so there is no second flag to keep in step. A new row starts with
    // NONE and therefore counts as not equipped.
    bool IsEquipped() const { return m_type != eEquipmentType::NONE; }

    // The element type is only forward-declared in this header. Code that reaches the members of
    // these views needs the class's full definition.
    std::vector<Ref<CustomDragScrollView>> m_drag;
    eEquipmentListType m_listType{};
    int32_t m_id = 0;
    eEquipmentType m_type = eEquipmentType::NONE;
    // Kept apart from m_type, so a row can be selected without being equipped, and equipped
    // without being selected.
    bool m_isSelect = false;
    // Held by value: the row has a record of its own, which doesn't follow later changes to the
    // caller's data.
    EquipmentItemData m_itemData;
};

class UIEquipmentList : public MonoBehaviourObject {
public:
    Ref<UIEquipmentItem> originalObject;
    Ref<Grid> grid;
    std::vector<Ref<ScrollView>> scrollView;
    Ref<DrawLayer> panel;
    FIELDS(originalObject, grid, scrollView, panel)
    OPERATIONS(Play)

    void Init(CommonDefine::eEquipmentListType type, const std::vector<EquipmentItemData>& items);
    void Play(const std::vector<int32_t>& ids);  // equips the items with these ids
    CommonDefine::eEquipmentListType Type() const { return m_type; }
    // Returns the list's own vector, not a copy. The reference is valid only while the list lives,
    // and iterators into it break if rows are added or cleared.
    const std::vector<Ref<UIEquipmentItem>>& ItemList() const { return m_itemList; }
    int Depth() const;  // drawing depth of the first scroll view
    void Depth(int value);

private:
    std::vector<Ref<UIEquipmentItem>> m_itemList;
    CommonDefine::eEquipmentListType m_type = CommonDefine::eEquipmentListType::None;
};
