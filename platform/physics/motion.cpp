// Moves bodies. The Bullet library moves those that can collide, and ApplyMovement the others.
#include <algorithm>

#include "physics/simulation.h"

// Treats the body as a solid box around its colliders, along the body's own axes. A mass of 12 and
// a size of (1, 2, 3) give (4 + 9, 1 + 9, 1 + 4) * 12 / 12 = (13, 10, 5). Without any shape it
// assumes a cube with sides of 1.
Vector3 Mover::Inertia() const {
    const btTransform toBody = btTransform(ToBullet(host->Rotation()), ToBullet(host->Position())).inverse();
    btVector3 low(0, 0, 0), high(0, 0, 0);
    bool isBoxEmpty = true;
    for (const EnabledCollider* collider : parts) {
        if (!collider->shape) continue;
        btVector3 colliderLow, colliderHigh;
        collider->shape->getAabb(toBody * PoseOf(*collider->component), colliderLow, colliderHigh);
        // The first box is taken as it is. Merging it with the initial zeros would stretch the
        // result to the body's origin.
        if (!std::exchange(isBoxEmpty, false)) {
            colliderLow.setMin(low);
            colliderHigh.setMax(high);
        }
        low = colliderLow;
        high = colliderHigh;
    }
    const Vector3 size = isBoxEmpty ? Vector3(1) : FromBullet(high - low), squaredSize = size * size;
    return Vector3(squaredSize.y + squaredSize.z, squaredSize.x + squaredSize.z, squaredSize.x + squaredSize.y) *
           (component->mass / 12);
}

void Simulation::Accelerate(Mover& mover, float seconds) {
    Body& body = *mover.component;
    // Avoids a division by zero for bodies without mass.
    const float mass = std::max(body.mass, 1e-6f);
    // The power makes drag independent of the step's length: with a drag of 0.19, two steps of
    // half a second keep 0.9 each, which is 0.81 for the whole second.
    body.velocity *= std::pow(1 - std::clamp(body.drag, 0.f, 1.f), seconds);
    body.angularVelocity *= std::pow(1 - std::clamp(body.angularDrag, 0.f, 1.f), seconds);
    if (body.useGravity) body.velocity += Physics::gravity * seconds;
    // Taking the sum also clears it, so a force acts for one step. A force of 10 on a mass of 2
    // adds 0.1 to the speed in 0.02 s.
    body.velocity += std::exchange(body.m_force, {}) * (seconds / mass);
    if (const Vector3 torque = std::exchange(body.m_torque, {}); torque != Vector3()) {
        // Inertia is given along the body's axes, so the torque is turned into them, divided by
        // axis and turned back. The lower limit prevents a division by zero. Move must have set
        // mover.rotation before.
        const Vector3 inertia = max(mover.Inertia(), Vector3(1e-9f));
        body.angularVelocity += mover.rotation * (conjugate(mover.rotation) * torque / inertia) * seconds;
    }
}

void Simulation::Move(float seconds) {
    // Otherwise colliders that don't move in this step would keep the motion of the last one.
    for (const auto& collider : m_colliders) collider->motion.setZero();
    for (const auto& mover : m_movers) {
        Body& body = *mover->component;
        // The exchange returns the old isMoving. It equals isKinematic exactly when the body has
        // switched: a moving body (true) that is now kinematic (true) needs its solid body
        // removed.
        if (std::exchange(mover->isMoving, !body.isKinematic) == body.isKinematic) mover->mustRenewSolidBody = true;
        if (mover->mustRenewSolidBody) RenewSolidBody(*mover);
        if (!mover->isMoving) {
            // Forces on a kinematic body are dropped, so that they don't pile up and act when it
            // becomes movable again.
            body.m_force = body.m_torque = {};
            continue;
        }
        body.KeepFieldsFinite();
        mover->from = mover->host->Position();
        mover->rotation = mover->host->Rotation();
        Accelerate(*mover, seconds);
        body.KeepFieldsFinite();  // a finite force can give a light body an infinite speed
        if (mover->solidBody) mover->solidBody->Update(*mover);
    }
    // With 0 substeps Bullet makes a single step of exactly `seconds`. All bodies must have been
    // updated before, since they can push each other.
    if (m_solidBodyCount) m_bulletWorld.stepSimulation(seconds, 0);
    for (const auto& mover : m_movers)
        if (mover->isMoving) ApplyMovement(*mover, seconds);
}

void Simulation::ApplyMovement(Mover& mover, float seconds) {
    Body& body = *mover.component;
    if (mover.solidBody) {
        const btRigidBody& rigidBody = mover.solidBody->body;
        body.velocity = FromBullet(rigidBody.getLinearVelocity());
        body.angularVelocity = FromBullet(rigidBody.getAngularVelocity());
        mover.to = FromBullet(rigidBody.getWorldTransform().getOrigin());
        mover.host->SetRotation(FromBullet(rigidBody.getWorldTransform().getRotation()));
    } else {
        mover.to = mover.from + body.velocity * seconds;
        const float angle = length(body.angularVelocity) * seconds;
        // Without spin there is no axis to normalize. Multiplying from the left turns the object
        // around the world's axes, as 2 radians per second for 0.5 s give an angle of 1.
        if (angle > 0) mover.host->SetRotation(angleAxis(angle, Normalized(body.angularVelocity)) * mover.rotation);
    }
    mover.host->SetPosition(mover.to);
    // Runs after the host has its new pose. Triggers also get the distance covered in this step,
    // while solid colliders get zero.
    for (EnabledCollider* collider : mover.parts) {
        collider->motion = collider->isTrigger ? ToBullet(mover.to - mover.from) : btVector3(0, 0, 0);
        Update(*collider, MAY_HAVE_MOVED);
    }
}

// -- solid bodies
SolidBody::SolidBody(const std::vector<EnabledCollider*>& bodyColliders)
    : parts(bodyColliders), body(1, nullptr, &shape) {
    // The identity is a placeholder until Update sets the real poses. Children are added in the
    // order of `parts`, because Update uses the same index for both.
    for (EnabledCollider* collider : parts) shape.addChildShape(btTransform::getIdentity(), collider->shape.get());
    // Bullet would otherwise put slow bodies to sleep and stop moving them.
    body.setActivationState(DISABLE_DEACTIVATION);
    body.setFlags(0);  // turns off gyroscopic forces, which would change a spin
}

void SolidBody::Update(const Mover& mover) {
    const btTransform pose(ToBullet(mover.rotation), ToBullet(mover.from)), toBody = pose.inverse();
    for (size_t i = 0; i < parts.size(); ++i)
        shape.updateChildTransform(int(i), toBody * parts[i]->object.getWorldTransform(), false);
    shape.recalculateLocalAabb();
    body.setWorldTransform(pose);
    body.setMassProps(std::max(mover.component->mass, 1e-6f), ToBullet(mover.Inertia()));
    // Depends on the pose and the mass set above, because it turns the local inertia into world
    // space.
    body.updateInertiaTensor();
    body.setLinearVelocity(ToBullet(mover.component->velocity));
    body.setAngularVelocity(ToBullet(mover.component->angularVelocity));
}

void Simulation::RemoveSolidBody(Mover& mover) {
    if (!mover.solidBody) return;
    // The world holds a plain pointer, so it must let go of the body before that is destroyed.
    m_bulletWorld.removeRigidBody(&mover.solidBody->body);
    mover.solidBody = nullptr;
    --m_solidBodyCount;
}

void Simulation::RenewSolidBody(Mover& mover) {
    RemoveSolidBody(mover);
    mover.mustRenewSolidBody = false;
    std::vector<EnabledCollider*> parts;
    // Leaves out triggers and colliders whose layer touches nothing. If none remains, there is no
    // solid body, and ApplyMovement moves the object by its velocity alone.
    for (EnabledCollider* collider : mover.parts)
        if (collider->isInBulletWorld && !collider->isTrigger && Layers::TouchedBy(collider->layer))
            parts.push_back(collider);
    if (!mover.isMoving || parts.empty()) return;
    mover.solidBody = std::make_unique<SolidBody>(parts);
    mover.solidBody->body.setUserPointer(&mover);
    // The pose must be set before the body is added, since Bullet then calculates its bounds in
    // the world.
    mover.solidBody->body.setWorldTransform(
        btTransform(ToBullet(mover.host->Rotation()), ToBullet(mover.host->Position())));
    m_bulletWorld.addRigidBody(&mover.solidBody->body);
    ++m_solidBodyCount;
}
