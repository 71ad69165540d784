/*
 * The bodies are empty, so no badge is created or changed by these calls.
 */
#include "game/ui/battle/panel_ingame_profile.h"

#include "game/ui/battle/ui_ingame_profile.h"

COMPONENT(PanelIngameProfile, Component)

void PanelIngameProfile::CreateTeam() {}
void PanelIngameProfile::CreateEnemy() {}
void PanelIngameProfile::ActiveTeam(bool) {}
void PanelIngameProfile::ActiveEnemy(bool) {}
void PanelIngameProfile::EndIntro() {}
void PanelIngameProfile::Fight() {}
void PanelIngameProfile::StartOutro() {}
void PanelIngameProfile::StartResult() {}
// Returns an empty reference for every ID. GetProfile forwards to this method and gives the same,
// so callers must test the result before using it.
Ref<UIIngameProfile> PanelIngameProfile::Get(int64_t) const { return {}; }
void PanelIngameProfile::SetHelper(NetworkPlayer&) {}
void PanelIngameProfile::TeamDeath(int64_t) {}
void PanelIngameProfile::TeamRegen(int64_t) {}
void PanelIngameProfile::EnemyRegen(int64_t) {}
void PanelIngameProfile::ClearKiller() {}
void PanelIngameProfile::ShowPID(bool) {}
