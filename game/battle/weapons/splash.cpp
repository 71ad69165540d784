/*
 * Measures flat distances, finds the ground and delivers damage for attacks that reach several
 * targets, choosing between a victim's shield handler and its general one.
 */
#include "game/battle/weapons/splash.h"

#include "game/battle/player/network_player.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/battle/weapons/thrown/weaken.h"
#include "game/rules/geometry.h"

namespace Splash {
using CommonDefine::eDamageParts;

float HorizontalDistance(Vector3 a, Vector3 b) { return length(Utility::Y(a - b, 0)); }

// The ray starts at height 1000 whatever the height of `at`, so a point slightly under the surface
// still finds it.
Vector3 GroundBelow(Vector3 at) {
    const Ref<LandManager> land = LandManager::Instance_noneCreate();
    const auto ground = land ? land->RayHitPos(Utility::Y(at, 1000)) : std::nullopt;
    return ground ? ground->point : at;
}

eDamageParts ExposedPart(const NetworkPlayer& victim) {
    // Tested first, so a rider on foot with a raised shield counts as SHIELD.
    if (victim.IsShield) return eDamageParts::SHIELD;
    return victim.IsRunning ? eDamageParts::CHAR_BODY : eDamageParts::CAR_BODY;
}

void ApplyHit(const CommonDefine::Damage& hit) {
    if (hit.damageParts == eDamageParts::SHIELD)
        hit.Victim->OnPackHitShield(hit);
    else
        hit.Victim->OnPacketDamage(hit);
}

void ApplyBlastHit(CommonDefine::Damage hit) {
    if (!hit.Victim) return;
    hit.damageParts = ExposedPart(*hit.Victim);
    ApplyHit(hit);
}

void HitStuckBombs(const NetworkPlayer& player, Vector3 at, float range, Projectile& shot) {
    // Loops over a copy, so that WeakenList may change while Hit runs.
    for (const Ref<Weaken>& bomb : std::vector(player.WeakenList))
        if (bomb && !bomb->IsBoom && HorizontalDistance(bomb->_position(), at) < range) bomb->Hit(shot);
}

}  // namespace Splash
