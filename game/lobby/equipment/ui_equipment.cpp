/*
 * Connects the buttons of the view with its lists through the messages of `MessageData`. A row
 * that wants to wear a weapon sends `Start`; this class remembers the weapon, offers the two
 * slots, and sends the choice back as `Selected`, on which the rows act. Rows then announce
 * changes with `ChangeEquipment`, which fills the cells here. `Init` must run before `ChangeList`,
 * because it assigns list types by position and `ChangeList` reorders the lists.
 */
#include "game/lobby/equipment/ui_equipment.h"

#include <algorithm>
#include <cmath>

#include "core/text.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/item_columns.h"
#include "game/refdata/rows.h"
#include "ui/touch_area.h"

COMPONENT(UIEquipment, MonoBehaviourObject)

using namespace CommonDefine;

// Each list takes two depths, since `UIEquipmentList::Depth` puts its scroll view one above its
// panel.
static constexpr int HEIGHT_DEPTH = 18;         // drawing depth of the front list
static constexpr float LIST_POSITION = -150.f;  // distance between two lists

void UIEquipment::OnWake() {
    for (const Ref<Object>& area : objectDrag) Clicked(area).Set(this, &UIEquipment::AllUnSelelct);
    Clicked(buttonCancel).Set(this, &UIEquipment::AllUnSelelct);
    Clicked(buttonSelectLeft).Set(this, [this] { SelectCar(-1); });
    Clicked(buttonSelectRight).Set(this, [this] { SelectCar(1); });

    using Weapon = MessageData::SelectWeapon;
    // The handler runs long after this function has returned, so it captures `state` by value.
    const auto bindSlotButton = [&](const Ref<Object>& button, Weapon::StateType state) {
        Clicked(button).Set(this, [this, state] {
            m_isWaitingWear = false;
            // Sends back the ID and list type that `Start` brought. The cancel button uses the
            // step `Selected` as well, and rows recognise it by its state.
            MessageData::Publish(Weapon{.ID = m_selectWeaponID,
                                        .Type = m_selectWeaponListType,
                                        .Step = Weapon::StepType::Selected,
                                        .State = state});
            ActvieSelectWeapon(false);
        });
    };
    bindSlotButton(buttonWeapon_1, Weapon::StateType::Weapon_1);
    bindSlotButton(buttonWeapon_2, Weapon::StateType::Weapon_2);
    bindSlotButton(buttonWeaponCancel, Weapon::StateType::Cancel);

    // Cell 0 belongs to equipment type 1, cell 1 to type 2 and so on. `OnChangeEquipment`
    // subtracts the same 1.
    for (size_t i = 0; i < equipmentData.size(); ++i)
        Clicked(equipmentData[i].Button).Set(this, [this, type = eEquipmentType(i + 1)] {
            ChangeList(type);
            MessageData::Publish(MessageData::SelectWearEquipment{type});
        });
    MessageData::EventOf<MessageData::ChangeEquipment>().Add(this, &UIEquipment::OnChangeEquipment);
    MessageData::EventOf<Weapon>().Add(this, &UIEquipment::OnSelectWeapon);
}

// Rows check the flag before anything else, so type and ID can keep their defaults.
void UIEquipment::AllUnSelelct() { MessageData::Publish(MessageData::SelectEquipment{.IsAllUnSelect = true}); }

void UIEquipment::ActvieSelectWeapon(bool isActive) {
    for (const Ref<Object>& button : {buttonWeapon_1, buttonWeapon_2, buttonWeaponCancel}) Show(button, isActive);
}

void UIEquipment::SelectCar(int step) {
    AllUnSelelct();
    const int count = m_carMaxIndex + 1;
    // Adding `count` keeps the value from going negative. If `m_carMaxIndex` is 2, a step of -1
    // from car 0 gives (0 - 1 + 3) % 3 = 2, labelled "Car3".
    m_selectCarID = (m_selectCarID + step + count) % count;
    labelCarName->SetText(Format("Car{0}", m_selectCarID + 1));
    MessageData::Publish(MessageData::ChangeEquipment{.Type = eEquipmentType::CAR, .ID = m_selectCarID});
}

// -- the lists

static eEquipmentListType ListTypeOf(const CRefWeapon& weapon) {
    // Main, special and melee weapons share one list, because the player picks their slot later.
    // Types that yield `None` are left out of the lists by `addItem`.
    switch (EWeaponType(weapon.WeaponType)) {
        case EWeaponType::Main:
        case EWeaponType::Special:
        case EWeaponType::Melee: return eEquipmentListType::Weapon_1;
        case EWeaponType::Throw: return eEquipmentListType::Weapon_3;
        default: return eEquipmentListType::None;
    }
}

void UIEquipment::Init() {
    ActvieSelectWeapon(false);
    constexpr auto LIST_COUNT = size_t(eEquipmentListType::Count);
    std::vector<std::vector<ItemData>> items(LIST_COUNT);
    // The column pointers give access to icon and name for each row type, so one lambda serves all
    // four tables. Level and counts keep their defaults.
    const auto addItem = [&](const auto& row, eEquipmentListType list) {
        using Columns = NORQ::ReferenceTable::ItemColumns<std::remove_cvref_t<decltype(row)>>;
        if (list != eEquipmentListType::None)
            items[size_t(list)].push_back({.ID = row.ID, .ImageName = row.*Columns::icon, .Name = row.*Columns::name});
    };
    for (const CRefWeapon& row : DataManager::DicRefWeapon()) addItem(row, ListTypeOf(row));
    for (const CRefHelmet& row : DataManager::DicRefHelmet()) addItem(row, eEquipmentListType::Helmet);
    for (const CRefArmor& row : DataManager::DicRefArmor()) addItem(row, eEquipmentListType::Armor);
    for (const CRefShield& row : DataManager::DicRefShield()) addItem(row, eEquipmentListType::Shield);
    // The position in `equipmentList` decides the list type here. The smaller size is the limit,
    // so extra lists or types are ignored.
    for (size_t i = 0; i < std::min(equipmentList.size(), items.size()); ++i)
        if (equipmentList[i]) equipmentList[i]->Init(eEquipmentListType(i), items[i]);
    for (const EquipmentData& cell : equipmentData) {
        cell.Image->SetSprite("");
        cell.Level->SetText("");
        cell.Count->SetText("");
    }
}

void UIEquipment::ChangeList(eEquipmentType type) {
    // Types outside this range have no list, and the rotation below needs at least one element.
    if (type < eEquipmentType::HELMET || type > eEquipmentType::WEAPON_3 || equipmentList.empty()) return;
    const auto selectedList = std::ranges::find_if(equipmentList, [=](const Ref<UIEquipmentList>& list) {
        return list && list->Type() == eEquipmentListType(int32_t(type) - 1);
    });
    // If no list matches, index 0 leaves the order unchanged and only the front list is moved to
    // its place.
    const size_t index = selectedList == equipmentList.end() ? 0 : size_t(selectedList - equipmentList.begin());
    // Moves the chosen list to the front and shifts those before it back by one. With index 2, A B
    // C D becomes C A B D.
    std::rotate(equipmentList.begin(), equipmentList.begin() + ptrdiff_t(index),
                equipmentList.begin() + ptrdiff_t(index) + 1);
    // Depths run 18, 16, 14 and so on from the front.
    for (size_t i = 0; i < equipmentList.size(); ++i)
        if (equipmentList[i]) equipmentList[i]->Depth(HEIGHT_DEPTH - 2 * int(i));
    // Lists behind the chosen one keep their place, so index 2 needs only three lists to move.
    Start(MoveLists(index + 1));  // an earlier move goes on, because it may concern more lists
}

// Moves the first `count` lists to their places, one below the other.
Routine UIEquipment::MoveLists(size_t count) {
    // The starting heights are read once, so that each frame interpolates from the same point.
    std::vector<float> from;
    for (size_t i = 0; i < count; ++i) from.push_back(equipmentList[i] ? equipmentList[i]->_localPosition().y : 0);
    for (float time = 0; time < 1;) {
        time += WorldClock().delta * 3;
        // Starts fast and slows down: at time 0.5 the lists have covered 1 - 0.5^4 = 0.9375 of the
        // way. Capping time at 1 makes the last step land exactly on the target.
        const float progress = 1 - std::pow(1 - std::min(time, 1.f), 4.f);
        for (size_t i = 0; i < count; ++i)
            if (equipmentList[i])
                equipmentList[i]->_localPosition({0, Lerp(from[i], float(i) * LIST_POSITION, progress), 0});
        co_await NextFrame();
    }
}

// -- equipped items

void UIEquipment::OnChangeEquipment(MessageData::ChangeEquipment message) {
    // `SelectCar` sends the same kind of message, but a car has no cell here.
    if (message.Type == eEquipmentType::CAR || equipmentData.empty()) return;
    const bool hasCell = message.Type >= eEquipmentType::HELMET && message.Type <= eEquipmentType::WEAPON_3;
    const size_t cellIndex = hasCell ? size_t(message.Type) - 1 : 0;
    if (cellIndex >= equipmentData.size()) return;
    // Taking an item off sends no image name, so the cell's image and both texts are cleared.
    const bool isEmpty = message.ImageName.empty();
    equipmentData[cellIndex].Image->SetSprite(message.ImageName);
    equipmentData[cellIndex].Level->SetText(message.ImageName);  // instead of a level, which this view doesn't have
    equipmentData[cellIndex].Count->SetText(isEmpty ? "" : Format("{0}/{1}", message.Count, message.MaxCount));
}

void UIEquipment::OnSelectWeapon(MessageData::SelectWeapon message) {
    if (message.Step == MessageData::SelectWeapon::StepType::Start) {
        // Kept until a slot button is pressed, because the button itself knows only the slot.
        m_selectWeaponID = message.ID;
        m_selectWeaponListType = message.Type;
        ActvieSelectWeapon(true);
        m_isWaitingWear = true;
    } else if (message.Step == MessageData::SelectWeapon::StepType::Cancel && m_isWaitingWear) {
        // Rows send `Cancel` on each click, even when no choice is open, hence the check of
        // `m_isWaitingWear`.
        ActvieSelectWeapon(false);
    }
}
