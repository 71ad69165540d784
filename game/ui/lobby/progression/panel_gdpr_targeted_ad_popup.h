// Asks whether adverts may follow the player's interests.
#pragma once
#include "core/event.h"
#include "game/ui/framework/ui_popup_panel.h"

class PanelGdprTargetedAdPopup : public UIPopupPanel {
public:
    // With `isEntryPoint` a video with that reward follows the player's choice, otherwise the action itself.
    virtual void SetCallback(bool /*isEntryPoint*/, Callback<> /*action*/) {}
};
