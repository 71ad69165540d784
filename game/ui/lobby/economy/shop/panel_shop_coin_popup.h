// The short shop that sells gold.
#pragma once
#include "game/ui/framework/ui_popup_panel.h"

class PanelShopCoinPopup : public UIPopupPanel {};
