// What the player sees while he is dead: himself from outside, then his killer.
#pragma once
#include <functional>

#include "core/ref.h"
#include "game/foundation/concern_of.h"
#include "game/refdata/common_enums.h"

class GameManager;
class NetworkPlayer;
class Object;

class KillCamera : public ConcernOf<GameManager, KillCamera> {
public:
    void DeathUSER_Camera(NetworkPlayer& one, int64_t killer, bool isCamera, bool isExplosion);
    void PlayDeathEffect(float delaySeconds, NetworkPlayer& one, bool isExplosion);
    void PlayKillCam(float delaySeconds, int64_t killer, std::function<void()> done);
    void StopKillCam();
    void FirstToThird(Ref<Object> target, float speed, CommonDefine::Team team, std::function<void()> done);
    void ThirdToFirst(float speed, std::function<void()> done);
    bool IsThirdPerson() const { return m_isThird; }

private:
    bool m_isThird = false;
    CommonDefine::eCombatType m_heldAtDeath = CommonDefine::eCombatType::NONE;
};
