// Small behaviours that turn, place and scale the object they sit on. Templates carry them; each works alone.
#pragma once
#include "game/foundation/mono_behaviour_object.h"
#include "game/foundation/transform_snapshot.h"

class Camera;
class ClipPlayer;

// -- turning

class BillboardCamera : public MonoBehaviourObject {  // faces the main camera about the axes chosen
public:
    bool X = false, Y = false;
    FIELDS(X, Y)

protected:
    void OnWake() override;
    void OnFrame() override;

private:
    Ref<Object> m_camera;
};

class LookAtCameraYonly : public MonoBehaviourObject {  // stays upright
public:
    Ref<Camera> cameraToLookAt;
    FIELDS(cameraToLookAt)

protected:
    void OnFrame() override;
};

// These keep the rotation with which they woke.
class FixedLocalRotation : public MonoBehaviourObject {
protected:
    void OnWake() override;
    void OnFrame() override;

private:
    Quaternion m_kept{1, 0, 0, 0};
};
class FixedWorldRotation : public MonoBehaviourObject {
protected:
    void OnWake() override;
    void OnFrame() override;

private:
    Quaternion m_kept{1, 0, 0, 0};
};
class FixedWorldRotation2 : public MonoBehaviourObject {  // after clips and movers
protected:
    void OnWake() override;
    void OnLate() override;

private:
    Quaternion m_kept{1, 0, 0, 0};
};

class FixedWorldDirection : public MonoBehaviourObject {
public:
    Vector3 m_vec3Direction;  // zero: it turns as it likes
    FIELDS(m_vec3Direction)

protected:
    void OnLate() override;
};

class LookAtRotation : public MonoBehaviourObject {  // knows how the pivot stood when its clip began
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

// -- placing and scaling

class FollowToPos : public MonoBehaviourObject {  // holds one place
public:
    Vector3 m_offset;
    bool isLocal = false;
    FIELDS(m_offset, isLocal)

protected:
    void OnLate() override;
};

class TransformControl : public MonoBehaviourObject {
public:
    OPERATIONS(Reset)
    void Reset();  // back to where it woke

protected:
    void OnWake() override;

private:
    TransformSnapshot m_start;
};

// Lists that scroll past a middle: the farther from it, the higher and the more tilted `m_MoveObject`.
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
    bool isParentTarget = false;  // the target holds this object and scrolls with it
    float minDistance = 0, maxDistance = 100, targetScale = 1, farScale = 1;
    bool isSizeUp = false, isSizeDown = false;  // fits it to taller, to wider screens than 2:3
    FIELDS(targetTransform, isParentTarget, minDistance, maxDistance, targetScale, farScale, isSizeUp, isSizeDown)

protected:
    void OnFrame() override;

private:
    void FitScreen();
    Vector3 m_defaultScale, m_fixedScale{1, 1, 1};
    int m_width = 0, m_height = 0;  // of the screen it was fitted to
};
