// A weapon's rate of fire, reloading, and whether it can be used.
#pragma once
#include "game/net/protocol/shared_records.h"

namespace NORQ::ReferenceTable {
struct CRefWeapon;
}

namespace CommonDefine {

// `remainingUses` only matters for weapons with a limit.
bool CanUseWeapon(const NORQ::ReferenceTable::CRefWeapon& weapon, int32_t remainingUses, bool isOnFoot);
// True for guns that shoot during the touch, not at its end.
bool FiresWhileHeld(int32_t weaponID);
// True for melee weapons that strike again and again during the touch.
bool SwingsWhileHeld(int32_t weaponID);
// The share of a photon cannon's full attack after charging for `seconds`.
float ChargeFraction(float seconds);

class WeaponCycle {  // for one weapon of a bot
public:
    // Counts a shot. Returns the seconds until the next one is possible, including a reload.
    double Shoot(const CBattleEquipInfo& weapon);
    void Refill() { m_shotsLeft = 0; }

private:
    int32_t m_shotsLeft = 0;  // shots left in the magazine; at 0 the next shot starts a full one
};

}  // namespace CommonDefine
