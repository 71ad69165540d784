// One world's bodies and colliders as Bullet knows them.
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
struct Part {  // a collider that is shown and enabled
    Collider* owner = nullptr;
    Object* host = nullptr;
    Body* body = nullptr;    // to which it belongs
    Mover* mover = nullptr;  // that body, while it is enabled
    uint32_t number = 0;     // never given twice

    std::shared_ptr<btCollisionShape> shape;
    btCollisionObject object;
    Matrix4 matrix{0};
    Vector3 scale;
    Collider::Measures measures;
    int layer = 0;
    bool isTrigger = false;
    bool isIn = false;       // takes part
    bool isKnown = false;    // may stand in a pair
    bool isChanged = false;  // since triggers were looked at
    bool isSkipped = false;  // by the running query
    btVector3 way{0, 0, 0};  // covered in this step

    bool Touches(const Part& other) const {
        return (Layers::TouchedBy(layer) >> other.layer & 1) && host != other.host && (!body || body != other.body);
    }
};

Part* PartOf(const btCollisionObject* object);  // none for a solid body
Part* PartOf(const btBroadphaseProxy* proxy);

struct Solid {  // what Bullet moves: a body that bumps into others
    std::vector<Part*> parts;
    btCompoundShape shape;
    btRigidBody body;
    explicit Solid(const std::vector<Part*>& from);
    void Update(const Mover& mover);  // takes over what was written
};

struct Mover {  // a body that is enabled
    Body* owner = nullptr;
    Object* host = nullptr;
    int depth = 0;  // in the tree
    std::vector<Part*> parts;
    std::unique_ptr<Solid> solid;  // none: it bumps into nothing
    bool isMoving = false, isRegrouped = true;
    Vector3 from, to;  // the way of this step
    Quaternion turned{1, 0, 0, 0};

    Vector3 Inertia() const;  // of the evenly filled box around its colliders
};

class Dispatcher : public btCollisionDispatcher {
public:
    using btCollisionDispatcher::btCollisionDispatcher;
    bool needsCollision(const btCollisionObject* a, const btCollisionObject* b) override;
};

class Simulation : public PerWorld<Simulation>, btOverlapFilterCallback {
public:
    explicit Simulation(World& of);
    ~Simulation() override;

    void Add(Collider& one);
    void Remove(Collider& one);
    void Add(Body& one);
    void Remove(Body& one);
    void Regroup() { m_isRegrouped = true; }  // colliders may belong to other bodies now

    void Sync();  // takes over whatever was written since
    void Step(float seconds);

    std::optional<Hit> CastFirst(const Probe& probe, Vector3 direction, float distance, LayerMask mask);
    std::vector<Hit> CastAll(const Probe& probe, Vector3 direction, float distance, LayerMask mask);
    std::vector<Ref<Collider>> Overlaps(const Probe& probe, LayerMask mask);

private:
    struct Pair {  // two colliders that overlap
        uint64_t key;
        float along;  // share of this step's way, until they touched
        Part *a, *b;
        bool operator<(const Pair& other) const { return key < other.key; }
    };
    enum class ESignal { Exit, Enter, Stay, Contact };
    struct Way {  // on which a body stands while others hear of it
        Ref<Body> body;
        Vector3 from, to;
    };
    struct Signal {
        ESignal kind;
        float along;
        Ref<Collider> a, b;
        Way ways[2];
    };
    struct Standing;

    bool needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const override;
    void FindBodies();
    using HasMoved = Flag<struct HasMovedTag>;
    static constexpr HasMoved HAS_MOVED = true;
    void Update(Part& part, HasMoved hasMoved);
    void Place(Part& part);
    void Leave(Part& part);   // to come back in another shape or group: whom it touches stays known
    void Forget(Part& part);  // takes no part any more
    void DropSolid(Mover& mover);
    void RenewSolid(Mover& mover);

    void Move(float seconds);
    static void Accelerate(Mover& mover, float seconds);
    void Follow(Mover& mover, float seconds);

    static Pair Between(Part& a, Part& b, float along);
    static bool IsAmong(const std::vector<Pair>& all, const Pair& one);
    static std::optional<float> Touch(const Part& a, const Part& b, bool wasTouching);
    void FindPairs(std::vector<Pair>& now);
    void FindContacts(std::vector<Pair>& now);
    void Compare();
    void Announce(ESignal kind, const Pair& pair);
    static bool IsStillTrue(const Signal& signal);
    static void Raise(const Signal& signal);

    struct Held;  // a probe as Bullet's shape
    std::vector<Part*> Inside(const Held& probe, LayerMask mask);
    template <class F>
    void Cast(const Held& probe, const std::vector<Part*>& inside, btVector3 way, LayerMask mask, F hit);

    btDefaultCollisionConfiguration m_configuration;
    Dispatcher m_dispatcher{&m_configuration};
    btDbvtBroadphase m_broadphase;
    btSequentialImpulseConstraintSolver m_solver;
    btDiscreteDynamicsWorld m_bullet{&m_dispatcher, &m_broadphase, &m_solver, &m_configuration};

    std::vector<std::unique_ptr<Part>> m_parts;
    std::vector<std::unique_ptr<Mover>> m_movers;
    std::vector<Pair> m_pairs, m_contacts;  // of the last step, by key
    std::vector<Pair> m_newPairs, m_newContacts;
    std::vector<Signal> m_signals;  // what there is to tell after this step
    uint64_t m_changes = 0, m_tree = 0;
    uint32_t m_numbers = 0;
    int m_solids = 0;
    bool m_isRegrouped = true;
};
