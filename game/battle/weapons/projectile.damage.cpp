// Calculates the damage of hits and reports them.
#include "game/battle/weapons/projectile.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/player/player_collider.h"
#include "game/battle/supply_box.h"
#include "game/battle/weapons/splash.h"
#include "game/battle/weapons/weapon.h"
#include "game/battle/weapons/weapon_system.h"
#include "game/managers/network/quelto_network.h"

using namespace CommonDefine;

// Null outside a battle, because Instance_noneCreate doesn't create a manager.
static Ref<NetworkPlayer> LocalPlayer() {
    const Ref<GameManager> battle = GameManager::Instance_noneCreate();
    return battle ? battle->Player : Ref<NetworkPlayer>();
}

int64_t Projectile::GetID() const {
    // A local shot without an owner counts as the local player's. A remote shot without an owner
    // gets 0 rather than a wrong shooter.
    const Ref<NetworkPlayer> shooter = m_ownPlayer || !m_isLocalShot ? m_ownPlayer : LocalPlayer();
    return shooter ? shooter->ID : 0;
}

Ref<NetworkPlayer> Projectile::GetPlayer(const Ref<Object>& part) { return part->Above<NetworkPlayer>(); }

Vector3 Projectile::ClosestPoint(const Collider& other) const {
    const Vector3 nearestPoint = other.ClosestPoint(_position());
    return nearestPoint == _position() ? other.Host()->Position() : nearestPoint;  // equal: the shot is inside `other`
}

// Shots of a team other than ENEMY leave out "Player" and "TeamPlayer", so they can't hit their
// own side. "Shield", scenery and supply boxes are in both masks.
LayerMask Projectile::MakeLayerMask(CommonDefine::Team team) {
    if (team == CommonDefine::Team::ENEMY)
        return Layers::Mask({"Player", "TeamPlayer", "Shield", "Background", "SupplyBox"});
    return Layers::Mask(
        {"EnemyPlayerHead", "EnemyPlayer", "Enemies", "ShieldEnemy", "Shield", "Background", "SupplyBox"});
}

// -- ground and scenery

bool Projectile::IsLandOrOther(Collider& other, CollisionType kind, WithEffect showEffect, Vector3 reportedPosition) {
    // False tells the caller to go on with the damage steps; true means that the contact is fully
    // handled here. Other is reported like Land but shows no effect.
    if (kind != CollisionType::Land && kind != CollisionType::Other) return false;
    const Ref<GameManager> battle = GameManager::Instance_noneCreate();
    if (kind == CollisionType::Land && showEffect && battle) {
        const Bounds bounds = other.WorldBounds();
        // Clamps the position to the collider's box, so that the effect doesn't float beside it:
        // if the box spans 0 to 10 on x, a shot at 12 shows its effect at 10.
        const Vector3 halfSize = bounds.size * 0.5f,
                      at = clamp(_position(), bounds.center - halfSize, bounds.center + halfSize);
        if (m_weaponType == eWeaponType::TOMATO_GRENADE)
            battle->EffectHitLandTomato(at);
        else
            battle->EffectHitLand(at, GetMapMaterialEffectType(other.Host()->tag));
    }
    if (m_reportsHits && m_ownPlayer) {  // reports the shot's weapon: the player may hold another now
        // A server id of 0 means that none was set; the number of the weapon type takes its place.
        const int weapon = m_serverWeaponID ? m_serverWeaponID : int(m_weaponType);
        QueltoNetwork::Instance().HitReq(m_ownPlayer->ID, weapon, EHitTarget::Ground, 0, 0, 0, reportedPosition);
    }
    return true;
}

// -- data of a hit

Damage Projectile::VictimlessDamage(eDebuff debuff, eRestriction restriction) const {
    Damage hit;
    hit.id = GetID();
    hit.serverWeaponID = m_serverWeaponID;
    // Carried along in the hit, because OnDamage decides by this value whether anything is
    // reported.
    hit.isSendProtocol = m_reportsHits;
    hit.isPlayer = m_isLocalShot;
    hit.damage = m_baseDamage;
    hit.weaponType = m_weaponType;
    hit.weaponLevel = m_weaponLevel;
    hit.debuff = debuff;
    hit.restriction = restriction;
    return hit;
}

Damage Projectile::CreateDamage(Collider& other, eDebuff debuff, eRestriction restriction) const {
    Damage hit = VictimlessDamage(debuff, restriction);
    hit.effectPos = ClosestPoint(other);
    // Stays null if no NetworkPlayer is above the collider. OnDamage then looks for a supply box
    // or a PlayerCollider instead.
    hit.Victim = GetPlayer(other.Host());
    return hit;
}

// For hits without a collider: there is no contact point, so the effect appears at the victim, or
// at the shot if there is no victim.
Damage Projectile::CreateDamage(const Ref<NetworkPlayer>& victim) const {
    Damage hit = VictimlessDamage(eDebuff{}, eRestriction::NONE);
    hit.effectPos = victim ? victim->_position() : _position();
    hit.Victim = victim;
    return hit;
}

eDamageParts Projectile::GetDamagePart(std::string_view name) {
    // The order decides when a name contains several words: "back_door" is a door, because "door"
    // is tested before "back". Matching is case-sensitive, and a name without a match counts as
    // the body.
    static constexpr std::pair<std::string_view, eDamageParts> parts[] = {
        {"engine", eDamageParts::CAR_ENGINE},    {"roof", eDamageParts::CAR_ROOF},
        {"door", eDamageParts::CAR_DOOR},        {"muffler", eDamageParts::CAR_MUFFLER},
        {"fender", eDamageParts::CAR_FENDER},    {"back", eDamageParts::CAR_BACK},
        {"hood", eDamageParts::CAR_HOOD},        {"trunk", eDamageParts::CAR_TRUNK},
        {"wind", eDamageParts::CAR_WIND_SHIELD}, {"rocker", eDamageParts::CAR_ROCKER}};
    for (const auto& [word, part] : parts)
        if (name.find(word) != name.npos) return part;
    return eDamageParts::CAR_BODY;
}

// Finds out which tyre was hit. Its name contains "front" or "back", but not at the start.
static void FindHitTire(Collider& other, Damage& hit) {
    // "tire_front" matches "front" at index 5. "front_tire" has it at index 0 and doesn't match,
    // so `damageParts` keeps its earlier value.
    const auto nameContains = [&](std::string_view word) {
        const size_t at = other.Host()->name.find(word);
        return at != std::string::npos && at > 0;
    };
    if (hit.Victim && hit.Victim->IsBreakTire())
        hit.damageParts = eDamageParts::CAR_BODY;
    else if (nameContains("front"))
        hit.damageParts = eDamageParts::CAR_TIRE_FRONT;
    else if (nameContains("back"))
        hit.damageParts = eDamageParts::CAR_TIRE_BACK;
    // Sent in each case, even if the damage goes to the body.
    other.Host()->SendUp("HitTire", Ref<Object>(other.Host()));
}

// Changes `kind` and `hit` in place. It must run before OnDamage, which chooses between shield and
// normal damage by the `damageParts` set here.
void Projectile::CalculateDamage(Collider& other, CollisionType& kind, Damage& hit) {
    // The local player is found through PlayerCollider and used only for the shield check.
    // `hit.Victim` stays null, and OnDamage relies on that to hand the hit to the PlayerCollider.
    const Ref<NetworkPlayer> victim = hit.Victim                            ? hit.Victim
                                      : other.Host()->Get<PlayerCollider>() ? LocalPlayer()
                                                                            : Ref<NetworkPlayer>();
    // A raised shield overrides the part that was touched, so even a hit on the head counts as a
    // shield hit and gets no bonus below.
    if (victim && victim->IsShield) kind = CollisionType::Shield;
    // The cast drops the fraction: a factor of 1.2 would turn 33 into 39, not 40.
    hit.damage = IsWeakenAddDamage && kind != CollisionType::Shield ? int(float(m_baseDamage) * WEAKEN_ADD_DAMAGE)
                                                                    : m_baseDamage;
    switch (kind) {
        case CollisionType::Tire: FindHitTire(other, hit); break;
        case CollisionType::Car: hit.damageParts = GetDamagePart(other.Host()->name); break;
        case CollisionType::Head: hit.damageParts = eDamageParts::CHAR_HEAD, hit.isChar = true; break;
        case CollisionType::Body:
        case CollisionType::TeamPlayer: hit.damageParts = eDamageParts::CHAR_BODY, hit.isChar = true; break;
        case CollisionType::Player:
            hit.damageParts = eDamageParts::CHAR_BODY;
            hit.isChar = true;
            Host()->DestroyAfter(5);
            break;
        case CollisionType::Shield: hit.damageParts = eDamageParts::SHIELD; break;
        default: break;
    }
}

// -- reporting hits

void Projectile::OnDamage(CollisionType kind, Collider& other, Damage hit) {
    // On devices that only simulate the shot, everything ends here, including both callbacks.
    if (!hit.isSendProtocol) return;
    // Emptied before the call, so that it can't run twice. It runs before the hit is passed on,
    // because it may change it.
    if (const CallbackFunc callback = std::exchange(m_hitCallback, nullptr)) callback(*this, hit);
    if (kind == CollisionType::SupplyBox) {
        if (const Ref<SupplyBox> box = other.Host()->Above<SupplyBox>()) box->Hit_Local(hit.effectPos, m_ownPlayer);
        // Leaves before NotifyHit, so a supply box doesn't trigger the contact callback.
        return;
    }
    const bool isShield = hit.damageParts == eDamageParts::SHIELD;
    if (hit.Victim) {
        if (isShield) kind = CollisionType::Shield;
        Splash::ApplyHit(hit);
    } else if (const Ref<PlayerCollider> playerCollider = other.Host()->Get<PlayerCollider>()) {
        if (isShield)
            playerCollider->OnPackHitShield(hit);
        else
            playerCollider->OnPacketDamage(hit);
    }
    // Also reached if neither a victim nor a PlayerCollider was found; the callback then still
    // learns the kind of contact.
    NotifyHit(kind);
}

void Projectile::NotifyHit(CollisionType kind) {
    if (const ContactCallback callback = std::exchange(m_contactCallback, nullptr)) callback(kind, m_callbackValue);
}
