// The cinema bars and the list of who is still loading.
#pragma once
#include <string>

#include "game/ui/framework/ui_popup_panel.h"

class PanelIngameIntro : public UIPopupPanel {
public:
    void SetMyTeamIndex(int index);
    void SetPlayer(bool isMyTeam, int64_t pid, const std::string& name);
    void LoadingComplete(int64_t pid);
    void HideList();
    void ReadyCinema();
    void PlayCinemaOn(bool isNext, bool isComplete);
    void PlayCinema(bool isComplete);
    void StopCinema();
};
