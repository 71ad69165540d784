/*
 * Joins the groups of widgets implemented by the base classes into one battle display and forwards
 * other events to hosted widgets. OnWake sets up the buttons, counters and buffs, and StepScreen
 * then advances the moving parts. Log entries, damage displays and bomb gauges are skipped if
 * their widget is absent, so callers needn't check.
 */
#include "game/battle/display/panel_ingame.h"

#include "game/battle/display/bomb_gauges.h"
#include "game/battle/display/damage_indicator.h"
#include "game/battle/display/damage_numbers.h"
#include "game/battle/display/death_message.h"
#include "game/battle/display/kill_log.h"
#include "game/battle/display/panel_ingame_notify.h"
#include "game/battle/display/ui_ingame_profile.h"

COMPONENT(PanelIngame, UIPopupPanel)

void PanelIngame::OnWake() {
    BindButtons();
    InitCounters();
    InitBuffs();
}

void PanelIngame::StepScreen() {
    const float seconds = WorldClock().delta;
    StepBuffs();
    StepEnemyArrow();
    StepWeapons();
    StepShield();
    StepCrownCountdown();
    StepDodge(seconds);
}

// -- calls forwarded to other widgets

void PanelIngame::AddKillLog(int64_t victimID, int64_t killerID, CommonDefine::eWeaponType weapon, ByEnemy isByEnemy) {
    if (hosted.m_killLog) hosted.m_killLog->Add(victimID, killerID, int32_t(weapon), {.isByEnemy = isByEnemy});
}
// The log expects a victim and a weapon, which a supply box lacks, so 0 and TOTAL fill their
// places. isSupplyBox makes the row show objSupplyBox instead of objKilled.
void PanelIngame::AddKillSupplyBoxLog(int64_t killerID, ByEnemy isByEnemy) {
    if (hosted.m_killLog)
        hosted.m_killLog->Add(0, killerID, int32_t(CommonDefine::eWeaponType::TOTAL),
                              {.isByEnemy = isByEnemy, .isSupplyBox = true});
}
void PanelIngame::SetActiveKillLog(bool on) { Show(hosted.m_killLog, on); }
void PanelIngame::AddDeathMessage(int64_t pid) {
    if (hosted.m_deathMessage) hosted.m_deathMessage->Add(pid);
}
void PanelIngame::AddDamageNumber(Vector3 at, int32_t weaponID, int32_t damage, int32_t hitPart,
                                  Invincible isInvincible, int32_t direction) {
    // A hit without damage normally shows no number, but one on an invincible target is passed on
    // even with 0 damage, so that it can still be displayed.
    if (hosted.m_damageNumberManager && (damage > 0 || isInvincible))
        hosted.m_damageNumberManager->Add(at, weaponID, damage, hitPart, isInvincible, direction);
}
void PanelIngame::PlayDamageIndicator(int64_t attackerID) {
    if (hosted.m_damageIndicator) hosted.m_damageIndicator->Play(attackerID);
}
void PanelIngame::InitBombGauge() {
    if (hosted.m_bombGaugeManager) hosted.m_bombGaugeManager->Init();
}
void PanelIngame::ActiveDisconnectButton(std::function<void()> onClick) {
    Show(hosted.m_btnDisconnect);
    // The handler owns the callback, since it runs long after this method has returned. An empty
    // std::function would throw when called, hence the check.
    Clicked(hosted.m_btnDisconnect).Set(this, [onClick = std::move(onClick)] {
        if (onClick) onClick();
    });
}
void PanelIngame::HideDisplaysOnDeath() {
    ActiveHPWarning(false);
    ActiveDodgeButton(false);
    PlayRushDistance(false);
    ShowSuperPowerEffect(false);
    Stop("CoReload");  // hides the reload ring
}
// The badge is only hidden, not destroyed, so it can be shown again later.
void PanelIngame::ReturnProfile(const Ref<UIIngameProfile>& badge) { Show(badge, false); }
