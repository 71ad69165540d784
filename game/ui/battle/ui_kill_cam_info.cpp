/*
 * Registers the component and gives it empty play and stop steps, so calling either changes
 * nothing.
 */
#include "game/ui/battle/ui_kill_cam_info.h"

COMPONENT(UIKillCamInfo, Component)

void UIKillCamInfo::Play(NetworkPlayer&) {}
void UIKillCamInfo::Stop() {}
