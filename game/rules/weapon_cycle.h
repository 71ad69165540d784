// How fast a weapon shoots, when it must be reloaded, and who can use it at all.
#pragma once
#include "game/net/protocol/shared_records.h"

namespace NORQ::ReferenceTable {
struct CRefWeapon;
}

namespace CommonDefine {

// `uses`: what is left of a weapon that is taken along in pieces.
bool CanUseWeapon(const NORQ::ReferenceTable::CRefWeapon& weapon, int32_t uses, bool isOnFoot);
// It shoots on while the thumb holds.
bool IsHeldDown(int32_t weaponID);
// Of the full attack, after a pull of so many seconds.
float ChargeShare(float seconds);

class WeaponCycle {  // of one weapon in one hand
public:
    // One more shot has left. The next one can after so many seconds, a new magazine included.
    double Shoot(const CBattleEquipInfo& weapon);
    void Refill() { m_shots = 0; }

private:
    int32_t m_shots = 0;  // left in the magazine; 0: it is full
};

}  // namespace CommonDefine
