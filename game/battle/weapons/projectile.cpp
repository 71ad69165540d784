/*
 * Takes a shot from its copy to its first contact. Both Fire overloads end in the subclass's
 * OnFire, after the weapon values are stored. From then on, the look-ahead in OnFrame and the
 * physics engine's OnTriggerEnter compete to find a hit; both go through HandleFirstContact, where
 * `m_isCollision` lets one of them reach TriggerEnterImpl. The other methods are tools for
 * subclasses: flight, sound, sticking and releasing further shots.
 */
#include "game/battle/weapons/projectile.h"

#include <algorithm>

#include "core/bundle_rules.h"
#include "game/battle/player/network_player.h"
#include "game/foundation/sound_switch.h"
#include "game/presentation/sound/audio_mixer_manager.h"
#include "render/effects.h"
#include "world/clip.h"

COMPONENT(Projectile, MonoBehaviourObject)
FOR_BUNDLES(Projectile)

using namespace CommonDefine;

Ref<Projectile> Projectile::CreateProjectile(const Projectile& original) {
    return original.Host()->Copy()->Get<Projectile>();
}

// -- firing and flight

Projectile& Projectile::SetLayer(const std::string& layer) { return Host()->SetLayerOfTree(LayerNumber(layer)), *this; }

Projectile& Projectile::SetHitCallback(ContactCallback callback, int value) {
    m_contactCallback = std::move(callback);
    m_callbackValue = value;
    return *this;
}

// Splits `m_direction` into a unit vector for the object and its length as force: (0, 0, 30) turns
// the object to (0, 0, 1) and hands (0, 0, 30) to OnFire. A zero direction keeps the object's
// rotation and hands on a zero vector.
Projectile& Projectile::Fire() {
    SetActive(true);
    const float force = length(m_direction);
    if (force > 0) Host()->SetForward(m_direction / force);
    Fire(Host()->Forward() * force, m_weaponType, m_weaponLevel, m_serverWeaponID, m_baseDamage, m_combatType);
    return *this;
}

void Projectile::Fire(Vector3 direction, eWeaponType type, int level, int serverWeaponID, int damage,
                      eCombatType slot) {
    SetActive(true);
    m_weaponType = type;
    m_weaponLevel = level;
    m_serverWeaponID = serverWeaponID;
    m_baseDamage = damage;
    m_combatType = slot;
    // Comes last, because subclasses read the values stored above, for example to look up their
    // table row by `m_weaponType`.
    OnFire(direction);
}

void Projectile::StartFlight(Vector3 direction, float force) {
    direction = Normalized(direction);
    if (m_rdbody) m_rdbody->AddForce(direction * force);
    if (direction != Vector3(0)) Host()->SetForward(direction);
    if (m_trailRenderer) {
        m_trailRenderer->SetEnabled(true);
        m_trailRenderer->Clear();
    }
    PlayFlightSound();
    if (const Ref<ClipPlayer> modelAnimation = Host()->Below<ClipPlayer>()) modelAnimation->Play();
}

void Projectile::PlayFlightSound() {
    if (!m_audioFly || !m_audioSource) return;
    m_audioSource->clip = m_audioFly;
    PlayAudio();
}

void Projectile::PlayAudio() {
    if (!m_audioSource || !m_audioSource->clip || !IsSoundOn()) return;
    AudioMixerManager::Instance().SettingMixer(m_audioSource, AudioMixerType::Background);
    m_audioSource->Play();
}

void Projectile::StickTo(Collider& other) {
    // Freezes the body first, so that physics doesn't pull the shot away from the object to which
    // it gets attached below.
    if (m_rdbody) m_rdbody->Freeze();
    for (const Ref<TrailRenderer>& trail : {m_trailRenderer, Host()->Get<TrailRenderer>()})
        if (trail) trail->SetEnabled(false);  // otherwise it would follow the victim's movement
    if (m_trigger) m_trigger->SetEnabled(false);
    Host()->SetParent(other.Host());
    if (const Ref<ClipPlayer> model = Host()->Below<ClipPlayer>()) model->Stop();
}

// Detaches it first: the hit part may break off, or the victim die, which removes all projectiles that stick to them.
void Projectile::Burst() {
    Host()->SetParent({});
    // Shrinks the object instead of deactivating it, because it still has to play its sound.
    Host()->SetLocalScale(Vector3(0.0001f));
}

void Projectile::PlaceShadow(const Ref<Object>& shadow, Vector3 ground) {
    if (!shadow) return;
    shadow->SetActive(true);
    shadow->SetPosition(ground);
    shadow->SetRotation({1, 0, 0, 0});
}

// `original` must not be null, so callers check their template first. The layer matters beyond
// looks: OnFrame derives from it which colliders the shot can reach.
Ref<Projectile> Projectile::CreateSubShot(const Ref<Projectile>& original, Vector3 at) const {
    const Ref<Projectile> shot = CreateProjectile(*original);
    shot->SetIsMy(m_isLocalShot)
        .SetIsSendProtocol(m_reportsHits)
        .SetOwnPlayer(m_ownPlayer)
        .SetTeam(m_team)
        .SetPosion(at);
    if (m_ownPlayer && m_ownPlayer->Team == Team::ENEMY) shot->SetLayer("ProjectileEnemy");
    return shot;
}

void Projectile::FireSubShot(const Ref<Projectile>& shot, Vector3 direction) const {
    shot->Fire(direction, m_weaponType, m_weaponLevel, m_serverWeaponID, m_baseDamage, m_combatType);
}

// -- hits

CollisionType Projectile::FindType(const Collider& other) {
    const Ref<CollisionTypes> table = CollisionTypes::Instance_noneCreate();
    // Without a table everything counts as Other, which IsLandOrOther treats as scenery, so no
    // player is damaged.
    return table ? table->FindType(other) : CollisionType::Other;
}

// Looks ahead by the distance of the last frame, so that fast shots don't pass through surfaces.
void Projectile::OnFrame() {
    if (!m_trigger || m_isCollision) return;
    const Bounds bounds = m_trigger->WorldBounds();
    // Zero means that there is no previous frame. The distance is then 0, and the look-ahead
    // starts to reach forward in the second frame.
    if (m_lastPosition == Vector3(0)) m_lastPosition = bounds.center;
    const float movedDistance = distance(m_lastPosition, bounds.center);
    m_lastPosition = bounds.center;
    // Limits the depth of the probe to 4, so a trigger 6 deep is cast with a half depth of 2.
    // Width and height aren't limited.
    const Vector3 halfSize = Vector3(bounds.size.x, bounds.size.y, std::min(bounds.size.z, 4.f)) * 0.5f;
    const LayerMask reachableLayers = Layers::Castable() & Layers::TouchedBy(Host()->Layer());
    const std::optional<Hit> hit = Physics::CastFirst(Probe::Box(bounds.center, halfSize, _rotation()),
                                                      Host()->Forward(), movedDistance, reachableLayers);
    if (!hit || m_isCollision) return;
    Collider& other = *hit->collider;
    // Returns without setting `m_isCollision`, so the shot flies on through trigger zones and team
    // players and can still hit something behind them.
    if (FindType(other) == CollisionType::Trigger || other.Host()->Layer() == LayerNumber("TeamPlayer")) return;
    // Moves the shot to the hit point before the contact is handled, since ClosestPoint and the
    // land effects start from its position.
    _localPosition(hit->point);
    HandleFirstContact(other);
}

void Projectile::OnTriggerEnter(Collider& other) { HandleFirstContact(other); }

void Projectile::HandleFirstContact(Collider& other) {
    const CollisionType kind = FindType(other);
    if (m_isCollision || kind == CollisionType::Trigger) return;
    // Set before TriggerEnterImpl, so that contacts which arise while it runs are ignored.
    m_isCollision = true;
    TriggerEnterImpl(other, kind);
    // TriggerEnterImpl may already have destroyed the object, hence the check of Host().
    if (m_isHitAndRemove && Host()) Host()->Destroy();
}

// Uses up the shot without calling TriggerEnterImpl, so this contact itself calculates and reports
// no damage.
void Projectile::OnContact(Collider&) {
    if (m_isCollision) return;
    m_isCollision = true;
    if (m_isHitAndRemove) Host()->Destroy();
}
