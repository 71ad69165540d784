// Opens popups over an empty scene.
// The test sends the server's messages, and downloaded texts come from a local folder.
//
//     PopupWorld world;
//     Ref<PanelRatePopup> popup = world.Open<PanelRatePopup>();
//     EXPECT_TRUE(world.touch.Tap(popup->BtnClose));
#pragma once
#include "core/flag.h"
#include "game/screens/prefab_manager.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "io/files.h"
#include "tests/game/built_content.h"
#include "tests/game/game_tables.h"
#include "tests/game/lobby_world.h"
#include "ui/interface.h"
#include "ui/testing.h"
#include "world/template.h"

class PopupWorld : public BuiltContent, public LobbyWorld {
public:
    PopupWorld() {
        Interface::Attach(*world);
        // Replaces managers that were created before there was a scene.
        PrefabManager::Instance().Host()->Destroy();
        UIPopupPanelManager::Instance().Host()->Destroy();
        Step();
        FindTemplate("Kit/Screen")->Copy();
        Step();
        UIPopupPanelManager::Instance().Init();
        // Copies the texts to a local folder, and uses tables that name this folder as the download address.
        const Path downloads = std::filesystem::absolute(device.folder / "download");
        std::filesystem::create_directories(downloads);
        std::filesystem::copy("assets/web", downloads / "texts", std::filesystem::copy_options::recursive);
        UseTables(GameTables("file://" + device.folder.string()));
    }
    template <class Panel>
    Ref<Panel> Open() {
        Ref<Panel> panel = PrefabManager::Get<Panel>();
        EXPECT_TRUE(panel);
        UIPopupPanelManager::PlayPopup(panel, WITH_SOUND);
        Run(0.5f);
        return panel;
    }
    TouchSimulator touch;
};
