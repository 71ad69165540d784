/*
 * Starts the lesson, feeds it with events of the battle and leaves for the lobby. OnStart runs one
 * routine that creates the teams, then the player, and then goes through the lesson's steps. Those
 * steps mostly wait for flags, which ActiveDodge and CheckMeleeAttack set when the battle calls
 * them, while OnLateFrame moves the intro camera and the rush.
 */
#include "game/battle/tutorial/tutorial_manager.h"

#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/game_manager.h"
#include "game/battle/tutorial/panel_tutorial.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/content/asset_loading.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/presentation/audio_manager.h"
#include "game/presentation/sound/audio_mixer_manager.h"
#include "game/screens/prefab_manager.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "ui/widget.h"
#include "world/world.h"

COMPONENT(TutorialManager, Component)

static GameManager& Battle() { return GameManager::Instance(); }
Ref<PanelTutorial> TutorialManager::TutorialOverlay() { return PrefabManager::Get<PanelTutorial>(); }
Ref<PanelIngame> TutorialManager::BattleDisplay() { return Battle().PanelIngameUI(); }

void TutorialManager::OnAwake() {
    SetUp();
    LandManager::Instance().Play();
}

void TutorialManager::OnStart() {
    BattleDisplay()->onDodge.Set(this, &TutorialManager::ActiveDodge);
    Battle().onShotCancelled.Set(this, &TutorialManager::WeaponCancel);
    Start([this]() -> Routine {
        CreateTeams();
        co_await CreatePlayer();
        co_await TutorialStart();
    });
}

// Nothing moves until CreatePlayer has set `player`, because StepRush uses it without a check.
void TutorialManager::OnLateFrame() {
    if (!player) return;
    FlyIntro(WorldClock().delta);
    StepRush(WorldClock().delta);
}

// -- events of the battle

void TutorialManager::ActiveDodge() {
    (m_isTutorialDodgeRight ? m_isTutorialDodgeLeft : m_isTutorialDodgeRight) = true;
}

// The first two hits raise the count from 0 to 2 and return; the third finds 2 and kills.
// TeachMelee waits for the flag set at the end, which also makes later hits return early.
void TutorialManager::CheckMeleeAttack(int32_t, Ref<NetworkPlayer> enemy) {
    constexpr int32_t LAST_HARMLESS_HIT = 1;  // counted from 0
    if (m_meleeAttackCount <= LAST_HARMLESS_HIT) {
        ++m_meleeAttackCount;
        return;
    }
    if (m_isTutorialMeleeStep1Succee || !enemy) return;
    KillEnemy(*enemy);
    Show(PanelIngameProfile::Instance().GetProfile(enemy->ID), false);
    TutorialOverlay()->SetCheckPoint(1, PanelTutorial::TICKED);
    m_isTutorialMeleeStep1Succee = true;
}

// -- return to the lobby

void TutorialManager::OpenLobby() {
    // Comes before the choice below, so the battle's sounds stop on the way to the title screen
    // too.
    AudioManager::Instance().StopAllAudioClip();
    AudioMixerManager::Instance().StopAllAudioClip();
    Utility::CancelReserveIngame();
    // The lobby needs a server connection. If it is lost, the title screen connects again.
    if (QueltoNetwork::Instance().IsLeaverPopUp()) return AccountManager::Instance().LogOut();
    World::Current().LoadScene("main");
}
