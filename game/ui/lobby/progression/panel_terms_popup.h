// The terms of use, where a country asks for them.
#pragma once
#include "game/ui/framework/ui_popup_panel.h"

class PanelTermsPopup : public UIPopupPanel {};
