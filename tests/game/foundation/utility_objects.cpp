/*
 * Checks the helpers that search, show, move, copy and dress objects in a scene. Every test starts
 * from the same small tree, built anew by the fixture, and changes it freely. Many checks concern
 * null arguments and the difference between local and world coordinates, so several tests move the
 * root away from the origin to tell the two apart.
 */
#include "game/foundation/utility_objects.h"

#include <gtest/gtest.h>

#include "game/foundation/mono_behaviour_object.h"
#include "game/foundation/transform_snapshot.h"
#include "render/effects.h"
#include "world/clip.h"
#include "world/world.h"

using namespace Utility;

namespace {
class SceneObjects : public testing::Test {
protected:
    // Members are built in the order of declaration, so the World must stay above the objects
    // created in it.
    World world;
    // The tree is Root with the children "left" and "Hand R", and "Hand" below "left".
    const Ref<Object> root = Object::Create("Root"), leftArm = Object::Create("left", root),
                      hand = Object::Create("Hand", leftArm), rightHand = Object::Create("Hand R", root);
};

TEST_F(SceneObjects, AreFoundByName) {
    // An empty name yields the starting object itself, although a search for its real name skips
    // it.
    EXPECT_EQ(FindChildByName(root, ""), root);
    EXPECT_FALSE(FindChildByName(root, "Root"));
    EXPECT_EQ(FindChildByName(root, "Hand"), hand);
    EXPECT_FALSE(FindChildByName(root, "hand"));
    // The extra argument makes the search ignore case; -1 and 1 both do so.
    EXPECT_EQ(FindChildByName(root, "hAND", -1), hand);
    EXPECT_EQ(FindChildByName(root, "hAND r", 1), rightHand);
    EXPECT_EQ(FindChildByNameContains(root, "and R"), rightHand);
    EXPECT_EQ(FindParentByName(hand, "Root"), root);
    EXPECT_FALSE(FindParentByName(hand, "Hand"));
    // GetChild includes the starting object, unlike FindChildByName.
    EXPECT_EQ(GetChild(root, "Root"), root);
    EXPECT_FALSE(GetChild({}, "Root"));
    std::string visitedNames;
    DeepFind(root, std::function([&](Ref<Object> object) { visitedNames += object->name + ","; }));
    // Parents come before their children, and a whole branch is finished before the next sibling.
    EXPECT_EQ(visitedNames, "Root,left,Hand,Hand R,");
    visitedNames.clear();
    DeepFind(root, std::function([&](Ref<Object> object) {
                 visitedNames += object->name + ",";
                 // Returning false skips the children of that object, here "Hand", but the search
                 // goes on with its siblings.
                 return object != leftArm;
             }));
    EXPECT_EQ(visitedNames, "Root,left,Hand R,");
}

TEST_F(SceneObjects, CanBeShownAndHiddenEvenIfNull) {
    SetActive(Ref<Object>(), true);
    SetActive({leftArm, {}, rightHand}, false);
    // Null entries in a list are skipped, and so is a null object on its own.
    EXPECT_FALSE(ActiveSelf({leftArm, {}, rightHand}));
    EXPECT_FALSE(GetActive({}));
    const Ref<Component> component = hand->Add<MonoBehaviourObject>();
    SafeActive(component, true);  // has no effect, since only the parent is hidden
    EXPECT_TRUE(hand->IsActiveSelf());
    SetActive(leftArm, true);
    SafeActive(component, false);
    EXPECT_FALSE(hand->IsActiveSelf());
    SafeActive(component, true);
    // With the parent visible again, SafeActive acts on the object's own flag, so hand disappears
    // and comes back.
    EXPECT_TRUE(hand->IsActive());
    SafeActive({}, true);
}

TEST_F(SceneObjects, CanBeReparentedResetAndCopied) {
    root->SetPosition({10, 0, 0});
    hand->SetLocalPosition({1, 0, 0});
    // The new parent is the first argument. The local position is kept, so the world position may
    // change.
    SetParentSaveChildLocalTranform(rightHand, hand);
    EXPECT_EQ(hand->Parent(), rightHand);
    EXPECT_EQ(hand->LocalPosition(), Vector3(1, 0, 0));
    hand->SetLocalScale({2, 2, 2});
    // Copies from the second object to the first: the world position and the local scale.
    Utility::Settings(leftArm, hand);
    EXPECT_EQ(leftArm->Position(), hand->Position());
    EXPECT_EQ(leftArm->LocalScale(), Vector3(2, 2, 2));
    constexpr bool ignoreScale = true;
    Reset(leftArm, Space::World, ignoreScale);
    // The world origin seen from a parent at x 10 is local x -10. The scale stays because of
    // ignoreScale.
    EXPECT_EQ(leftArm->LocalPosition(), Vector3(-10, 0, 0));
    EXPECT_EQ(leftArm->LocalScale(), Vector3(2, 2, 2));
    Reset(leftArm);
    // Without a space argument the local position is reset, which puts the object at its parent.
    EXPECT_EQ(leftArm->Position(), Vector3(10, 0, 0));
    const Ref<Object> copy = InstantiateGameObject(hand, root, {0, 5, 0});
    // The position is local to root: 10 + 0 and 0 + 5. The copy gets scale 1 although hand has 2.
    EXPECT_EQ(copy->Position(), Vector3(10, 5, 0));
    EXPECT_EQ(copy->LocalScale(), Vector3(1, 1, 1));
    EXPECT_FALSE(InstantiatePanel("UI/Missing", root, {}));
}

TEST_F(SceneObjects, CanReturnToASavedPosition) {
    root->SetPosition({10, 0, 0});
    TransformSnapshot local, global;
    local.Store(leftArm, Space::Self);
    global.Store(leftArm, Space::World);
    EXPECT_TRUE(global.active);
    TransformUtility::X(leftArm, 3);
    TransformUtility::Local_Y(leftArm, 4);
    TransformUtility::SetAxis(leftArm, 9, Space::World, 3);
    // World x 3 is local 3 - 10 = -7. Axis index 3 does not exist, so the 9 is ignored.
    EXPECT_EQ(leftArm->LocalPosition(), Vector3(-7, 4, 0));
    leftArm->SetActive(false);
    root->SetPosition({});
    global.Set(leftArm, Space::World);
    // The saved world position x 10 returns even though the root has moved to the origin, where
    // local and world are equal.
    EXPECT_EQ(leftArm->LocalPosition(), Vector3(10, 0, 0));
    local.Set(leftArm, Space::Self);
    EXPECT_EQ(leftArm->Position(), Vector3());
    // The snapshot was taken while the object was visible, but restoring it sets only the
    // transform and does not show the object again.
    EXPECT_FALSE(leftArm->IsActive());
}

TEST_F(SceneObjects, PlayAllTheirParticlesAtAGivenPosition) {
    Render::Attach(world);
    EXPECT_EQ(PlayParticles({}, {}), 0);
    EXPECT_EQ(PlayParticles(root, {1, 2, 3}), 0);
    // The object is moved even if it has no particles to play.
    EXPECT_EQ(root->Position(), Vector3(1, 2, 3));
    const Ref<ParticleSystem> particles = hand->Add<ParticleSystem>();
    particles->duration = 2;
    particles->Stop();
    // A duration of 2 yields 3, so callers must not take the result for the bare duration.
    EXPECT_EQ(PlayParticles(root, {}), 3);
    EXPECT_TRUE(particles->IsPlaying());
    hand->SetActive(false);
    EXPECT_EQ(PlayParticles(root, {}), 3);  // the duration includes hidden particle systems
}

TEST_F(SceneObjects, SkinsOfEquipmentFollowTheWearersBones) {
    const Ref<Object> vest = Object::Create("vest"), vestBone = Object::Create("hand", vest),
                      skinObject = Object::Create("skin", vestBone);
    const Ref<SkinnedRenderer> skin = skinObject->Add<SkinnedRenderer>();
    skin->rootBone = vestBone;
    // One bone has a namesake on the wearer, ignoring case, and the other has none.
    skin->bones = {vestBone, vest};
    EXPECT_EQ(RegenBoneSetting(vest, root, "Armor"), hand);
    // The skin moves to the wearer's bone before the rest of the vest is destroyed, so it
    // survives.
    EXPECT_EQ(skinObject->Parent(), hand);
    EXPECT_EQ(skinObject->tag, "Armor");
    EXPECT_EQ(skin->rootBone, hand);
    ASSERT_EQ(skin->bones.size(), 2u);
    EXPECT_EQ(skin->bones[0], hand);
    // A bone without a match stays as an empty entry. Removing it would shift the indexes by which
    // the mesh's vertices refer to bones.
    EXPECT_FALSE(skin->bones[1]);
    EXPECT_FALSE(vest);
}
}  // namespace
