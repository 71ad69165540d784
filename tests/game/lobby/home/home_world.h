// The lobby with its real layouts, opened by MainManager, and simulated touches.
//
//     HomeWorld home;
//     home.Open();
//     EXPECT_TRUE(home.touch.Tap(home.screen->BtnArrowRight));
#pragma once
#include <cstdlib>

#include "game/lobby/bars/panel_outgame_bottom.h"
#include "game/lobby/bars/panel_outgame_top.h"
#include "game/lobby/home/panel_battle.h"
#include "game/lobby/match/main_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/screens/prefab_manager.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "tests/game/built_content.h"
#include "tests/game/lobby_world.h"
#include "tests/game/models.h"
#include "tests/game/popup_order.h"
#include "ui/interface.h"
#include "ui/testing.h"

inline constexpr EErrorCode UNKNOWN_ERROR{77};  // no screen handles this error specially

class HomeWorld : public BuiltContent, public LobbyWorld {
public:
    HomeWorld() {
        Interface::Attach(*world);
        world->OnDraw.Add(nullptr, [order = PopupOrder()](float) mutable { order.Check(); });
        if (!std::getenv("LOOK")) return;  // the rest adds the bundles' content to saved pictures
        AddInstalledBundles();
        AddDownloadableBundles(Folder());
    }

    // Opens the lobby and waits for 3 seconds. Logs in first if necessary.
    void Open() {
        Enter();
        Run(3);
    }
    void Enter() {
        if (!AccountManager::Instance().IsLoggedIn()) LogIn();
        AccountManager::Instance().IsLoginNews(false);  // today's news has been read
        world->LoadScene("main");
        Step();
        screen = PrefabManager::Get<PanelBattle>();
        top = PrefabManager::Get<PanelOutgameTop>();
        menu = PrefabManager::Get<PanelOutgameBottom>();
        ASSERT_TRUE(screen && top && menu);
    }

    using Menu = CommonDefine::eOutgameMenu;
    Ref<Object> Tab(Menu tab) const { return menu->m_buttons[size_t(tab)].Trans; }

    void AddInstalledBundles() { ::AddInstalledBundles(Folder(), device.folder); }

    Ref<PanelBattle> screen;
    Ref<PanelOutgameTop> top;
    Ref<PanelOutgameBottom> menu;
    TouchSimulator touch;
};
