// The rankings: a tab of the lobby.
#pragma once
#include "game/ui/framework/ui_popup_panel.h"

class PanelRank : public UIPopupPanel {};
