/*
 * Throws grenades from the hand and applies their effects on contact. GrenadeLauncher::Shoot
 * creates the shot, lets PrepareShot adjust it, launches it and schedules OnThrown for the end of
 * the throwing clip; the launchers differ mostly in these hooks and in their sounds and props. In
 * flight a grenade just moves its shadow. On contact, TriggerEnterImpl calls Land first and then
 * goes by the kind of collision: tomato, oil and fire grenades make a blast on the ground and hit
 * a victim directly otherwise, while a chain grenade has no blast.
 */
#include "game/battle/weapons/thrown/grenades.h"

#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/player/sound_control.h"
#include "game/battle/rider/arm.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/splash.h"
#include "game/foundation/frame_routines.h"
#include "game/foundation/sound_switch.h"
#include "game/foundation/utility_objects.h"
#include "game/presentation/sound/audio_clip_manager.h"

COMPONENT(GrenadeLauncher, Launcher)
COMPONENT(MolotovCocktailLauncher, GrenadeLauncher)
COMPONENT(OilGun, GrenadeLauncher)
COMPONENT(TomatoGrenadeLauncher, GrenadeLauncher)
COMPONENT(ChainGrenadeLauncher, GrenadeLauncher)
COMPONENT(Grenade, Projectile)
COMPONENT(TomatoGrenade, Grenade)
COMPONENT(OilDrop, Grenade)
COMPONENT(MolotovCocktail, Grenade)
COMPONENT(ChainGrenade, Grenade)

using namespace CommonDefine;

// -- the launcher

void GrenadeLauncher::ShowGuideLine(bool on) const {
    if (const Ref<Arm> arm = GetArm()) arm->PlayGuideLine(on);
}

void GrenadeLauncher::Idle() {
    Launcher::Idle();
    ShowGuideLine(true);
}

void GrenadeLauncher::ActiveWeapon() { ShowGuideLine(true); }
void GrenadeLauncher::DeactiveWeapon() { ShowGuideLine(false); }

Vector3 GrenadeLauncher::Shoot() {
    ZoomOut();
    m_state = State::SHOOT;
    Vector3 direction{0, 0, 0};
    const Ref<Object> camera = CamTrans();
    const Ref<Arm> arm = GetArm();
    // If the camera is at ORG_POS, the start is exactly the template's local position; a camera 2
    // units further right moves the start by the same 2 units. Without a camera, arm or template
    // nothing is thrown and the returned direction stays zero, but the use is still counted.
    if (camera && arm && m_orgProjectile) {
        // The template's position is the bomb's starting point for a camera at ORG_POS.
        const Ref<Projectile> shot =
            CreateShot(camera->Position() - (ORG_POS - m_orgProjectile->Host()->LocalPosition()));
        PrepareShot(*shot);
        // The strength of the throw travels as the length of this vector, which Grenade::OnFire
        // reads again. Don't normalize it on the way.
        direction = AimDirection() * arm->GetThrowForceMultiple();
        Launch(shot, direction);
    }
    ShowGuideLine(false);
    // Counted before the clip starts, so that OnThrown already sees the new number of uses.
    --m_ammo.usesLeft;
    DelayState(PlayAnim(State::SHOOT), [this] { OnThrown(); });
    return direction;
}

void MolotovCocktailLauncher::ActiveWeapon() {
    GrenadeLauncher::ActiveWeapon();
    const Ref<GameManager> battle = Battle();
    if (!m_object || !battle) return;
    battle->ArmAttachChild(m_object);
    Utility::Reset(m_object);
}

void MolotovCocktailLauncher::DeactiveWeapon() {
    GrenadeLauncher::DeactiveWeapon();
    HoldInHand(false);
}

// -- stains on victims

static void ShowStain(NetworkPlayer& victim, bool isRider, eDebuff debuff, void (VehicleObject::*paint)()) {
    const Ref<GameManager> battle = GameManager::Instance_noneCreate();
    // Oil and tomato share these checks and differ in `debuff` and `paint`. A rider gets the
    // debuff even during super power; a vehicle is painted only if neither the battle nor its own
    // rider has super power.
    if (isRider) {
        if (victim.SoundControl) victim.SoundControl->PlayCharacterEffect("HIT_MAN");
        if (victim.Character) victim.Character->ActiveDebuff(debuff);
    } else if (victim.Vehicle && battle && !battle->IsSuperPower) {
        const bool isGlowing = victim.Character && victim.Character->HasSuperPower();
        if (!isGlowing) (*victim.Vehicle.*paint)();  // a stain would replace the glow of super power
    }
}

void OilGun::ShowStain(NetworkPlayer& victim, bool isRider, Vector3) const {
    ::ShowStain(victim, isRider, eDebuff::OIL, &VehicleObject::HitOilEffect);
}

void TomatoGrenadeLauncher::ShowStain(NetworkPlayer& victim, bool isRider, Vector3) const {
    ::ShowStain(victim, isRider, eDebuff::TOMATO, &VehicleObject::HitTomatoEffect);
}

void TomatoGrenadeLauncher::ShowHitOnLocalPlayer(GameManager& battle) const {
    battle.PlayAudio(AudioClipManager::Get("TOMATO_HIT", 0), 1);
}

// -- the tomato launcher

void TomatoGrenadeLauncher::PlayTomato(const char* clip) const {
    if (tomato) tomato->Play(clip);
}

void TomatoGrenadeLauncher::Idle() {
    GrenadeLauncher::Idle();
    PlayTomato("idle");
}

void TomatoGrenadeLauncher::Pull() {
    // Pull ends the sound of READY, and Shoot ends that of PULL. Cancel and DeactiveWeapon name no
    // state, because they can interrupt the weapon in different ones.
    StopSound(State::READY);
    GrenadeLauncher::Pull();
}

void TomatoGrenadeLauncher::OnPullEnd() {
    GrenadeLauncher::OnPullEnd();
    PlayTomato("aimming");
}

Vector3 TomatoGrenadeLauncher::Shoot() {
    StopSound(State::PULL);
    return GrenadeLauncher::Shoot();
}

// Takes the place of the base's AfterShot. If the weapon can't be used again, StopAll comes before
// the change of weapon, so that a delayed step such as the one in Reloading can't bring this
// weapon back to Idle afterwards.
void TomatoGrenadeLauncher::OnThrown() {
    OnReload();
    if (IsPossible()) return;
    StopAll();
    ChangeCombat();
}

void TomatoGrenadeLauncher::Reloading(float seconds) {
    // The magazine is filled when the delay ends, and before Idle, so Idle starts with a loaded
    // weapon.
    DelayState(seconds, [this] {
        PlayLoop(State::READY);
        RefillMagazine();
        Idle();
    });
}

void TomatoGrenadeLauncher::Cancel() {
    GrenadeLauncher::Cancel();
    StopSound();
}

void TomatoGrenadeLauncher::DeactiveWeapon() {
    GrenadeLauncher::DeactiveWeapon();
    StopSound();
}

// -- the chain grenade launcher

void ChainGrenadeLauncher::OnThrown() {
    // Shows the pin again for the next grenade; PullPin or Idle hides it later.
    Utility::SetActive(pinObject, true);
    AfterShot(MAGAZINE_EMPTY);
}

void ChainGrenadeLauncher::Idle() {
    GrenadeLauncher::Idle();
    Utility::SetActive(pinObject, false);  // a stun may have interrupted PullPin
}

void ChainGrenadeLauncher::PullPin() {
    // Without a readyEffect the pin stays visible until Idle hides it.
    if (readyEffect)
        Start(Utility::CoPlayCallback(readyEffect, "ready", 1, [this] { Utility::SetActive(pinObject, false); }));
}

void ChainGrenadeLauncher::Ready() {
    LetTouchesTurnView();
    Preparing(PreReady());
    PullPin();
}

void ChainGrenadeLauncher::Reload() {
    GrenadeLauncher::Reload();
    PullPin();
}

void ChainGrenadeLauncher::DeactiveWeapon() {
    // Calls Launcher directly because GrenadeLauncher::DeactiveWeapon doesn't; the guide line must
    // therefore be hidden here as well.
    Launcher::DeactiveWeapon();
    ShowGuideLine(false);
}

// -- flight and explosion of a grenade

void Grenade::OnWake() { Utility::SetActive(m_shadowTrans, false); }

void Grenade::OnFire(Vector3 direction) {
    StartFlight(LiftThrow(Normalized(direction), m_upForceMultifly),
                ARROW_FORCE * m_fireForceMultiply * length(direction));
    // Honest throws land within 5 s. A modified client's may never land, and hundreds of them would slow down the game.
    Restart("remove", After(10, [this] { Host()->Destroy(); }));
}

void Grenade::OnLateFrame() {
    if (m_isCollision) return;
    const Vector3 ground = Splash::GroundBelow(_position());
    // GroundBelow returns its argument if it finds no ground, so equal positions mean that there
    // is nowhere to put the shadow.
    if (ground != _position()) PlaceShadow(m_shadowTrans, ground);
}

// Must come first in a contact handler. If the timer kept running, a grenade that hits 9 s after
// the throw would vanish at 10 s, although its handler keeps it until at least 11 s for the sound.
Vector3 Grenade::Land(Collider& other) {
    Stop("remove");
    StickTo(other);
    const Vector3 at = _position();
    Burst();
    return at;
}

void Grenade::PlayExplosion() const { PlayIfSoundOn(m_audioSource, m_audioExplosion); }

void Grenade::HitDirectly(Collider& other, CollisionType kind, eDebuff debuff) {
    Damage hit = CreateDamage(other, debuff, eRestriction::NONE);
    CalculateDamage(other, kind, hit);
    OnDamage(kind, other, hit);
}

void Grenade::WideExplosion(Vector3 at, eDebuff debuff, const Blast& blast) {
    const Ref<GameManager> battle = GameManager::Instance_noneCreate();
    if (!battle) return;
    // Works on a copy, so that the list may change while victims are hit.
    for (const Ref<VehicleObject>& vehicle : std::vector(battle->GetEnemyVehicleList())) {
        if (!vehicle || !vehicle->Player) continue;
        NetworkPlayer& victim = *vehicle->Player;
        const float distance = Splash::HorizontalDistance(vehicle->_position(), at);
        // The distance is never negative, so passing this test also means that the range is above
        // zero and can be divided by below.
        if (distance < m_effectiveRange && !m_isPoison) {
            Damage hit = CreateDamage(&victim);
            hit.debuff = debuff;
            // With a base damage of 100 and a range of 50, growing damage is 50 at the centre, 75
            // at a distance of 25 and almost 100 at the edge. Without it the damage is 100
            // everywhere.
            hit.damage =
                int(float(m_baseDamage) * (blast.damageGrowsOutward ? 0.5f + 0.5f * distance / m_effectiveRange : 1));
            hit.effectPos = victim._position() + Vector3(0, 10, 0);
            Splash::ApplyBlastHit(hit);
        }
        // Outside the range test above, because each bomb is measured from its own position: one
        // can be in range while the centre of its vehicle is not. Grenades with m_isPoison hit
        // bombs too.
        if (blast.hitsStuckBombs) Splash::HitStuckBombs(victim, at, m_effectiveRange, *this);
    }
}

// -- hits

void TomatoGrenade::TriggerEnterImpl(Collider& other, CollisionType kind) {
    const Vector3 at = Land(other);
    if (kind == CollisionType::Land) {
        IsLandOrOther(other, kind);
        PlayExplosion();
        WideExplosion(Splash::GroundBelow(at), eDebuff::NONE, {.damageGrowsOutward = true});
    } else if (kind != CollisionType::Other) {
        // Contacts of kind Other get neither a blast nor damage.
        HitDirectly(other, kind, eDebuff::NONE);
    }
    // The explosion sound plays from this object's own audio source, so the object has to outlive
    // the hit.
    if (Host()) Host()->DestroyAfter(2);
}

void OilDrop::TriggerEnterImpl(Collider& other, CollisionType kind) {
    const Vector3 at = Land(other), ground = Splash::GroundBelow(at);
    const Ref<GameManager> battle = GameManager::Instance_noneCreate();
    PlayExplosion();
    if (kind == CollisionType::Land) {
        if (battle) battle->EffectHitLandOil(ground + Vector3(0, 5, 0));
        WideExplosion(ground, eDebuff::OIL, {.damageGrowsOutward = true, .hitsStuckBombs = true});
    } else if (kind != CollisionType::Other) {
        // Read before the hit is applied, so the effect appears at the contact even if the hit
        // moves the victim.
        const Vector3 hitPosition = ClosestPoint(other);
        HitDirectly(other, kind, eDebuff::OIL);
        if (battle) battle->EffectHitOil(hitPosition);
    }
    if (Host()) Host()->DestroyAfter(2);
}

void MolotovCocktail::TriggerEnterImpl(Collider& other, CollisionType kind) {
    const Vector3 at = Land(other);
    // Silences whatever the source was still playing before the explosion starts on it.
    if (m_audioSource) m_audioSource->Stop();
    PlayExplosion();
    if (const Ref<GameManager> battle = GameManager::Instance_noneCreate()) battle->EffectExpolsionFirebomb(at);
    if (kind == CollisionType::Land)
        WideExplosion(at, eDebuff::FIRE, {.hitsStuckBombs = true});
    else if (kind != CollisionType::Other)
        HitDirectly(other, kind, eDebuff::FIRE);
    if (Host()) Host()->DestroyAfter(2);
}

void ChainGrenade::TriggerEnterImpl(Collider& other, CollisionType kind) {
    Land(other);
    const Ref<NetworkPlayer> victim = GetPlayer(other.Host());
    if (kind == CollisionType::Land) {
        IsLandOrOther(other, kind);
    } else if (kind != CollisionType::Other && victim) {
        // A raised shield or invincibility takes away the stun and the explosion sound, but the
        // hit is still passed to OnDamage.
        const bool isProtected = kind == CollisionType::Shield || victim->IsInvincibility();
        if (!isProtected) PlayExplosion();
        Damage hit = CreateDamage(other, eDebuff::NONE, isProtected ? eRestriction::NONE : eRestriction::STUN);
        CalculateDamage(other, kind, hit);
        hit.Victim = victim;
        OnDamage(kind, other, hit);
    }
    if (Host()) Host()->DestroyAfter(5);
}
