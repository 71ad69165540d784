// A clock in real time, which slow motion and pauses don't affect.
#pragma once
#include "world/routine.h"

class IgnoreTimeScale {
public:
    void Reset() {
        realTime = WorldClock().realNow;
        runningTime = deltaTime = 0;
    }
    void Update(float speed) {  // call once per frame
        deltaTime = float(WorldClock().realNow - realTime);
        realTime = WorldClock().realNow;
        runningTime += deltaTime * speed;
    }
    float DeltaTime() const { return deltaTime; }
    float RunningTime() const { return runningTime; }

private:
    double realTime = 0;
    float runningTime = 0, deltaTime = 0;
};
