/*
 * Keeps Bullet's world in line with the enabled colliders and bodies of a game world. Add and
 * Remove update the lists and set flags; Sync applies the rest later, first linking colliders to
 * bodies in AssignBodies, then passing them to Update, which renews shapes and poses or takes
 * colliders out of Bullet. Step runs Sync before Move and CollectEvents, so that both start from
 * current data. Components store their index or pointer into the lists, so the two must change
 * together.
 */
#include "physics/simulation.h"

#include <BulletCollision/CollisionDispatch/btCompoundCompoundCollisionAlgorithm.h>
#include <algorithm>

Vector3 Physics::gravity{0, -9.81f, 0};

void Physics::Attach(World& world) {
    gravity = {0, -9.81f, 0};
    ReadLayers();
    // Attaching again resets gravity and layers but keeps the existing simulation, so a world
    // isn't stepped twice.
    if (Simulation::Find(world)) return;
    auto simulation = std::make_shared<Simulation>(world);
    // The lambda's shared pointer keeps the simulation alive as long as the listener exists.
    world.OnPhysics.Add(nullptr, [simulation](float seconds) { simulation->Step(seconds); });
}

// Colliders of a solid body may be on different layers, so Bullet calls this for each pair of colliders.
static bool CanCollide(const btCollisionShape* a, const btCollisionShape* b) {
    auto* colliderA = static_cast<const EnabledCollider*>(a->getUserPointer());
    auto* colliderB = static_cast<const EnabledCollider*>(b->getUserPointer());
    return !colliderA || !colliderB || colliderA->CanTouch(*colliderB);
}

Simulation::Simulation(World& simulatedWorld) : PerWorld(simulatedWorld) {
    gCompoundChildShapePairCallback = gCompoundCompoundChildShapePairCallback = CanCollide;
    m_bulletWorld.setForceUpdateAllAabbs(false);  // UpdatePose updates the bounds of objects that Bullet doesn't move
    m_bulletWorld.setGravity({0, 0, 0});          // Accelerate applies it
    m_broadphase.getOverlappingPairCache()->setOverlapFilterCallback(this);
    // Components enabled before the simulation existed are picked up here.
    for (const Ref<Body>& body : world.All<Body>())
        if (body->IsEnabled()) Add(*body);
    for (const Ref<Collider>& collider : world.All<Collider>())
        if (collider->IsEnabled()) Add(*collider);
}

Simulation::~Simulation() {
    while (!m_movers.empty()) Remove(*m_movers.back()->component);
    while (!m_colliders.empty()) Remove(*m_colliders.back()->component);
}

void Simulation::Step(float seconds) {
    Sync();
    Move(seconds);
    CollectEvents();
    for (const CollisionEvent& event : m_events)
        if (IsStillValid(event)) Notify(event);
    m_events.clear();
}

// -- colliders and bodies
void Simulation::Add(Collider& collider) {
    // An index of 0 or more means that the collider is already listed, so adding it twice does
    // nothing.
    if (collider.m_index >= 0) return;
    auto enabledCollider = std::make_unique<EnabledCollider>();
    enabledCollider->component = &collider;
    enabledCollider->host = collider.Host();
    enabledCollider->number = ++m_lastColliderNumber;
    // The pointer stays valid when m_colliders grows or is reordered, as each EnabledCollider has
    // its own allocation.
    enabledCollider->object.setUserPointer(enabledCollider.get());
    enabledCollider->object.forceActivationState(DISABLE_SIMULATION);
    collider.m_index = int(m_colliders.size());
    m_colliders.push_back(std::move(enabledCollider));
    m_mustAssignBodies = true;
}

void Simulation::Remove(Collider& collider) {
    if (collider.m_index < 0) return;
    const size_t index = size_t(std::exchange(collider.m_index, -1));
    EnabledCollider& enabledCollider = *m_colliders[index];
    // Must run while `mover` is still set, so that the body learns that it has to be rebuilt.
    Deactivate(enabledCollider);
    if (enabledCollider.mover) std::erase(enabledCollider.mover->parts, &enabledCollider);
    // Fills the gap with the last collider to avoid shifting the rest. Removing index 0 of three
    // moves the one at 2 to 0, and its m_index must follow. Removing the last one moves nothing.
    std::swap(m_colliders[index], m_colliders.back());
    m_colliders.pop_back();
    if (index < m_colliders.size()) m_colliders[index]->component->m_index = int(index);
}

void Simulation::Add(Body& body) {
    if (body.m_mover) return;
    m_movers.push_back(std::make_unique<Mover>());
    body.m_mover = m_movers.back().get();
    body.m_mover->component = &body;
    body.m_mover->host = body.Host();
    m_mustAssignBodies = true;
}

void Simulation::Remove(Body& body) {
    Mover* mover = std::exchange(body.m_mover, nullptr);
    if (!mover) return;
    RemoveSolidBody(*mover);
    // Clears the pointers before the mover is destroyed. AssignBodies then links these colliders
    // anew.
    for (EnabledCollider* collider : mover->parts) collider->mover = nullptr;
    std::erase_if(m_movers, [&](const auto& other) { return other.get() == mover; });
    m_mustAssignBodies = true;
}

void Simulation::AssignBodies() {
    m_mustAssignBodies = false;
    m_seenTreeChangeCount = world.TreeChangeCount();
    for (const auto& mover : m_movers) {
        mover->depth = 0;
        for (const Object* parent = mover->host->ParentPointer(); parent; parent = parent->ParentPointer())
            ++mover->depth;
        mover->parts.clear();
    }
    std::ranges::stable_sort(m_movers, {}, [](const auto& mover) { return mover->depth; });  // parents move first
    for (const auto& collider : m_colliders) {
        auto* body = static_cast<Body*>(collider->host->FirstAbove(s_type<Body>));
        const int layer = std::clamp(collider->host->Layer(), 0, 31);
        // Comes before the new body is stored, because RemoveFromBullet has to notify the old
        // mover. Update adds the collider back.
        if (body != collider->body || layer != collider->layer) RemoveFromBullet(*collider);
        collider->body = body;
        collider->layer = layer;
        collider->mover = body ? body->m_mover : nullptr;
        if (collider->mover) collider->mover->parts.push_back(collider.get());
    }
}

// -- applying changes of components
void Simulation::Sync() {
    // Must come before the updates, which read each collider's body.
    if (m_mustAssignBodies || m_seenTreeChangeCount != world.TreeChangeCount()) AssignBodies();
    const bool mayHaveMoved = m_seenChangeCount != world.ChangeCount();
    // Stored before the loop, so that changes made during it are noticed by the next Sync.
    m_seenChangeCount = world.ChangeCount();
    for (size_t i = 0; i < m_colliders.size(); ++i)
        Update(*m_colliders[i], mayHaveMoved);  // by index: logging may add colliders
}

void Simulation::Update(EnabledCollider& collider, MayHaveMoved mayHaveMoved) {
    const Collider::Measures& measures = collider.component->FiniteMeasures();
    bool mustRenewShape = measures != collider.measures || collider.isTrigger != collider.component->isTrigger;
    bool mustUpdatePose = mustRenewShape;
    // A collider outside Bullet's world is compared even if the change count is the same, as it
    // may not have stored a matrix yet.
    if ((mayHaveMoved || !collider.isInBulletWorld) && collider.host->Matrix() != collider.matrix) {
        collider.matrix = collider.host->Matrix();
        mustUpdatePose = true;
        const Vector3 scale = collider.host->WorldScale();
        // Shapes contain the scale, so scaling needs a new one, while moving or turning just needs
        // a new pose.
        mustRenewShape |= scale != collider.scale;
        collider.scale = scale;
    }
    if (mustRenewShape) {
        // Bullet must let go of the object before its shape is replaced. This keeps the collider's
        // pairs, unlike Deactivate, so a change of size alone doesn't forget them.
        RemoveFromBullet(collider);
        collider.measures = measures;
        collider.isTrigger = collider.component->isTrigger;
        collider.shape = MakeShape(*collider.component);
        if (collider.shape) collider.shape->setUserPointer(&collider);
        collider.object.setCollisionShape(collider.shape.get());
    }
    const bool canCollide = collider.shape && (!collider.body || collider.body->detectCollisions);
    if (!canCollide) return Deactivate(collider);
    if (mustUpdatePose || !collider.isInBulletWorld) UpdatePose(collider);
}

void Simulation::UpdatePose(EnabledCollider& collider) {
    collider.object.setWorldTransform(PoseOf(*collider.component));
    collider.mustRetestPairs = true;
    if (!collider.isInBulletWorld) {
        collider.isInBulletWorld = collider.mayHavePairs = true;
        // Creates the broadphase handle that setAabb needs below, so it has to happen first.
        m_bulletWorld.addCollisionObject(&collider.object);
        if (collider.mover) collider.mover->mustRenewSolidBody = true;
    }
    btVector3 low, high;
    collider.shape->getAabb(collider.object.getWorldTransform(), low, high);
    // Extends the bounds back by the motion to cover the way the collider came. With bounds from 0
    // to 1 and a motion of 3, they become -3 to 1.
    low.setMin(low - collider.motion);
    high.setMax(high - collider.motion);
    m_broadphase.setAabb(collider.object.getBroadphaseHandle(), low, high, &m_dispatcher);
}

void Simulation::RemoveFromBullet(EnabledCollider& collider) {
    if (!collider.isInBulletWorld) return;
    collider.isInBulletWorld = false;
    if (collider.mover) {
        collider.mover->mustRenewSolidBody = true;
        // The solid body is built from its colliders' shapes, so it can't stay in use without this
        // one.
        RemoveSolidBody(*collider.mover);
    }
    m_bulletWorld.removeCollisionObject(&collider.object);
}

void Simulation::Deactivate(EnabledCollider& collider) {
    RemoveFromBullet(collider);
    // Inactive colliders come here on every Sync; the flag spares them a search through all pairs
    // after the first time.
    if (!std::exchange(collider.mayHavePairs, false)) return;
    const auto hasCollider = [&](const Pair& pair) { return pair.a == &collider || pair.b == &collider; };
    std::erase_if(m_triggerPairs, hasCollider);  // sends no exit event; if the collider is reactivated, it enters again
    std::erase_if(m_contacts, hasCollider);
}
