// Tests Equip3DViewer, which shows a single item in 3D.
#include "game/lobby/equipment/equip_3d_viewer.h"

#include "core/flag.h"
#include "core/pending.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "render/render.h"
#include "tests/game/game_tables.h"
#include "tests/game/items.h"
#include "tests/game/lobby/home/home_world.h"
#include "tests/game/look.h"
#include "tests/platform/until.h"
#include "ui/sprite.h"
#include "world/clip.h"
#include "world/template.h"

// Tests the viewer with real tables and bundles in a logged-in home world. Each test calls Play,
// which returns the object that holds the item, and runs the world until a callback has counted
// the finished load. Rotation, animation and scale are then read from the viewer's own parts.
// Loading takes time, so what depends on the model may be checked only after waiting.
class ItemViewer : public testing::Test {
protected:
    ItemViewer() {
        home.AddInstalledBundles();
        home.LogIn();
        home.Open();
        for (const Ref<UIPopupPanel>& panel : {Ref<UIPopupPanel>(home.screen), Ref<UIPopupPanel>(home.top)})
            panel->OutNow();
        viewer = AddViewer({0, 0, 0});
    }
    // This body runs before the members are destroyed, so the assets are reset while the home
    // world still exists.
    ~ItemViewer() override { AssetManager::Reset(); }

    Ref<Equip3DViewer> AddViewer(Vector3 at) {
        const Ref<Object> copy = FindTemplate("Kit/Viewer")->Copy(PrefabManager::Instance().m_tfParent);
        copy->SetLocalPosition(at);
        return copy->Get<Equip3DViewer>();
    }
    // Reads the current viewer at each call, because a test may replace it.
    Ref<Object> TurningObject() { return viewer->m_tweenRotation->Host(); }
    Callback<> LoadCounter() {
        return {nullptr, [this] { ++completedLoadCount; }};
    }
    // The :: is needed: without it the name would mean this method.
    bool Until(const std::function<bool()>& isDone) { return ::Until(*home.world, isDone); }
    HomeWorld home;
    Ref<Equip3DViewer> viewer;
    int completedLoadCount = 0;
};

TEST_F(ItemViewer, ShowsEveryItemOfEveryTable) {
    viewer->Host()->Destroy();
    int itemCount = 0;
    for (const CRefEquipInfo& row : DataManager::DicRefEquipInfo()) {
        // Ten viewers fit in a row: item 23 is at x = -520 + 115 * 3 = -175 and y = 250 - 85 * 2 =
        // 80. The picture size below leaves a gap of one unit between neighbours.
        viewer = AddViewer({-520.f + 115 * float(itemCount % 10), 250.f - 85 * float(itemCount / 10), 0});
        Ref<Picture> picture = viewer->Host()->Below<Picture>();
        picture->SetWidth(114);
        picture->SetHeight(84);
        const Ref<Object> position = viewer->Play(row.ID, LoadCounter());
        ASSERT_TRUE(position) << row.ID;
        // itemCount is still the number of items before this one, so the wait ends with this
        // item's own callback.
        ASSERT_TRUE(Until([&] { return completedLoadCount > itemCount; })) << row.ID;
        EXPECT_TRUE(position->Below<Renderer>(ONLY_SHOWN)) << row.ID;
        ++itemCount;
    }
    EXPECT_EQ(completedLoadCount, itemCount);
    home.Run(1);
    Look(*home.world, "viewers");
}

TEST_F(ItemViewer, RotatesEachKindOfItemInItsOwnWay) {
    viewer->Play(CROSSBOW, LoadCounter());
    ASSERT_TRUE(Until([&] { return completedLoadCount == 1; }));
    EXPECT_TRUE(viewer->m_tweenRotation->IsEnabled());
    EXPECT_EQ(viewer->m_tweenRotation->from, Vector3(328, 5, 350));
    EXPECT_TRUE(viewer->m_motion->IsPlaying("EquipPopupRenderTextureIntro"));
    home.Run(1);
    // Keeps the angles by value, to compare them with those half a second later.
    const Vector3 oldAngles = TurningObject()->LocalAngles();
    home.Run(0.5f);
    EXPECT_NE(TurningObject()->LocalAngles(), oldAngles);

    viewer->Play(VIKING_HELMET);
    EXPECT_EQ(viewer->m_tweenRotation->to, Vector3(0, -60, 0));
    viewer->Play(CHOPPER, Equip3DViewer::ONLY_STAGE, LoadCounter());
    home.Run(0.1f);
    EXPECT_FALSE(viewer->m_tweenRotation->IsEnabled());
    // The helmet before it was turning, so the vehicle must also reset the angles and not just
    // stop the rotation.
    EXPECT_EQ(TurningObject()->LocalAngles(), Vector3(0, 0, 0));
    EXPECT_TRUE(viewer->m_motion->IsPlaying("EquipPopupRenderTexture_Vehicle"));
    home.Run(1);
    EXPECT_EQ(completedLoadCount, 1) << "ONLY_STAGE must ignore the callback";
}

// These items look plain from behind, so they must not turn their back to the camera.
TEST_F(ItemViewer, ShowsTheFrontOfHelmetsVestsAndShields) {
    // The camera's forward direction in the world. An item that faces the camera points the
    // opposite way, so the product is near -1; below -0.8 means that it is turned away by less
    // than about 37 degrees.
    const Vector3 lookDirection = viewer->Host()->Below<Camera>()->Host()->Rotation() * Vector3(0, 0, 1);
    for (const int32_t item : {VIKING_HELMET, VEST, LID_SHIELD}) {
        const Ref<Object> position = viewer->Play(item, LoadCounter());
        // The world runs after each check, so the first check comes right after Play and the last
        // 3.5 seconds later.
        for (int moment = 0; moment < 8; ++moment, home.Run(0.5f))
            EXPECT_LT(dot(position->Rotation() * Vector3(0, 0, 1), lookDirection), -0.8f) << item;
    }
}

TEST_F(ItemViewer, ShowsVehicleInFullSizeRightAfterAnotherItem) {
    viewer->Play(VIKING_HELMET);
    home.Run(0.05f);  // the helmet is still growing
    viewer->Play(CHOPPER);
    home.Run(1);
    // The helmet's growth was interrupted, and the vehicle must not keep the scale reached by
    // then.
    EXPECT_EQ(viewer->m_motion->Host()->LocalScale(), Vector3(1, 1, 1));
}

TEST_F(ItemViewer, ShowsOnlyTheItemRequestedLast) {
    viewer->Play(CROSSBOW, LoadCounter());
    const Ref<Object> position = viewer->Play(VIKING_HELMET, LoadCounter());
    // Waits for all assets and not just for the first callback, so that a crossbow that finishes
    // late has its chance to appear wrongly.
    ASSERT_TRUE(Until([&] { return completedLoadCount > 0 && AssetManager::Instance().IsCompleted(); }));
    home.Run(0.5f);
    // The replaced request must not call back, and its model must not stay beside the helmet.
    EXPECT_EQ(completedLoadCount, 1);
    EXPECT_EQ(TurningObject()->Count(), 1);
    ASSERT_EQ(position->Count(), 1);
    EXPECT_EQ(position->Child(0)->name, "viking");
}

// A loading indicator must also disappear if the item can't be shown.
TEST_F(ItemViewer, CallsBackEvenIfItemCannotBeShown) {
    EXPECT_FALSE(viewer->Play(77, LoadCounter())) << "an unknown item must be refused";
    // No time has passed since Play, so a refused item must call back at once.
    EXPECT_EQ(completedLoadCount, 1);
    auto& weapon = MutableRow(DataManager::GetRefWeapon(CROSSBOW));
    weapon.Preview3DID = "../Character01";
    EXPECT_FALSE(viewer->Play(CROSSBOW, LoadCounter())) << "an item without a stage must be refused";
    EXPECT_EQ(completedLoadCount, 2);
    // With a valid stage again, Play gets as far as the model. It therefore returns a position,
    // and the callback comes only after the failed load.
    weapon.Preview3DID = "Weapon";
    weapon.WeaponAssetID = "nothing_of_the_kind";
    EXPECT_TRUE(viewer->Play(CROSSBOW, LoadCounter()));
    EXPECT_TRUE(Until([&] { return completedLoadCount == 3; }))
        << "the callback must run although the model is missing";
}
