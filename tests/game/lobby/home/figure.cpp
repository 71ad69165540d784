// The player's character in the lobby, with the game's own models.
#include "core/pending.h"
#include "game/battle/rider/character_object.h"
#include "game/lobby/equipment/select_equipment_viewer.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/equipment_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/rules/common_define.h"
#include "home_world.h"
#include "tests/game/items.h"
#include "tests/game/look.h"
#include "tests/platform/until.h"
#include "world/clip.h"

// Opens the lobby in a simulated home world and checks which models it shows: the vehicle with its
// rider, weapons and armour, and the ground of the selected arena. The constructor logs in and
// delivers the starting equipment as messages, and a test then opens the home screen. Models
// arrive some time later, so the tests poll with Until before they look at a part. Account,
// equipment and asset data sit in shared singletons, which the tests fill before the step that
// depends on them.
class LobbyCharacter : public testing::Test {
protected:
    LobbyCharacter() {
        home.AddInstalledBundles();
        home.LogIn();
        Equip(BUGGY, EEquipType::Vehicle, EEquipSlot::Vehicle);
        Equip(BUCKET_HELMET, EEquipType::Helmet, EEquipSlot::Helmet);
        Equip(VEST, EEquipType::Armor, EEquipSlot::Armor);
        Equip(LID_SHIELD, EEquipType::Shield, EEquipSlot::Shield);
        Equip(CROSSBOW, EEquipType::Weapon, EEquipSlot::Weapon1);
    }
    // The asset manager outlives the test, so its base URL and bundle list must not reach the next
    // one. This body runs before `home` is destroyed.
    ~LobbyCharacter() override { AssetManager::Reset(); }

    // One message carries both the new item and the one it displaces, so that two items don't
    // claim the same slot. Equipping the axe in Weapon1 while the crossbow is there sends the axe
    // with slot Weapon1 and the crossbow with slot None. If the slot is empty or already has this
    // ID, the message has a single entry.
    void Equip(int32_t id, EEquipType type, EEquipSlot slot) {
        std::vector<CEquipInfo> changedItems{{.ID = id, .Type = type, .Slot = slot, .Level = 1, .Count = 1}};
        if (auto oldItem = EquipmentManager::Instance().GetMyEquipment(slot); oldItem && oldItem->ID != id) {
            oldItem->Slot = EEquipSlot::None;
            changedItems.push_back(*oldItem);
        }
        home.Deliver(CPData_NotifyEquipInfo{.Equips = changedItems});
    }
    // Looked up afresh on each call, because a change of vehicle replaces the object. The viewer
    // must already be in the world.
    Ref<Object> Vehicle() { return home.world->Find<SelectEquipmentViewer>()->GetTrVehicle(); }
    // Gives false while there is no vehicle, so it can be polled during loading. After a
    // successful wait, the tests use Vehicle() without a check.
    bool HasPart(const char* name) { return Vehicle() && Vehicle()->Find(name); }
    // The leading :: is needed: without it, the name would resolve to this method, which takes no
    // world.
    bool Until(const std::function<bool()>& isDone) { return ::Until(*home.world, isDone); }
    // `bundles` lists the bundles with the arena's ground. Their files don't exist yet.
    void TapStartInSecondArena(const std::string& bundles) {
        // Downloads read from the device folder, so a test lets one succeed by writing the file
        // there.
        AssetManager::Instance().SetBaseUrl("file://" + home.device.folder.string() + "/");
        AssetManager::Instance().LoadAssetList(AssetManager::DOWNLOADED_LIST, Bytes(bundles.begin(), bundles.end()));
        // Set before the home screen opens, so that the lobby starts at the second arena, winter.
        AccountManager::Instance().MaxUnlockArenaID = 102;
        home.Open();
        EXPECT_TRUE(home.touch.Tap(home.screen->BtnStartSelectKill));
        EXPECT_TRUE(home.screen->objAssetBundleDownloadSelect->IsActive());
    }
    HomeWorld home;
};

TEST_F(LobbyCharacter, RidesEquippedVehicleWithWeaponAndArmour) {
    home.Open();
    ASSERT_TRUE(Until([&] { return HasPart("bucket") && HasPart("crossbow3rd") && HasPart("lid3rd"); }));
    EXPECT_EQ(Vehicle()->name, "buggy");
    EXPECT_TRUE(Until([&] { return Vehicle()->Find("crossbow3rd")->IsActive(); }));
    EXPECT_EQ(Vehicle()->Find("crossbow3rd")->Parent()->name, "Dummy012");
    // The shield is attached as well, but stays hidden while the crossbow is held.
    EXPECT_FALSE(Vehicle()->Find("lid3rd")->IsActive());
    const Ref<CharacterObject> rider = Vehicle()->Below<CharacterObject>();
    ASSERT_TRUE(rider);
    EXPECT_TRUE(rider->Host()->IsActive());
    int armourPartCount = 0;
    // Each comparison adds 0 or 1, so the sum is the number of skins tagged Armor. 0 would mean
    // that the vest is missing, 2 that it was put on twice.
    for (const auto& skin : rider->Host()->AllBelow<SkinnedRenderer>()) armourPartCount += skin->Host()->tag == "Armor";
    EXPECT_EQ(armourPartCount, 1);
}

// If the first weapon's model has been loaded before, it arrives before the others, which are requested earlier.
TEST_F(LobbyCharacter, HoldsTheWeaponThatArrivedLast) {
    Equip(GRENADE, EEquipType::Weapon, EEquipSlot::ThrowWeapon);
    // The callback does nothing, because this request only serves to have the crossbow's model
    // loaded in advance.
    AssetManager::Instance().LoadGameObject(CommonDefine::ThirdPersonModel(EquipmentManager::GetAssetID(CROSSBOW)),
                                            SaveFlag::Global, {nullptr, [](bool, const std::string&, Ref<Object>) {}},
                                            AssetManager::WITH_SCRIPTS, AssetManager::FIRST);
    // The load must end before the lobby opens. Otherwise the crossbow could still arrive after
    // the grenade, and the test would check the wrong order.
    WaitForModels(*home.world);
    home.Open();
    ASSERT_TRUE(Until([&] { return HasPart("crossbow3rd") && HasPart("grenade3rd"); }));
    // HasPart only proves that both models are attached. The short run gives the lobby time to
    // show one and hide the other.
    home.Run(0.2f);
    EXPECT_FALSE(Vehicle()->Find("crossbow3rd")->IsActive());
    EXPECT_TRUE(Vehicle()->Find("grenade3rd")->IsActive());
    // The axe takes the crossbow's slot and is now the latest arrival, so it replaces the grenade
    // in the hand although the grenade stays equipped.
    Equip(AXE, EEquipType::Weapon, EEquipSlot::Weapon1);
    ASSERT_TRUE(Until([&] { return HasPart("axe3rd"); }));
    home.Run(0.2f);
    EXPECT_TRUE(Vehicle()->Find("axe3rd")->IsActive());
    EXPECT_FALSE(Vehicle()->Find("grenade3rd")->IsActive());
}

TEST_F(LobbyCharacter, HoldsEachWeaponInItsOwnWay) {
    home.Open();
    const std::tuple<int32_t, const char*, const char*> weapons[] = {
        {CROSSBOW, "crossbow3rd", "aimming"}, {AXE, "axe3rd", "shoulder idle"}, {FLAIL, "flail3rd", "shoulder idle"}};
    for (const auto& [id, model, clip] : weapons) {
        // In the first round the crossbow is already in this slot, so nothing is displaced. After
        // that, each weapon pushes out the one before it.
        Equip(id, EEquipType::Weapon, EEquipSlot::Weapon1);
        ASSERT_TRUE(Until([&] { return HasPart(model) && Vehicle()->Find(model)->IsActive(); })) << model;
        EXPECT_TRUE(Until([&] { return Vehicle()->Below<CharacterObject>()->Motion->IsPlaying(clip); })) << model;
        home.Run(1);
        Look(*home.world, model);
    }
}

TEST_F(LobbyCharacter, FollowsEquipmentChanges) {
    home.Open();
    ASSERT_TRUE(Until([&] { return HasPart("bucket") && HasPart("crossbow3rd"); }));
    const float height = Vehicle()->Position().y;
    Equip(CHOPPER, EEquipType::Vehicle, EEquipSlot::Vehicle);
    Equip(VIKING_HELMET, EEquipType::Helmet, EEquipSlot::Helmet);
    // The name tells the new vehicle from the old one, which may still be shown for a while after
    // the message.
    ASSERT_TRUE(Until([&] { return Vehicle() && Vehicle()->name == "chopper" && HasPart("viking"); }));
    EXPECT_FALSE(HasPart("bucket"));
    EXPECT_FLOAT_EQ(Vehicle()->Position().y, height) << "a new vehicle must stand on the ring at once";
    // The rider is fetched only now, because it has to be the one on the new vehicle.
    const Ref<CharacterObject> rider = Vehicle()->Below<CharacterObject>();
    ASSERT_TRUE(rider);
    // The crossbow was not equipped again, so this shows that unchanged equipment moves to the new
    // vehicle too.
    EXPECT_TRUE(HasPart("crossbow3rd"));
    EXPECT_TRUE(Until([&] { return rider->Motion->IsPlaying("idle_bike"); }));
}

using ArenaGround = LobbyCharacter;
TEST_F(ArenaGround, FollowsTheSelectedArenaWithItsLightAndStands) {
    AccountManager::Instance().MaxUnlockArenaID = 101;
    home.Open();
    const Ref<MainManager> lobby = home.world->Find<MainManager>();
    const auto groundTexture = [&] { return lobby->ArenaLandBottom->materials[0]->values.GetTexture("_MainTex"); };
    for (const std::string picture : {"desert", "winter", "jungle", "harbour", "fair"}) {
        ASSERT_TRUE(Until([&] { return groundTexture() && groundTexture()->name == picture; })) << picture;
        std::string shownArenas;
        // Joins the names of the active arenas, so the comparison also proves that just one is
        // active. Desert and winter together would give "desertwinter", and none would give an
        // empty text.
        for (const Object* arena : lobby->arenas->Children()) shownArenas += arena->IsActive() ? arena->name : "";
        EXPECT_EQ(shownArenas, picture);
        // The tap also selects the arena for the next round. It works although only arena 101 is
        // unlocked, so locked arenas can be viewed.
        EXPECT_EQ(home.touch.Tap(home.screen->BtnArrowRight), picture != "fair") << "the last arena has no next one";
    }
}

// If the arena's ground is not on the device yet, the start button first downloads it. Then the player must tap again.
TEST_F(ArenaGround, IsDownloadedBeforeTheFirstMatch) {
    // Both files get the same bytes, so one hash fits both rows of the list.
    const Bytes groundBundle = WriteBundle("ground", {}, {});
    std::string bundles;
    for (const char* name : {"winter_snow", "winter_asphalt"})
        bundles += "1," + std::string(name) + ".bundle,1," + Hash128::Of(groundBundle).Text() + "\n";
    TapStartInSecondArena(bundles);
    PanelBattle& screen = *home.screen;
    EXPECT_EQ(screen.labelAssetBundleDownloadSelect->text, "0%");
    // The start button takes no taps while the download is shown.
    EXPECT_FALSE(home.touch.Tap(screen.BtnStartSelectKill));

    ASSERT_TRUE(Files::Replace(home.device.folder / "1/winter_snow.bundle", groundBundle));
    // One of two bundles has arrived, which makes 50%.
    EXPECT_TRUE(Until([&] { return screen.labelAssetBundleDownloadSelect->text == "50%"; }));
    ASSERT_TRUE(Files::Replace(home.device.folder / "1/winter_asphalt.bundle", groundBundle));
    EXPECT_TRUE(Until([&] { return !screen.objAssetBundleDownloadSelect->IsActive(); }));
    home.Run(1);
    // The end of the download must not request a match by itself. The second before this check
    // gives such a request time to show up.
    EXPECT_TRUE(home.Take<CPData_MatchReq>().empty());
    EXPECT_TRUE(home.touch.Tap(screen.BtnStartSelectKill));
    home.Run(1);
    EXPECT_EQ(home.Take<CPData_MatchReq>().size(), 1u);
}

// The player visits another tab until the download has ended, and then chooses the next arena.
TEST_F(ArenaGround, ShowsEachDownload) {
    const Bytes groundBundle = WriteBundle("ground", {}, {});
    std::string bundles;
    for (const char* name : {"winter_snow", "jungle_grass"})
        bundles += "1," + std::string(name) + ".bundle,1," + Hash128::Of(groundBundle).Text() + "\n";
    TapStartInSecondArena(bundles);
    PanelBattle& screen = *home.screen;
    EXPECT_TRUE(home.touch.Tap(home.Tab(HomeWorld::Menu::Equip)));
    ASSERT_TRUE(Files::Replace(home.device.folder / "1/winter_snow.bundle", groundBundle));
    // The battle tab is not open here, so the wait asks the asset manager instead of the progress
    // display.
    EXPECT_TRUE(Until([&] { return AssetManager::Instance().IsPreCached("winter_snow"); }));
    EXPECT_TRUE(home.touch.Tap(home.Tab(HomeWorld::Menu::Battle)));
    home.Run(1);
    EXPECT_FALSE(screen.objAssetBundleDownloadSelect->IsActive());

    // Unlocks the third arena, jungle. Its bundle is in the list but was not written, so the start
    // button has to show a download again.
    AccountManager::Instance().MaxUnlockArenaID = 103;
    EXPECT_TRUE(home.touch.Tap(screen.BtnArrowRight));
    EXPECT_TRUE(home.touch.Tap(screen.BtnStartSelectKill));
    EXPECT_TRUE(screen.objAssetBundleDownloadSelect->IsActive());
}

TEST_F(ArenaGround, BlocksNoMatchIfItCannotBeLoaded) {
    // No file is written for this row, so the download can't succeed.
    TapStartInSecondArena("1,winter_snow.bundle,1," + std::string(32, 'a') + "\n");
    PanelBattle& screen = *home.screen;
    EXPECT_TRUE(Until([&] {
        // Adds 0.3 seconds of game time to each poll, so that the lobby reaches the point where it
        // gives up sooner.
        home.world->Step(0.3f);
        return !screen.objAssetBundleDownloadSelect->IsActive();
    }));
    EXPECT_TRUE(home.touch.Tap(screen.BtnStartSelectKill));
    home.Run(1);
    EXPECT_EQ(home.Take<CPData_MatchReq>().size(), 1u);
}
