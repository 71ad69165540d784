// Finds colliders that overlap or collide, and notifies their listeners.
#include <BulletCollision/CollisionDispatch/btCollisionObject.h>
#include <algorithm>

#include "core/log.h"
#include "physics/simulation.h"

// Finds which colliders touch after a step and tells their listeners. Bullet's pair filters decide
// which objects are compared at all, and ColliderOf leads from Bullet's objects back to colliders.
// CollectEvents builds fresh lists of trigger pairs and contacts, compares them with those of the
// last step and queues the differences as events. The comparisons are binary searches, so the
// lists must stay sorted by key. Handlers can change the world between two events, so IsStillValid
// checks an event against the present state, and Notify needs both of its colliders to exist.
EnabledCollider* ColliderOf(const btCollisionObject* object) {
    return object->getInternalType() == btCollisionObject::CO_RIGID_BODY
               ? nullptr
               : static_cast<EnabledCollider*>(object->getUserPointer());
}
EnabledCollider* ColliderOf(const btBroadphaseProxy* proxy) {
    return ColliderOf(static_cast<const btCollisionObject*>(proxy->m_clientObject));
}

// -- which pairs can touch
bool Simulation::needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const {
    // Null stands for a solid body here. Two single colliders are paired only for trigger tests,
    // so at least one must be a trigger.
    const EnabledCollider *colliderA = ColliderOf(a), *colliderB = ColliderOf(b);
    if (colliderA && colliderB)
        return (colliderA->isTrigger || colliderB->isTrigger) && colliderA->CanTouch(*colliderB);
    // From here on, at least one side is a solid body. A trigger doesn't pair with it, because it
    // meets the body's colliders through their own objects.
    if (colliderA && colliderA->isTrigger) return false;
    if (colliderB && colliderB->isTrigger) return false;
    // Lists the colliders behind a proxy: the single one, or all parts of the solid body.
    auto collidersOf = [](const btBroadphaseProxy* proxy, const EnabledCollider* singleCollider) {
        if (singleCollider) return std::vector<const EnabledCollider*>{singleCollider};
        auto* mover = static_cast<Mover*>(static_cast<btCollisionObject*>(proxy->m_clientObject)->getUserPointer());
        return std::vector<const EnabledCollider*>(mover->solidBody->parts.begin(), mover->solidBody->parts.end());
    };
    // One permitted combination is enough to keep the pair: bodies with 3 and 2 parts need up to 6
    // checks.
    for (const EnabledCollider* collider : collidersOf(a, colliderA))
        for (const EnabledCollider* other : collidersOf(b, colliderB))
            if (collider->CanTouch(*other)) return true;
    return false;
}

// Ignores the colliders of a solid body, since Bullet tests them as parts of that body.
bool Dispatcher::needsCollision(const btCollisionObject* a, const btCollisionObject* b) {
    for (const EnabledCollider* collider : {ColliderOf(a), ColliderOf(b)})
        if (collider && collider->mover && collider->mover->solidBody) return false;
    return btCollisionDispatcher::needsCollision(a, b);
}

// -- finding touching pairs
Simulation::Pair Simulation::MakePair(EnabledCollider& a, EnabledCollider& b, float fraction) {
    // The lower number comes first, so both orders give the same key: colliders 7 and 3 become 3
    // in the upper 32 bits and 7 in the lower ones. Without this, a pair found in the other order
    // would look like a new one.
    if (a.number > b.number) return MakePair(b, a, fraction);
    return {uint64_t(a.number) << 32 | b.number, fraction, &a, &b};
}

// Needs `pairs` sorted by key. Only the key counts; the fraction may differ.
bool Simulation::Contains(const std::vector<Pair>& pairs, const Pair& pair) {
    return std::ranges::binary_search(pairs, pair.key, {}, &Pair::key);
}

// Returns the fraction of the movement after which the trigger `a` touches `b`, or null if it doesn't.
std::optional<float> Simulation::FindTouchFraction(const EnabledCollider& a, const EnabledCollider& b,
                                                   bool wasTouching) {
    // The cast is unchecked, so the shape of a trigger must be convex.
    const auto& trigger = static_cast<const btConvexShape&>(*a.shape);
    const btTransform &poseA = a.object.getWorldTransform(), &poseB = b.object.getWorldTransform();
    // Treats `b` as standing still at its final pose. If `a` moved by 3 and `b` by 1 in the same
    // direction, `a` is swept over the last 2 units up to its own final pose.
    const btVector3 motion = a.motion - b.motion;
    // A pair that was touching is judged by its final poses alone. A sweep would begin at the old
    // contact and could report a touch although the trigger has left.
    if (!wasTouching && !motion.fuzzyZero()) {
        const btTransform from(poseA.getBasis(), poseA.getOrigin() - motion);
        if (auto hit = Sweep(trigger, from, motion, const_cast<btCollisionObject&>(b.object))) return hit->fraction;
    }
    // Covers pairs without relative movement, too. Fraction 1 means that they touch at the end of
    // the step.
    return Overlap(trigger, poseA, *b.shape, poseB) ? std::optional(1.f) : std::nullopt;
}

// `pairs` must not be m_triggerPairs, which is still read after `pairs` is cleared.
void Simulation::FindTriggerPairs(std::vector<Pair>& pairs) {
    pairs.clear();
    // Pairs of two unchanged colliders are taken over untested. The loop below skips exactly
    // these, so no pair is added twice.
    for (const Pair& pair : m_triggerPairs)
        if (!pair.a->mustRetestPairs && !pair.b->mustRetestPairs) pairs.push_back(pair);

    m_broadphase.calculateOverlappingPairs(&m_dispatcher);
    const btBroadphasePairArray& nearPairs = m_broadphase.getOverlappingPairCache()->getOverlappingPairArray();
    for (int i = 0; i < nearPairs.size(); ++i) {
        const btBroadphaseProxy &proxyA = *nearPairs[i].m_pProxy0, &proxyB = *nearPairs[i].m_pProxy1;
        EnabledCollider *a = ColliderOf(&proxyA), *b = ColliderOf(&proxyB);
        if (!a || !b || (!a->mustRetestPairs && !b->mustRetestPairs)) continue;
        // The broadphase can still hold pairs whose boxes have separated. This cheap test drops
        // them before the exact one.
        if (!TestAabbAgainstAabb2(proxyA.m_aabbMin, proxyA.m_aabbMax, proxyB.m_aabbMin, proxyB.m_aabbMax)) continue;
        // FindTouchFraction expects the trigger first, and needBroadphaseCollision has made sure
        // that there is one. MakePair restores the order by number.
        if (!a->isTrigger) std::swap(a, b);
        const bool wasTouching = Contains(m_triggerPairs, MakePair(*a, *b, 0));
        if (const auto fraction = FindTouchFraction(*a, *b, wasTouching)) pairs.push_back(MakePair(*a, *b, *fraction));
    }
    // Cleared only now, since both loops above read the flags of both colliders.
    for (const auto& collider : m_colliders) collider->mustRetestPairs = false;
    std::ranges::sort(pairs, {}, &Pair::key);
}

void Simulation::FindContacts(std::vector<Pair>& pairs) {
    pairs.clear();
    // Comes after clear(), so contacts of the last step don't survive when the last solid body is
    // gone.
    if (!m_solidBodyCount) return;
    // For a solid body, Bullet reports the index of the child shape, so `parts` must have the same
    // order as the children of the compound shape. A single collider ignores the index.
    auto colliderAt = [](const btCollisionObject* object, int childIndex) {
        EnabledCollider* collider = ColliderOf(object);
        return collider ? collider
                        : static_cast<Mover*>(object->getUserPointer())->solidBody->parts.at(size_t(childIndex));
    };
    for (int i = 0; i < m_dispatcher.getNumManifolds(); ++i) {
        const btPersistentManifold& manifold = *m_dispatcher.getManifoldByIndexInternal(i);
        for (int k = 0; k < manifold.getNumContacts(); ++k) {
            const btManifoldPoint& point = manifold.getContactPoint(k);
            const Pair pair = MakePair(*colliderAt(manifold.getBody0(), point.m_index0),
                                       *colliderAt(manifold.getBody1(), point.m_index1), 1);
            // Resting bodies tremble a little, so a contact lasts until Bullet removes the point.
            if (point.getDistance() <= 0 || Contains(m_contacts, pair)) pairs.push_back(pair);
        }
    }
    std::ranges::sort(pairs, {}, &Pair::key);
    const auto isSame = [](const Pair& a, const Pair& b) { return a.key == b.key; };
    // Several points of one manifold yield the same pair: four points between two boxes become one
    // entry. Sorting has put equal keys side by side, as std::unique requires.
    pairs.erase(std::unique(pairs.begin(), pairs.end(), isSame), pairs.end());
}

// -- collision events
void Simulation::AddEvent(ECollision kind, const Pair& pair) {
    auto movementOf = [](const EnabledCollider& collider) -> Movement {
        // Without motion the movement has no body, so BodyAtContact leaves that side alone. A
        // collider with motion must have a mover.
        if (collider.motion.isZero()) return {};
        return {collider.body, collider.mover->from, collider.mover->to};
    };
    m_events.push_back(
        {kind, pair.fraction, pair.a->component, pair.b->component, {movementOf(*pair.a), movementOf(*pair.b)}});
}

void Simulation::CollectEvents() {
    FindTriggerPairs(m_newTriggerPairs);
    FindContacts(m_newContacts);
    for (const Pair& pair : m_triggerPairs)
        if (!Contains(m_newTriggerPairs, pair)) AddEvent(ECollision::Exit, pair);
    // Marks the end of the exits, so that sorting the enters leaves them in front.
    const auto exitCount = long(m_events.size());
    for (const Pair& pair : m_newTriggerPairs)
        if (!Contains(m_triggerPairs, pair)) AddEvent(ECollision::Enter, pair);
    // Enters are queued in the order in which they happened: fraction 0.2 precedes 0.7. Equal
    // fractions keep their order by key.
    std::stable_sort(m_events.begin() + exitCount, m_events.end(),
                     [](const CollisionEvent& a, const CollisionEvent& b) { return a.fraction < b.fraction; });
    for (const Pair& pair : m_newTriggerPairs)
        if (Contains(m_triggerPairs, pair)) AddEvent(ECollision::Stay, pair);
    // Contacts are reported once, when they begin; they have neither Stay nor Exit.
    for (const Pair& pair : m_newContacts)
        if (!Contains(m_contacts, pair)) AddEvent(ECollision::Contact, pair);
    // Must follow all comparisons, which need old and new lists. Swapping also keeps the memory of
    // the old lists for the next step.
    m_triggerPairs.swap(m_newTriggerPairs);
    m_contacts.swap(m_newContacts);
}

bool Simulation::IsStillValid(const CollisionEvent& event) {
    for (const Ref<Collider>& collider : {event.a, event.b}) {
        if (!collider || !collider->IsEnabled() || !collider->Host()->IsActive()) return false;
        const Ref<Body> body = collider->AttachedBody();
        if (body && !body->detectCollisions) return false;
    }
    const Collider &a = *event.a, &b = *event.b;
    const Ref<Body> body = a.AttachedBody();
    // Contact needs two solid colliders, the other kinds at least one trigger. The last line tests
    // the bit of b's layer in a's mask: mask 0b1010 permits layers 1 and 3.
    return (a.isTrigger || b.isTrigger) == (event.kind != ECollision::Contact) && (!body || body != b.AttachedBody()) &&
           (Layers::TouchedBy(a.Host()->Layer()) >> b.Host()->Layer() & 1);
}

// Holds a body at its point of contact while listeners are notified. If a handler freezes the body, it stays there.
struct Simulation::BodyAtContact {
    // Stays null if the body wasn't moved; the destructor then does nothing.
    Ref<Body> body;
    Vector3 positionBefore, positionAtContact;
    BodyAtContact(const Movement& movement, float fraction) {
        if (!movement.body || fraction >= 1 || movement.body->isKinematic) return;
        Object& host = *movement.body->Host();
        // The tolerance grows with the distance from the origin, as rounding errors do: 0.01 at a
        // distance of 9.
        if (length(host.Position() - movement.to) > 1e-3f * (1 + length(movement.to))) return;  // moved by a handler
        body = movement.body;
        positionBefore = host.LocalPosition();
        host.SetPosition(Lerp(movement.from, movement.to, fraction));
        // Read back instead of computed, because the destructor compares for exact equality to
        // notice whether a handler has moved the body.
        positionAtContact = host.LocalPosition();
    }
    ~BodyAtContact() {
        if (body && !body->isKinematic && body->Host()->LocalPosition() == positionAtContact)
            body->Host()->SetLocalPosition(positionBefore);
    }
};

void Simulation::Notify(const CollisionEvent& event) {
    struct Listener {
        Ref<Component> component;
        CollisionListener* handler;
        Ref<Collider> otherCollider;
    };
    // Collected before the first handler runs, since handlers may add or destroy components.
    std::vector<Listener> listeners;
    auto addListeners = [&](const Object& host, const Ref<Collider>& otherCollider) {
        for (Component* component : host.Parts())
            if (auto* handler = dynamic_cast<CollisionListener*>(component); handler && component->IsEnabled())
                listeners.push_back({component, handler, otherCollider});
    };
    // Both sides are told, each about the other's collider. A body on another object than its
    // collider is told as well; on the same object it isn't asked twice.
    for (const auto& [collider, otherCollider] : {std::pair(event.a, event.b), std::pair(event.b, event.a)}) {
        addListeners(*collider->Host(), otherCollider);
        if (const Ref<Body> body = collider->AttachedBody(); body && body->Host() != collider->Host())
            addListeners(*body->Host(), otherCollider);
    }
    if (listeners.empty()) return;

    const bool isEnter = event.kind == ECollision::Enter;
    // Only Enter moves bodies; an empty movement has no effect. Both are put back when Notify
    // returns, the second one first.
    const BodyAtContact firstBody(isEnter ? event.movements[0] : Movement(), event.fraction);
    const BodyAtContact secondBody(isEnter ? event.movements[1] : Movement(), event.fraction);
    for (const Listener& listener : listeners) {
        if (!listener.component || !listener.otherCollider) continue;  // destroyed by an earlier handler
        if (!listener.component->IsEnabled()) continue;                // disabled by an earlier handler
        LogExceptions([&] {
            switch (event.kind) {
                case ECollision::Exit: return listener.handler->OnTriggerExit(*listener.otherCollider);
                case ECollision::Enter: return listener.handler->OnTriggerEnter(*listener.otherCollider);
                case ECollision::Stay: return listener.handler->OnTriggerStay(*listener.otherCollider);
                case ECollision::Contact: return listener.handler->OnContact(*listener.otherCollider);
            }
        });
    }
}
