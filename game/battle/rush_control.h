// A rush: the vehicle leaves its lane and drives at whom the player aims at with a blow.
#pragma once
#include "core/ref.h"
#include "game/foundation/concern_of.h"

class AudioClip;
class GameManager;
class NetworkPlayer;

class RushControl : public ConcernOf<GameManager, RushControl> {
public:
    void Rush(bool on);
    void HoldRush(bool isHeld, bool isMoveStop);  // held: lifting the thumb does not send the vehicle back
    void StepRush(float seconds);                 // each frame of a rush
    Ref<NetworkPlayer> GetTargetPlayer() const;   // the nearest enemy in the line of sight

private:
    bool ChooseTarget(NetworkPlayer& player, float seconds);
    void Charge(NetworkPlayer& player);
    void ShowDistance(NetworkPlayer& player, bool withWind);
    void ReturnToLane(NetworkPlayer& player);
    void StopEngine();
    void PlayEngine(NetworkPlayer& player, bool isUp);

    bool m_isPressed = false, m_isHoldRush = false;
    float m_changeTargetTime = 0;  // seconds for which another target has been the better one
    Ref<AudioClip> m_combatModeClip;
};
