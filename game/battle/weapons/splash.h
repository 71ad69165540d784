// Blasts and sweeping blows: what reaches many at once.
#pragma once
#include "core/maths.h"
#include "game/rules/common_define.h"

class NetworkPlayer;
class Projectile;

namespace Splash {

float GroundDistance(Vector3 a, Vector3 b);
Vector3 GroundBelow(Vector3 at);  // the place itself where there is none
// Hands the record to its victim: to the shield that is up, the rider on foot, or the vehicle.
void Deliver(CommonDefine::Damage hit);
void StrikeMarks(const NetworkPlayer& one, Vector3 at, float range, Projectile& by);  // bombs that cling to him

}  // namespace Splash
