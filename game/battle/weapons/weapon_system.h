// The own weapons, in front of the lens: a slot each. Which of them is in the hand, `GameManager::m_weapon` says.
#pragma once
#include <vector>

#include "core/flag.h"
#include "core/ref.h"
#include "game/refdata/common_enums.h"
#include "world/component.h"

class Weapon;

class WeaponSystem : public Component {
public:
    void SetWeapon(CommonDefine::eCombatType slot, Ref<Weapon> one);
    Ref<Weapon> GetWeapon(CommonDefine::eCombatType slot) const;  // none: an empty slot
    Ref<Weapon> CurrWeapon() const;                               // none before the first one is taken up
    CommonDefine::eCombatType CurrWeaponIndex() const;

    bool IsPossible(CommonDefine::eCombatType slot) const;  // it holds something that can be used now
    bool IsChange(CommonDefine::eCombatType slot) const;    // and that is not held already
    // False when it is refused. `immediate` asks nothing: the current weapon, too, is then taken up anew.
    bool ChangeWeapon(CommonDefine::eCombatType slot, AtOnce immediate, FirstTime isFirst);

    void WeaponRespawn(CommonDefine::eCombatType slot);
    void ClearNotUsing(CommonDefine::eCombatType slot);
    void RemoveProjectile();  // whatever hangs on the current weapon

private:
    std::vector<Ref<Weapon>> m_weapons;  // by slot
};
