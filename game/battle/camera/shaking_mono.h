// Holds its object at its first position, and shakes it around that position.
#pragma once
#include "game/battle/camera/shaking.h"
#include "game/foundation/mono_behaviour_object.h"
#include "game/foundation/transform_snapshot.h"

class ShakingMono : public MonoBehaviourObject {
public:
    Utility::Space space = Utility::Space::World;  // must be Self if the object has a parent
    float freq = 10, duration = 1, length = 1;     // `length`: how far the object moves away at most
    bool loop = false;
    FIELDS(space, freq, duration, length, loop)
    OPERATIONS(Stop)

    void Play() { Play(freq, duration, loop); }
    void Play(float frequency, float seconds, bool isLoop) { shaking.Play(frequency, seconds, isLoop); }
    void Stop() { shaking.Stop(); }
    bool IsPlay() const { return shaking.isPlay; }

protected:
    void OnWake() override { snapshot.Store(Host(), Utility::Space::Self); }
    void OnLateFrame() override;

private:
    TransformSnapshot snapshot;
    Shaking shaking;
};
