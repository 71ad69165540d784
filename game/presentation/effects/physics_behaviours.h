// Small behaviours that push, hear touches, or change the world's physics while they exist.
#pragma once
#include <string>

#include "game/foundation/mono_behaviour_object.h"
#include "physics/physics.h"

class AddForceControl : public MonoBehaviourObject {
public:
    enum class EPhysics { P3D, P2D };
    EPhysics eType = EPhysics::P3D;            // P2D: upward, and never out of the plane of x and y
    float angleX = 0, angleY = 0, angleZ = 0;  // turn the push, which points forward
    float force = 1;
    FIELDS(eType, angleX, angleY, angleZ, force)
    OPERATIONS(OnPlay)
    void OnPlay();
};
NAMES(AddForceControl::EPhysics, P3D, P2D)

class GravityChangeObject : public Component {
public:
    Vector3 changeGravity;
    FIELDS(changeGravity)

protected:
    void OnWake() override;
    void OnDestroy() override;

private:
    Vector3 m_before;
};

class FixedUpdateDeltaTimeChangeObject : public Component {
public:
    float changeTime = 0.02f;  // seconds of a physics step
    FIELDS(changeTime)

protected:
    void OnWake() override;
    void OnDestroy() override;

private:
    float m_before = 0.02f;
};

class TriggerEvent : public Component, public TouchListener {  // hands on what its trigger meets
public:
    Event<Ref<Collider>> OnEnter, OnStay, OnExit;
    FIELDS(OnEnter, OnStay, OnExit)

    void OnTriggerEnter(Collider& met) override { OnEnter(&met); }
    void OnTriggerStay(Collider& met) override { OnStay(&met); }
    void OnTriggerExit(Collider& met) override { OnExit(&met); }
};

class LinkCollisionFunction : public Component {
public:
    Ref<Object> toObject;
    FIELDS(toObject)
    OPERATIONS(LinkFunc)
    void LinkFunc(const std::string&) {}  // kept for clips that call it; nothing answers
};
