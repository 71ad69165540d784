// Tests armour plates, joint chains (inverse kinematics) and the first-person arm.
#include <gtest/gtest.h>

#include "game/battle/camera/camera_manager.h"
#include "game/battle/rider/arm.h"
#include "game/battle/rider/inverse_kinematics.h"
#include "game/battle/rider/vest.h"
#include "physics/physics.h"
#include "tests/game/built_content.h"
#include "tests/game/look.h"
#include "world/template.h"
#include "world/world.h"

// Equip looks for each plate's bone by name below the rider and makes the plate its child. A plate
// whose bone is not found stays with the vest, but still takes part in the damage flash.
TEST(ArmourPlates, AreAttachedToTheirBones) {
    World world;
    const Ref<Object> rider = Object::Create("rider"), bone = Object::Create("Bone", rider);
    const Ref<Vest> vest = Object::Create("vest")->Add<Vest>();
    const Ref<Object> plate = Object::Create("plate", vest->Host()), loosePlate = Object::Create("loose", vest->Host());
    const Ref<Material> ownMaterial = Own(std::make_unique<Material>()),
                        flashMaterial = Own(std::make_unique<Material>());
    for (const Ref<Object>& object : {plate, loosePlate}) object->Add<MeshRenderer>()->materials = {ownMaterial};
    vest->m_vestParts = {{plate, "Bone"}, {loosePlate, "Nowhere"}};
    vest->damageMaterial = flashMaterial;
    vest->damageEffectCount = 2;
    vest->Equip(rider);
    EXPECT_EQ(plate->Parent(), bone);
    EXPECT_EQ(loosePlate->Parent(), Ref<Object>(vest->Host()));

    const auto material = [&](const Ref<Object>& object) { return object->Get<MeshRenderer>()->materials.at(0); };
    vest->PlayDamageRender();
    EXPECT_EQ(material(plate), flashMaterial);
    EXPECT_EQ(material(loosePlate), flashMaterial);
    // Deleting the vest now interrupts the flash before the plates have their own material back.
    // Refresh must therefore restore the material as well as show the plate, or the vest would
    // return in the flash colour.
    vest->Delete();  // during the damage flash
    EXPECT_FALSE(plate->IsActive());
    vest->Refresh();
    EXPECT_TRUE(plate->IsActive());
    EXPECT_EQ(material(plate), ownMaterial);
}

// The three joints lie on the z axis at 0, 2 and 4, so the chain is 4 long and its end rests at
// (0, 0, 4). The target at (10, 0, 0) is out of reach, so a chain that points at it is stretched
// out and ends at (4, 0, 0).
class JointChain : public testing::Test {
protected:
    JointChain() {
        const Ref<Object> root = Object::Create("root");
        chain = root->Add<InverseKinematics>();
        Ref<Object> joint = root;
        for (int i = 0; i < 3; ++i) {
            joint = Object::Create("joint", joint);
            joint->SetLocalPosition({0, 0, i == 0 ? 0.f : 2.f});
            chain->jointEntities.push_back({joint});
        }
        chain->target = Object::Create("target");
        chain->target->SetPosition({10, 0, 0});
        chain->isActive = true;
    }
    Vector3 End() const { return chain->jointEntities.back().joint->Position(); }
    World world;
    Ref<InverseKinematics> chain;
};

TEST_F(JointChain, PointsAtItsTarget) {
    world.Step(0.1f);
    EXPECT_LT(length(End() - Vector3(4, 0, 0)), 0.01f);
}

TEST_F(JointChain, DampingLimitsItsMovement) {
    chain->isDamping = true;
    // A limit of 0 allows no movement, so the end stays at its rest position although the chain is
    // active.
    chain->dampingMax = 0;
    world.Step(0.1f);
    EXPECT_LT(length(End() - Vector3(0, 0, 4)), 0.01f);
    chain->dampingMax = 1.5f;
    world.Step(0.1f);
    // A step brings a limit above 1 back to 1 and stores it in the field. With 1 the chain reaches
    // its final position in a single step.
    EXPECT_EQ(chain->dampingMax, 1);
    EXPECT_LT(length(End() - Vector3(4, 0, 0)), 0.01f);
}

TEST_F(JointChain, IgnoresAHiddenTarget) {
    chain->target->SetActive(false);
    world.Step(0.1f);
    EXPECT_LT(length(End() - Vector3(0, 0, 4)), 0.01f);
}

// The arm is taken from a copy of the complete battle rig. The rig is raised to a height of 20, so
// a throw has room to fall to a ground at height 0.
class FirstPersonArm : public testing::Test, public BuiltContent {
protected:
    FirstPersonArm() {
        Physics::Attach(world);
        Physics::gravity = {0, -98.1f, 0};
        const Ref<Object> rig = FindTemplate("Battle/Rig")->Copy();
        rig->SetPosition({0, 20, 0});
        arm = rig->Below<Arm>();
        world.Step(0.1f);
    }
    World world;
    Ref<Arm> arm;
};

TEST_F(FirstPersonArm, PlaysAnimationsBackward) {
    constexpr Arm::CrossFade CUT = false;  // changes the clip without a fade
    const float seconds = arm->PlayAnimation("reload", 1, CUT);
    EXPECT_GT(seconds, 0.1f);
    arm->m_animation->Stop();
    // A negative speed plays the clip from its end, so its time starts at the full length. The
    // returned duration depends on the size of the speed alone: a clip of 3 s at -2 takes 1.5 s.
    EXPECT_FLOAT_EQ(arm->PlayAnimation("reload", -2, CUT), seconds / 2);
    EXPECT_FLOAT_EQ(arm->m_animation->State("reload")->time, seconds);
    // An unknown clip name gives the duration 0 instead of an error.
    EXPECT_EQ(arm->PlayAnimation("no such clip", 1, CUT), 0);
}

TEST_F(FirstPersonArm, IsUprightAgainAfterRunning) {
    arm->PlayRunning(true);
    for (int i = 0; i < 20; ++i) world.Step(0.05f);
    arm->PlayRunning(false);
    for (int i = 0; i < 40; ++i) world.Step(0.05f);
    // The arm runs for 1 s and then has 2 s to return. The comparison is exact, so the angles must
    // end at zero and not merely come close, or a small tilt would remain after each run.
    EXPECT_EQ(arm->m_animation->Host()->LocalAngles(), Vector3(0));
}

TEST_F(FirstPersonArm, ShowsWhereAThrowLands) {
    const Ref<Object> ground = Object::Create("ground");
    ground->SetLayer(Layers::Find("Background"));
    ground->Add<BoxCollider>()->size = {4000, 2, 4000};
    // The box is 2 high and its centre is at -1, so its upper surface is at height 0, where the
    // circle is expected. It reaches 2000 ahead, far enough for a landing point beyond 100.
    ground->SetPosition({0, -1, 0});
    arm->PlayGuideLine(true);
    world.Step(0.1f);
    ASSERT_TRUE(arm->m_targetCircle->IsActive());
    const Vector3 at = arm->m_targetCircle->Position();
    EXPECT_NEAR(at.y, 0, 0.2f);
    EXPECT_GT(at.z, 100);
    Look(world, "landing_circle");
    arm->PlayGuideLine(false);
    world.Step(0.1f);
    EXPECT_FALSE(arm->m_targetCircle->IsActive());
}

TEST_F(FirstPersonArm, ShowsTheTrailOfASwingBriefly) {
    arm->ActiveAxeEffect(true, 2);
    EXPECT_TRUE(arm->m_AxeEffects.at(2)->IsActive());
    // Nothing switches the trail off here: it must disappear by itself within these 0.15 s.
    for (int i = 0; i < 3; ++i) world.Step(0.05f);
    EXPECT_FALSE(arm->m_AxeEffects.at(2)->IsActive());
    // An index beyond the list must be ignored. The test passes if this call returns, so no check
    // follows.
    arm->ActiveAxeEffect(true, 99);
}
