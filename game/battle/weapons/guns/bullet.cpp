/*
 * Resolves a gun's shot at the moment it is fired, then shows its path. Bullet::OnFire casts one
 * ray, lets HitFirstTarget deal the damage, and passes the same hits to DrawLines and the
 * resulting vector to FireTracers. Tracer and HitScan are visual only: a tracer flies for a
 * second, while a HitScan redraws its line each frame.
 */
#include "game/battle/weapons/guns/bullet.h"

#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/weapons/thrown/weaken.h"
#include "world/camera.h"
#include "world/clip.h"

COMPONENT(Bullet, Projectile)
COMPONENT(Tracer, Projectile)
COMPONENT(HitScan, MonoBehaviourObject)

using namespace CommonDefine;

void Bullet::OnFire(Vector3 direction) {
    Host()->SetForward(direction);
    PlayFlightSound();
    // Kept in a variable because HitFirstTarget moves the bullet to the hit point, while lines and
    // tracers must start at the muzzle.
    const Vector3 muzzle = _position();
    const LayerMask reachableLayers = m_ownPlayer ? MakeLayerMask(m_ownPlayer->Team) : 0;
    std::vector<Hit> hits;
    // Without an owner the mask is 0 and no ray is cast. The shot then hits nothing, but its
    // tracers still fly along the direction.
    if (reachableLayers) hits = Physics::CastAll(Probe::Point(muzzle), direction, 1e6f, reachableLayers);
    const Vector3 toTarget = HitFirstTarget(muzzle, direction, hits);
    DrawLines(muzzle, direction, hits);
    FireTracers(muzzle, toTarget);
    // A bullet that hit nothing remains for 3 seconds, even if m_isHitAndRemove is set.
    Host()->DestroyAfter(m_isHitAndRemove && m_isCollision ? 0 : 3);
}

// Returns the vector from `from` to the target, or `direction` if nothing is hit. Bombs that stick to players are hit,
// too, but don't stop the bullet.
Vector3 Bullet::HitFirstTarget(Vector3 from, Vector3 direction, const std::vector<Hit>& hits) {
    for (const Hit& hit : hits) {
        if (!hit.collider) continue;
        // The bullet must be at the hit point before TriggerEnterImpl runs, because StickTo
        // attaches it there.
        _position(hit.point);
        const CollisionType kind = FindType(*hit.collider);
        if (kind == CollisionType::Trigger) {
            if (const Ref<Weaken> bomb = hit.collider->Host()->Above<Weaken>()) bomb->Hit(*this);
            continue;
        }
        m_isCollision = true;
        TriggerEnterImpl(*hit.collider, kind);
        return hit.point - from;
    }
    return direction;
}

void Bullet::TriggerEnterImpl(Collider& other, CollisionType kind) {
    StickTo(other);
    if (IsLandOrOther(other, kind)) return;
    Damage hit = CreateDamage(other, eDebuff::NONE, eRestriction::NONE);
    CalculateDamage(other, kind, hit);
    OnDamage(kind, other, hit);
}

void Bullet::DrawLines(Vector3 from, Vector3 direction, const std::vector<Hit>& hits) {
    const bool isRevolver = m_weaponType == eWeaponType::REVOLVER || m_weaponType == eWeaponType::GOLDEN_REVOLVER;
    const Ref<Object> original = isRevolver                           ? oriHitScanRevolver
                                 : m_weaponType == eWeaponType::RIFLE ? oriHitScan
                                                                      : Ref<Object>();
    // Only the two revolvers and the rifle have a line to copy; other weapons show tracers at
    // most.
    if (!original) return;
    for (const Hit& hit : hits)
        if (hit.collider && FindType(*hit.collider) != CollisionType::Trigger)
            if (const Ref<HitScan> line = original->Copy()->Get<HitScan>()) line->Init(from, direction, hit);
}

void Bullet::FireTracers(Vector3 from, Vector3 direction) {
    const Ref<GameManager> battle = GameManager::Instance_noneCreate();
    for (const TracerData& row : tracerData) {
        if (row.Type != m_weaponType || !tracerObject) continue;
        const Ref<Tracer> tracer = CreateProjectile(*tracerObject).As<Tracer>();
        tracer->SetIsMy(true).SetOwnPlayer(battle ? battle->Player : nullptr).SetTeam(Team::USER).SetPosion(from);
        tracer->force = row.Force;
        tracer->gap = row.Gap;
        // After a hit the vector is as long as the distance to the target. Unless normalized, it
        // would multiply both the tracer's gap and its force.
        FireSubShot(tracer, Normalized(direction));
    }
}

void Tracer::OnFire(Vector3 direction) {
    _position(_position() + direction * gap);
    StartFlight(direction, force);
    Host()->DestroyAfter(1);
}

// -- line drawn for a shot

// Lines toward the viewer end in front of the camera, and own ones start there. Otherwise they would fill the view for
// a moment, or sweep through it when they drift.
static Vector3 CutLineAtCamera(Vector3 start, Vector3 end) {
    constexpr float MIN_DEPTH = 15;
    const Ref<Camera> camera = Camera::Main();
    if (!camera) return end;
    const auto depth = [&](Vector3 at) { return dot(at - camera->Host()->Position(), camera->Host()->Forward()); };
    const float startDepth = depth(start), endDepth = depth(end);
    // Moves the end back to the depth of 15 if the line starts beyond it. With a start depth of 65
    // and an end depth of -35, the share is (15 + 35) / 100 = 0.5, and the midpoint has a depth of
    // 15.
    return startDepth > MIN_DEPTH && endDepth < MIN_DEPTH
               ? Lerp(end, start, (MIN_DEPTH - endDepth) / (startDepth - endDepth))
               : end;
}

void HitScan::Init(Vector3 start, Vector3 direction, const Hit& hit) {
    SetActive(true);
    _position(start);
    // A hit point of exactly (0, 0, 0) counts as missing, so the line then runs 10000 units along
    // the direction.
    const Vector3 end = hit.point == Vector3(0) ? start + direction * 10000.f : hit.point;
    // Both calls get the uncut ends. The first one shortens a line that starts near the camera,
    // the second one a line that ends near it.
    m_start = CutLineAtCamera(end, start);
    m_end = CutLineAtCamera(start, end);
    m_direction = 0;
    DrawLine();
    const Ref<ClipPlayer> player = _animation();
    if (player) player->Stop();
    const Ref<ClipState> clip = player ? player->Play() : nullptr;
    Host()->DestroyAfter(clip ? clip->Length() : 0);
}

void HitScan::OnFrame() {
    const float delta = WorldClock().delta;
    m_start.x -= 15 * delta;
    m_end.x -= 15 * delta;
    // The line grows by 5000 units per second, so a line of 1000 units is complete after 0.2
    // seconds.
    m_direction += 5000 * delta;
    DrawLine();
}

void HitScan::DrawLine() {
    if (!line) return;
    Vector3 visibleLine = m_end - m_start;
    // Once the grown length reaches the full one, the line is used as it is. This also keeps a
    // line of length zero from being normalized.
    if (m_direction < length(visibleLine)) visibleLine = Normalized(visibleLine) * m_direction;
    line->SetPoint(0, m_start);
    line->SetPoint(1, m_start + visibleLine);
}
