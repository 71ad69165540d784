/*
 * Rows of equippable items that agree on selection and wearing by messages alone, without knowing
 * each other. Every row hears each message, including its own, and compares list, ID and slot with
 * its own state to decide whether to change. Most items are worn at once, but those in the
 * `Weapon_1` list first wait for the player to choose a slot. The list itself fills the rows,
 * equips them by ID and sets the drawing depth.
 */
#include "game/lobby/equipment/ui_equipment_list.h"

#include "core/text.h"
#include "game/kit/rows.h"
#include "game/rules/common_define.h"
#include "game/screens/custom_drag_scroll_view.h"
#include "ui/touch_area.h"

COMPONENT(UIEquipmentItem, MonoBehaviourObject)
COMPONENT(UIEquipmentList, MonoBehaviourObject)

using namespace CommonDefine;

static constexpr const char *SELECT_NAME = "UI_Frame_Dark_Transparent", *WEAR_NAME = "UI_Frame_Transparent";

static eEquipmentType ChangeType(eEquipmentListType type) {
    // These two list types have no equipment slot here, so they never reach the conversion.
    return type == eEquipmentListType::None || type == eEquipmentListType::Vehicle ? eEquipmentType::NONE
                                                                                   : ConvertEqupType(type, 0);
}

static void ShowFrame(const Ref<Sprite>& frame, const char* name) {
    Show(frame, name != nullptr);
    if (frame && name) frame->SetSprite(name);
}

// -- a row

void UIEquipmentItem::OnWake() {
    // Collects the drag views in component order; `Init` pairs them with the list's scroll views
    // by index.
    for (const Ref<Component>& part : Host()->Components())
        if (const Ref<CustomDragScrollView> dragView = part.As<CustomDragScrollView>()) m_drag.push_back(dragView);
    Clicked(buttonSelect).Set(this, &UIEquipmentItem::OnSelect);
    Clicked(buttonUpgrade).Set(this, &UIEquipmentItem::UnSelelct);
    Clicked(buttonInformation).Set(this, &UIEquipmentItem::UnSelelct);
    Clicked(buttonWear).Set(this, &UIEquipmentItem::OnWear);
    Clicked(buttonRelieve).Set(this, &UIEquipmentItem::OnTakeOff);
    MessageData::EventOf<MessageData::SelectEquipment>().Add(this, &UIEquipmentItem::OnSelectEquipment);
    MessageData::EventOf<MessageData::SelectWeapon>().Add(this, &UIEquipmentItem::OnSelectWeapon);
    MessageData::EventOf<MessageData::ChangeEquipment>().Add(this, &UIEquipmentItem::OnChangeEquipment);
}

void UIEquipmentItem::Init(const EquipmentItemData& data, eEquipmentListType listType, int32_t id,
                           const std::vector<Ref<ScrollView>>& views) {
    m_itemData = data;
    m_listType = listType;
    m_id = id;
    // Stops at the shorter of the two, so surplus drag views keep the scroll view they had.
    for (size_t i = 0; i < std::min(m_drag.size(), views.size()); ++i) m_drag[i]->scrollView = views[i];
    spriteIcon->SetSprite(data.ImageName);
    labelLevel->SetTerm(data.Name);  // shown instead of a level, which this view doesn't have
    labelCount->SetText(Format("{0}/{1}", data.Count, data.MaxCount));
    if (IsEquipped() || m_isSelect) Unequip();  // a reused row starts like a new one
}

void UIEquipmentItem::OnSelect() {
    // Closes a slot choice that may still be open for another weapon.
    MessageData::Publish(MessageData::SelectWeapon{.Step = MessageData::SelectWeapon::StepType::Cancel});
    if (!m_isSelect) {
        ShowFrame(spriteSelect, SELECT_NAME);
        Show(buttonUpgrade, false);
        Show(buttonInformation, true);
        Show(buttonWear, !IsEquipped());
        Show(buttonRelieve, IsEquipped());
        // The set of visible buttons has just changed, so the table must lay them out again.
        if (table) table->Reposition();
    }
    // Must change before the message goes out, because this row receives it too. On the first
    // click the row is then selected and matches the message, so it stays open; on the second it
    // is no longer selected, and the matching list makes it close.
    m_isSelect = !m_isSelect;
    MessageData::Publish(MessageData::SelectEquipment{.Type = m_listType, .ID = m_id});
}

void UIEquipmentItem::UnSelelct() {
    m_isSelect = false;
    // A worn item keeps a frame after it is deselected, but a different one.
    ShowFrame(spriteSelect, IsEquipped() ? WEAR_NAME : nullptr);
    for (const Ref<Object>& button : {buttonUpgrade, buttonInformation, buttonWear, buttonRelieve}) Show(button, false);
}

void UIEquipmentItem::Equip(eEquipmentType type) {
    // Set before `UnSelelct`, which chooses the frame by whether the row is equipped.
    m_type = type;
    UnSelelct();
    // Fills the cell in `UIEquipment` and, outside the two weapon slots, makes the row that held
    // this slot give it up.
    MessageData::Publish(MessageData::ChangeEquipment{.Type = m_type,
                                                      .ID = m_id,
                                                      .ImageName = m_itemData.ImageName,
                                                      .Level = m_itemData.Level,
                                                      .Count = m_itemData.Count,
                                                      .MaxCount = m_itemData.MaxCount});
}

void UIEquipmentItem::Unequip() {
    // Sends no message. When another item takes the slot, an "empty" message from here could wipe
    // the cell that item has just filled.
    m_type = eEquipmentType::NONE;
    UnSelelct();
}

void UIEquipmentItem::Play(eEquipmentType type) { Equip(type); }

void UIEquipmentItem::OnWear() {
    if (m_listType != eEquipmentListType::Weapon_1) return Equip(ChangeType(m_listType));
    // Only asks for a slot. The row is equipped later, when `Selected` comes back with its ID.
    MessageData::Publish(
        MessageData::SelectWeapon{.ID = m_id, .Type = m_listType, .Step = MessageData::SelectWeapon::StepType::Start});
    UnSelelct();
}

void UIEquipmentItem::OnTakeOff() {
    // The message needs the slot in `m_type`, so it goes out before `Unequip` clears it.
    MessageData::Publish(MessageData::ChangeEquipment{.Type = m_type, .ID = -1});
    Unequip();
}

void UIEquipmentItem::OnSelectEquipment(MessageData::SelectEquipment message) {
    const bool isSameList = message.Type == m_listType, isSameItem = message.ID == m_id;
    // A selected row stays open only if both list and ID match. An unselected one is reset if
    // either matches, which also hides the buttons of a row just clicked shut.
    if (message.IsAllUnSelect || (m_isSelect ? !(isSameList && isSameItem) : isSameList || isSameItem)) UnSelelct();
}

void UIEquipmentItem::OnSelectWeapon(MessageData::SelectWeapon message) {
    using Weapon = MessageData::SelectWeapon;
    if (message.Step != Weapon::StepType::Selected || message.State == Weapon::StateType::Cancel ||
        message.Type != m_listType)
        return;
    const eEquipmentType slot =
        message.State == Weapon::StateType::Weapon_1 ? eEquipmentType::WEAPON_1 : eEquipmentType::WEAPON_2;
    // If A is in weapon slot 1 and the player puts B there, B equips itself and A, whose `m_type`
    // equals the slot, gives it up. A weapon in slot 2 isn't affected.
    if (message.ID == m_id)
        Equip(slot);
    else if (m_type == slot)
        Unequip();
}

void UIEquipmentItem::OnChangeEquipment(MessageData::ChangeEquipment message) {
    // `OnSelectWeapon` settles who holds these two slots.
    if (message.Type == eEquipmentType::WEAPON_1 || message.Type == eEquipmentType::WEAPON_2) return;
    // When helmet 15 replaces helmet 12, row 12 gives up the slot and row 15 keeps it because the
    // ID is its own.
    if (IsEquipped() && message.Type == m_type && message.ID != m_id) Unequip();
}

// -- a list

void UIEquipmentList::Init(eEquipmentListType type, const std::vector<EquipmentItemData>& items) {
    m_type = type;
    FillRows(m_itemList, originalObject, grid, items.size(),
             [&](UIEquipmentItem& row, size_t i) { row.Init(items[i], type, items[i].ID, scrollView); });
}

void UIEquipmentList::Play(const std::vector<int32_t>& ids) {
    // IDs without a row are ignored. Each match announces itself like an item the player puts on,
    // so the equipped cells are filled as well.
    for (const int32_t id : ids)
        for (const Ref<UIEquipmentItem>& item : m_itemList)
            if (item && item->ID() == id) item->Play(ChangeType(m_type));
    if (grid) grid->Reposition();
}

int UIEquipmentList::Depth() const {
    // Reads the first scroll view's layer, which the setter places one above the panel; without
    // one the result is 0.
    const Ref<DrawLayer> layer = scrollView.empty() ? Ref<DrawLayer>() : scrollView[0]->Layer();
    return layer ? layer->depth : 0;
}
void UIEquipmentList::Depth(int value) {
    if (panel) panel->SetDepth(value);
    // One above the panel, so that the rows are drawn over it. The step of two in
    // `UIEquipment::ChangeList` leaves room for this.
    if (!scrollView.empty() && scrollView[0]->Layer()) scrollView[0]->Layer()->SetDepth(value + 1);
}
