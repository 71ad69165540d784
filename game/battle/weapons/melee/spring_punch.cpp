/*
 * Sends out a glove that stretches from its owner, turns back at full range or at the first target
 * it accepts, and starts the reload once it is home. The launcher hangs a callback on onEnd before
 * the launch and then waits; Finish calls it. In the glove, OnFire resets the flight, OnLateFrame
 * drives m_time through Send and Recall, and a trigger hit turns the flight round early. A clip
 * routine can run beside this and reads the same collision flags, and a normal return ends when
 * both are done.
 */
#include "game/battle/weapons/melee/spring_punch.h"

#include <algorithm>
#include <cmath>

#include "game/battle/display/panel_ingame.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/supply_box.h"
#include "game/presentation/sound/audio_mixer_manager.h"

COMPONENT(SpringPunchLauncher, Launcher)
COMPONENT(SpringPunch, Projectile)

using namespace CommonDefine;

static void PlayGloveSound(const Ref<AudioClip>& clip) {
    if (clip) AudioMixerManager::Instance().PlayAudioClip(clip, AudioType::Effect, AudioMixerType::Background);
}

// -- the launcher

void SpringPunchLauncher::Idle() {
    StopAll();
    Launcher::Idle();
}

Vector3 SpringPunchLauncher::Shoot() {
    ZoomOut();
    m_state = State::SHOOT;
    const float seconds = PlayAnim(State::SHOOT);
    const Ref<Object> muzzle = GetArm() ? Muzzle() : Ref<Object>();
    const Ref<Projectile> shot = muzzle ? CreateShot(muzzle->Position()) : Ref<Projectile>();
    if (shot) {
        if (const Ref<SpringPunch> glove = shot.As<SpringPunch>())
            glove->onEnd = {this, &SpringPunchLauncher::OnGloveReturned};
        Launch(shot, AimDirection());
    } else {
        // Without an arm, a muzzle or a projectile no glove will come back, so the length of the
        // clip starts the reload instead.
        DelayState(seconds, [this] { OnReload(); });
    }
    return AimDirection();
}

void SpringPunchLauncher::OnGloveReturned() {
    PlayGloveSound(audioReturn);
    // The player may have changed weapons while the glove was out; then the sound plays, but no
    // reload starts here.
    if (IsInHand()) OnReload();
}

// After the shot, this only ends the zoom: the glove still comes back, and its return starts the reload.
void SpringPunchLauncher::Cancel() {
    if (m_lastShot)
        ZoomOut();
    else
        Launcher::Cancel();
}

void SpringPunchLauncher::ShowHitOnLocalPlayer(GameManager& battle) const {
    battle.PanelIngameUI()->HitPunch();
    battle.EffectHItMePunch();
}

void SpringPunchLauncher::Reloading(float seconds) {
    if (!_activeInHierarchy()) return;
    constexpr float CATCH_PROGRESS = 0.642857f;  // the share of the time after which audioCatch plays
    // For a reload of 1.4 seconds the catch comes after about 0.9 seconds, and the refill after
    // the full 1.4.
    Start(After(seconds * CATCH_PROGRESS, [this] {
        AudioMixerManager::Instance().PlayFadeOut(audioReturn, 0.2f, AudioType::Effect, AudioMixerType::Background);
        PlayGloveSound(audioCatch);
    }));
    DelayState(seconds, [this] {
        RefillMagazine();
        Idle();
    });
}

void SpringPunchLauncher::DeactiveWeapon() { StopAll(); }

// -- the glove

void SpringPunch::OnFire(Vector3 direction) {
    // Kept relative to the owner, so that SetCollisionData carries the glove along when the owner
    // moves. Without an owner it is a world position.
    m_initPosition = m_ownPlayer ? _position() - m_ownPlayer->_position() : _position();
    direction = Normalized(direction);
    if (direction != Vector3(0)) Host()->SetForward(direction);
    m_isSpringCollision = m_isLandCollision = false;
    m_step = Step::Send;
    m_time = 0;
    // The position stays half the scale: 0.5 and 1 here, 200 and 400 at full range. A centred
    // shape one unit long therefore keeps its rear end at the launcher while it stretches.
    m_startPosition = 0.5f;
    m_startScale = 1;
    if (animation) {
        // Must be true before the way back ends, because OnLateFrame holds back Finish for as long
        // as the clips run.
        m_isPlayAnimation = true;
        Restart("clips", coPlayAnimation());
    }
    SetCollisionData(0.5f, 1);
}

Routine SpringPunch::coPlayAnimation() {
    const Ref<ClipState> flightOut = animation->Play("shoot");
    while (flightOut && flightOut->IsPlaying() && !m_isSpringCollision) co_await NextFrame();
    const float hitTime = m_isSpringCollision && flightOut ? flightOut->time : 0;
    const Ref<ClipState> flightBack = animation->Play("reload");
    // If the clip lasts 0.5 seconds and the hit came after 0.2, it starts at 0.3 and plays just
    // the last 0.2 seconds.
    if (flightBack && hitTime > 0) flightBack->time = flightBack->Length() - hitTime;  // from where it has hit
    // Keeps step with the doubled progress in OnLateFrame after an obstacle.
    if (flightBack) flightBack->speed = m_isLandCollision ? 2 : 1;
    while (flightBack && flightBack->IsPlaying()) co_await NextFrame();
    m_isPlayAnimation = false;
}

void SpringPunch::SetCollisionData(float position, float scale) {
    const Vector3 launcherPosition = (m_ownPlayer ? m_ownPlayer->_position() : Vector3(0)) + m_initPosition;
    if (animation) return _position(launcherPosition);  // the animation moves glove and trigger from there
    _position(launcherPosition + Host()->Forward() * position);
    Host()->SetLocalScale({3, 3, scale});
}

void SpringPunch::OnLateFrame() {
    if (m_ownPlayer && m_ownPlayer->IsDeath) return Finish();
    if (m_step == Step::None) return;
    const bool isFlyingOut = m_step == Step::Send;
    // The cap lets both lerps end exactly on their targets. After an obstacle, the way back runs
    // at double speed.
    m_time = std::min(m_time + WorldClock().delta * TIME_SPEED * (!isFlyingOut && m_isLandCollision ? 2 : 1), 1.f);
    m_positionValue = std::lerp(m_startPosition, isFlyingOut ? MAX_RANGE / 2 : 0.5f, m_time);
    m_scaleValue = std::lerp(m_startScale, isFlyingOut ? MAX_RANGE : 1, m_time);
    SetCollisionData(m_positionValue, m_scaleValue);
    if (m_time < 1) return;
    if (!isFlyingOut) {
        // While the return clip is still playing, m_time stays at 1 and this is tried again in the
        // next frame.
        if (!m_isPlayAnimation) Finish();
        return;
    }
    m_time = 0;
    m_step = Step::Recall;
    m_startPosition = MAX_RANGE / 2;
    m_startScale = MAX_RANGE;
}

void SpringPunch::Finish() {
    // Clearing the step and emptying onEnd before the call means that the launcher hears of the
    // return once, even if Finish runs again.
    m_step = Step::None;
    if (onEnd) std::exchange(onEnd, {})();
    if (Host()) Host()->Destroy();
}

void SpringPunch::Recall() {
    m_isSpringCollision = true;
    m_step = Step::Recall;
    m_startPosition = m_positionValue;
    m_startScale = m_scaleValue;
    // The less the spring has stretched, the shorter the way back. At a scale of 100, m_time
    // starts at 0.75, and the remaining 0.25 takes a sixteenth of a second at normal speed.
    m_time = (MAX_RANGE - m_scaleValue) / MAX_RANGE;
}

bool SpringPunch::CanHit(const Collider& other) {
    const CollisionType kind = FindType(other);
    return kind == CollisionType::Land || kind == CollisionType::SupplyBox ||
           (kind != CollisionType::Trigger && GetPlayer(other.Host()));
}

// The trigger is wide and grows fast. It often touches several targets in the same physics step, such as a rider's head
// and body or the ground, and in any order. Returns the player's part that is in the middle of the glove's way, or else
// the nearest target.
Collider& SpringPunch::ChooseTarget(Collider& touched) const {
    const Ref<BoxCollider> box = m_trigger.As<BoxCollider>();
    if (!box) return touched;
    // A half size of 0 makes a thin line, while the second call sweeps a flat plate as wide and
    // high as the trigger. Taking the first match as the nearest relies on CastAll returning the
    // hits in order of distance.
    const auto findNearest = [&](Vector3 halfSize, float reach) {
        const std::vector<Hit> hits = Physics::CastAll(Probe::Box(_position(), halfSize, _rotation()),
                                                       Host()->Forward(), reach, Layers::TouchedBy(Host()->Layer()));
        const auto found = std::ranges::find_if(hits, [](const Hit& hit) { return CanHit(*hit.collider); });
        return found == hits.end() ? Ref<Collider>() : found->collider;
    };
    // Looks a little further, because the glove's edge may have touched a part that sticks out, such as a tyre.
    const Ref<Collider> middle = findNearest(Vector3(0), box->size.z + box->size.x / 2);
    if (middle && GetPlayer(middle->Host())) return *middle;
    const Ref<Collider> nearest = findNearest({box->size.x / 2, box->size.y / 2, 0}, box->size.z);
    return nearest ? *nearest : touched;
}

void SpringPunch::TriggerEnterImpl(Collider& other, CollisionType) {
    // A hit sets this flag, so one flight has one target at most. A glove that turned back at full
    // range has not set it and can still hit on its way home.
    if (m_isSpringCollision) return;
    if (!CanHit(other)) return void(m_isCollision = false);  // the glove flies on and can still hit a player
    // The target may be another collider than the touched one, so its type is looked up again
    // below.
    Collider& target = ChooseTarget(other);
    if (GetPlayer(target.Host()))
        HitPlayer(target, FindType(target));
    else
        HitObstacle(target, FindType(target));
}

void SpringPunch::HitPlayer(Collider& other, CollisionType kind) {
    // Comes first, so that further contacts in the same physics step are ignored.
    Recall();
    Damage hit = CreateDamage(other, eDebuff::NONE, eRestriction::KNOCKBACK);
    CalculateDamage(other, kind, hit);
    if (m_ownPlayer) hit.restrictionPos = m_ownPlayer->_position();
    hit.restrictionValue = 200;
    // A head hit adds the stun; the origin and value of the knockback stay as set above.
    if (hit.damageParts == eDamageParts::CHAR_HEAD) {
        PlayGloveSound(m_audioStun);
        hit.restriction = eRestriction::KNOCKBACK_AND_STUN;
    }
    OnDamage(kind, other, hit);
}

void SpringPunch::HitObstacle(Collider& other, CollisionType kind) {
    Recall();
    // Set for supply boxes too, so either kind of obstacle sends the glove back at double speed.
    m_isLandCollision = true;
    const Ref<GameManager> battle = GameManager::Instance_noneCreate();
    const Vector3 at = ClosestPoint(other);
    if (kind == CollisionType::Land) {
        const Ref<Object> dust =
            battle ? battle->EffectHitLand(at, GetMapMaterialEffectType(other.Host()->tag)) : Ref<Object>();
        if (dust) dust->SetParent(other.Host());
        return;
    }
    if (battle) battle->EffectHitCar(at);
    Damage hit;
    // This hit is not built by CreateDamage, so its fields are filled in here. Land has already
    // returned without any damage.
    hit.isSendProtocol = m_reportsHits;
    hit.effectPos = at;
    OnDamage(kind, other, hit);
}
