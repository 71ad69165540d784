// Adds the lobby's scene and screens, and simulated touches, to Journey.
//
//     PreparePlayer([](Practice::Account& account) { account.gold = 500; });
//     OpenLobby();
//     EXPECT_TRUE(touch.Tap(home->BtnMissionList));
#pragma once
#include "game/lobby/bars/panel_outgame_bottom.h"
#include "game/lobby/bars/panel_outgame_top.h"
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/home/panel_battle.h"
#include "game/screens/prefab_manager.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "render/render.h"
#include "tests/game/built_content.h"
#include "tests/journey/journey.h"
#include "ui/interface.h"
#include "ui/testing.h"

// Takes a prepared account through login to a home screen that accepts touches, and offers the
// waits and taps that lobby tests are built from. The account has to be prepared before OpenLobby,
// which connects, loads the scene and then fills home and topBar; Gold and Cash read topBar and so
// need it first. Both references belong to the scene loaded at that moment: a test that loads the
// scene again must fetch the panel anew.
class LobbyJourney : public Journey {
protected:
    LobbyJourney() {
        Interface::Attach(world);
        Render::Attach(world);  // without it, effects would never end
    }

    void OpenLobby() {
        ASSERT_TRUE(ConnectToLobby());
        AccountManager::Instance().IsLoginNews(false);  // today's news has been read
        world.LoadScene("main");
        ASSERT_TRUE(Until([&] { return world.SceneName() == "main"; }));
        home = PrefabManager::Get<PanelBattle>();
        topBar = PrefabManager::Get<PanelOutgameTop>();
        ASSERT_TRUE(home && topBar);
        Wait(3);
        // The limit of nine ends the loop even if a popup ignores Escape.
        for (int closedPopups = 0; closedPopups < 9 && UIPopupPanelManager::CurrentMainPopupPanel(); ++closedPopups) {
            touch.PressKey(Key::Escape);
            Wait(1.5f);
        }
        ASSERT_TRUE(UntilTouchable());
    }
    void RestartServerWithNewTables() {
        server.reset();
        const Path downloadFolder = scratch.folder / "content/download";
        std::filesystem::rename(downloadFolder / "7.refs", downloadFolder / "8.refs");
        StartServer();
    }
    void Wait(float seconds) { touch.Wait(seconds); }
    using Menu = CommonDefine::eOutgameMenu;
    void TapTab(Menu tab) {
        EXPECT_TRUE(touch.Tap(PrefabManager::Get<PanelOutgameBottom>()->m_buttons.at(size_t(tab)).Trans));
    }
    // Waits until touches are no longer blocked.
    bool UntilTouchable() {
        return Until([] { return !UIPopupPanelManager::IsActiveInputDefence(); });
    }
    // Gives null if the panel did not appear or closed again within the half second. EXPECT_TRUE
    // doesn't stop the test, so callers check the result before using it.
    template <class Panel>
    Ref<Panel> UntilShown() {
        EXPECT_TRUE(Until([] { return bool(PrefabManager::Shown<Panel>()); }));
        Wait(0.5f);
        return PrefabManager::Shown<Panel>();
    }
    // Escape is pressed after BtnOK has become active. A failed ASSERT_TRUE leaves just this
    // method, and the calling test goes on.
    void SkipToRewards(const PanelOpenChest& chest) {  // jumps to the list of all rewards
        ASSERT_TRUE(Until([&] { return chest.BtnOK->IsActive(); }));
        touch.PressKey(Key::Escape);
        ASSERT_TRUE(Until([&] { return chest.objRewardTotal->IsActive(); }));
        Wait(0.5f);
    }
    std::string Gold() { return Read(FindByField(topBar, "labelGameMoney")); }  // the balance that the bar shows
    std::string Cash() { return Read(FindByField(topBar, "labelCash")); }

    const BuiltContent content;
    TouchSimulator touch;
    Ref<PanelBattle> home;
    Ref<PanelOutgameTop> topBar;
};
