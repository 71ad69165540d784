// The options.
#pragma once
#include "game/ui/framework/ui_popup_panel.h"

// An options popup that adds no members to those of UIPopupPanel.
class PanelOptionPopup : public UIPopupPanel {};
