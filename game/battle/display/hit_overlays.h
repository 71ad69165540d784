// Shows full-screen effects when the local player is hit or has little health.
#pragma once
#include "core/flag.h"
#include "core/ref.h"
#include "game/foundation/concern_of.h"
#include "ui/layer.h"
#include "world/clip.h"

class PanelIngame;

class HitOverlays : public ConcernOf<PanelIngame, HitOverlays> {
public:
    struct OverlayWidgets {
        Ref<ClipPlayer> m_animHitHead, m_animHitChar, m_animHitPunch;  // hidden while not playing
        Ref<DrawLayer> m_whiteout;
        Ref<Object> m_hpWarning, m_leftDamage, m_rightDamage;
        FIELDS(m_animHitHead, m_animHitChar, m_animHitPunch, m_whiteout, m_hpWarning, m_leftDamage, m_rightDamage)
    } overlays;

    using OnHead = Flag<struct OnHeadTag>;
    static constexpr OnHead ON_THE_HEAD = true, ON_THE_BODY = false;
    void HitChar(OnHead isHeadHit);
    void HitPunch();
    void PlaySideDamage(int64_t attackerID);  // flashes the side of an attacker who is off the screen
    void ActiveHPWarning(bool on);
    void PlayWhiteout(float seconds);
    void StopWhiteout();

private:
    void Flash(const char* slot, const Ref<ClipPlayer>& flash, const char* clip = "");  // replaces the flash in `slot`
    Routine CoWhiteout(float seconds);
};
