// The search for opponents.
#pragma once
#include <functional>
#include <string>

#include "game/net/protocol/shared_records.h"
#include "game/ui/framework/ui_popup_panel.h"

// A popup that its opener drives through virtual calls for the player, the count, the leave button
// and the outro, while onLeave carries the player's wish to stop back to it.
class PanelMatchFinder : public UIPopupPanel {
public:
    std::function<void()> onLeave;  // the player gives up
    virtual void SetPlayer(const CMatchPlayerInfo&, const std::string& /*socialName*/) {}
    virtual void SetPlayerCount(int32_t) {}
    virtual void ShowBtnLeave(bool) {}
    virtual void Outro(std::function<void()> /*onEnd*/) {}
    virtual void RemoveAll() {}
    virtual void PlayNetworkAudio(bool) {}
};
