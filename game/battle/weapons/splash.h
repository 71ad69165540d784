// Attacks that hit several targets at once: blasts and wide swings.
#pragma once
#include "core/maths.h"
#include "game/rules/common_define.h"

class NetworkPlayer;
class Projectile;

namespace Splash {

float HorizontalDistance(Vector3 a, Vector3 b);
Vector3 GroundBelow(Vector3 at);                                      // `at` if there is no ground
CommonDefine::eDamageParts ExposedPart(const NetworkPlayer& victim);  // raised shield, rider on foot, or vehicle
void ApplyHit(const CommonDefine::Damage& hit);
void ApplyBlastHit(CommonDefine::Damage hit);  // like ApplyHit, but hits the part that ExposedPart returns
void HitStuckBombs(const NetworkPlayer& player, Vector3 at, float range, Projectile& shot);  // hits bombs on `player`

}  // namespace Splash
