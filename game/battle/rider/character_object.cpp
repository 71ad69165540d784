/*
 * Moves a rider's model between whole situations such as stun, escape, running and death, and
 * fixes weapons in its hands. Each situation is a bundle: one method sets the flags, transform and
 * effects that belong to it around a single SetAnimation call, and Reset takes the flags and clip
 * bookkeeping back to idle. The methods share these flags, so stun, escape and death each settle
 * m_isStun and the star object themselves.
 */
#include "game/battle/rider/character_object.h"

#include "core/flag.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/char_shader_control.h"
#include "game/battle/rider/character_dust.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/battle/weapons/weapon.h"
#include "game/foundation/utility_objects.h"
#include "world/camera.h"
#include "world/template.h"

COMPONENT(CharacterObject, BaseObject)

using CommonDefine::eDebuff;

static constexpr Vector3 SEARCH_OFFSET{0, 100, 0};  // where the search for the ground starts
static constexpr float RUNNING_SCALE = 1.2f;

void CharacterObject::OnAwake() {
    ShowHair(false);
    // The index belongs to m_lastClip, so the two must change together, as they also do in Reset.
    m_lastClipIndex = GetAnimIndex(m_lastClip);
}

void CharacterObject::Init(const Ref<NetworkPlayer>& player) {
    m_player = player;
    for (const Ref<Object>& object : {Dust, Shadow, m_superpower}) Utility::SetActive(object, false);
    // Without a player the aim target is parented to the rider's own object.
    CreateTarget(player ? player->Host() : Host());
}

void CharacterObject::Reset() {
    SetActive(true);
    m_isDust = m_isIgnore = m_isStun = m_isRunning = m_isDead = false;
    Utility::SetActive(m_stunObject, false);
    ClearCallback();
    m_lowerClip.clear();
    Utility::Reset(Motion, "idle");
    m_currAnim = EAnimation::Idle;
    m_lastAnim = EAnimation::Count;
    m_lastClip = "idle";
    m_lastClipIndex = GetAnimIndex(m_lastClip);
}

// -- stun and death

void CharacterObject::PlayStun(bool on) {
    m_isStun = false;
    if (!on) {
        SetAnimation(EAnimation::Idle);
        return Utility::SetActive(m_stunObject, false);
    }
    SetAnimation(EAnimation::Stun, AT_ONCE);
    m_isStun = true;
    // The stars are copied once, on the first stun, and reused later. Without a head or a template
    // the stun still plays, just without stars.
    const Ref<Object> starTemplate = m_stunObject || !BipHead ? Ref<Object>() : FindTemplate("Prefab/StunStar");
    if (starTemplate) m_stunObject = starTemplate->Copy(BipHead);
    Utility::SetActive(m_stunObject, false);  // restarts its particles
    Utility::SetActive(m_stunObject, true);
}

// m_isIgnore lets only immediate animations start, so the escape itself has to be requested with
// AT_ONCE.
void CharacterObject::PlayEscape() {
    m_isIgnore = true;
    m_isStun = false;
    Utility::SetActive(m_stunObject, false);
    m_lowerClip.clear();
    Host()->SetLocalRotation({1, 0, 0, 0});
    SetAnimation(EAnimation::Escape, AT_ONCE);
}

void CharacterObject::PlayCelemony() {
    m_isIgnore = true;
    SetAnimation(EAnimation::Celemony, AT_ONCE);
}

void CharacterObject::SetRun(bool on) {
    m_isRunning = on;
    if (on) Host()->SetLocalRotation({1, 0, 0, 0});
    Host()->SetLocalScale(Vector3(on ? RUNNING_SCALE : 1));
    // Running starts at once, but the return to idle is an ordinary request, which m_isIgnore can
    // hold off.
    SetAnimation(on ? EAnimation::Running : EAnimation::Idle, on);
    SetDust(on);
    SetShadow(on);
}

// Starting 100 units up finds the ground even if the point has sunk below it: a point at height -1
// is searched from 99. Empty if there is no land or no hit.
static std::optional<LandManager::Ground> GroundBelow(Vector3 at) {
    const Ref<LandManager> land = LandManager::Instance_noneCreate();
    return land ? land->RayHitPos(at + SEARCH_OFFSET) : std::nullopt;
}

void CharacterObject::PlayDeath() {
    SetDust(false);
    SetShadow(false);
    ClearCallback();
    Host()->SetParent({});
    m_isStun = false;
    Utility::SetActive(m_stunObject, false);
    m_lowerClip.clear();
    // This comes before the turn to the camera, which uses the height that the body gets here.
    StandOnGround();
    const Ref<CameraManager> cameraManager = CameraManager::Instance_noneCreate();
    const Ref<Camera> camera = Camera::Main();
    if (const Ref<Object> eye = cameraManager && cameraManager->CamTrans() ? cameraManager->CamTrans()
                                : camera                                   ? camera->Host()
                                                                           : Ref<Object>()) {
        const Vector3 at = eye->Position();
        // Aiming at the camera's position but at the body's own height turns it about the vertical
        // axis only, so it doesn't tilt.
        Host()->LookAt({at.x, _position().y, at.z});
    }
    SetAnimation(EAnimation::Die, AT_ONCE);
    // Set for both outcomes, so the body also disappears if another animation interrupts the
    // death. It has to be assigned after SetAnimation, which clears callbacks.
    const Callback<> vanish(this, [this] {
        ClearCallback();
        SetActive(false);
    });
    OnPlayEnd = OnPlayEndFailed = vanish;
    m_isIgnore = m_isDead = true;
}

// -- contact with the ground

void CharacterObject::StandOnGround() {
    if (const auto ground = GroundBelow(_position())) _position(ground->point);
}

void CharacterObject::KickUpDust() {
    if (const auto ground = GroundBelow(_position())) m_Dust->Play(ground->object);
}

// -- weapons in the hands

static void PutInHand(const Ref<Object>& weapon, const Ref<Object>& hand) {
    // The reset wipes the local placement, so callers apply their offsets for a particular grip
    // afterwards.
    weapon->SetParent(hand, Keep::Local);
    Utility::Reset(weapon);
}

// The clip in which the rider holds the weapon. That may be another one than the weapon in use has.
static std::string HoldingClip(const Ref<Object>& weapon, const std::string& currentClip) {
    const Ref<Weapon> component = weapon->Get<Weapon>();
    return component ? component->GetAnimClip(Weapon::State::IDLE) : currentClip;
}

void CharacterObject::SetRangeWeapon(const Ref<Object>& weapon) {
    if (!weapon || !Weapon_Range) return;
    PutInHand(weapon, Weapon_Range);
    // Only this grip on a bike needs an offset; other weapons stay exactly at the hand's mount.
    if (!IsOnBike() || HoldingClip(weapon, shootIdle) != "spring idle") return;
    weapon->SetLocalPosition({-0.29f, 0.14f, 0.82f});
    weapon->SetLocalAngles({28.02f, -24.27f, 16.8f});
}

void CharacterObject::SetMeleeWeapon(const Ref<Object>& weapon) {
    if (!weapon || !Weapon_Melee) return;
    PutInHand(weapon, Weapon_Melee);
    weapon->SetLocalAngles({-30, -90, -90});
    weapon->SetLocalScale({1.5f, 1.5f, 1.5f});
    if (HoldingClip(weapon, shootIdle) == "shoulder idle") weapon->SetLocalPosition({1, -1, 1});
}

Ref<Object> CharacterObject::FindChildByName(std::string_view name) const {
    return Utility::FindChildByName(Host(), name);
}
