// Selects and plays the clip for each animation. The legs may play a clip of their own, for example on a bike.
#include <algorithm>

#include "core/random.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/weapons/weapon.h"
#include "game/foundation/utility_objects.h"

static constexpr int UPPER_BODY_LAYER = 10;

static const std::string& RandomValue(const std::vector<std::string>& list) {
    // Static, because the function returns a reference that must outlive the call.
    static const std::string fallbackClip = "idle";
    return list.empty() ? fallbackClip : list[size_t(Random::Int(0, int(list.size())))];
}

// Some animations pick a random clip, so two calls may give different names. SetAnimation
// therefore asks once and keeps the answer in `m_lastClip`.
std::string CharacterObject::GetAnimClipName(EAnimation animation) const {
    switch (animation) {
        case EAnimation::Intro: return RandomValue(animsIntro);
        case EAnimation::ShootIdle: return shootIdle;
        case EAnimation::ShootWait: return shootWait;
        case EAnimation::Shoot: return shoot;
        case EAnimation::Provoke:
        case EAnimation::Celemony: return RandomValue(animsProvoke);
        case EAnimation::Defence: return "defencing";
        case EAnimation::ShieldBroken: return "shield broken";
        case EAnimation::HeadShot: return "head shot";
        case EAnimation::Hit: return "hit";
        case EAnimation::Pull: return "harpoon_pulled";
        case EAnimation::Stun: return "stun";
        case EAnimation::Escape: return "car escape";
        case EAnimation::Running: return RandomValue(animsRun);
        case EAnimation::Win: return RandomValue(animsWin);
        case EAnimation::Die: return RandomValue(animsDied);
        default: return "idle";
    }
}

// Returns -1 for a clip that isn't listed. TurnToAim uses the same index for `allQuaternionList`,
// so both lists must have the same order.
int32_t CharacterObject::GetAnimIndex(const std::string& clip) const {
    const auto found = std::ranges::find(allAnimationList, clip);
    return found == allAnimationList.end() ? -1 : int32_t(found - allAnimationList.begin());
}

// Returns the weapon's clip, or `init` if the rider can't play it.
static std::string GetAnimationName(const CharacterObject& rider, const Weapon& weapon, Weapon::State state,
                                    const std::string& init) {
    const std::string clip = weapon.GetAnimClip(state);
    return rider.GetAnimIndex(clip) >= 0 && clip != "idle" ? clip : init;  // "idle" is for empty hands
}

void CharacterObject::SetWeaponAnimation(const Weapon& weapon) {
    // Must be set before `shootWait`, which falls back on it: a weapon without a playable PULL
    // clip waits in its idle pose.
    shootIdle = GetAnimationName(*this, weapon, Weapon::State::IDLE, "aimming");
    shootWait = GetAnimationName(*this, weapon, Weapon::State::PULL, shootIdle);
    shoot = GetAnimationName(*this, weapon, Weapon::State::SHOOT, "shoot");
}

std::string CharacterObject::GetClip(const std::string& clip, bool isBike) const {
    // On a bike "hit" becomes "hit_bike" if that clip is listed, and stays "hit" otherwise.
    return isBike && GetAnimIndex(clip + "_bike") >= 0 ? clip + "_bike" : clip;
}

float CharacterObject::GetTime(const std::string& clip) const {
    const Ref<ClipState> state = Motion && !clip.empty() ? Motion->State(clip) : Ref<ClipState>();
    return state ? state->Length() : 0;
}

// Drops the callbacks without calling them, whereas SetAnimation reports the interrupted animation
// through OnPlayEndFailed.
void CharacterObject::ClearCallback() {
    m_isIgnore = false;
    OnPlayStart = {};
    OnPlayEnd = OnPlayEndFailed = {};
}

// Without a player, as `m_player` is null, the stored vehicle type decides. With one, a Dino is
// ridden like a bike.
bool CharacterObject::IsOnBike() const {
    if (!m_player) return m_vehicleType == EVehicle::Bike;
    const VehicleParts::VehicleType kind = m_player->VcType();
    return kind == VehicleParts::VehicleType::Bike || kind == VehicleParts::VehicleType::Dino;
}

float CharacterObject::SetAnimation(EAnimation animation, AtOnce immediate) {
    // Death and TutorialIntro refuse even an immediate animation; a stun or `m_isIgnore` refuses
    // only the others. A refusal returns 0 and leaves the callbacks alone.
    if (m_isDead || TutorialIntro || (!immediate && (m_isStun || m_isIgnore))) return 0;
    // Emptied before it is called, so a callback that itself sets an animation doesn't run a
    // second time.
    std::exchange(OnPlayEndFailed, {})();
    // Callbacks from before the call are gone, so a caller has to set its own after SetAnimation.
    OnPlayStart = {};
    OnPlayEnd = OnPlayEndFailed = {};

    const bool isBike = IsOnBike();
    // Makes OnLateFrame see a change even if the same animation is already playing. Without this,
    // repeating an animation doesn't restart it.
    if (immediate) m_lastAnim = EAnimation::Count;
    m_currAnim = animation;
    m_netxAnimation = EAnimation::Count;
    m_lastClip = GetClip(GetAnimClipName(animation), isBike);
    m_lastClipIndex = GetAnimIndex(m_lastClip);
    // Dying and escaping move the whole body with one clip. Otherwise a rider on foot who stands
    // still has no separate clip for the legs, and one on a bike stays seated. A runner's legs
    // take the Running clip and keep it, so a following Shoot changes only the upper body.
    if (animation == EAnimation::Die || animation == EAnimation::Escape)
        m_lowerClip.clear();
    else if (!m_isRunning)
        m_lowerClip = isBike ? "idle_bike" : "";
    else if (animation == EAnimation::Running)
        m_lowerClip = m_lastClip;

    const bool hasTongueOut = animation == EAnimation::Stun || animation == EAnimation::Provoke;
    Utility::SetActive(TongueObject, hasTongueOut);
    Utility::SetActive(HelixObjects, animation == EAnimation::Stun);
    return GetTime(m_lastClip);
}

// -- playing clips

void CharacterObject::Play(const std::string& clip) {
    // OnPlayStart is called even if nothing can play, but OnPlayEnd isn't, as no routine runs to
    // its end.
    if (clip.empty() || !_activeInHierarchy()) return OnPlayStart();
    Restart("CoUpdateAnim", CoUpdateAnim(clip));
}

// Takes the name by value, because the routine lives on after the caller's string may have
// changed.
Routine CharacterObject::CoUpdateAnim(std::string clip) {
    const Ref<ClipState> state = PlayAnimation(clip, m_lowerClip);
    const float seconds = state ? state->Length() : 0;
    OnPlayStart();
    if (state) co_await Seconds(seconds);
    // Leaves the callbacks alone, since by now they belong to the new animation.
    if (m_lastAnim != m_currAnim) co_return;  // another animation begins in this frame
    // Must be cleared before the queued animation below, which SetAnimation would otherwise
    // refuse.
    m_isIgnore = false;
    std::exchange(OnPlayEnd, {})();
    OnPlayEndFailed = {};
    if (m_netxAnimation != EAnimation::Count) SetAnimation(m_netxAnimation);
}

Ref<ClipState> CharacterObject::PlayAnimation(const std::string& upperClip, const std::string& lowerClip) {
    if (!Motion) return {};
    Motion->Stop();
    // Plays copies, because a running rider uses the same clip for the upper body and for the legs.
    const Ref<ClipState> bodyState = Motion->Play(upperClip, {.playsCopy = true});
    // Without a clip for the legs, the settings below are skipped and the one clip plays alone.
    if (!bodyState || lowerClip.empty()) return bodyState;
    bodyState->animatedRoot = Pivot;
    bodyState->layer = UPPER_BODY_LAYER;
    // The legs loop because their clip may be shorter than the upper one, whose length alone
    // decides when the animation ends.
    if (const Ref<ClipState> legsState = Motion->Play(lowerClip, {.playsCopy = true})) legsState->isLooping = true;
    return bodyState;
}
