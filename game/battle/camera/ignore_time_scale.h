// A clock that goes on in real time, whatever the game's does.
#pragma once
#include "world/routine.h"

class IgnoreTimeScale {
public:
    void Reset() {
        realTime = WorldClock().real;
        runningTime = deltaTime = 0;
    }
    void Update(float speed) {  // once a frame
        deltaTime = float(WorldClock().real - realTime);
        realTime = WorldClock().real;
        runningTime += deltaTime * speed;
    }
    float DeltaTime() const { return deltaTime; }
    float RunningTime() const { return runningTime; }

private:
    double realTime = 0;
    float runningTime = 0, deltaTime = 0;
};
