/*
 * Takes an offline battle from its start to the point where the player can act. Once m_isReadyOk
 * is false, the teams and the player are created, and TutorialStart waits for the fight before it
 * starts the vehicles and fills the display. Independently of this, OnShieldBroken and
 * CheckMeleeAttack share a success counter that decides when melee hits begin to count.
 */
#include "game/devtools/test_weapon_manager.h"

#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/game_manager.h"
#include "game/battle/input_controller.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/weapon_system.h"
#include "game/presentation/sound/audio_mixer_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "ui/widget.h"
#include "world/world.h"

COMPONENT(TestWeaponManager, Component)

using CommonDefine::eCombatType;

static constexpr int32_t ENEMY_COUNT = 3;  // BeginFight waits for this many enemies, but shows only the dummy

void TestWeaponManager::OnWake() { SetUp(); }

void TestWeaponManager::OnStart() {
    Start([this]() -> Routine {
        co_await Until([this] { return !m_isReadyOk; });
        CreateTeams();
        co_await CreatePlayer();
        // The player can be missing after CreatePlayer, and everything below uses it unchecked.
        if (!player) co_return;
        AudioMixerManager::Instance().SetTarget(player->Host());
        co_await TutorialStart();
    });
}

void TestWeaponManager::OnLateFrame() { FlyIntro(WorldClock().delta); }

// Without a server, players can't use thrown weapons, and their vehicles would need minutes for a rush.
static void MakeWeaponsUsable(NetworkPlayer& player) {
    constexpr int MAX_USES = 100;
    const Ref<Weapon> thrownWeapon = GameManager::Instance().hands.m_weaponSystem->GetWeapon(eCombatType::WEAPON_3);
    if (thrownWeapon) thrownWeapon->UsingLimitCount(MAX_USES);
    if (const CRefVehicle* row = player.Vehicle->RefVehicle())
        player.UpdateEquipStats(EEquipSlot::Vehicle, {{.Type = EEquipStat::RushSpeed, .Value = row->RushSpeed}});
}

Routine TestWeaponManager::TutorialStart() {
    co_await BeginFight(ENEMY_COUNT);
    // Tested after the wait because the steps below use the player, its vehicle and the panels
    // without further checks.
    if (!IsReady()) co_return;
    LandManager::Instance().Play();
    if (enemys) enemys->Vehicle->PlayFixed();
    for (const Ref<NetworkPlayer>& enemy : GameManager::Instance().EnemyList)  // hides the names of hidden players
        if (enemy && !enemy->_activeSelf()) Show(PanelIngameProfile::Instance().GetProfile(enemy->ID), false);
    MakeWeaponsUsable(*player);
    player->Vehicle->PlayMove();
    const Ref<PanelIngame> display = GameManager::Instance().PanelIngameUI();
    UIPopupPanelManager::Play(display);
    display->Reload(0.001f);
    display->SetThrowWeaponMagazine();
    display->SetWeaponIcons();
    display->EnabledDodge(false);
    display->ActiveDodgeButton(false);
    // Input comes last, when the vehicle, the weapons and the display have been set up.
    InputController::Instance().SetEnabled(true);
}

void TestWeaponManager::OnShieldBroken() {
    ++m_meleeAttackSuccessCount;
    m_isTutorialMeleeStep2Succee = true;
}

void TestWeaponManager::CheckMeleeAttack(int32_t index, Ref<NetworkPlayer> enemy) {
    if (index < 0 || size_t(index) >= m_meleeAttackCount.size() || !enemy) return;
    int32_t& attacksLeft = m_meleeAttackCount[size_t(index)];
    // The order of the tests matters: hits before the first broken shield return before the
    // decrement and cost nothing. After that the counter goes 3, 2, 1, 0 and the third hit passes.
    // Later hits find it below 1, so an index kills only once.
    if (attacksLeft < 1 || m_meleeAttackSuccessCount == 0 || --attacksLeft > 0) return;
    KillEnemy(*enemy);
    // Compares the count before raising it. With one broken shield it goes from 1 to 2 and the
    // flag becomes true; with two it goes from 2 to 3 and the flag is false.
    m_isTutorialMeleeStep1Succee = m_meleeAttackSuccessCount++ == 1;
}
