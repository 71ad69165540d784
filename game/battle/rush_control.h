// A rush: the vehicle leaves its lane and drives at whom the player aims at with a blow.
#pragma once
#include "game/foundation/concern_of.h"

class GameManager;

class RushControl : public ConcernOf<GameManager, RushControl> {
public:
    void Rush(bool on);
    void HoldRush(bool isHeld, bool isStop);
    void StepRush(float seconds);  // each frame of the fight: looks for whom to rush at

private:
    bool m_isHeld = false;
    float m_onTarget = 0;  // seconds
};
