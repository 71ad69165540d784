// The developers' panel for choosing a group of servers.
#include "core/flag.h"
#include "game/app/panel_server_force_select.h"
#include "game/foundation/json_file.h"
#include "game/screens/prefab_manager.h"
#include "tests/game/app/start_world.h"

using ServerChoice = StartWorld;

// Plays the panel twice and checks after each round which group is stored and whether older saved
// data survives. The first round confirms the group that is already checked, so nothing may be
// lost. The second switches to QA, which wipes the preferences and the saved offer unless the
// build is for release.
TEST_F(ServerChoice, DeletesSavedDataWhenTheServerGroupChanges) {
    constexpr const char* key = "force_server";
    constexpr bool isReleaseServer = ClientVersion::CurrServer == EServerGroupType::Release;
    world->LoadScene("loading");  // stays open, because no next scene is set
    ASSERT_TRUE(UntilScene("loading"));
    Step();
    const Ref<PanelServerForceSelect> panel = PrefabManager::Get<PanelServerForceSelect>();
    ASSERT_TRUE(panel);
    Preferences::Set("saved", 1);
    JsonFile("shop").Save([] { return Value::Record{{"ArenaID", 1}}; });
    std::vector<EServerGroupType> chosenGroups;
    // Registered once for both rounds, so the list must end as Dev, then QA.
    panel->Init([&](EServerGroupType group) { chosenGroups.push_back(group); });

    UIPopupPanelManager::PlayPopup(panel, SILENTLY);
    PassTime(1);
    EXPECT_TRUE(panel->BtnDev.objCheck->IsActive());
    EXPECT_FALSE(panel->BtnQA.objCheck->IsActive());
    ASSERT_TRUE(touch->Tap(panel->BtnOK));
    PassTime(1);
    EXPECT_EQ(Preferences::GetInt(key), int(EServerGroupType::Dev));
    EXPECT_EQ(Preferences::GetInt("saved"), 1);

    UIPopupPanelManager::PlayPopup(panel, SILENTLY);
    PassTime(1);
    ASSERT_TRUE(touch->Tap(panel->BtnQA.BtnServer));
    EXPECT_TRUE(panel->BtnQA.objCheck->IsActive());
    EXPECT_FALSE(panel->BtnDev.objCheck->IsActive());
    // Escape confirms the new choice here instead of dropping it: QA is reported and stored
    // afterwards.
    touch->PressKey(Key::Escape);
    PassTime(1);
    EXPECT_EQ(chosenGroups, (std::vector{EServerGroupType::Dev, EServerGroupType::QA}));
    EXPECT_EQ(Preferences::GetInt(key), int(EServerGroupType::QA));
    // Stays false if Load finds no file to pass to the callback, which is how a deleted offer
    // shows.
    bool isOfferSaved = false;
    JsonFile("shop").Load([&](const Value&) { isOfferSaved = true; });
    EXPECT_EQ(Preferences::Has("saved"), isReleaseServer);  // builds for players don't delete saved data
    EXPECT_EQ(isOfferSaved, isReleaseServer);
}
