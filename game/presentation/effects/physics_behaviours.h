// Components that push bodies, forward trigger events, or change the world's physics while they exist.
#pragma once
#include <string>

#include "game/foundation/mono_behaviour_object.h"
#include "physics/physics.h"

class AddForceControl : public MonoBehaviourObject {  // Not used yet.
public:
    enum class EPhysics { P3D, P2D };
    EPhysics eType = EPhysics::P3D;            // P3D: pushes along the rotated z axis; P2D: rotated y axis, without z
    float angleX = 0, angleY = 0, angleZ = 0;  // degrees, rotate the push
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
    Vector3 m_previousGravity;
};

class FixedUpdateDeltaTimeChangeObject : public Component {  // Not used yet.
public:
    float changeTime = 0.02f;  // duration of a physics step in seconds
    FIELDS(changeTime)

protected:
    void OnWake() override;
    void OnDestroy() override;

private:
    float m_previousStepSeconds = 0.02f;
};

class TriggerEvent : public Component, public CollisionListener {  // Forwards the events of its trigger. Not used yet.
public:
    Event<Ref<Collider>> OnEnter, OnStay, OnExit;
    FIELDS(OnEnter, OnStay, OnExit)

    void OnTriggerEnter(Collider& other) override { OnEnter(&other); }
    void OnTriggerStay(Collider& other) override { OnStay(&other); }
    void OnTriggerExit(Collider& other) override { OnExit(&other); }
};

class LinkCollisionFunction : public Component {  // Not used yet.
public:
    Ref<Object> toObject;
    FIELDS(toObject)
    OPERATIONS(LinkFunc)
    void LinkFunc(const std::string&) {}  // does nothing; clips may call it
};
