// Blasts and sweeping blows: what reaches many at once.
#pragma once
#include "core/maths.h"
#include "game/rules/common_define.h"

class NetworkPlayer;
class Projectile;

namespace Splash {

float GroundDistance(Vector3 a, Vector3 b);
Vector3 GroundBelow(Vector3 at);                                 // the place itself where there is none
CommonDefine::eDamageParts PartOf(const NetworkPlayer& victim);  // the shield that is up, the rider on foot, or the car
void Tell(const CommonDefine::Damage& hit);                      // to its victim, by the part that is struck
void Deliver(CommonDefine::Damage hit);                          // the same, to the part that a blast reaches
void StrikeMarks(const NetworkPlayer& one, Vector3 at, float range, Projectile& by);  // bombs that cling to him

}  // namespace Splash
