// The own weapons, in front of the lens: a slot each.
#pragma once
#include <vector>

#include "core/ref.h"
#include "game/refdata/common_enums.h"
#include "world/component.h"

class Weapon;

class WeaponSystem : public Component {
public:
    void SetWeapon(CommonDefine::eCombatType slot, Ref<Weapon> one);
    Ref<Weapon> GetWeapon(CommonDefine::eCombatType slot) const;
    Ref<Weapon> CurrWeapon() const;
    CommonDefine::eCombatType CurrWeaponIndex() const { return m_current; }
    // False when it is refused: the current slot, an empty one, or one that can't be used now.
    bool ChangeWeapon(CommonDefine::eCombatType slot, bool immediate, bool isFirst);
    bool IsPossible(CommonDefine::eCombatType slot) const;
    void WeaponRespawn(CommonDefine::eCombatType slot);
    void ClearNotUsing(CommonDefine::eCombatType slot);
    void RemoveProjectile();

private:
    std::vector<Ref<Weapon>> m_weapons;
    CommonDefine::eCombatType m_current = CommonDefine::eCombatType::NONE;
};
