// Moves the camera's rig to a target, late in each frame.
#pragma once
#include "game/foundation/mono_behaviour_object.h"

class FollowObject : public MonoBehaviourObject {
public:
    Ref<Object> Target;  // null: doesn't move
    Vector3 offset;
    bool isFixedHeight = false, isScaleCheck = true;  // first: keeps its own height; second: scales with the target
    FIELDS(Target, offset, isFixedHeight, isScaleCheck)

    void SetPosition(Vector3 pos, bool isSmooth);  // `isSmooth`: ignores `pos` and glides to Target

protected:
    void OnStart() override { InitOnce(); }
    void OnLateFrame() override;

private:
    void InitOnce();
    Vector3 m_startScaleVector;  // own scale minus the target's
    bool m_isStart = false, m_isSmooth = false;
};
