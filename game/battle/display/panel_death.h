// Darkens the view while the local player is dead.
#pragma once
#include "game/screens/ui_popup_panel.h"
#include "ui/widget.h"

class PanelDeath : public UIPopupPanel {
public:
    Ref<Widget> spriteScreen;
    FIELDS(spriteScreen)
    void FadeIn();
    void FadeOut();

private:
    Routine coFadeChange(float from, float to);
};
