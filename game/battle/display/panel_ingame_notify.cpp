/*
 * Runs the short banners and countdowns of a battle as timed routines. A banner is shown, kept for
 * the length of its default clip, then hidden, and its callback runs at the end. Named routines
 * can be restarted or stopped one by one, whereas the crown countdown and the final count are
 * shown directly and change only when the caller passes the next number. Finish clears both kinds
 * before it plays its own banner.
 */
#include "game/battle/display/panel_ingame_notify.h"

#include "core/text.h"
#include "game/battle/display/battle_view.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/ui_kill_cam_info.h"
#include "game/battle/game_manager.h"
#include "game/foundation/for_a_while.h"
#include "game/foundation/frame_routines.h"
#include "game/presentation/sound/audio_clip_manager.h"
#include "game/rules/colors.h"
#include "game/screens/screen_assets.h"

COMPONENT(PanelIngameNotify, Component)

static constexpr float ESCAPE_SECONDS = 3;

static void Announce(std::string_view bank, int clip = -1) { PlaySound(AudioClipManager::Instance().Get(bank, clip)); }

// A missing banner, or one without a default clip, counts as 0 seconds, which gives PlayBanner a
// valid duration and lets the callback run.
static float SecondsOf(const Ref<ClipPlayer>& banner) {
    return banner && banner->defaultClip ? banner->defaultClip->length : 0;
}

void PanelIngameNotify::PlayBanner(const Ref<ClipPlayer>& banner, OnDone onDone) {
    const auto showBanner = [banner](bool on) { Show(banner, on); };
    Restart(banner ? banner->Host()->name : "no banner", ForAWhile(SecondsOf(banner), showBanner, std::move(onDone)));
}

// -- start and end of the match

void PanelIngameNotify::StageStart(int, OnDone onDone) {
    Announce("VOX_COMMON", 0);
    // The callback is moved into the lambda because it must outlive this call. The second banner
    // gets an empty callback, so nothing waits for its end.
    PlayBanner(m_ready, [this, onDone = std::move(onDone)] {
        if (onDone) onDone();
        Announce("VOX_COMMON", 1);
        PlayBanner(m_fight, {});
    });
}

void PanelIngameNotify::NewWeapon(OnDone onDone) {
    // The field holds a sprite, so the clip player is looked up on the sprite's object. Without
    // the sprite, PlayBanner gets a null banner of zero length.
    PlayBanner(m_spriteNewWeapon ? m_spriteNewWeapon->Host()->Get<ClipPlayer>() : Ref<ClipPlayer>(), std::move(onDone));
}

void PanelIngameNotify::Fatalities() {
    Start(After(1, [this] {
        Announce("VOX_FINISHHIM");
        PlayBanner(m_spriteFatalities ? m_spriteFatalities->Host()->Get<ClipPlayer>() : Ref<ClipPlayer>(), {});
    }));
}

void PanelIngameNotify::EmergencyEscape() {
    Restart("escape", ForAWhile(ESCAPE_SECONDS, [this](bool on) {
                for (const Ref<Object>& part : {m_objEscape, m_objFxFire}) Show(part, on);
            }));
}

void PanelIngameNotify::EndEmergencyEscape() { Stop("escape"); }

// Stops all other banners and countdowns.
void PanelIngameNotify::Finish(OnDone onDone) {
    // This must come before PlayBanner, or it would stop the finish banner too. The two countdowns
    // are not routines, so they are hidden separately.
    StopAll();
    StopCrownCountDown();
    FinalCount(0);
    PlayBanner(m_finish, std::move(onDone));
}

// -- the last half minute

void PanelIngameNotify::ThirtySec(OnDone onDone) {
    m_wasLastHalfMinuteShown = true;
    const auto showNotice = [this](bool on) {
        Show(objThirtySecNoti, on);
        Show(m_thirtySecNoti, on);
    };
    Restart("thirtySec", ForAWhile(SecondsOf(m_thirtySecNoti), showNotice, std::move(onDone)));
}

// The notice of the last thirty seconds dims the score. Hiding the notice therefore restores the score.
void PanelIngameNotify::ActiveThirtySec(bool on) {
    // Before ThirtySec has run there is no routine to stop and no dimmed score to restore, so only
    // the object is switched.
    if (m_wasLastHalfMinuteShown) {
        Stop("thirtySec");
        const Ref<GameManager> battle = BattleView::Battle();
        if (const Ref<PanelIngame> display = !on && battle ? battle->PanelIngameUI() : Ref<PanelIngame>())
            display->FadeOutKillUI();
    }
    Show(objThirtySecNoti, on);
}

void PanelIngameNotify::FinalCount(int count) {
    Show(m_suddenDeathCount, count > 0);
    if (count <= 0) return;
    m_labelSuddenDeath->SetText(std::to_string(count));
    // Restarts the clip for each number, so that 3, 2 and 1 each get the full animation.
    Utility::Replay(m_suddenDeathCount);
}

void PanelIngameNotify::SuddenDeath(OnDone onBegin, OnDone onDone) {
    if (onBegin) onBegin();
    const auto showBanner = [this](bool on) { Show(m_suddenDeathFinish, on); };
    Restart("suddenDeath", ForAWhile(m_suddenDeathFinish, "IngameNotifySuddenDeath", showBanner, std::move(onDone)));
}

// -- crown countdown

void PanelIngameNotify::PlayCrownCountDown(int count, bool isOfMyTeam) {
    // Only the first number clears the thirty-second notice. Later numbers go straight to
    // UpdatePlayCrownCountDown.
    ActiveThirtySec(false);
    UpdatePlayCrownCountDown(count, isOfMyTeam);
}

void PanelIngameNotify::UpdatePlayCrownCountDown(int count, bool isOfMyTeam) {
    Show(objCrownCount, count > 0);
    if (count <= 0) return;
    PlaySound(audioCrownCount);
    labelCrownCount->SetText(Format("{0:n0}", count));
    labelCrownCount->SetTint(Utility::HexToColor(isOfMyTeam ? "006AFF" : "ED1515"));
    Utility::Replay(aniCrownCount, "IngameNotifyTimeCount");
}

void PanelIngameNotify::StopCrownCountDown() { Show(objCrownCount, false); }
