// Who overlaps or bumps into whom, and who hears of it.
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

// -- who may touch
bool Simulation::needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const {
    const Part *first = PartOf(a), *second = PartOf(b);
    if (first && second) return (first->isTrigger || second->isTrigger) && first->Touches(*second);
    if (first && first->isTrigger) return false;
    if (second && second->isTrigger) return false;
    auto partsOf = [](const btBroadphaseProxy* proxy, const Part* only) {
        if (only) return std::vector<const Part*>{only};
        auto* mover = static_cast<Mover*>(static_cast<btCollisionObject*>(proxy->m_clientObject)->getUserPointer());
        return std::vector<const Part*>(mover->solid->parts.begin(), mover->solid->parts.end());
    };
    for (const Part* one : partsOf(a, first))
        for (const Part* other : partsOf(b, second))
            if (one->Touches(*other)) return true;
    return false;
}

// A collider whose body moves by itself is bumped into as part of that body.
bool Dispatcher::needsCollision(const btCollisionObject* a, const btCollisionObject* b) {
    for (const Part* part : {PartOf(a), PartOf(b)})
        if (part && part->mover && part->mover->solid) return false;
    return btCollisionDispatcher::needsCollision(a, b);
}

// -- triggers
Simulation::Pair Simulation::Between(Part& a, Part& b, float along) {
    if (a.number > b.number) return Between(b, a, along);
    return {uint64_t(a.number) << 32 | b.number, along, &a, &b};
}

bool Simulation::IsAmong(const std::vector<Pair>& all, const Pair& one) {
    return std::ranges::binary_search(all, one.key, {}, &Pair::key);
}

// The share of the way after which the first, a trigger, touches the second; none: not at all.
std::optional<float> Simulation::Touch(const Part& a, const Part& b, bool wasTouching) {
    const auto& trigger = static_cast<const btConvexShape&>(*a.shape);
    const btTransform &at = a.object.getWorldTransform(), &other = b.object.getWorldTransform();
    const btVector3 way = a.way - b.way;
    if (!wasTouching && !way.fuzzyZero()) {
        const btTransform from(at.getBasis(), at.getOrigin() - way);
        if (const auto hit = Sweep(trigger, from, way, const_cast<btCollisionObject&>(b.object))) return hit->along;
    }
    return Overlap(trigger, at, *b.shape, other) ? std::optional(1.f) : std::nullopt;
}

void Simulation::FindPairs(std::vector<Pair>& now) {
    now.clear();
    for (const Pair& pair : m_pairs)
        if (!pair.a->isChanged && !pair.b->isChanged) now.push_back(pair);

    m_broadphase.calculateOverlappingPairs(&m_dispatcher);
    const btBroadphasePairArray& near = m_broadphase.getOverlappingPairCache()->getOverlappingPairArray();
    for (int i = 0; i < near.size(); ++i) {
        const btBroadphaseProxy &first = *near[i].m_pProxy0, &second = *near[i].m_pProxy1;
        Part *a = PartOf(&first), *b = PartOf(&second);
        if (!a || !b || (!a->isChanged && !b->isChanged)) continue;
        if (!TestAabbAgainstAabb2(first.m_aabbMin, first.m_aabbMax, second.m_aabbMin, second.m_aabbMax)) continue;
        if (!a->isTrigger) std::swap(a, b);
        const bool wasTouching = IsAmong(m_pairs, Between(*a, *b, 0));
        if (const auto along = Touch(*a, *b, wasTouching)) now.push_back(Between(*a, *b, *along));
    }
    for (const auto& part : m_parts) part->isChanged = false;
    std::ranges::sort(now, {}, &Pair::key);
}

void Simulation::FindContacts(std::vector<Pair>& now) {
    now.clear();
    if (!m_solids) return;
    auto partAt = [](const btCollisionObject* object, int child) {
        Part* part = PartOf(object);
        return part ? part : static_cast<Mover*>(object->getUserPointer())->solid->parts.at(size_t(child));
    };
    for (int i = 0; i < m_dispatcher.getNumManifolds(); ++i) {
        const btPersistentManifold& manifold = *m_dispatcher.getManifoldByIndexInternal(i);
        for (int k = 0; k < manifold.getNumContacts(); ++k) {
            const btManifoldPoint& point = manifold.getContactPoint(k);
            const Pair pair =
                Between(*partAt(manifold.getBody0(), point.m_index0), *partAt(manifold.getBody1(), point.m_index1), 1);
            // What rests trembles a little: it goes on touching until Bullet drops the point.
            if (point.getDistance() <= 0 || IsAmong(m_contacts, pair)) now.push_back(pair);
        }
    }
    std::ranges::sort(now, {}, &Pair::key);
    const auto isSame = [](const Pair& a, const Pair& b) { return a.key == b.key; };
    now.erase(std::unique(now.begin(), now.end(), isSame), now.end());
}

// -- what there is to tell
void Simulation::Announce(ESignal kind, const Pair& pair) {
    auto wayOf = [](const Part& part) -> Way {
        if (part.way.isZero()) return {};
        return {part.body, part.mover->from, part.mover->to};
    };
    m_signals.push_back({kind, pair.along, pair.a->owner, pair.b->owner, {wayOf(*pair.a), wayOf(*pair.b)}});
}

void Simulation::Compare() {
    FindPairs(m_newPairs);
    FindContacts(m_newContacts);
    for (const Pair& pair : m_pairs)
        if (!IsAmong(m_newPairs, pair)) Announce(ESignal::Exit, pair);
    const auto exits = long(m_signals.size());
    for (const Pair& pair : m_newPairs)
        if (!IsAmong(m_pairs, pair)) Announce(ESignal::Enter, pair);
    std::stable_sort(m_signals.begin() + exits, m_signals.end(),
                     [](const Signal& a, const Signal& b) { return a.along < b.along; });
    for (const Pair& pair : m_newPairs)
        if (IsAmong(m_pairs, pair)) Announce(ESignal::Stay, pair);
    for (const Pair& pair : m_newContacts)
        if (!IsAmong(m_contacts, pair)) Announce(ESignal::Contact, pair);
    m_pairs.swap(m_newPairs);
    m_contacts.swap(m_newContacts);
}

bool Simulation::IsStillTrue(const Signal& signal) {
    for (const Ref<Collider>& one : {signal.a, signal.b}) {
        if (!one || !one->IsEnabled() || !one->Host()->IsActive()) return false;
        const Ref<Body> body = one->AttachedBody();
        if (body && !body->detectCollisions) return false;
    }
    const Collider &a = *signal.a, &b = *signal.b;
    const Ref<Body> body = a.AttachedBody();
    return (a.isTrigger || b.isTrigger) == (signal.kind != ESignal::Contact) && (!body || body != b.AttachedBody()) &&
           (Layers::TouchedBy(a.Host()->Layer()) >> b.Host()->Layer() & 1);
}

// Keeps a body where it touched while others hear of it. If they stop it, it stays there.
struct Simulation::Standing {
    Ref<Body> body;
    Vector3 before, there;
    Standing(const Way& way, float along) {
        if (!way.body || along >= 1 || way.body->isKinematic) return;
        Object& host = *way.body->Host();
        if (length(host.Position() - way.to) > 1e-3f * (1 + length(way.to))) return;  // moved on by an earlier handler
        body = way.body;
        before = host.LocalPosition();
        host.SetPosition(Lerp(way.from, way.to, along));
        there = host.LocalPosition();
    }
    ~Standing() {
        if (body && !body->isKinematic && body->Host()->LocalPosition() == there)
            body->Host()->SetLocalPosition(before);
    }
};

void Simulation::Raise(const Signal& signal) {
    struct Listener {
        Ref<Component> component;
        TouchListener* ear;
        Ref<Collider> other;
    };
    std::vector<Listener> listeners;
    auto gather = [&](const Object& host, const Ref<Collider>& other) {
        for (Component* one : host.Parts())
            if (auto* ear = dynamic_cast<TouchListener*>(one); ear && one->IsEnabled())
                listeners.push_back({one, ear, other});
    };
    for (const auto& [own, other] : {std::pair(signal.a, signal.b), std::pair(signal.b, signal.a)}) {
        gather(*own->Host(), other);
        if (const Ref<Body> body = own->AttachedBody(); body && body->Host() != own->Host())
            gather(*body->Host(), other);
    }
    if (listeners.empty()) return;

    const bool isEnter = signal.kind == ESignal::Enter;
    const Standing first(isEnter ? signal.ways[0] : Way(), signal.along);
    const Standing second(isEnter ? signal.ways[1] : Way(), signal.along);
    for (const Listener& listener : listeners) {
        if (!listener.component || !listener.other) continue;  // an earlier one has destroyed it,
        if (!listener.component->IsEnabled()) continue;        // or doesn't want it to act
        LogExceptions([&] {
            switch (signal.kind) {
                case ESignal::Exit: return listener.ear->OnTriggerExit(*listener.other);
                case ESignal::Enter: return listener.ear->OnTriggerEnter(*listener.other);
                case ESignal::Stay: return listener.ear->OnTriggerStay(*listener.other);
                case ESignal::Contact: return listener.ear->OnContact(*listener.other);
            }
        });
    }
}
