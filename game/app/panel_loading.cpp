/*
 * Prepares the popup manager when the loading screen wakes. One frame after the start, it hands
 * over to OpenScene with the scene name kept in AccountManager.
 */
#include "game/app/panel_loading.h"

#include "game/app/next_scene.h"
#include "game/managers/state/account_manager.h"
#include "game/screens/screenshots.h"
#include "game/screens/ui_popup_panel_manager.h"

COMPONENT(PanelLoading, UIPopupPanel)

void PanelLoading::OnWake() {
    UIPopupPanelManager::Instance().Init();
    Screenshots::OnScreenOpened("PanelLoading");
}

void PanelLoading::OnStart() {
    Start([this]() -> Routine {
        co_await NextFrame();
        const std::string nextScene = AccountManager::Instance().NextScene;
        // Without a name this screen simply stays open.
        if (!nextScene.empty()) co_await OpenScene(this, nextScene);
    });
}
