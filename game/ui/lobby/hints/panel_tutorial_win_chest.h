// Leads the player to the first chest that was won.
#pragma once
#include "game/ui/framework/next.h"
#include "game/ui/framework/ui_popup_panel.h"

class PanelTutorialWinChest : public UIPopupPanel {
public:
    static inline bool IsTutorial = false;  // it runs
    static inline Next onEndCallback;       // once the chest has been opened
    static bool IsCompleted();
    virtual void SetInfo(Ref<Object> /*highlighted*/) {}
    virtual void PlayStep2(Ref<Object> /*highlighted*/) {}
    virtual void PlayEnd() {}  // the player has seen it
};
