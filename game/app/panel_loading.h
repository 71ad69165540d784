// The loading screen between the lobby and a battle.
#pragma once
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"

class PanelLoading : public UIPopupPanel {
public:
    Maybe<Label> Title, Description;
    FIELDS(Title, Description)

    void OnBackButton() override {}

protected:
    void OnWake() override;
    void OnStart() override;
};
