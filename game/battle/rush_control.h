// A rush: the vehicle leaves its lane and drives at whom the player aims at with a blow.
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
    using AndStop = Flag<struct AndStopTag>;
    static constexpr AndStop AND_STOP = true;
    void HoldRush(bool isHeld, AndStop isMoveStop = false);  // held: lifting the thumb does not send the vehicle back
    void StepRush(float seconds);                            // each frame, so that no rush outlives what has ended it
    Ref<NetworkPlayer> GetTargetPlayer() const;              // the nearest enemy in the line of sight

    // What a rush of its own shares with it.
    bool ChooseTarget(NetworkPlayer& player, float seconds);  // whether another one is charged from now on
    void ShowCharge();                                        // wind, and a red crosshair
    static float DistanceToTarget(const NetworkPlayer& player);
    void ReturnToLane(NetworkPlayer& player);

private:
    void Charge(NetworkPlayer& player);
    void Return(NetworkPlayer& player);
    void ShowDistance(NetworkPlayer& player, bool withWind);
    void ClearView(NetworkPlayer& player);
    void StopEngine();
    void PlayEngine(NetworkPlayer& player, VehicleParts::Faster isUp);

    bool m_isPressed = false, m_isHoldRush = false;
    bool m_isShown = false;        // its wind and its numbers may be seen
    float m_changeTargetTime = 0;  // seconds for which another target has been the better one
    Ref<AudioClip> m_combatModeClip;
};
