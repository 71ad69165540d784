// A player's record, progress and equipment.
#pragma once
#include "game/net/protocol/shared_records.h"
#include "game/ui/framework/ui_popup_panel.h"

class PanelProfilePopup : public UIPopupPanel {
public:
    virtual void Init(const CAnotherPlayerProfileInfo&) {}  // before it opens
};
