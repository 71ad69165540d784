/*
 * Launches rockets and spreads the damage of their explosion over the players nearby. OnFire turns
 * the shares in `splashs` into damage before the flight, and OnLateFrame keeps the rocket and its
 * shadow aligned with its path. On contact, TriggerEnterImpl shows the explosion; if this rocket
 * reports hits, ApplyDamage collects the victims and HitPlayer takes the damage for each from
 * CalcRocketSplash.
 */
#include "game/battle/weapons/thrown/rocket.h"

#include <algorithm>
#include <cmath>

#include "game/battle/camera/camera_manager.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/supply_box.h"
#include "game/battle/weapons/splash.h"
#include "game/foundation/sound_switch.h"
#include "game/foundation/utility_objects.h"
#include "game/managers/services/vibrator_manager.h"

COMPONENT(RocketLauncher, Launcher)
COMPONENT(Missile, Projectile)
COMPONENT(Rocket, Missile)

using namespace CommonDefine;

// -- the launcher

void RocketLauncher::Idle() {
    ShowShell(false);
    Launcher::Idle();
}

Vector3 RocketLauncher::Shoot() {
    m_state = State::SHOOT;
    VibratorManager::PlayImpactLight();
    if (const Ref<CameraManager> cameraManager = GetCameraManager()) cameraManager->UpRebound();
    ShowShell(true);
    if (const Ref<Object> muzzle = Muzzle())
        if (const Ref<Projectile> shot = CreateShot(muzzle->Position()))
            shot->SetDirection(AimDirection())
                .SetWeaponType(m_weaponType)
                .SetDamage(BaseDamage())
                .SetServerWeaponID(serverWeaponID)
                .Fire();
    // Outside the checks above, so the use is counted even if no rocket could be created.
    CountUse(PlayAnim(State::SHOOT));
    return AimDirection();
}

void RocketLauncher::DeactiveWeapon() {
    Launcher::DeactiveWeapon();
    ShowShell(false);
}

// -- flight

void Missile::OnWake() { Utility::SetActive(m_shadowTrans, false); }

void Missile::Ignite(Vector3 direction) {
    StartFlight(direction, force);
    if (m_trailRenderer) m_trailRenderer->SetEnabled(false);
    Restart("remove", After(10, [this] { Host()->Destroy(); }));
}

void Missile::OnLateFrame() {
    if (m_isCollision) return;
    // A zero velocity has no direction, so the rocket then keeps the one it had.
    if (m_rdbody && m_rdbody->velocity != Vector3(0)) Host()->SetForward(m_rdbody->velocity);
    const Vector3 ground = Splash::GroundBelow(_position());
    if (ground != _position()) PlaceShadow(m_shadowTrans, ground);
}

void Missile::PlayOnce(const Ref<AudioClip>& clip) const { PlayIfSoundOn(m_audioSource, clip); }

void Rocket::OnFire(Vector3 direction) {
    // Changes the rings in place, so a rocket may be fired only once. With a base damage of 200, a
    // share of 0.5 becomes 100; a second call would make it 20000.
    for (RocketSplash& splash : splashs) splash.damage *= float(m_baseDamage);
    Ignite(direction);
}

// -- the explosion

void Rocket::TriggerEnterImpl(Collider& other, CollisionType kind) {
    // Also ends the timer from Ignite, which could otherwise destroy the rocket before the 2 s
    // below are over.
    StopAll();
    StickTo(other);
    const Vector3 at = _position();
    Burst();
    if (const Ref<GameManager> battle = GameManager::Instance_noneCreate()) battle->EffectExpolsionFirebomb(at);
    PlayOnce(m_audioExpolsion);
    if (m_reportsHits) ApplyDamage(kind, at);
    Utility::SetActive(hideObjects, false);
    if (Host()) Host()->DestroyAfter(2);
}

void Rocket::ApplyDamage(CollisionType kind, Vector3 at) {
    std::vector<Ref<NetworkPlayer>> victims;
    const CommonDefine::Team team = m_ownPlayer ? m_ownPlayer->Team : m_team;
    for (const Ref<Collider>& collider : Physics::Overlaps(Probe::Sphere(at, radius), MakeLayerMask(team))) {
        const Ref<NetworkPlayer> victim = GetPlayer(collider->Host());
        // A player can have several colliders in the sphere but is listed, and so damaged, once.
        // Supply boxes are looked for only if the rocket itself struck one.
        if (victim && std::ranges::find(victims, victim) == victims.end())
            victims.push_back(victim);
        else if (kind == CollisionType::SupplyBox)
            if (const Ref<SupplyBox> box = collider->Host()->Above<SupplyBox>())
                box->Hit_Local(collider->Host()->Position(), m_ownPlayer);
    }
    for (const Ref<NetworkPlayer>& victim : victims)
        if (victim) HitPlayer(*victim, at);
}

void Rocket::HitPlayer(NetworkPlayer& victim, Vector3 at) {
    const float distance = Splash::HorizontalDistance(victim._position(), at);
    const Ref<Collider> body = victim.Host()->Below<Collider>();
    Damage hit = CreateDamage(&victim);
    hit.damage = int(CalcRocketSplash(distance, victim.IsShield).damage);
    hit.damageParts = Splash::ExposedPart(victim);
    hit.effectPos = at;
    hit.debuff = eDebuff::FIRE;
    hit.restriction = eRestriction::KNOCKBACK;
    hit.restrictionPos = m_ownPlayer ? m_ownPlayer->_position() : at;
    hit.restrictionValue = 200;
    // A victim without a collider gets no damage, but bombs stuck to it are still hit below.
    if (body) OnDamage(victim.IsShield ? CollisionType::Shield : CollisionType::Body, *body, hit);
    if (distance < radius) Splash::HitStuckBombs(victim, at, INFINITY, *this);  // all bombs on a victim in the blast
}

Rocket::RocketSplash Rocket::CalcRocketSplash(float distance, bool isShielded) {
    // Without rings the default applies: a damage of 1, whatever the weapon.
    if (splashs.empty()) return {};
    const auto reachesVictim = [&](const RocketSplash& splash) { return distance <= radius * splash.range; };
    // The first match wins, which is why the rings must be sorted from the inside out. With a
    // radius of 60 and ranges of 0.3, 0.6 and 1, the edges are at 18, 36 and 60, so a distance of
    // 30 falls into the second ring.
    auto found = std::ranges::find_if(splashs, reachesVictim);
    // The sphere can touch a collider while the victim's centre lies beyond the last edge; the
    // outermost ring then counts.
    if (found == splashs.end()) --found;
    found->index = int32_t(found - splashs.begin());
    // A copy, so that the bonus below doesn't pile up in `splashs` from victim to victim.
    RocketSplash splash = *found;
    if (splash.index == 0 && IsWeakenAddDamage && !isShielded) splash.damage *= WEAKEN_ADD_DAMAGE;
    return splash;
}
