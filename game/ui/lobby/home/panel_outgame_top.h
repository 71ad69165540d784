// The lobby's bar with money and trophies.
#pragma once
#include "game/ui/framework/ui_popup_panel.h"

class PanelOutgameTop : public UIPopupPanel {
public:
    // Counts to what the player has now, or to `current`.
    virtual void PlayGoldEffect(int64_t /*before*/) {}
    virtual void PlayGoldEffect(int64_t /*before*/, int64_t /*current*/) {}
    virtual void PlayCashEffect(int64_t /*before*/) {}
    virtual void PlayCashEffect(int64_t /*before*/, int64_t /*current*/) {}
};
