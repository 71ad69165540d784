// For a screen that holds the touches back until the server answers. A server that keeps the line but stays silent
// holds nobody for good: after half a minute the player is told, and free.
//
//     UIPopupPanelManager::Instance().HoldTouches(this);
//     EndInSilence(*this, [this] { Show(loadingObject, false); });
//     ...
//     Stop("Silence");  // the answer has come
#pragma once
#include <functional>

#include "game/screens/ui_popup_panel_manager.h"
#include "world/component.h"

inline constexpr float LONGEST_SILENCE = 30;

inline void EndInSilence(Component& asker, std::function<void()> forget) {
    asker.Restart("Silence", After(LONGEST_SILENCE, [forget = std::move(forget)] {
                      forget();
                      UIPopupPanelManager& screens = UIPopupPanelManager::Instance();
                      screens.CloseTouchDefence();
                      screens.SetNoticePopup(NoticeType::OnLeaverServer, NoticeButtonType::Ok);
                  }));
}
