#include "game/app/panel_loading.h"

#include "game/managers/state/account_manager.h"
#include "game/screens/shots.h"
#include "game/screens/ui_popup_panel_manager.h"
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
