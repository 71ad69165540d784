// Simulates the bodies and colliders of one world with Bullet.
#pragma once
#include <memory>
#include <optional>
#include <vector>

#include "core/flag.h"
#include "physics/physics.h"
#include "physics/shapes.h"
#include "world/object.h"
#include "world/per_world.h"

void ReadLayers();

struct Mover;
struct EnabledCollider {  // an enabled Collider with its object in Bullet's world
    Collider* component = nullptr;
    Object* host = nullptr;
    Body* body = nullptr;    // the body it belongs to, or null
    Mover* mover = nullptr;  // the simulated body; null while the body is disabled
    uint32_t number = 0;     // unique

    std::shared_ptr<btCollisionShape> shape;
    btCollisionObject object;
    Matrix4 matrix{0};
    Vector3 scale;
    Collider::Measures measures;
    int layer = 0;
    bool isTrigger = false;
    bool isInBulletWorld = false;  // false if it has no shape, or its body doesn't detect collisions
    bool mayHavePairs = false;     // may be in m_triggerPairs or m_contacts
    bool mustRetestPairs = false;  // changed since the last search for pairs
    bool isSkipped = false;        // ignored by the running query
    btVector3 motion{0, 0, 0};     // a trigger's movement in this step

    bool CanTouch(const EnabledCollider& other) const {
        return (Layers::TouchedBy(layer) >> other.layer & 1) && host != other.host && (!body || body != other.body);
    }
};

EnabledCollider* ColliderOf(const btCollisionObject* object);  // null for a solid body, which can have several
EnabledCollider* ColliderOf(const btBroadphaseProxy* proxy);

struct SolidBody {  // a body that can collide, so Bullet moves it
    std::vector<EnabledCollider*> parts;
    btCompoundShape shape;
    btRigidBody body;
    explicit SolidBody(const std::vector<EnabledCollider*>& bodyColliders);
    void Update(const Mover& mover);  // copies the component's values
};

struct Mover {  // an enabled body
    Body* component = nullptr;
    Object* host = nullptr;
    int depth = 0;  // number of objects above it
    std::vector<EnabledCollider*> parts;
    std::unique_ptr<SolidBody> solidBody;  // null if Bullet doesn't move it
    bool isMoving = false, mustRenewSolidBody = true;
    Vector3 from, to;                 // positions before and after this step
    Quaternion rotation{1, 0, 0, 0};  // rotation before this step

    Vector3 Inertia() const;  // inertia of a solid box around its colliders
};

class Dispatcher : public btCollisionDispatcher {
public:
    using btCollisionDispatcher::btCollisionDispatcher;
    bool needsCollision(const btCollisionObject* a, const btCollisionObject* b) override;
};

class Simulation : public PerWorld<Simulation>, btOverlapFilterCallback {
public:
    explicit Simulation(World& simulatedWorld);
    ~Simulation() override;

    void Add(Collider& collider);
    void Remove(Collider& collider);
    void Add(Body& body);
    void Remove(Body& body);
    void AssignBodiesLater() { m_mustAssignBodies = true; }  // colliders may belong to other bodies now

    void Sync();  // applies all changes of components since the last call
    void Step(float seconds);

    std::optional<Hit> CastFirst(const Probe& probe, Vector3 direction, float distance, LayerMask mask);
    std::vector<Hit> CastAll(const Probe& probe, Vector3 direction, float distance, LayerMask mask);
    std::vector<Ref<Collider>> Overlaps(const Probe& probe, LayerMask mask);

private:
    struct Pair {  // two colliders that overlap or collide
        uint64_t key;
        float fraction;  // share of this step's movement after which they touched
        EnabledCollider *a, *b;
        bool operator<(const Pair& other) const { return key < other.key; }
    };
    enum class ECollision { Exit, Enter, Stay, Contact };
    struct Movement {  // a body's movement in this step
        Ref<Body> body;
        Vector3 from, to;
    };
    struct CollisionEvent {
        ECollision kind;
        float fraction;
        Ref<Collider> a, b;
        Movement movements[2];
    };
    struct BodyAtContact;

    bool needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const override;
    void AssignBodies();
    using MayHaveMoved = Flag<struct MayHaveMovedTag>;
    static constexpr MayHaveMoved MAY_HAVE_MOVED = true;
    void Update(EnabledCollider& collider, MayHaveMoved mayHaveMoved);
    void UpdatePose(EnabledCollider& collider);
    void RemoveFromBullet(EnabledCollider& collider);  // removes it from Bullet's world, but keeps its pairs
    void Deactivate(EnabledCollider& collider);        // also removes its pairs, without exit events
    void RemoveSolidBody(Mover& mover);
    void RenewSolidBody(Mover& mover);

    void Move(float seconds);
    static void Accelerate(Mover& mover, float seconds);
    void ApplyMovement(Mover& mover, float seconds);

    static Pair MakePair(EnabledCollider& a, EnabledCollider& b, float fraction);
    static bool Contains(const std::vector<Pair>& pairs, const Pair& pair);
    static std::optional<float> FindTouchFraction(const EnabledCollider& a, const EnabledCollider& b, bool wasTouching);
    void FindTriggerPairs(std::vector<Pair>& pairs);
    void FindContacts(std::vector<Pair>& pairs);
    void CollectEvents();
    void AddEvent(ECollision kind, const Pair& pair);
    static bool IsStillValid(const CollisionEvent& event);
    static void Notify(const CollisionEvent& event);

    struct ProbeShape;
    std::vector<EnabledCollider*> FindOverlaps(const ProbeShape& probe, LayerMask mask);
    template <class F>
    void Cast(const ProbeShape& probe, const std::vector<EnabledCollider*>& collidersAtStart, btVector3 path,
              LayerMask mask, F onHit);

    btDefaultCollisionConfiguration m_configuration;
    Dispatcher m_dispatcher{&m_configuration};
    btDbvtBroadphase m_broadphase;
    btSequentialImpulseConstraintSolver m_solver;
    btDiscreteDynamicsWorld m_bulletWorld{&m_dispatcher, &m_broadphase, &m_solver, &m_configuration};

    std::vector<std::unique_ptr<EnabledCollider>> m_colliders;
    std::vector<std::unique_ptr<Mover>> m_movers;
    std::vector<Pair> m_triggerPairs, m_contacts;  // pairs of the last step, sorted by key
    std::vector<Pair> m_newTriggerPairs, m_newContacts;
    std::vector<CollisionEvent> m_events;  // events to send after this step
    uint64_t m_seenChangeCount = 0, m_seenTreeChangeCount = 0;
    uint32_t m_lastColliderNumber = 0;
    int m_solidBodyCount = 0;
    bool m_mustAssignBodies = true;
};
