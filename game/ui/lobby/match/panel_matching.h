// The opponents that were found, while the battle is prepared.
#pragma once
#include "game/net/protocol/shared_records.h"
#include "game/ui/framework/ui_popup_panel.h"

class PanelMatching : public UIPopupPanel {
public:
    virtual void Play(ETeam) {}
    virtual void PlayWaitTime(int32_t /*seconds*/) {}
    virtual void SetActiveButtons(bool) {}
    virtual bool IsIn(const CJoinedBattlePlayerInfo&) const { return false; }
    virtual void SetTeam(ETeam) {}
    virtual void AddPlayer(const CJoinedBattlePlayerInfo&) {}
    virtual float PlayOutro() { return 0; }  // the clip's length, seconds
};
