/*
 * Decides when weapons may be used and how quickly they act. Shoot keeps only the count of
 * remaining shots between calls and reads the stats anew each time, so a changed magazine size
 * takes effect when the next magazine starts.
 */
#include "game/rules/weapon_cycle.h"

#include <algorithm>

#include "game/refdata/data_manager.h"
#include "game/rules/common_define.h"

namespace CommonDefine {

static constexpr float TAP_CHARGE_SECONDS = 0.5f;  // a tap counts as charging for this time

bool CanUseWeapon(const CRefWeapon& weapon, int32_t remainingUses, bool isOnFoot) {
    return (!isOnFoot || weapon.EscapeEnableWeapon) && (!weapon.UsingLimit || remainingUses > 0);
}

bool FiresWhileHeld(int32_t weaponID) {
    return weaponID == int32_t(eWeaponType::MINIGUN) || weaponID == int32_t(eWeaponType::FLAME_THROWER);
}

bool SwingsWhileHeld(int32_t weaponID) {
    using enum eWeaponType;
    const eWeaponType type{weaponID};
    return type == AXE || type == GOLDEN_AXE || type == BASEBALL_BAT;
}

float ChargeFraction(float seconds) {
    // The setting is in milliseconds. With 2000, a tap counts as 0.5 of 2 seconds and gives 0.25;
    // from 2 seconds on the result is 1.
    const float maxSeconds = DataManager::GetRefCommonconfigValueToFloat("TouchAndAimingTimeMax") * 0.001f;
    return maxSeconds > 0 ? std::min(std::max(seconds, TAP_CHARGE_SECONDS) / maxSeconds, 1.0f) : 1;
}

double WeaponCycle::Shoot(const CBattleEquipInfo& weapon) {
    const auto stat = [&](EEquipStat type) {
        const auto found = std::ranges::find(weapon.Stats, type, &CEquipStatInfo::Type);
        return found == weapon.Stats.end() ? 0 : found->Value;
    };
    using enum EEquipStat;
    // A missing stat counts as 0, so the minimum of 1 keeps the count from going negative below.
    if (!m_shotsLeft) m_shotsLeft = std::max(1, stat(Magazine));
    // A ConsecutiveCount of 3 has two gaps: delays of 500 and 100 give 500 + 100 * 2 = 700.
    int32_t milliseconds = FiresWhileHeld(weapon.ID)
                               ? stat(TouchHoldConsecutiveDelay)
                               : stat(ShootingDelay) + stat(ConsecutiveDelay) * std::max(0, stat(ConsecutiveCount) - 1);
    // The shot that empties the magazine also pays for the reload.
    if (!--m_shotsLeft) milliseconds += stat(ReloadCooltime);
    return milliseconds * 0.001;
}

}  // namespace CommonDefine
