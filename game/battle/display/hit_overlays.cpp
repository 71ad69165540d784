/*
 * Hit flashes and side damage go through Flash, which runs a clip in a named slot of the host
 * panel: a new hit restarts its own slot and leaves the other slots running. The whiteout is a
 * routine in a slot of its own, started and stopped by name. The health warning has no routine and
 * is just switched on or off.
 */
#include "game/battle/display/hit_overlays.h"

#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/battle_view.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/player/network_player.h"
#include "game/foundation/for_a_while.h"
#include "game/rules/geometry.h"

void HitOverlays::Flash(const char* slot, const Ref<ClipPlayer>& flash, const char* clip) {
    Me().Restart(slot, ForAWhile(flash, clip, [flash](bool on) { Show(flash, on); }));
}

void HitOverlays::HitChar(OnHead isHeadHit) {
    Flash("hit", isHeadHit ? overlays.m_animHitHead : overlays.m_animHitChar);
}
void HitOverlays::HitPunch() { Flash("punch", overlays.m_animHitPunch); }

void HitOverlays::PlaySideDamage(int64_t attackerID) {
    const Ref<NetworkPlayer> enemy = BattleView::FindPlayer(attackerID);
    const Ref<Object> camera = CameraManager::Instance().CamTrans();
    if (!enemy || !camera || BattleView::IsSeen(enemy->_position())) return;
    // Height is dropped so that only the heading decides the side, however far above or below the
    // attacker stands. A negative result means left; 0 counts as right.
    const auto flatten = [](Vector3 v) { return Normalized({v.x, 0, v.z}); };
    const float side = Utility::AngleDir(flatten(camera->Forward()), flatten(enemy->_position() - camera->Position()),
                                         Me().Host()->Up());
    const Ref<Object>& flash = side < 0 ? overlays.m_leftDamage : overlays.m_rightDamage;
    if (flash) Flash(side < 0 ? "left" : "right", flash->Get<ClipPlayer>(), "IngameSideDamage");
}

void HitOverlays::ActiveHPWarning(bool on) { Show(overlays.m_hpWarning, on); }

// -- whiteout

void HitOverlays::PlayWhiteout(float seconds) {
    // A whiteout that is still visible is not restarted, so a second call during the fade changes
    // nothing.
    if (overlays.m_whiteout && overlays.m_whiteout->alpha <= 0) Me().Restart("CoWhiteout", CoWhiteout(seconds));
}

Routine HitOverlays::CoWhiteout(float seconds) {
    // The fade loop ends with the alpha just at or below 0.1, not at 0. Without this final reset a
    // faint veil would stay, and PlayWhiteout would refuse to start again.
    const ScopeExit hideWhiteout([whiteout = overlays.m_whiteout] {
        if (whiteout) whiteout->SetAlpha(0);
    });
    overlays.m_whiteout->SetAlpha(1);
    co_await Seconds(seconds);
    while (overlays.m_whiteout->alpha > 0.1f) {
        // The alpha shrinks by a share of itself, so the fade starts fast and slows down. With
        // frames of 0.1 seconds it is multiplied by 0.9 each time and drops below 0.1 after 22
        // frames.
        overlays.m_whiteout->SetAlpha(overlays.m_whiteout->alpha * (1 - WorldClock().delta));
        co_await NextFrame();
    }
}

void HitOverlays::StopWhiteout() { Me().Stop("CoWhiteout"); }
