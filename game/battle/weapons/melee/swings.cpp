/*
 * Runs a loop of swing, recovery and aim while the weapon waits in SHOOTWAIT, and launches a
 * projectile from the camera at the start of a swing. Pull leads to OnPullEnd, which enters the
 * loop at SHOOT; OnFrame then moves through the stages by time, and the subclasses supply the
 * clips and durations. Shoot launches nothing: it leaves SHOOTWAIT, which stops the loop, and
 * schedules the reload. The bat adds cracks that follow the player's stack count, and a final
 * break that takes it out of use.
 */
#include "game/battle/weapons/melee/swings.h"

#include "game/battle/camera/camera_manager.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/arm.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/weapons/projectile.h"
#include "game/foundation/utility_objects.h"
#include "game/managers/network/quelto_network_extension.h"
#include "game/refdata/data_manager.h"
#include "render/effects.h"

COMPONENT(SwingWeapon, Launcher)
COMPONENT(Axe, SwingWeapon)
COMPONENT(BaseballBat, SwingWeapon)

using namespace CommonDefine;

// -- steps from aiming to reloading

void SwingWeapon::Idle() {
    if (const Ref<CameraManager> cameraManager = GetCameraManager()) cameraManager->StopInputCoroutine();
    StopAll();
    Launcher::Idle();
}

void SwingWeapon::Pull() {
    Weapon::Pull();
    // OnFrame enters a stage when it differs from the saved one. A leftover SHOOT would equal the
    // new SHOOT, and the first swing would be skipped.
    m_saveAnimationState = AnimationState::NONE;  // the last swing may have been interrupted
    LetTouchesTurnView(2);
    if (const Ref<GameManager> battle = Battle()) battle->Rush(true);
    DelayState(AnimationSpeed(State::PULL) * 0.1f, [this] { OnPullEnd(); });
}

void SwingWeapon::OnPullEnd() {
    Launcher::OnPullEnd();
    // The first swing follows the pull directly; AIM comes in from the second round on.
    m_animationState = AnimationState::SHOOT;
}

void SwingWeapon::OnFrame() {
    if (m_state != State::SHOOTWAIT || !CanSwing() || m_animationState == AnimationState::NONE) return;
    // The new stage is saved in the same step, so that its clip and attack start once and not in
    // each frame.
    if (m_saveAnimationState != m_animationState) EnterStage(m_saveAnimationState = m_animationState);
    m_time += WorldClock().delta;
    // The order is SHOOT, RELOAD, AIM and SHOOT again. The next stage is entered one frame later,
    // with m_time back at 0, so surplus time is not carried over.
    if (m_time >= m_maxTime)
        m_animationState = m_animationState == AnimationState::RELOAD ? AnimationState::AIM
                                                                      : AnimationState(int(m_animationState) + 1);
    OnSwingFrame();
}

void SwingWeapon::EnterStage(AnimationState stage) {
    m_time = 0;
    if (stage == AnimationState::AIM) m_maxTime = BeginAim();
    if (stage == AnimationState::SHOOT) {
        m_maxTime = BeginSwing();
        PlaySound(State::SHOOT);
    }
    // The cooldown is converted to seconds: 800 gives a recovery of 0.8 seconds.
    if (stage == AnimationState::RELOAD)
        m_maxTime = PlayAnimByTime(State::RELOAD, GetRefReloadCooltime(Player()) * 0.001f);
}

void SwingWeapon::Strike() {
    const Ref<Object> camera = CamTrans();
    // Without a camera or a projectile the swing goes on but attacks nothing.
    const Ref<Projectile> shot = camera ? CreateShot(camera->Position()) : Ref<Projectile>();
    if (shot) Launch(shot, AimDirection());
}

Vector3 SwingWeapon::Shoot() {
    if (const Ref<CameraManager> cameraManager = GetCameraManager()) cameraManager->StopInputCoroutine();
    // Depends on the stage in which the touch ended: after the swing, in RELOAD, the wait is 0.
    const float seconds = TimeAfterRelease();
    m_state = State::SHOOT;
    DelayState(seconds, [this] { OnReload(); });
    return AimDirection();
}

void SwingWeapon::Reloading(float seconds) {
    // Both are cleared, so OnFrame rests and the next pull enters its first stage afresh.
    m_animationState = m_saveAnimationState = AnimationState::NONE;
    DelayState(seconds, [this] { Idle(); });
}

void SwingWeapon::ActiveWeapon() { HoldInHand(true); }

void SwingWeapon::DeactiveWeapon() {
    Launcher::DeactiveWeapon();
    if (const Ref<Arm> arm = GetArm()) arm->ActiveAxeEffect(false);
    HoldInHand(false);
}

void SwingWeapon::ShowAiming(CharacterObject& rider, bool) {
    rider.SetAnimation(CharacterObject::EAnimation::ShootWait);
}

// -- the axe

void Axe::OnRandomClip(int index) const {
    if (const Ref<Arm> arm = GetArm()) arm->ActiveAxeEffect(true, index);
}

void Axe::OnPullEnd() {
    // Sets the state itself, because this override does not call the base version and OnFrame runs
    // the loop in SHOOTWAIT alone.
    m_state = State::SHOOTWAIT;
    AnimationSpeed(State::SHOOTWAIT);
    m_animationState = AnimationState::SHOOT;
}

float Axe::BeginAim() { return AnimationSpeed(State::PULL) * 0.1f; }

float Axe::BeginSwing() {
    // The clip is fitted to the player's shooting delay, so a shorter delay gives faster swings.
    const float seconds = PlayAnimByTime(State::SHOOT, GetRefShootingDelay(Player()) * 0.001f, 0, RANDOM_CLIP);
    Strike();
    return seconds;
}

float Axe::GetAnimationLength(State state, float seconds) const {
    // A positive delay is the answer as it stands; the length of the clip serves as the fallback.
    if (seconds > 0) return seconds;
    const Ref<NetworkPlayer> player = Player();
    const float playerDelay = GetRefShootingDelay(player), tableDelay = GetRefShootingDelay({});
    return GetAnimLength(state) * (FindEquip(player, serverWeaponID) && playerDelay > 0 ? tableDelay / playerDelay : 1);
}

float Axe::TimeAfterRelease() const {
    if (m_animationState == AnimationState::RELOAD) return 0;
    return GetAnimationLength(State::SHOOT, GetRefShootingDelay(Player()) * 0.001f);
}

// -- the bat

void BaseballBat::OnEnable() { Utility::SetActive(brokenFinal, false); }

int BaseballBat::Stack() const {
    const Ref<NetworkPlayer> player = Player();
    return player ? player->Stack[eWeaponType::BASEBALL_BAT] : 0;
}

int BaseballBat::GetMaxBrokenCount() const {
    // Without the effect the limit is 0. ShowCracks then shows no cracks, but BeginSwing treats
    // the bat as broken.
    const auto effect = GetWeaponEffectValue(ID(), Level(), EEffectType::IncreaseStackCount);
    return effect ? effect->Value1 : 0;
}

void BaseballBat::ShowCracks() const {
    const int maxHits = GetMaxBrokenCount();
    // The cracks add up: 4 hits of 10 give 0.4 and show the first one, 7 of 10 show the first two,
    // and 10 of 10 show all three.
    const float wear = maxHits > 0 ? float(Stack()) / float(maxHits) : 0;
    Utility::SetActive(broken1, wear > 0.3f);
    Utility::SetActive(broken2, wear > 0.6f);
    Utility::SetActive(broken3, wear > 0.9f);
}

void BaseballBat::Idle() {
    // A bat that is out of use keeps its broken look.
    if (!NotUse()) {
        ShowCracks();
        Utility::SetActive(brokenFinal, false);
        Utility::SetActive(bat, true);
    }
    SwingWeapon::Idle();
}

void BaseballBat::Reloading(float seconds) {
    Utility::SetActive(brokenFinal, false);
    SwingWeapon::Reloading(seconds);
}

void BaseballBat::Preparing(float seconds) {
    Utility::SetActive(brokenFinal, false);
    DelayState(seconds, [this] { Idle(); });
}

void BaseballBat::ActiveWeapon() {
    Utility::SetActive(brokenFinal, false);
    SwingWeapon::ActiveWeapon();
    ShowCracks();
    Utility::SetActive(bat, true);
}

void BaseballBat::DeactiveWeapon() {
    Utility::SetActive(brokenFinal, false);
    SwingWeapon::DeactiveWeapon();
}

float BaseballBat::BeginAim() { return PlayAnim(State::PULL) * 0.1f; }

float BaseballBat::BeginSwing() {
    // A duration of 0 lets OnFrame move on to RELOAD at once, with no swing clip and no attack.
    if (Stack() >= GetMaxBrokenCount()) return 0;  // it is broken
    ShowCracks();
    const float seconds = PlayAnim(State::SHOOT, 1, 0, RANDOM_CLIP);
    Strike();
    return seconds;
}

float BaseballBat::TimeAfterRelease() const {
    if (m_animationState == AnimationState::RELOAD) return 0;
    const float seconds = GetRefShootingDelay(Player()) * 0.001f;
    return seconds > 0 ? seconds : GetAnimLength(State::SHOOT);
}

void BaseballBat::OnSwingFrame() {
    const Ref<NetworkPlayer> player = Player();
    if (!player || !player->IsBaseballBatCritical) return;
    // Taken back at once, so that one signal breaks the bat once.
    player->IsBaseballBatCritical = false;
    // Must be set before PlayCritical, which waits for this time before it plays the end clip.
    m_maxTime = PlayAnim(State::SHOOTCRITICAL);
    PlayCritical();
}

void BaseballBat::PlayCritical() {
    // Makes CanSwing false, so OnFrame starts no further stage while the break is shown.
    NotUse(true);
    for (const Ref<Object>& object : {broken1, broken2, broken3}) Utility::SetActive(object, false);
    Utility::SetActive(brokenFinal, true);
    if (ptcbrokenFinal) ptcbrokenFinal->Play();
    PlaySound(State::SHOOTCRITICAL);
    Restart("PlayCritical", After(m_maxTime, [this] {
                m_state = State::SHOOTEND;
                const float seconds = PlayAnim(State::SHOOTEND);
                if (const Ref<GameManager> battle = Battle()) battle->CheckAndChangeWeapon(seconds);
            }));
}
