// Asks for the player's age and consent to the privacy policy.
#pragma once
#include "game/ui/framework/ui_popup_panel.h"

class PanelGdprPrivacyPopup : public UIPopupPanel {};
