// Independent components that rotate, move or scale objects. Not used yet.
#pragma once
#include "game/foundation/mono_behaviour_object.h"
#include "game/foundation/transform_snapshot.h"

class Camera;
class ClipPlayer;

// -- rotation

class BillboardCamera : public MonoBehaviourObject {  // turns toward the main camera, only around the axes set to true
public:
    bool X = false, Y = false;
    FIELDS(X, Y)

protected:
    void OnWake() override;
    void OnFrame() override;

private:
    Ref<Object> m_camera;
};

class LookAtCameraYonly : public MonoBehaviourObject {  // faces a camera, but stays upright
public:
    Ref<Camera> cameraToLookAt;
    FIELDS(cameraToLookAt)

protected:
    void OnFrame() override;
};

// These components keep their object at the rotation that it had in OnWake.
class FixedLocalRotation : public MonoBehaviourObject {
protected:
    void OnWake() override;
    void OnFrame() override;

private:
    Quaternion m_rotation{1, 0, 0, 0};
};
class FixedWorldRotation : public MonoBehaviourObject {
protected:
    void OnWake() override;
    void OnFrame() override;

private:
    Quaternion m_rotation{1, 0, 0, 0};
};
class FixedWorldRotation2 : public MonoBehaviourObject {  // the same, but later in the frame, after clips
protected:
    void OnWake() override;
    void OnLateFrame() override;

private:
    Quaternion m_rotation{1, 0, 0, 0};
};

class FixedWorldDirection : public MonoBehaviourObject {
public:
    Vector3 m_vec3Direction;  // zero for no effect
    FIELDS(m_vec3Direction)

protected:
    void OnLateFrame() override;
};

class LookAtRotation : public MonoBehaviourObject {  // PivotRotation returns `Pivot`'s rotation at the clip's start
public:
    Ref<ClipPlayer> m_animation;
    Ref<Object> Target, Head, Pivot;
    FIELDS(m_animation, Target, Head, Pivot)
    OPERATIONS(OnStartAnim)

    void OnStartAnim();
    Quaternion PivotRotation() const { return m_pivotRotation; }

protected:
    void OnWake() override;

private:
    Quaternion m_pivotRotation{1, 0, 0, 0};
};

// -- position and scale

class FollowToPos : public MonoBehaviourObject {  // keeps its object at m_offset
public:
    Vector3 m_offset;
    bool isLocal = false;
    FIELDS(m_offset, isLocal)

protected:
    void OnLateFrame() override;
};

class TransformControl : public MonoBehaviourObject {
public:
    OPERATIONS(Reset)
    void Reset();  // restores the placement that it had on waking

protected:
    void OnWake() override;

private:
    TransformSnapshot m_start;
};

// For scrolling lists: raises and tilts `m_MoveObject` with growing distance from the middle.
class RotationObjectFromDistance : public MonoBehaviourObject {
public:
    Ref<Object> targetTransform, m_MoveObject;
    float minDistance = 0, maxDistance = 100, m_yPos = 0, m_zRotate = 0;
    FIELDS(targetTransform, m_MoveObject, minDistance, maxDistance, m_yPos, m_zRotate)

protected:
    void OnWake() override;
    void OnFrame() override;
};

class ScaleObjectFromDistance : public MonoBehaviourObject {
public:
    Ref<Object> targetTransform;
    bool isParentTarget = false;  // the target is the scrolling parent of this object
    float minDistance = 0, maxDistance = 100, targetScale = 1, farScale = 1;
    bool isSizeUp = false, isSizeDown = false;  // enlarge on screens taller than 2:3; shrink on wider ones
    FIELDS(targetTransform, isParentTarget, minDistance, maxDistance, targetScale, farScale, isSizeUp, isSizeDown)

protected:
    void OnFrame() override;

private:
    void FitToScreen();
    Vector3 m_defaultScale, m_fittedScale{1, 1, 1};
    int m_screenWidth = 0, m_screenHeight = 0;  // screen size that the scale was adapted to
};
