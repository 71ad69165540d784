// The short shop that sells cash.
#pragma once
#include "game/ui/framework/ui_popup_panel.h"

class PanelShopCashPopup : public UIPopupPanel {};
