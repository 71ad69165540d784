/*
 * Builds a rider from a template, finds the parts that carry equipment, and puts loaded models on
 * them. Equip sends each place to a setter, which removes the old model, saves the new ID and asks
 * for the model; when it arrives, the callback compares the saved ID and drops a model that is no
 * longer wanted. A weapon then goes through ActiveWeapon to a delayed coroutine that picks the
 * visible weapon and the pose. Rider and shield hang on the vehicle, so a vehicle change has to
 * take them off and put them back.
 */
#include "game/battle/display/equipment_figure.h"

#include "core/flag.h"
#include "game/battle/rider/armor.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/weapon.h"
#include "game/content/quelto_asset_enum.h"
#include "game/foundation/utility_objects.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/common_define.h"
#include "game/screens/screen_assets.h"
#include "world/template.h"

COMPONENT(EquipmentFigure, MonoBehaviourObject)

static constexpr float ARRIVAL_DELAY = 0.1f;  // seconds until the rider takes a weapon whose model has loaded

static Ref<Object> PlaceCopy(const Ref<Object>& model, const Ref<Object>& parent) {
    Ref<Object> copy = model->Copy(parent);
    Utility::Reset(copy);
    return copy;
}
// Takes the field itself and empties it, so that no reference to a destroyed model is left behind.
static void Remove(Ref<Object>& model) {
    if (model) model->Destroy();
    model = {};
}

void EquipmentFigure::OnWake() {
    const Ref<Object> riderModel = FindTemplate("Prefab/Character01");
    if (!riderModel) return;
    m_armorParent = PlaceCopy(riderModel, Host());
    m_charcter = m_armorParent->Get<CharacterObject>();
    m_armorParent->SetActive(false);  // until there is a vehicle with a seat
    Utility::DeepFind(m_armorParent, std::function<void(Ref<Object>)>([this](Ref<Object> part) {
                          if (part->name.find("coll") != std::string::npos) {
                              // Only the mesh is switched off; the part itself stays.
                              if (Ref<MeshRenderer> mesh = part->Get<MeshRenderer>()) mesh->SetEnabled(false);
                          } else if (part->name == "Dummy helm") {
                              // The first child, if there is one, carries the helmet.
                              m_helmetParent = part->Count() > 0 ? part->Child(0) : part;
                          } else if (part->name == "Dummy012") {
                              m_weaponParent = part;
                          } else if (part->name == "Dummy shield") {
                              m_wearShieldParent = part;
                          }
                      }));
}

void EquipmentFigure::SetPlayer(int64_t pid) {
    if (m_charcter) m_charcter->SetID(pid);
}

// -- equipping items

void EquipmentFigure::Equip(Place place, int32_t id) {
    switch (place) {
        case VEHICLE: return SetVehicle(id);
        case HELMET: return SetHelmet(id);
        case ARMOR: return SetArmor(id);
        case SHIELD: return SetShield(id);
        // WEAPON1, WEAPON2 and THROWN.
        default: return SetWeapon(place, id);
    }
}

// If an item's table row is missing, the setters below don't save the item's id. SelectEquipmentViewer then tries again
// in each frame.

void EquipmentFigure::SetVehicle(int32_t id) {
    RemoveVehicle();
    const CRefVehicle* row = DataManager::GetRefVehicle(id);
    if (!row) return;
    // Saved before loading, because the callback compares it.
    m_ids[VEHICLE] = id;
    LoadModel(QueltoAssetEnum::Vehicle, row->VehicleAssetID, Host(),
              [this, id](bool, Ref<Object> model, Ref<Object> parent) {
                  if (m_ids[VEHICLE] == id) PlaceVehicle(model, parent);  // otherwise another vehicle was chosen
              });
}

void EquipmentFigure::SetHelmet(int32_t id) {
    Remove(m_helmet);
    const CRefHelmet* row = DataManager::GetRefHelmet(id);
    if (!row) return;
    m_ids[HELMET] = id;
    LoadModel(QueltoAssetEnum::Helmet, row->HelmetAssetID, m_helmetParent,
              [this, id](bool, Ref<Object> model, Ref<Object> parent) {
                  if (m_ids[HELMET] != id) return;
                  // Two loads of the same ID can both get here: after 5, 7, 5 both models of 5
                  // match. Without this the first copy would stay on the head.
                  Remove(m_helmet);
                  m_helmet = PlaceCopy(model, parent);
                  m_helmet->SetActive(true);
              });
}

void EquipmentFigure::SetArmor(int32_t id) {
    // A negative ID or a missing row leaves the current armour on, whereas the helmet setter takes
    // the old one off first.
    const CRefArmor* row = id < 0 ? nullptr : DataManager::GetRefArmor(id);
    if (!row) return;
    RemoveArmor();
    m_ids[ARMOR] = id;
    LoadModel(QueltoAssetEnum::Armor, row->ArmorAssetID, m_armorParent,
              [this, id](bool, Ref<Object> model, Ref<Object>) {
                  if (m_ids[ARMOR] == id) PlaceArmor(model);
              });
}

void EquipmentFigure::SetShield(int32_t id) {
    Remove(m_shield);
    // The shield hangs on the vehicle, so until one is placed the ID isn't saved.
    const CRefShield* row = id < 0 || !m_vehicle ? nullptr : DataManager::GetRefShield(id);
    if (!row) return;
    m_ids[SHIELD] = id;
    // m_weaponParent is only the first parent; PlaceShield moves the model on through
    // RefreshShieldTransform.
    LoadModel(QueltoAssetEnum::Shield, CommonDefine::ThirdPersonModel(row->ShieldAssetID), m_weaponParent,
              [this, id](bool, Ref<Object> model, Ref<Object>) {
                  if (m_ids[SHIELD] == id) PlaceShield(model);
              });
}

void EquipmentFigure::SetWeapon(Place place, int32_t id) {
    Remove(WeaponAt(place));
    // Taking off one of the two weapons shows the other; a thrown weapon has no counterpart.
    const Ref<Object> otherWeapon = place == THROWN ? Ref<Object>() : WeaponAt(place == WEAPON1 ? WEAPON2 : WEAPON1);
    if (id < 0) return Show(otherWeapon);
    const CRefWeapon* row = DataManager::GetRefWeapon(id);
    if (!row) return;
    m_ids[size_t(place)] = id;
    // The ID is saved even if the model isn't loaded, so EquippedID still reports it.
    if (!ShouldLoad(place)) return;
    LoadModel(QueltoAssetEnum::Weapon, CommonDefine::ThirdPersonModel(row->WeaponAssetID), m_weaponParent,
              [this, place, id](bool, Ref<Object> model, Ref<Object>) {
                  if (m_ids[size_t(place)] == id) PlaceWeapon(place, model);
              });
}

// -- removing items

void EquipmentFigure::RemoveVehicle() {
    if (!m_vehicle) return;
    // Both may be children of the vehicle and would be destroyed with it.
    for (const Ref<Object>& part : {m_shield, m_armorParent}) {
        if (!part) continue;
        part->SetParent(Host(), Keep::Local);
        Utility::Reset(part);
    }
    Remove(m_vehicle);
}

void EquipmentFigure::RemoveArmor() {
    // Worn armour is in two places: skinned parts tagged "Armor" under the rider, and the object
    // with the Armor component.
    if (m_armorParent)
        for (const Ref<SkinnedRenderer>& skin : m_armorParent->AllBelow<SkinnedRenderer>())
            if (skin->Host()->tag == "Armor") skin->Host()->Destroy();
    if (m_armor) m_armor->Host()->Destroy();
    m_armor = {};
}

// -- placing loaded models

void EquipmentFigure::PlaceVehicle(const Ref<Object>& model, const Ref<Object>& parent) {
    // Covers a second load of the same ID, and takes rider and shield off before the old vehicle
    // goes.
    RemoveVehicle();
    m_vehicle = PlaceCopy(model, parent);
    m_vehicle->SetActive(true);
    if (Ref<VehicleObject> vehicle = m_vehicle->Get<VehicleObject>()) {
        using Kind = VehicleParts::VehicleType;
        vehicle->MaterialOptimize();
        vehicle->SetEnabled(false);
        // The shield's place on this vehicle; RefreshShieldTransform reads it below.
        m_carBody = vehicle->UnShieldPosition;
        m_isBike = vehicle->m_vehicleParts.VcType == Kind::Bike || vehicle->m_vehicleParts.VcType == Kind::Dino;
        vehicle->SetSeat(CommonDefine::Team::ENEMY, m_armorParent);
        vehicle->PlayOutgameIdle();
        // The first time, the rider has been hidden since OnWake and appears only when this
        // callback runs.
        vehicle->RepositionOutgame([rider = m_armorParent](VehicleObject&) { Show(rider); });
    }
    // The first vehicle puts the rider straight into the idle pose; later ones repeat the pose of
    // the current weapon. The flag is cleared even without a character.
    if (std::exchange(m_isFirstLoad, false) && m_charcter) {
        m_charcter->SetVehicleType(m_isBike ? CharacterObject::EVehicle::Bike : CharacterObject::EVehicle::Car);
        m_charcter->SetAnimation(CharacterObject::EAnimation::Idle, AT_ONCE);
    } else {
        PlayCharAnimation();
    }
    RefreshShieldTransform();
    if (actionChagneVehicle) actionChagneVehicle(m_vehicle);
}

void EquipmentFigure::PlaceArmor(const Ref<Object>& model) {
    RemoveArmor();
    const Ref<Object> copy = model->Copy();
    m_armor = copy->Get<Armor>();
    if (m_armor) m_armor->Equip(m_armorParent);
}

void EquipmentFigure::PlaceShield(const Ref<Object>& model) {
    Remove(m_shield);
    m_shield = PlaceCopy(model, m_weaponParent);
    m_shield->SetActive(m_isShield);
    RefreshShieldTransform();
    if (Ref<ClipPlayer> player = m_shield->Get<ClipPlayer>()) player->SetEnabled(false);
}

// The rider holds the weapon whose model arrived last.
void EquipmentFigure::PlaceWeapon(Place place, const Ref<Object>& model) {
    Remove(WeaponAt(place));
    const Ref<Object> weapon = WeaponAt(place) = PlaceCopy(model, m_weaponParent);
    if (m_charcter) m_charcter->SetRangeWeapon(weapon);
    if (place == THROWN) weapon->SetLocalScale({3, 3, 3});
    // Hidden until the coroutine shows it after the delay, together with its pose.
    weapon->SetActive(false);
    // For WEAPON1 or WEAPON2 both are hidden during the delay, so the rider holds neither; a
    // thrown weapon leaves them as they are until the coroutine runs.
    for (const Place weaponPlace : {WEAPON1, WEAPON2})
        if (place != THROWN) Show(WeaponAt(weaponPlace), false);
    ActiveWeapon(weapon, ARRIVAL_DELAY);
}

// -- the held weapon

void EquipmentFigure::ActiveWeapon(const Ref<Object>& weapon, float delay) {
    if (!weapon) return;
    m_currentWeapon = weapon;
    PlayPose(weapon, delay);
}

void EquipmentFigure::PlayPose(const Ref<Object>& weapon, float delay) {
    if (m_charcter)
        m_charcter->SetVehicleType(m_isBike ? CharacterObject::EVehicle::Bike : CharacterObject::EVehicle::Car);
    if (weapon) Restart("CoDeferredCharAnimation", CoDeferredCharAnimation(weapon, delay));
}

// Takes the weapon by value, since it has to outlive the wait while the caller's reference may
// not.
Routine EquipmentFigure::CoDeferredCharAnimation(Ref<Object> weapon, float delay) {
    co_await Seconds(delay);
    if (!weapon) weapon = m_currentWeapon;
    if (!m_charcter || !weapon) co_return;
    const Ref<Weapon> component = weapon->Get<Weapon>();
    if (component) m_charcter->SetWeaponAnimation(*component);
    if (weapon == m_throw) {
        m_charcter->SetMeleeWeapon(weapon);
    } else if (weapon == m_weapon[0] || weapon == m_weapon[1]) {
        m_charcter->SetRangeWeapon(weapon);
        if (component) component->AttachWeapon();
    }
    // At most one of the three stays visible, and none if the shield is held.
    for (const Ref<Object>& model : {m_weapon[0], m_weapon[1], m_throw}) Show(model, model == weapon);
    // Set before the refresh, which picks the shield's parent by it.
    m_isActiveShield = weapon == m_shield;
    RefreshShieldTransform();
    m_charcter->SetAnimation(
        m_isActiveShield ? CharacterObject::EAnimation::Defence : CharacterObject::EAnimation::ShootIdle,
        !m_isActiveShield);
}

void EquipmentFigure::RefreshShieldTransform() {
    if (!m_shield) return;
    const Ref<Object>& parent = m_isActiveShield ? m_wearShieldParent : m_carBody;
    // Without a parent the shield stays where it is.
    if (!parent) return;
    m_shield->SetParent(parent, Keep::Local);
    Utility::Reset(m_shield);
    if (m_isActiveShield) m_shield->SetLocalAngles({90, 0, 0});
}
