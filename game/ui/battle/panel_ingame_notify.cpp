/*
 * The bodies are empty. A `done` that is passed in is released when the call ends, without being
 * invoked.
 */
#include "game/ui/battle/panel_ingame_notify.h"

#include "game/ui/battle/ui_kill_cam_info.h"

COMPONENT(PanelIngameNotify, Component)

void PanelIngameNotify::StageStart(int, std::function<void()>) {}
void PanelIngameNotify::Finish(std::function<void()>) {}
void PanelIngameNotify::Win(std::function<void()>) {}
void PanelIngameNotify::Lose(std::function<void()>) {}
void PanelIngameNotify::NextArea(std::function<void()>) {}
void PanelIngameNotify::ThirtySec(std::function<void()>) {}
void PanelIngameNotify::EmergencyEscape() {}
