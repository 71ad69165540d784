/*
 * Shows the clock, the score, the crown countdown and the small labels of the battle display.
 * SetGameTime and StepCrownCountdown turn running time into whole seconds and announce a second
 * only when it changes; a crown countdown suppresses the announcements of the final seconds. Short
 * effects run as named routines on the display, so a new one replaces the one of the same name.
 */
#include "game/battle/display/battle_counters.h"

#include <cmath>

#include "core/text.h"
#include "game/battle/display/kill_log.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_notify.h"
#include "game/foundation/for_a_while.h"
#include "game/foundation/frame_routines.h"
#include "game/presentation/sound/audio_clip_manager.h"
#include "game/screens/screen_assets.h"
#include "world/clip.h"

static PanelIngameNotify& Notify() { return PanelIngameNotify::Instance(); }

void BattleCounters::InitCounters() {
    counters.m_labelNotify->SetText("");
    SetKillCount(0, 0);
    Show(counters.m_crownObject, false);
}

// -- the clock

void BattleCounters::SetGameTime(float seconds) {
    // Adding 1 and cutting off the fraction rounds up: 65.2 seconds left show as 01:06, and 00:00
    // appears only when the time is over.
    const float shownSeconds = seconds > 0 ? seconds + 1 : 0;
    if (!counters.m_gameTime) return;
    counters.m_gameTime->SetText(Format("{0:00}:{1:00}", int(shownSeconds) / 60, int(shownSeconds) % 60));
    if (shownSeconds >= float(m_countDown) || m_countDown < 1) return;
    // Each lower second gets through once. The value is stored even during a crown countdown, so
    // seconds that passed meanwhile are not announced later.
    m_countDown = int(shownSeconds);
    if (m_crownCountdown.isOn) return;
    // Clips count from 0, seconds from 1. At 0 there is no voice, but FinalCount is still called.
    if (m_countDown >= 1) PlaySound(AudioClipManager::Instance().Get("VOX_COUNT_DOWN", m_countDown - 1));
    Notify().FinalCount(m_countDown);
    Show(counters.m_gameTime, false);
}

void BattleCounters::PlaySuddenDeath() {
    Show(counters.m_suddenDeath);
    Show(counters.m_gameTime, false);
    Show(counters.m_killCountAnimation, false);
    // The fades may run later, so they hold a reference of their own and check it then.
    const Ref<PanelIngame> display(&Me());
    const auto fadeIn = [display] {
        if (display) display->FadeInKillUI();
    };
    const auto fadeOut = [display] {
        if (display) display->FadeOutKillUI();
    };
    Notify().SuddenDeath(fadeIn, fadeOut);
}

// -- crown countdown

void BattleCounters::PlayCrownCountDown(bool on, float seconds, OfMyTeam isOfMyTeam) {
    m_crownCountdown = {on, isOfMyTeam, WorldClock().now + seconds, int(seconds)};
    SwitchToClip(counters.aniGameTime, on ? "IngameTimeCount _In" : "IngameTimeCount _Out");
    if (!on) {
        Me().AllowOtherBanners();
        return Notify().StopCrownCountDown();
    }
    Me().PlayKillMsg(CommonDefine::ePlayKillMsgType::Crown);
    Notify().PlayCrownCountDown(int(seconds), isOfMyTeam);
}

void BattleCounters::StepCrownCountdown() {
    if (!m_crownCountdown.isOn) return;
    const int previousSeconds =
        std::exchange(m_crownCountdown.secondsLeft, int(m_crownCountdown.end - WorldClock().now));
    // Passing the previous value rounds up: with 9.98 seconds left after a start at 10, the call
    // gets 10.
    if (m_crownCountdown.secondsLeft != previousSeconds)
        Notify().UpdatePlayCrownCountDown(previousSeconds, m_crownCountdown.isOfMyTeam);
}

void BattleCounters::SetMyCrown(int count, bool hadNoCrowns) {
    Show(counters.m_crownObject);
    counters.labelMyCrown->SetText(Format("{0:n0}", count));
    // A count of 0 or less is tested first, so it plays the exit clip whatever `hadNoCrowns` says.
    SwitchToClip(counters.aniMyCrown, count <= 0    ? "IngameMyCrownPoin_Out"
                                      : hadNoCrowns ? "IngameMyCrownPoin_In"
                                                    : "IngameMyCrownPoin_Up");
}

// -- the score

void BattleCounters::SetKillCount(int team, int enemy) {
    counters.m_teamKillCount->SetText(std::to_string(team));
    counters.m_enemyKilCount->SetText(std::to_string(enemy));
    Show(counters.m_teamKilWin, team > enemy);
    Show(counters.m_enemyKilWin, enemy > team);
}

void BattleCounters::AddKill(CommonDefine::Team team) {
    // `team` is the victim's, so an enemy's death plays the effect on our side.
    const bool isVictimEnemy = team == CommonDefine::Team::ENEMY;
    const Ref<ClipPlayer>& effect = isVictimEnemy ? counters.m_teamAddKil : counters.m_enemyAddKil;
    Me().Restart(isVictimEnemy ? "teamAddKil" : "enemyAddKil",
                 ForAWhile(effect, "AddKillCount", [effect](bool on) { Show(effect, on); }));
}

void BattleCounters::PlayKillUIClip(const char* clip) {
    SwitchToClip(counters.m_killCountAnimation, clip);
    if (Me().hosted.m_killLog) SwitchToClip(Me().hosted.m_killLog->fadeInOut, clip);
}
void BattleCounters::FadeInKillUI() { PlayKillUIClip("IngameTimeNotiFadeIn"); }
void BattleCounters::FadeOutKillUI() { PlayKillUIClip("IngameTimeNotiFadeOut"); }

// -- small labels

void BattleCounters::SetSurvival(int count) { counters.m_labelSurvival->SetText(Format("{0}명 생존", count)); }
void BattleCounters::SetCoin(int count) { counters.m_labelCoin->SetText(Format("x{0}", count)); }
void BattleCounters::SetStage(int level) { counters.m_spriteStage->SetSprite(Format("stage{0}", level)); }

void BattleCounters::SetNotifyText(const std::string& text) {
    if (!counters.m_labelNotify) return;
    const float seconds = Utility::Replay(counters.m_labelNotify->Host()->Get<ClipPlayer>());
    // Copies `text`, since the routine outlives this call. A newer text replaces this one and gets
    // its full time.
    Me().Restart("notify",
                 ForAWhile(seconds + 1, [=, this](bool on) { counters.m_labelNotify->SetText(on ? text : ""); }));
}
