// The developers' choice of servers.
#include "core/flag.h"
#include "game/app/panel_server_force_select.h"
#include "game/foundation/json_file.h"
#include "game/screens/prefab_manager.h"
#include "tests/game/app/start_world.h"

TEST_F(StartWorld, AnotherGroupOfServersForgetsWhatWasKeptOfTheFirst) {
    constexpr const char* key = "force_server";
    constexpr bool isPlayers = ClientVersion::CurrServer == EServerGroupType::Release;
    world->LoadScene("loading");  // which stays while nothing follows
    ASSERT_TRUE(UntilScene("loading"));
    Step();
    const Ref<PanelServerForceSelect> panel = PrefabManager::Get<PanelServerForceSelect>();
    ASSERT_TRUE(panel);
    Preferences::Set("kept", 1);
    JsonFile("shop").Save([] { return Value::Record{{"ArenaID", 1}}; });
    std::vector<EServerGroupType> told;
    panel->Init([&](EServerGroupType group) { told.push_back(group); });

    UIPopupPanelManager::PlayPopup(panel, SILENTLY);
    Pass(1);
    EXPECT_TRUE(panel->BtnDev.objCheck->IsActive());
    EXPECT_FALSE(panel->BtnQA.objCheck->IsActive());
    ASSERT_TRUE(touch->Tap(panel->BtnOK));
    Pass(1);
    EXPECT_EQ(Preferences::GetInt(key), int(EServerGroupType::Dev));
    EXPECT_EQ(Preferences::GetInt("kept"), 1);

    UIPopupPanelManager::PlayPopup(panel, SILENTLY);
    Pass(1);
    ASSERT_TRUE(touch->Tap(panel->BtnQA.BtnServer));
    EXPECT_TRUE(panel->BtnQA.objCheck->IsActive());
    EXPECT_FALSE(panel->BtnDev.objCheck->IsActive());
    touch->Strike(Key::Escape);
    Pass(1);
    EXPECT_EQ(told, (std::vector{EServerGroupType::Dev, EServerGroupType::QA}));
    EXPECT_EQ(Preferences::GetInt(key), int(EServerGroupType::QA));
    bool isOfferKept = false;
    JsonFile("shop").Load([&](const Value&) { isOfferKept = true; });
    EXPECT_EQ(Preferences::Has("kept"), isPlayers);  // a player's build never wipes anything
    EXPECT_EQ(isOfferKept, isPlayers);
}
