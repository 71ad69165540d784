/*
 * Moves a supply box along a curve to its hovering place, bobs its crate there, and then flies it
 * off or bursts it. Play and Stop just set up a flight; OnFrame advances it, and the flight's
 * flags decide whether the box grows on the way or is hidden at the end. A local hit is shown and
 * reported but breaks nothing here: that takes a call to Explosion, which also clears the ID.
 */
#include "game/battle/supply_box.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/random.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/battle/weapons/weapon.h"
#include "game/foundation/object_pool_manager.h"
#include "game/foundation/sound_switch.h"
#include "game/foundation/utility_objects.h"
#include "game/managers/network/quelto_network_extension.h"
#include "game/presentation/sound/audio_mixer_manager.h"
#include "game/rules/geometry.h"

COMPONENT(SupplyBox, MonoBehaviourObject)

static constexpr float MIN_HOVER_HEIGHT = 0.01f;  // lowest amplitude, above 0 because the speed is divided by it
static constexpr float LEAVING_HEIGHT = 1000;     // above the hovering position
static constexpr float SHADOW_RAY_HEIGHT = 1000, SHADOW_GAP = 0.5f;
static constexpr float MIN_CRASH_SOUND_GAP = 0.06f;  // seconds between two hit sounds
static constexpr float FULL_TURN = 2 * std::numbers::pi_v<float>;

void SupplyBox::OnWake() { RandomizeHover(); }

void SupplyBox::RandomizeHover() {
    m_hover.height = std::max(Random::Float(hoverRange.x, hoverRange.y), MIN_HOVER_HEIGHT);
    // A higher swing gets a slower cycle, which keeps the pace alike: at a hoverSpeed of 0.25,
    // height 2 takes 8 seconds per cycle and height 5 takes 20.
    m_hover.speed = hoverSpeed / m_hover.height;
}

// -- flying in and away

void SupplyBox::Play(Vector3 from) {
    const Vector3 offset = finishPosition - from, direction = Normalized(offset), up{0, 1, 0};
    Vector3 right = cross(direction, up);
    const Vector3 upward = cross(direction, -right);
    // Flips the side for one of the two x directions, so that flights from the left and from the
    // right curve as mirror images.
    if (SignedAngle(Normalized(Vector3(0, 0, offset.z)), direction, up) < 0) right = -right;
    // The midpoint of the way, pushed up and sideways; it bends the curve.
    const Vector3 bendPoint = finishPosition - offset * 0.5f + upward * upLength + right * rightLength;

    m_start = from;
    m_hover.phase = 0;
    // Replaces the whole flight, so progress restarts at 0 and an earlier departure is forgotten.
    m_flight = {.isOn = true, .isGrowing = true};
    m_flight.path.Set(from, bendPoint, finishPosition);
    _position(from);
    Host()->SetLocalScale(Vector3(Scale) * 0.01f);
    SetActive(true);
    if (sourceCrash) AudioMixerManager::Instance().SettingMixer(sourceCrash, AudioMixerType::Background);
}

void SupplyBox::Stop() {
    const Vector3 from = _position(), end = finishPosition + Vector3(0, LEAVING_HEIGHT, 0);
    m_flight = {.isOn = true, .isLeaving = true};
    m_flight.path.Set(from, end - from, end);
    // A box that is sent away while still growing takes its full size at once, since this flight
    // doesn't scale it.
    Host()->SetLocalScale(Vector3(Scale));
}

void SupplyBox::Explosion(CommonDefine::Team breakerTeam) {
    ID = 0;
    m_hover.phase = 0;
    m_flight = {};
    const bool isEnemy = breakerTeam == CommonDefine::Team::ENEMY;
    // The burst is a separate pooled object, because the box itself is hidden below.
    const Ref<Object> burst =
        ObjectPoolManager::Get(isEnemy ? "SupplyBoxBreak_RedTeam" : "SupplyBoxBreak_BlueTeam", {}, _position());
    if (burst) {
        ObjectPoolExtensions::Recycle_GameObject_Self(burst, Utility::PlayParticles(burst, _position()));
        const Ref<AudioSource> source = burst->Get<AudioSource>();  // `sourceCrash` falls silent with the box
        AudioMixerManager::Instance().SettingMixer(source, AudioMixerType::Background);
        PlayIfSoundOn(source, audioCrash);
    }
    _position(m_start);
    SetActive(false);
}

// -- hits

void SupplyBox::Hit_Net() { GameManager::Instance().EffectHitCar(_position()); }

void SupplyBox::Hit_Local(Vector3 at, Ref<NetworkPlayer> shooter) {
    GameManager::Instance().EffectHitCar(at);
    PlayCrash();
    // The hit is shown in any case, but the report needs the ID of a weapon.
    const Ref<Weapon> weapon = shooter ? shooter->CurrWeapon() : Ref<Weapon>();
    if (!weapon) return;
    QueltoNetworkExtension::HitReport().WeaponID(weapon->ID()).HitTarget(EHitTarget::SupplyBox).HitEquipID(ID).Send();
}

void SupplyBox::PlayCrash() {
    // A hit 0.03 seconds into the sound is silent; one at 0.1 seconds starts it again.
    if (!sourceCrash || (sourceCrash->IsPlaying() && sourceCrash->Time() <= MIN_CRASH_SOUND_GAP)) return;
    PlayIfSoundOn(sourceCrash, audioCrash);
}

// -- each frame

void SupplyBox::OnFrame() {
    HoverCrate(WorldClock().delta);
    Fly(WorldClock().delta);
    // Fly may just have hidden the box at the end of its departure.
    if (!_activeSelf()) return;
    if (const Ref<Object> camera = CameraManager::Instance().CamTrans()) {
        // Without the height difference the box turns about the vertical axis alone. A camera
        // straight above gives no direction, so the rotation stays.
        const Vector3 toCamera = Utility::Y(camera->Position() - _position(), 0);
        if (toCamera != Vector3()) _rotation(LookRotation(toCamera));
    }
    if (!shadow) return;
    const auto ground = LandManager::Instance().RayHitPos(Utility::Y(shadow->Position(), SHADOW_RAY_HEIGHT));
    if (ground) shadow->SetPosition(ground->point + Vector3(0, SHADOW_GAP, 0));
}

void SupplyBox::HoverCrate(float seconds) {
    m_hover.phase += seconds * m_hover.speed * FULL_TURN;
    // A new height is chosen only after a full turn, where the sine is near 0, so the crate
    // doesn't jump.
    if (m_hover.phase >= FULL_TURN) {
        m_hover.phase = std::fmod(m_hover.phase, FULL_TURN);
        RandomizeHover();
    }
    if (crate) crate->SetLocalPosition(Utility::Y(crate->LocalPosition(), m_hover.height * std::sin(m_hover.phase)));
}

// Slow at both ends: 0.25 gives 0.125, 0.5 gives 0.5 and 0.75 gives 0.875.
static float Ease(float rate) { return rate < 0.5f ? 2 * rate * rate : 1 - 2 * (1 - rate) * (1 - rate); }

void SupplyBox::Fly(float seconds) {
    if (!m_flight.isOn) return;
    // A duration of 0 or less finishes in one step and avoids the division.
    m_flight.progress = duration > 0 ? std::min(m_flight.progress + seconds / duration, 1.f) : 1;
    _position(m_flight.path.GetVec3(Ease(m_flight.progress)));
    if (m_flight.isGrowing) Host()->SetLocalScale(Vector3(Scale) * m_flight.progress);
    if (m_flight.progress < 1) return;
    m_flight.isOn = false;
    if (m_flight.isLeaving) SetActive(false);
}
