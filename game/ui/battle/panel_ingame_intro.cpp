/*
 * The bodies are empty: calls about teams, players and the cinema are accepted in any order, keep
 * nothing and show nothing.
 */
#include "game/ui/battle/panel_ingame_intro.h"

COMPONENT(PanelIngameIntro, UIPopupPanel)

void PanelIngameIntro::SetMyTeamIndex(int) {}
void PanelIngameIntro::SetPlayer(bool, int64_t, const std::string&) {}
void PanelIngameIntro::LoadingComplete(int64_t) {}
void PanelIngameIntro::HideList() {}
void PanelIngameIntro::ReadyCinema() {}
void PanelIngameIntro::PlayCinemaOn(bool, bool) {}
void PanelIngameIntro::PlayCinema(bool) {}
void PanelIngameIntro::StopCinema() {}
