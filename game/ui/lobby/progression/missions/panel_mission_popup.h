// Today's missions, and the chests for free and for kills.
#pragma once
#include "game/ui/framework/ui_popup_panel.h"

class PanelMissionPopup : public UIPopupPanel {};
