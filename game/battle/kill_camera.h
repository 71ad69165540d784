// The view while the local player is dead: first the player from outside, then the killer.
#pragma once
#include <functional>

#include "core/flag.h"
#include "core/ref.h"
#include "game/foundation/concern_of.h"
#include "game/refdata/common_enums.h"
#include "world/routine.h"

class GameManager;
class NetworkPlayer;
class Object;

class KillCamera : public ConcernOf<GameManager, KillCamera> {
public:
    using OnDone = std::function<void()>;
    bool Is3rdPersonView = false;

    void DeathUSER(NetworkPlayer& player);  // updates display and camera when the local player dies; ignores teammates
    bool DeathNPC(NetworkPlayer& player);   // counts an enemy's death while time is left; always returns false
    using WithCameraFlight = Flag<struct WithCameraFlightTag>;
    void DeathUSER_Camera(NetworkPlayer& player, int64_t killerID, WithCameraFlight withCameraFlight, bool isExplosion);
    void PlayDeathEffect(float delaySeconds, NetworkPlayer& player, bool isExplosion);
    void PlayKillCam(float delaySeconds, int64_t killerID, OnDone onDone = {});  // onDone: called after the delay
    void StopKillCam();
    void FirstToThird(Ref<Object> target, float speed, CommonDefine::Team team, OnDone onDone);
    void ThirdToFirst(Ref<Object> target, float speed, CommonDefine::Team team, OnDone onDone);

private:
    void PutWeaponAway();
    Routine CoDeathEffect(float delay, Ref<NetworkPlayer> player, bool isExplosion);
    Routine CoKillCam(float delay, OnDone onDone, int64_t killerID);

    CommonDefine::eWeaponType m_lastWeapon = CommonDefine::eWeaponType::TOTAL;  // the weapon held at death
    CommonDefine::eCombatType m_lastCombat = CommonDefine::eCombatType::NONE;
};
