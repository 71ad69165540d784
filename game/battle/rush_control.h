// A rush: the vehicle leaves its lane and drives at the target of a melee weapon.
#pragma once
#include "core/flag.h"
#include "core/ref.h"
#include "game/battle/vehicle/vehicle_parts.h"
#include "game/foundation/concern_of.h"

class AudioClip;
class GameManager;
class NetworkPlayer;

class RushControl : public ConcernOf<GameManager, RushControl> {
public:
    void Rush(bool on);
    using StopsVehicle = Flag<struct StopsVehicleTag>;
    static constexpr StopsVehicle STOP_VEHICLE = true;
    void HoldRush(bool isHeld, StopsVehicle stopsVehicle = false);  // isHeld: the rush continues after the touch ends
    void StepRush(float seconds);  // called each frame; also cleans up if something else has ended the rush
    Ref<NetworkPlayer> GetTargetPlayer() const;  // the nearest enemy in the line of sight

    // Also called by the tutorial, which has its own `StepRush`.
    bool ChooseTarget(NetworkPlayer& player, float seconds);  // true if the target has changed
    void ShowRushEffects();                                   // wind effect and red crosshair
    static float DistanceToTarget(const NetworkPlayer& player);
    void ReturnToLane(NetworkPlayer& player);

private:
    void ChargeAtTarget(NetworkPlayer& player);
    void Return(NetworkPlayer& player);
    void ShowDistance(NetworkPlayer& player, bool withWind);
    void HideRushEffects(NetworkPlayer& player);
    void StopEngineSound();
    void PlayEngineSound(NetworkPlayer& player, VehicleParts::RevUp isRevvingUp);

    bool m_isPressed = false, m_isHoldRush = false;
    bool m_isRushShown = false;       // wind effect and distance may be visible
    float m_changeTargetTime = 0;     // seconds for which GetTargetPlayer has not returned the current target
    Ref<AudioClip> m_combatModeClip;  // the engine's sound while it revs
};
