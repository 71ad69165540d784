#include "physics/simulation.h"

#include <BulletCollision/CollisionDispatch/btCompoundCompoundCollisionAlgorithm.h>
#include <algorithm>

Vector3 Physics::gravity{0, -9.81f, 0};

void Physics::Attach(World& world) {
    gravity = {0, -9.81f, 0};
    ReadLayers();
    if (Simulation::Find(world)) return;
    auto simulation = std::make_shared<Simulation>(world);
    world.OnPhysics.Add(nullptr, [simulation](float seconds) { simulation->Step(seconds); });
}

// Colliders of a solid body may be on different layers, so Bullet calls this for each pair of colliders.
static bool CanCollide(const btCollisionShape* a, const btCollisionShape* b) {
    auto* partA = static_cast<const Part*>(a->getUserPointer());
    auto* partB = static_cast<const Part*>(b->getUserPointer());
    return !partA || !partB || partA->CanTouch(*partB);
}

Simulation::Simulation(World& simulatedWorld) : PerWorld(simulatedWorld) {
    gCompoundChildShapePairCallback = gCompoundCompoundChildShapePairCallback = CanCollide;
    m_bulletWorld.setForceUpdateAllAabbs(false);  // UpdatePlace updates the bounds of objects that Bullet doesn't move
    m_bulletWorld.setGravity({0, 0, 0});          // Accelerate applies it
    m_broadphase.getOverlappingPairCache()->setOverlapFilterCallback(this);
    for (const Ref<Body>& body : world.All<Body>())
        if (body->IsEnabled()) Add(*body);
    for (const Ref<Collider>& collider : world.All<Collider>())
        if (collider->IsEnabled()) Add(*collider);
}

Simulation::~Simulation() {
    while (!m_movers.empty()) Remove(*m_movers.back()->owner);
    while (!m_parts.empty()) Remove(*m_parts.back()->owner);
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
    if (collider.m_index >= 0) return;
    auto part = std::make_unique<Part>();
    part->owner = &collider;
    part->host = collider.Host();
    part->number = ++m_lastPartNumber;
    part->object.setUserPointer(part.get());
    part->object.forceActivationState(DISABLE_SIMULATION);
    collider.m_index = int(m_parts.size());
    m_parts.push_back(std::move(part));
    m_mustAssignBodies = true;
}

void Simulation::Remove(Collider& collider) {
    if (collider.m_index < 0) return;
    const size_t index = size_t(std::exchange(collider.m_index, -1));
    Part& part = *m_parts[index];
    Deactivate(part);
    if (part.mover) std::erase(part.mover->parts, &part);
    std::swap(m_parts[index], m_parts.back());
    m_parts.pop_back();
    if (index < m_parts.size()) m_parts[index]->owner->m_index = int(index);
}

void Simulation::Add(Body& body) {
    if (body.m_mover) return;
    m_movers.push_back(std::make_unique<Mover>());
    body.m_mover = m_movers.back().get();
    body.m_mover->owner = &body;
    body.m_mover->host = body.Host();
    m_mustAssignBodies = true;
}

void Simulation::Remove(Body& body) {
    Mover* mover = std::exchange(body.m_mover, nullptr);
    if (!mover) return;
    RemoveSolidBody(*mover);
    for (Part* part : mover->parts) part->mover = nullptr;
    std::erase_if(m_movers, [&](const auto& other) { return other.get() == mover; });
    m_mustAssignBodies = true;
}

void Simulation::AssignBodies() {
    m_mustAssignBodies = false;
    m_seenTreeChangeCount = world.TreeChangeCount();
    for (const auto& mover : m_movers) {
        mover->depth = 0;
        for (const Object* parent = mover->host->Owner(); parent; parent = parent->Owner()) ++mover->depth;
        mover->parts.clear();
    }
    std::ranges::stable_sort(m_movers, {}, [](const auto& mover) { return mover->depth; });  // parents move first
    for (const auto& part : m_parts) {
        auto* body = static_cast<Body*>(part->host->FirstAbove(s_type<Body>));
        const int layer = std::clamp(part->host->Layer(), 0, 31);
        if (body != part->body || layer != part->layer) Detach(*part);
        part->body = body;
        part->layer = layer;
        part->mover = body ? body->m_mover : nullptr;
        if (part->mover) part->mover->parts.push_back(part.get());
    }
}

// -- applying changes of components
void Simulation::Sync() {
    if (m_mustAssignBodies || m_seenTreeChangeCount != world.TreeChangeCount()) AssignBodies();
    const bool mayHaveMoved = m_seenChangeCount != world.ChangeCount();
    m_seenChangeCount = world.ChangeCount();
    for (size_t i = 0; i < m_parts.size(); ++i) Update(*m_parts[i], mayHaveMoved);  // by index: logging may add parts
}

void Simulation::Update(Part& part, MayHaveMoved mayHaveMoved) {
    const Collider::Measures& measures = part.owner->FiniteMeasures();
    bool mustRenewShape = measures != part.measures || part.isTrigger != part.owner->isTrigger;
    bool mustUpdatePlace = mustRenewShape;
    if ((mayHaveMoved || !part.isAdded) && part.host->Matrix() != part.matrix) {
        part.matrix = part.host->Matrix();
        mustUpdatePlace = true;
        const Vector3 scale = part.host->WorldScale();
        mustRenewShape |= scale != part.scale;
        part.scale = scale;
    }
    if (mustRenewShape) {
        Detach(part);
        part.measures = measures;
        part.isTrigger = part.owner->isTrigger;
        part.shape = MakeShape(*part.owner);
        if (part.shape) part.shape->setUserPointer(&part);
        part.object.setCollisionShape(part.shape.get());
    }
    const bool canCollide = part.shape && (!part.body || part.body->detectCollisions);
    if (!canCollide) return Deactivate(part);
    if (mustUpdatePlace || !part.isAdded) UpdatePlace(part);
}

void Simulation::UpdatePlace(Part& part) {
    part.object.setWorldTransform(PoseOf(*part.owner));
    part.isChanged = true;
    if (!part.isAdded) {
        part.isAdded = part.mayHavePairs = true;
        m_bulletWorld.addCollisionObject(&part.object);
        if (part.mover) part.mover->mustRenewSolidBody = true;
    }
    btVector3 low, high;
    part.shape->getAabb(part.object.getWorldTransform(), low, high);
    low.setMin(low - part.motion);
    high.setMax(high - part.motion);
    m_broadphase.setAabb(part.object.getBroadphaseHandle(), low, high, &m_dispatcher);
}

void Simulation::Detach(Part& part) {
    if (!part.isAdded) return;
    part.isAdded = false;
    if (part.mover) {
        part.mover->mustRenewSolidBody = true;
        RemoveSolidBody(*part.mover);
    }
    m_bulletWorld.removeCollisionObject(&part.object);
}

void Simulation::Deactivate(Part& part) {
    Detach(part);
    if (!std::exchange(part.mayHavePairs, false)) return;
    const auto hasPart = [&](const Pair& pair) { return pair.a == &part || pair.b == &part; };
    std::erase_if(m_pairs, hasPart);  // sends no exit event; if the collider is reactivated, it enters again
    std::erase_if(m_contacts, hasPart);
}
