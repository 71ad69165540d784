// The shield: held up instead of a weapon until it breaks or its time is up.
#pragma once
#include "game/weapons/weapon.h"

namespace NORQ::ReferenceTable {
struct CRefShield;
struct CRefShieldLVup;
}  // namespace NORQ::ReferenceTable

class Shield : public Weapon {
public:
    using Weapon::Init;
    void Init(const NORQ::ReferenceTable::CRefShield* row, const NORQ::ReferenceTable::CRefShieldLVup* level);
    float MaxCollTime() const;  // seconds until it can be raised again
    void Refresh();
    void Damage();
    void EnableEffect(bool on);
    void EnableCollider(bool on);
    float PlayBrokenAnimation();  // its length in seconds
    void ActiveWeapon() override;
    void DeactiveWeapon() override;
};
