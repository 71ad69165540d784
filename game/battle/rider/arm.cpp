/*
 * Plays the clips of the first-person arm and switches its weapon effects. Two clip players work
 * side by side: the root's sways the whole arm, and the rig's plays the arm's own clips.
 * ConnectLink takes the second one from the first child, so that child must exist before the call.
 */
#include "game/battle/rider/arm.h"

#include <cmath>

#include "game/foundation/utility_objects.h"

COMPONENT(Arm, MonoBehaviourObject)

static constexpr float FADE_SECONDS = 0.5f;
static constexpr float SWING_SECONDS = 0.1f;

static void Sway(const Ref<ClipPlayer>& root, bool isRunning) {
    if (root) root->Play(isRunning ? "Running" : "Idle", {.fadeSeconds = FADE_SECONDS});
}

float Arm::PlayAnimation(std::string_view clip, float speed, CrossFade crossFade) {
    // Comes before the early return, so the sway changes even if the arm lacks the clip. Only
    // clips with "idle" in their name let the running sway through; others calm the arm to Idle.
    Sway(m_rootAnimation, IsRunning && clip.find("idle") != clip.npos);
    const Ref<ClipState> state = m_animation ? m_animation->State(clip) : Ref<ClipState>();
    if (!state || speed == 0) return 0;
    // A backward clip has to start at its end. A 2 s clip at speed -2 starts at 2 s and the method
    // returns 1.
    if (speed < 0) state->time = state->Length();
    state->speed = speed;
    m_animation->Play(clip, {.fadeSeconds = crossFade ? FADE_SECONDS : 0});
    return state->Length() / std::abs(speed);
}

void Arm::PlayRunning(bool on) { Sway(m_rootAnimation, IsRunning = on); }

void Arm::Attach(const Ref<Object>& weapon) {
    if (weapon && m_dummyWeapons) weapon->SetParent(m_dummyWeapons);
}

void Arm::ConnectLink() {
    if (Host()->Count() == 0) return;
    const Ref<Object> rig = Host()->Child(0);
    rig->SetLocalPosition({0, -0.86f, 1.2f});
    m_animation = rig->Get<ClipPlayer>();
    m_dummyAxeTrans = Utility::FindChildByName(rig, "Dummy Axe");
    m_ShotgunShell = Utility::FindChildByName(rig, "shell");
    m_ShotgunEffect = Utility::FindChildByName(rig, "ShootGun_Effect");
}

void Arm::ActiveShotgunEffect(bool on) {
    Utility::SetActive(m_ShotgunShell, on);
    Utility::SetActive(m_ShotgunEffect, on);
}

void Arm::ActiveAxeEffect(bool on, int32_t index) {
    if (!on) return Utility::SetActive(m_AxeEffects, false);
    // The default index of -1 ends here, so switching on needs a valid index, while switching off
    // hides all effects.
    if (index < 0 || size_t(index) >= m_AxeEffects.size()) return;
    const Ref<Object> effect = m_AxeEffects[size_t(index)];
    Utility::SetActive(effect, true);
    // The index is part of the timer's name, so overlapping swings with different indices each
    // hide their own effect.
    Restart("swing" + std::to_string(index), After(SWING_SECONDS, [effect] { Utility::SetActive(effect, false); }));
}
