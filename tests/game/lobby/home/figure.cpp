// The player's figure in the lobby, made of the models that the game ships.
#include "core/pending.h"
#include "game/battle/rider/character_object.h"
#include "game/lobby/equipment/select_equipment_viewer.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/equipment_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/rules/common_define.h"
#include "home_world.h"
#include "tests/game/items.h"
#include "tests/platform/until.h"
#include "world/clip.h"

class Figure : public testing::Test {
protected:
    Figure() {
        home.ShipBundles();
        home.LogIn();
        Wear(BUGGY, EEquipType::Vehicle, EEquipSlot::Vehicle);
        Wear(BUCKET, EEquipType::Helmet, EEquipSlot::Helmet);
        Wear(VEST, EEquipType::Armor, EEquipSlot::Armor);
        Wear(LID, EEquipType::Shield, EEquipSlot::Shield);
        Wear(CROSSBOW, EEquipType::Weapon, EEquipSlot::Weapon1);
    }
    ~Figure() override { AssetManager::Reset(); }

    void Wear(int32_t id, EEquipType type, EEquipSlot slot) {
        std::vector<CEquipInfo> changes{{.ID = id, .Type = type, .Slot = slot, .Level = 1, .Count = 1}};
        if (auto old = EquipmentManager::Instance().GetMyEquipment(slot); old && old->ID != id) {
            old->Slot = EEquipSlot::None;
            changes.push_back(*old);
        }
        home.Deliver(CPData_NotifyEquipInfo{.Equips = changes});
    }
    Ref<Object> Vehicle() { return home.world->Find<SelectEquipmentViewer>()->GetTrVehicle(); }
    bool Has(const char* name) { return Vehicle() && Vehicle()->Find(name); }
    bool Until(const std::function<bool()>& done) { return ::Until(*home.world, done); }
    // The ground of the second arena is on the list, but not yet where its bundles come from.
    void AskForAMatchThere(const std::string& list) {
        AssetManager::Instance().SetBaseUrl("file://" + home.device.folder.string() + "/");
        AssetManager::Instance().LoadAssetList(AssetManager::FETCHED, Bytes(list.begin(), list.end()));
        AccountManager::Instance().MaxUnlockArenaID = 102;
        home.Open();
        EXPECT_TRUE(home.touch.Tap(home.screen->BtnStartSelectKill));
        EXPECT_TRUE(home.screen->objAssetBundleDownloadSelect->IsActive());
    }
    HomeWorld home;
};

TEST_F(Figure, RidesWhatIsEquipped) {
    home.Open();
    ASSERT_TRUE(Until([&] { return Has("bucket") && Has("crossbow3rd") && Has("lid3rd"); }));
    EXPECT_EQ(Vehicle()->name, "buggy");
    EXPECT_TRUE(Until([&] { return Vehicle()->Find("crossbow3rd")->IsActive(); }));
    EXPECT_EQ(Vehicle()->Find("crossbow3rd")->Parent()->name, "Dummy012");
    EXPECT_FALSE(Vehicle()->Find("lid3rd")->IsActive());
    const Ref<CharacterObject> rider = Vehicle()->Below<CharacterObject>();
    ASSERT_TRUE(rider);
    EXPECT_TRUE(rider->Host()->IsActive());
    int armour = 0;
    for (const auto& skin : rider->Host()->AllBelow<SkinnedRenderer>()) armour += skin->Host()->tag == "Armor";
    EXPECT_EQ(armour, 1);
}

// The loading screen may have fetched it before, so that the others come later.
TEST_F(Figure, HoldsTheFirstWeaponWhicheverComesLast) {
    Wear(GRENADE, EEquipType::Weapon, EEquipSlot::ThrowWeapon);
    AssetManager::Instance().LoadGameObject(CommonDefine::InOthersHands(EquipmentManager::GetAssetID(CROSSBOW)),
                                            SaveFlag::Global, {nullptr, [](bool, const std::string&, Ref<Object>) {}},
                                            AssetManager::WITH_SCRIPTS, AssetManager::FIRST);
    WaitForModels(*home.world);
    home.Open();
    ASSERT_TRUE(Until([&] { return Has("crossbow3rd") && Has("grenade3rd"); }));
    home.Run(2);
    EXPECT_TRUE(Vehicle()->Find("crossbow3rd")->IsActive());
    EXPECT_FALSE(Vehicle()->Find("grenade3rd")->IsActive());
}

TEST_F(Figure, FollowsEachChange) {
    home.Open();
    ASSERT_TRUE(Until([&] { return Has("bucket") && Has("crossbow3rd"); }));
    Wear(CHOPPER, EEquipType::Vehicle, EEquipSlot::Vehicle);
    Wear(VIKING, EEquipType::Helmet, EEquipSlot::Helmet);
    ASSERT_TRUE(Until([&] { return Vehicle() && Vehicle()->name == "chopper" && Has("viking"); }));
    EXPECT_FALSE(Has("bucket"));
    const Ref<CharacterObject> rider = Vehicle()->Below<CharacterObject>();
    ASSERT_TRUE(rider);  // the same one moved over, with what it holds
    EXPECT_TRUE(Has("crossbow3rd"));
    EXPECT_TRUE(Until([&] { return rider->Motion->IsPlaying("idle_bike"); }));
}

TEST_F(Figure, TheGroundIsThatOfTheArena) {
    AccountManager::Instance().MaxUnlockArenaID = 101;
    home.Open();
    const Ref<Renderer> ground = home.world->Find<MainManager>()->ArenaLandBottom;
    const auto picture = [&] { return ground->materials[0]->values.GetTexture("_MainTex"); };
    ASSERT_TRUE(Until([&] { return picture() && picture()->name == "desert"; }));
    EXPECT_TRUE(home.touch.Tap(home.screen->BtnArrowRight));
    EXPECT_TRUE(Until([&] { return picture()->name == "winter"; }));
}

// The grounds of later arenas are fetched when their first match is asked for, and the player starts it again.
TEST_F(Figure, AMatchWaitsForItsGround) {
    const Bytes ground = WriteBundle("ground", {}, {});
    std::string list;
    for (const char* name : {"winter_snow", "winter_asphalt"})
        list += "1," + std::string(name) + ".bundle,1," + Hash128::Of(ground).Text() + "\n";
    AskForAMatchThere(list);
    PanelBattle& screen = *home.screen;
    EXPECT_EQ(screen.labelAssetBundleDownloadSelect->text, "0%");
    EXPECT_FALSE(home.touch.Tap(screen.BtnStartSelectKill));

    ASSERT_TRUE(Files::Replace(home.device.folder / "1/winter_snow.bundle", ground));
    EXPECT_TRUE(Until([&] { return screen.labelAssetBundleDownloadSelect->text == "50%"; }));
    ASSERT_TRUE(Files::Replace(home.device.folder / "1/winter_asphalt.bundle", ground));
    EXPECT_TRUE(Until([&] { return !screen.objAssetBundleDownloadSelect->IsActive(); }));
    home.Run(1);
    EXPECT_TRUE(home.Take<CPData_MatchReq>().empty());
    EXPECT_TRUE(home.touch.Tap(screen.BtnStartSelectKill));
    home.Run(1);
    EXPECT_EQ(home.Take<CPData_MatchReq>().size(), 1u);
}

TEST_F(Figure, AGroundThatNeverComesHoldsUpNoMatch) {
    AskForAMatchThere("1,winter_snow.bundle,1," + std::string(32, 'a') + "\n");
    PanelBattle& screen = *home.screen;
    EXPECT_TRUE(Until([&] {
        home.world->Step(0.3f);
        return !screen.objAssetBundleDownloadSelect->IsActive();
    }));
    EXPECT_TRUE(home.touch.Tap(screen.BtnStartSelectKill));
    home.Run(1);
    EXPECT_EQ(home.Take<CPData_MatchReq>().size(), 1u);
}
