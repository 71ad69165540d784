// Carries the camera's rig after a target, once all has moved.
#pragma once
#include "game/foundation/mono_behaviour_object.h"

class FollowObject : public MonoBehaviourObject {
public:
    Ref<Object> Target;  // none: it stays
    Vector3 offset;
    bool isFixedHeight = false, isScaleCheck = true;  // keeps its own height; grows and shrinks with the target
    FIELDS(Target, offset, isFixedHeight, isScaleCheck)

    void SetPosition(Vector3 pos, bool isSmooth);  // smooth: it glides to its target instead

protected:
    void OnStart() override { Begin(); }
    void OnLate() override;

private:
    void Begin();
    Vector3 m_startScaleVector;  // beyond the target's
    bool m_isStart = false, m_isSmooth = false;
};
