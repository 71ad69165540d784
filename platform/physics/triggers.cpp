// Finds colliders that overlap or collide, and notifies their listeners.
#include <BulletCollision/CollisionDispatch/btCollisionObject.h>
#include <algorithm>

#include "core/log.h"
#include "physics/simulation.h"

Part* PartOf(const btCollisionObject* object) {
    return object->getInternalType() == btCollisionObject::CO_RIGID_BODY ? nullptr
                                                                         : static_cast<Part*>(object->getUserPointer());
}
Part* PartOf(const btBroadphaseProxy* proxy) {
    return PartOf(static_cast<const btCollisionObject*>(proxy->m_clientObject));
}

// -- which pairs can touch
bool Simulation::needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const {
    const Part *first = PartOf(a), *second = PartOf(b);
    if (first && second) return (first->isTrigger || second->isTrigger) && first->Touches(*second);
    if (first && first->isTrigger) return false;
    if (second && second->isTrigger) return false;
    auto partsOf = [](const btBroadphaseProxy* proxy, const Part* singlePart) {
        if (singlePart) return std::vector<const Part*>{singlePart};
        auto* mover = static_cast<Mover*>(static_cast<btCollisionObject*>(proxy->m_clientObject)->getUserPointer());
        return std::vector<const Part*>(mover->solid->parts.begin(), mover->solid->parts.end());
    };
    for (const Part* part : partsOf(a, first))
        for (const Part* other : partsOf(b, second))
            if (part->Touches(*other)) return true;
    return false;
}

// Ignores single colliders of a solid body, since they collide as parts of it.
bool Dispatcher::needsCollision(const btCollisionObject* a, const btCollisionObject* b) {
    for (const Part* part : {PartOf(a), PartOf(b)})
        if (part && part->mover && part->mover->solid) return false;
    return btCollisionDispatcher::needsCollision(a, b);
}

// -- finding touching pairs
Simulation::Pair Simulation::MakePair(Part& a, Part& b, float fraction) {
    if (a.number > b.number) return MakePair(b, a, fraction);
    return {uint64_t(a.number) << 32 | b.number, fraction, &a, &b};
}

bool Simulation::Contains(const std::vector<Pair>& pairs, const Pair& pair) {
    return std::ranges::binary_search(pairs, pair.key, {}, &Pair::key);
}

// Returns the fraction of the movement after which the trigger `a` touches `b`, or null if it doesn't.
std::optional<float> Simulation::FindTouch(const Part& a, const Part& b, bool wasTouching) {
    const auto& trigger = static_cast<const btConvexShape&>(*a.shape);
    const btTransform &atA = a.object.getWorldTransform(), &atB = b.object.getWorldTransform();
    const btVector3 motion = a.motion - b.motion;
    if (!wasTouching && !motion.fuzzyZero()) {
        const btTransform from(atA.getBasis(), atA.getOrigin() - motion);
        if (auto hit = Sweep(trigger, from, motion, const_cast<btCollisionObject&>(b.object))) return hit->fraction;
    }
    return Overlap(trigger, atA, *b.shape, atB) ? std::optional(1.f) : std::nullopt;
}

void Simulation::FindPairs(std::vector<Pair>& pairs) {
    pairs.clear();
    for (const Pair& pair : m_pairs)
        if (!pair.a->isChanged && !pair.b->isChanged) pairs.push_back(pair);

    m_broadphase.calculateOverlappingPairs(&m_dispatcher);
    const btBroadphasePairArray& near = m_broadphase.getOverlappingPairCache()->getOverlappingPairArray();
    for (int i = 0; i < near.size(); ++i) {
        const btBroadphaseProxy &first = *near[i].m_pProxy0, &second = *near[i].m_pProxy1;
        Part *a = PartOf(&first), *b = PartOf(&second);
        if (!a || !b || (!a->isChanged && !b->isChanged)) continue;
        if (!TestAabbAgainstAabb2(first.m_aabbMin, first.m_aabbMax, second.m_aabbMin, second.m_aabbMax)) continue;
        if (!a->isTrigger) std::swap(a, b);
        const bool wasTouching = Contains(m_pairs, MakePair(*a, *b, 0));
        if (const auto fraction = FindTouch(*a, *b, wasTouching)) pairs.push_back(MakePair(*a, *b, *fraction));
    }
    for (const auto& part : m_parts) part->isChanged = false;
    std::ranges::sort(pairs, {}, &Pair::key);
}

void Simulation::FindContacts(std::vector<Pair>& pairs) {
    pairs.clear();
    if (!m_solidCount) return;
    auto partAt = [](const btCollisionObject* object, int child) {
        Part* part = PartOf(object);
        return part ? part : static_cast<Mover*>(object->getUserPointer())->solid->parts.at(size_t(child));
    };
    for (int i = 0; i < m_dispatcher.getNumManifolds(); ++i) {
        const btPersistentManifold& manifold = *m_dispatcher.getManifoldByIndexInternal(i);
        for (int k = 0; k < manifold.getNumContacts(); ++k) {
            const btManifoldPoint& point = manifold.getContactPoint(k);
            const Pair pair =
                MakePair(*partAt(manifold.getBody0(), point.m_index0), *partAt(manifold.getBody1(), point.m_index1), 1);
            // Resting bodies tremble a little, so a contact lasts until Bullet removes the point.
            if (point.getDistance() <= 0 || Contains(m_contacts, pair)) pairs.push_back(pair);
        }
    }
    std::ranges::sort(pairs, {}, &Pair::key);
    const auto isSame = [](const Pair& a, const Pair& b) { return a.key == b.key; };
    pairs.erase(std::unique(pairs.begin(), pairs.end(), isSame), pairs.end());
}

// -- collision events
void Simulation::AddSignal(ESignal kind, const Pair& pair) {
    auto motionOf = [](const Part& part) -> Movement {
        if (part.motion.isZero()) return {};
        return {part.body, part.mover->from, part.mover->to};
    };
    m_signals.push_back({kind, pair.fraction, pair.a->owner, pair.b->owner, {motionOf(*pair.a), motionOf(*pair.b)}});
}

void Simulation::CollectSignals() {
    FindPairs(m_newPairs);
    FindContacts(m_newContacts);
    for (const Pair& pair : m_pairs)
        if (!Contains(m_newPairs, pair)) AddSignal(ESignal::Exit, pair);
    const auto exitCount = long(m_signals.size());
    for (const Pair& pair : m_newPairs)
        if (!Contains(m_pairs, pair)) AddSignal(ESignal::Enter, pair);
    std::stable_sort(m_signals.begin() + exitCount, m_signals.end(),
                     [](const Signal& a, const Signal& b) { return a.fraction < b.fraction; });
    for (const Pair& pair : m_newPairs)
        if (Contains(m_pairs, pair)) AddSignal(ESignal::Stay, pair);
    for (const Pair& pair : m_newContacts)
        if (!Contains(m_contacts, pair)) AddSignal(ESignal::Contact, pair);
    m_pairs.swap(m_newPairs);
    m_contacts.swap(m_newContacts);
}

bool Simulation::IsStillValid(const Signal& signal) {
    for (const Ref<Collider>& collider : {signal.a, signal.b}) {
        if (!collider || !collider->IsEnabled() || !collider->Host()->IsActive()) return false;
        const Ref<Body> body = collider->AttachedBody();
        if (body && !body->detectCollisions) return false;
    }
    const Collider &a = *signal.a, &b = *signal.b;
    const Ref<Body> body = a.AttachedBody();
    return (a.isTrigger || b.isTrigger) == (signal.kind != ESignal::Contact) && (!body || body != b.AttachedBody()) &&
           (Layers::TouchedBy(a.Host()->Layer()) >> b.Host()->Layer() & 1);
}

// Holds a body at its point of contact while listeners are notified. If a handler freezes the body, it stays there.
struct Simulation::BodyAtContact {
    Ref<Body> body;
    Vector3 positionBefore, positionAtContact;
    BodyAtContact(const Movement& movement, float fraction) {
        if (!movement.body || fraction >= 1 || movement.body->isKinematic) return;
        Object& host = *movement.body->Host();
        if (length(host.Position() - movement.to) > 1e-3f * (1 + length(movement.to))) return;  // moved by a handler
        body = movement.body;
        positionBefore = host.LocalPosition();
        host.SetPosition(Lerp(movement.from, movement.to, fraction));
        positionAtContact = host.LocalPosition();
    }
    ~BodyAtContact() {
        if (body && !body->isKinematic && body->Host()->LocalPosition() == positionAtContact)
            body->Host()->SetLocalPosition(positionBefore);
    }
};

void Simulation::Notify(const Signal& signal) {
    struct Listener {
        Ref<Component> component;
        CollisionListener* handler;
        Ref<Collider> otherCollider;
    };
    std::vector<Listener> listeners;
    auto addListeners = [&](const Object& host, const Ref<Collider>& otherCollider) {
        for (Component* component : host.Parts())
            if (auto* handler = dynamic_cast<CollisionListener*>(component); handler && component->IsEnabled())
                listeners.push_back({component, handler, otherCollider});
    };
    for (const auto& [collider, otherCollider] : {std::pair(signal.a, signal.b), std::pair(signal.b, signal.a)}) {
        addListeners(*collider->Host(), otherCollider);
        if (const Ref<Body> body = collider->AttachedBody(); body && body->Host() != collider->Host())
            addListeners(*body->Host(), otherCollider);
    }
    if (listeners.empty()) return;

    const bool isEnter = signal.kind == ESignal::Enter;
    const BodyAtContact first(isEnter ? signal.movements[0] : Movement(), signal.fraction);
    const BodyAtContact second(isEnter ? signal.movements[1] : Movement(), signal.fraction);
    for (const Listener& listener : listeners) {
        if (!listener.component || !listener.otherCollider) continue;  // destroyed by an earlier handler
        if (!listener.component->IsEnabled()) continue;                // disabled by an earlier handler
        LogExceptions([&] {
            switch (signal.kind) {
                case ESignal::Exit: return listener.handler->OnTriggerExit(*listener.otherCollider);
                case ESignal::Enter: return listener.handler->OnTriggerEnter(*listener.otherCollider);
                case ESignal::Stay: return listener.handler->OnTriggerStay(*listener.otherCollider);
                case ESignal::Contact: return listener.handler->OnContact(*listener.otherCollider);
            }
        });
    }
}
