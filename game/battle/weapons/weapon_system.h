// The local player's first-person weapons, one per slot. `GameManager::m_weapon` is the one in use.
#pragma once
#include <vector>

#include "core/flag.h"
#include "core/ref.h"
#include "game/refdata/common_enums.h"
#include "world/component.h"

class Weapon;

class WeaponSystem : public Component {
public:
    void SetWeapon(CommonDefine::eCombatType slot, Ref<Weapon> weapon);
    Ref<Weapon> GetWeapon(CommonDefine::eCombatType slot) const;  // null for an empty slot
    Ref<Weapon> CurrWeapon() const;                               // null before the first selection
    CommonDefine::eCombatType CurrWeaponIndex() const;

    bool IsPossible(CommonDefine::eCombatType slot) const;  // the slot's weapon can be selected
    bool IsChange(CommonDefine::eCombatType slot) const;  // it can be selected and isn't yet, or no weapon is selected
    // Returns false if it selects no weapon. `immediate` skips `IsChange`, so it can select the current weapon again.
    using Mute = Flag<struct MuteTag>;
    static constexpr Mute MUTE = true;  // without the rider's voice
    bool ChangeWeapon(CommonDefine::eCombatType slot, AtOnce immediate, Mute isMute);

    void WeaponRespawn(CommonDefine::eCombatType slot);
    void ClearNotUsing(CommonDefine::eCombatType slot);
    void RemoveProjectile();  // destroys projectiles attached to the current weapon

private:
    std::vector<Ref<Weapon>> m_weapons;  // by slot
};
