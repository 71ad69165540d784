/*
 * Plays the end of a match on the battlefield. Outro first sets the phase and stops the running
 * routines, then switches the panels to their closing state and calls DriveToFinish once for the
 * winners and once for the losers. DriveToFinish refreshes the health bars, hides the dead and
 * sends the other vehicles to their finish positions.
 */
#include "game/battle/phase_manager.h"
#include "core/flag.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_intro.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/presentation/audio_manager.h"
#include "game/screens/prefab_manager.h"

using EPos = LandManager::EPos;

static constexpr float FINISH_DRIVE_SECONDS = 2;

void PhaseManager::Outro(Vector3, const Players& winners, const Players& losers) {
    // GameStart returns when it sees this phase, so a match that has already ended can't begin
    // afterwards.
    Phase = CommonDefine::ePhase::OUTRO;
    StopAll();  // otherwise an intro that is still running would go on
    if (const Ref<PanelIngameIntro> intro = PrefabManager::Shown<PanelIngameIntro>()) intro->Out();
    AudioManager::Instance().PlayAudioClip(m_audioOutro, AudioType::Effect);
    PanelIngameProfile::Instance().StartOutro();
    GameManager::Instance().PanelIngameUI()->Out();
    // Each team drives to its own side, whoever has won: enemy winners go to EPos::Enemy and the
    // losers to EPos::Team. An empty winner list counts as no enemy victory.
    const bool hasEnemyWon = !winners.empty() && winners[0]->Team == CommonDefine::Team::ENEMY;
    DriveToFinish(winners, hasEnemyWon ? EPos::Enemy : EPos::Team);
    DriveToFinish(losers, hasEnemyWon ? EPos::Team : EPos::Enemy);
}

void PhaseManager::DriveToFinish(const Players& players, EPos finishSide) {
    for (size_t i = 0; i < players.size(); ++i) {
        NetworkPlayer& player = *players[i];
        if (const Ref<UIIngameProfile> badge = player.UiProfile()) badge->PlayHPBar(player.CharHP.HP, player.HpRate());
        VehicleObject& vehicle = *player.Vehicle;
        // The dead still use up their index. If player 1 of 0, 1 and 2 is dead, the others drive
        // to places 0 and 2.
        if (player.IsDeath) {
            player.SetActive(false);
            vehicle.StopEngineSound();  // still runs if the player has only just died
            vehicle.StopMapMaterial();
            continue;
        }
        player.Stop();
        // Stays set after arrival, unlike in MoveVehicleToLine, where the vehicle still has to
        // fight.
        vehicle.IgnoreDodge = true;
        vehicle.SetBillboard(true);
        vehicle.ClearMapMaterial();
        vehicle.UpdateMapMaterial();
        vehicle.PlayMoveTo(FINISH_DRIVE_SECONDS, LandManager::Instance().GetFinPosition(finishSide, int(i)), AT_ONCE,
                           [arrived = Ref(&vehicle)] {
                               // The vehicle may be gone by the time the drive ends.
                               if (arrived) arrived->PlayFixed();
                           });
    }
}
