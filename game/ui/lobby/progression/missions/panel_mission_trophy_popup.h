// The trophy road, with a reward at each step.
#pragma once
#include "game/ui/framework/ui_popup_panel.h"

class PanelMissionTrophyPopup : public UIPopupPanel {};
