#include "game/app/panel_loading.h"

#include "game/app/next_scene.h"
#include "game/managers/state/account_manager.h"
#include "game/screens/screenshots.h"
#include "game/screens/ui_popup_panel_manager.h"

COMPONENT(PanelLoading, UIPopupPanel)

void PanelLoading::OnWake() {
    UIPopupPanelManager::Instance().Init();
    Screenshots::ScreenOpened("PanelLoading");
}

void PanelLoading::OnStart() {
    Start([this]() -> Routine {
        co_await NextFrame();
        const std::string next = AccountManager::Instance().NextScene;
        if (!next.empty()) co_await OpenScene(this, next);
    });
}
