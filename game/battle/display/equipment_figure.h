// A model of a player: a rider with equipment on a vehicle. The lobby shows the local player, the result screen the
// star player.
#pragma once
#include <array>
#include <functional>

#include "game/foundation/mono_behaviour_object.h"
#include "game/net/protocol/shared_records.h"

class Armor;
class CharacterObject;

class EquipmentFigure : public MonoBehaviourObject {
public:
    std::function<void(Ref<Object>)> actionChagneVehicle;  // called when a vehicle has been placed

    Ref<Object> GetTrVehicle() const { return m_vehicle; }
    void SetPlayer(int64_t pid);  // decides the rider's face
    void PlayCharAnimation() { PlayPose(m_currentWeapon, 0); }
    OPERATIONS(PlayCharAnimation)

protected:
    void OnWake() override;
    enum Place { VEHICLE, HELMET, ARMOR, SHIELD, WEAPON1, WEAPON2, THROWN, COUNT };
    static constexpr std::array<EEquipSlot, COUNT> SLOTS{
        EEquipSlot::Vehicle, EEquipSlot::Helmet,  EEquipSlot::Armor,      EEquipSlot::Shield,
        EEquipSlot::Weapon1, EEquipSlot::Weapon2, EEquipSlot::ThrowWeapon};
    static constexpr Place LOAD_ORDER[] = {VEHICLE, HELMET, ARMOR, SHIELD, THROWN, WEAPON2, WEAPON1};
    static constexpr int32_t NO_ITEM = -1;
    void Equip(Place place, int32_t id);
    virtual bool ShouldLoad(Place /*weapon*/) const { return true; }  // true if the weapon's model should be loaded
    int32_t EquippedID(Place place) const { return m_ids[place]; }
    bool m_isShield = false;  // the shield is visible

private:
    void SetVehicle(int32_t id);
    void SetHelmet(int32_t id);
    void SetArmor(int32_t id);
    void SetShield(int32_t id);
    void SetWeapon(Place place, int32_t id);
    void RemoveVehicle();
    void RemoveArmor();
    void PlaceVehicle(const Ref<Object>& model, const Ref<Object>& parent);
    void PlaceArmor(const Ref<Object>& model);
    void PlaceShield(const Ref<Object>& model);
    void PlaceWeapon(Place place, const Ref<Object>& model);
    Ref<Object>& WeaponAt(Place place) { return place == THROWN ? m_throw : m_weapon[size_t(place - WEAPON1)]; }

    void ActiveWeapon(const Ref<Object>& weapon, float delay);
    void PlayPose(const Ref<Object>& weapon, float delay);
    Routine CoDeferredCharAnimation(Ref<Object> weapon, float delay);
    void RefreshShieldTransform();

    Ref<Object> m_vehicle, m_throw, m_helmet, m_shield, m_armorParent, m_carBody, m_helmetParent, m_weaponParent,
        m_wearShieldParent, m_currentWeapon;
    std::array<Ref<Object>, 2> m_weapon;
    Ref<Armor> m_armor;
    Ref<CharacterObject> m_charcter;
    std::array<int32_t, COUNT> m_ids{};
    bool m_isActiveShield = false, m_isBike = false, m_isFirstLoad = true;
};
