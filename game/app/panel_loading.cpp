#include "game/app/panel_loading.h"

#include "game/lobby/state/account_manager.h"
#include "game/ui/framework/shots.h"
#include "game/ui/framework/ui_popup_panel_manager.h"
#include "world/world.h"

COMPONENT(PanelLoading, UIPopupPanel)

void PanelLoading::OnWake() {
    UIPopupPanelManager::Instance().Init();
    Shots::ScreenOpened("PanelLoading");
}

void PanelLoading::OnStart() {
    Start([]() -> Routine {
        co_await NextFrame();
        const std::string& next = AccountManager::Instance().NextScene;
        if (!next.empty()) World::Current().LoadScene(next);
    });
}
