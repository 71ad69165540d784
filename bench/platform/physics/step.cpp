// Compares a battle's physics step with the same bodies in a bare Bullet world.
#include <btBulletDynamicsCommon.h>

#include "bench/figure.h"
#include "core/asset.h"
#include "physics/physics.h"
#include "world/world.h"

// The same scene is built twice, by OurWorld with the engine's objects and by BulletWorld with
// Bullet's own. Both offer Restart, MoveVehicles and Step, which MeasureFlight calls in that order
// for either one. The position functions and constants are shared, so a change to them reaches
// both scenes. A flight lasts 150 steps of 0.02 s, or 3 s, and the two worlds fly in turns, with
// the smallest time of each kept.
static constexpr float STEP_SECONDS = 0.02f;
static constexpr int VEHICLES = 8, COLLIDERS = 13, PROJECTILES = 60, STEPS = 150;

// Vehicles in two rows drive slowly. Projectiles fly toward the second row.
static Vector3 VehiclePos(int i, int step) { return {i % 4 * 12.f, 0, i / 4 * 80.f + float(step) * 0.05f}; }
// Spreads the boxes over x -1 to 1, y 0 to 2 and z -2 to 2. Box 7, for example, lies at (0, 1, 0).
static Vector3 ColliderPos(int k) { return {float(k % 3) - 1, float(k / 3) * 0.5f, float(k % 5) - 2}; }
// All start between the vehicle rows, which begin at z 0 and 80. Projectile 59 starts at (44, 5,
// 48).
static Vector3 ProjectilePos(int i) { return {float(i % 12) * 4, 1 + float(i / 12), 45 + float(i % 7)}; }
static const Vector3 PROJECTILE_VELOCITY{0, 2, 24};

struct OurWorld {
    TextAsset layers;
    World world;
    std::vector<Ref<Object>> vehicles;
    std::vector<Ref<Body>> projectiles;

    OurWorld() {
        // Each layer names the other one, so projectiles are tested against vehicles but not
        // against each other. The group and mask arguments in BulletWorld express the same.
        layers.text = "0 Enemies yes Projectile\n1 Projectile no Enemies";
        // The source captures `this` and hands out a member, so the object must stay at its
        // address while the source is in use.
        SetAssetSource([this](const Type&, std::string_view) { return &layers; });
        Physics::Attach(world);
        for (int i = 0; i < VEHICLES; ++i) {
            Ref<Object> vehicle = Object::Create("vehicle");
            // Kinematic, because MoveVehicles sets the place. The parts are children and move
            // along with the vehicle.
            vehicle->Add<Body>()->isKinematic = true;
            for (int k = 0; k < COLLIDERS; ++k) {
                Ref<Object> part = Object::Create("part", vehicle);
                part->SetLocalPosition(ColliderPos(k));
                part->Add<BoxCollider>();
            }
            vehicles.push_back(vehicle);
        }
        for (int i = 0; i < PROJECTILES; ++i) {
            Ref<Object> projectile = Object::Create("projectile");
            projectile->SetLayer(1);
            Ref<BoxCollider> trigger = projectile->Add<BoxCollider>();
            trigger->isTrigger = true;
            trigger->size = {0.2f, 0.2f, 0.6f};
            projectiles.push_back(projectile->Add<Body>());
        }
    }
    // Puts back both place and velocity. Otherwise a flight would start where the last one ended.
    void Restart() {
        for (int i = 0; i < PROJECTILES; ++i) {
            projectiles[size_t(i)]->Host()->SetPosition(ProjectilePos(i));
            projectiles[size_t(i)]->velocity = PROJECTILE_VELOCITY;
        }
    }
    void MoveVehicles(int step) {
        for (int i = 0; i < VEHICLES; ++i) vehicles[size_t(i)]->SetPosition(VehiclePos(i, step));
    }
    void Step() { world.OnPhysics(STEP_SECONDS); }
};

struct BulletWorld {
    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher{&configuration};
    btDbvtBroadphase broadphase;
    btSequentialImpulseConstraintSolver solver;
    // Keeps pointers to the four members above, so it must be declared after them, to be built
    // later and destroyed earlier.
    btDiscreteDynamicsWorld world{&dispatcher, &broadphase, &solver, &configuration};
    // Bullet takes half extents: 0.1, 0.1 and 0.3 match the trigger size of 0.2, 0.2 and 0.6 in
    // OurWorld.
    btBoxShape partShape{btVector3(0.5f, 0.5f, 0.5f)}, projectileShape{btVector3(0.1f, 0.1f, 0.3f)};
    std::vector<std::unique_ptr<btRigidBody>> parts, projectiles;

    static btTransform ToTransform(Vector3 v) { return btTransform(btQuaternion::getIdentity(), {v.x, v.y, v.z}); }
    BulletWorld() {
        world.setGravity({0, -9.81f, 0});
        for (int i = 0; i < VEHICLES * COLLIDERS; ++i) {
            parts.push_back(std::make_unique<btRigidBody>(0, nullptr, &partShape));
            parts.back()->setCollisionFlags(btCollisionObject::CF_KINEMATIC_OBJECT);
            // A body at rest would otherwise fall asleep and make later steps cheaper.
            parts.back()->setActivationState(DISABLE_DEACTIVATION);
            // Group 1 that meets group 2. The projectiles are added the other way round, and
            // Bullet needs both sides to agree.
            world.addRigidBody(parts.back().get(), 1, 2);
        }
        for (int i = 0; i < PROJECTILES; ++i) {
            btVector3 inertia;
            projectileShape.calculateLocalInertia(1, inertia);
            projectiles.push_back(std::make_unique<btRigidBody>(1, nullptr, &projectileShape, inertia));
            // Overlaps are found but don't push the bodies, like the triggers in OurWorld.
            projectiles.back()->setCollisionFlags(btCollisionObject::CF_NO_CONTACT_RESPONSE);
            projectiles.back()->setActivationState(DISABLE_DEACTIVATION);
            world.addRigidBody(projectiles.back().get(), 2, 1);
        }
    }
    // The body vectors are declared after the world and so are destroyed before it. The world must
    // let go of the bodies first.
    ~BulletWorld() {
        for (auto* bodies : {&parts, &projectiles})
            for (auto& body : *bodies) world.removeRigidBody(body.get());
    }
    void Restart() {
        for (int i = 0; i < PROJECTILES; ++i) {
            btRigidBody& body = *projectiles[size_t(i)];
            body.setWorldTransform(ToTransform(ProjectilePos(i)));
            // setWorldTransform leaves the interpolation transform where the last flight ended, so
            // it is set too.
            body.setInterpolationWorldTransform(body.getWorldTransform());
            body.setLinearVelocity({PROJECTILE_VELOCITY.x, PROJECTILE_VELOCITY.y, PROJECTILE_VELOCITY.z});
        }
    }
    // The boxes have no parent here, so each is placed by itself. Box 5 of vehicle 2 is part 2 *
    // 13 + 5 = 31.
    void MoveVehicles(int step) {
        for (int i = 0; i < VEHICLES; ++i)
            for (int k = 0; k < COLLIDERS; ++k)
                parts[size_t(i * COLLIDERS + k)]->setWorldTransform(ToTransform(VehiclePos(i, step) + ColliderPos(k)));
    }
    // With 0 substeps Bullet advances once by exactly the given time, instead of splitting it into
    // its fixed steps.
    void Step() { world.stepSimulation(STEP_SECONDS, 0); }
};

// The moving of the vehicles stays outside the timed part, because the two worlds do it in
// different ways.
template <class W>
static double MeasureFlight(W& world) {  // time of all steps of one flight
    double sum = 0;
    world.Restart();
    for (int step = 0; step < STEPS; ++step) {
        world.MoveVehicles(step);
        sum += Bench::Seconds([&] { world.Step(); });
    }
    return sum;
}

int main() {
    OurWorld ourWorld;
    BulletWorld bulletWorld;
    double ourSeconds = 1e9, bulletSeconds = 1e9;
    for (int i = 0; i < 30; ++i) {
        ourSeconds = std::min(ourSeconds, MeasureFlight(ourWorld));
        bulletSeconds = std::min(bulletSeconds, MeasureFlight(bulletWorld));
    }
    Bench::Report("a battle's physics step / with bare Bullet", ourSeconds / bulletSeconds, 1.5);
    return Bench::s_exitCode;
}
