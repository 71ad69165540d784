/*
 * Fires a firework rocket, and turns a rocket object into a climbing firework that bursts into
 * sparks. A fired rocket stays in step SHOOT until it touches something, deals with the hit and is
 * destroyed. ActiveWeaponEffect starts the other path: it sets step HIT and prepares the spark
 * directions, and OnFrame then leads through CLIMB, EXPLOSION and DROP. The sparks are separate
 * projectiles that carry the burst's ID and handle their own hits.
 */
#include "game/battle/weapons/thrown/firework.h"

#include <algorithm>
#include <cmath>

#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/foundation/sound_switch.h"
#include "game/foundation/utility_objects.h"
#include "game/presentation/audio_manager.h"
#include "game/presentation/sound/audio_mixer_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "render/effects.h"

COMPONENT(Firework, Launcher)
COMPONENT(FireworkBullet, Projectile)
COMPONENT(FireworkSpark, Projectile)

using namespace CommonDefine;

// -- the launcher

void Firework::Idle() {
    Utility::SetActive(objLineMeesh, true);
    Launcher::Idle();
}

Vector3 Firework::Shoot() {
    // Without an arm or a muzzle no rocket is made, but the state change and PostFire below still
    // run.
    const Ref<Object> muzzle = GetArm() ? Muzzle() : Ref<Object>();
    if (const Ref<Projectile> shot = muzzle ? CreateShot(muzzle->Position()) : nullptr) {
        shot->SetHitAndRemove(true);
        Launch(shot, AimDirection());
    }
    m_state = State::SHOOT;
    PostFire();
    return AimDirection();
}

// -- the first flight

void FireworkBullet::OnFire(Vector3 direction) {
    StartFlight(direction, speed);
    // Removes a rocket that hits nothing. TriggerEnterImpl stops this timer by its name.
    Restart("remove", After(5, [this] { Host()->Destroy(); }));
    Utility::SetActive(shadowObject, true);
    m_step = Step::SHOOT;
}

void FireworkBullet::TriggerEnterImpl(Collider& other, CollisionType kind) {
    Stop("remove");
    // Freezing the body and switching off the trigger keep the rocket from moving on and touching
    // a second target.
    if (m_rdbody) m_rdbody->Freeze();
    if (m_trigger) m_trigger->SetEnabled(false);
    Damage hit = CreateDamage(other, eDebuff::NONE, eRestriction::NONE);
    CalculateDamage(other, kind, hit);
    const bool isShield = hit.damageParts == eDamageParts::SHIELD;
    if (const Ref<GameManager> battle = GameManager::Instance_noneCreate(); battle && isShield)
        battle->EffectFireworkFail(hit.effectPos);
    // For a rocket of another player the contact ends with the effect above; reporting is left to
    // the shooter's own client.
    if (m_ownPlayer && m_ownPlayer->IsMy()) {
        // A shield hit keeps the point that is already in `hit`. For other hits the burst is
        // placed at the rocket itself.
        if (!isShield) hit.effectPos = _position();
        // The server sends the place of the burst to all players, relative to the shooter.
        const Vector3 offset = hit.effectPos - m_ownPlayer->_position();
        if (!IsLandOrOther(other, kind, WITH_EFFECT, offset)) OnDamage(kind, other, hit);
    }
    if (Host()) Host()->Destroy();
}

// -- the second firework

void FireworkBullet::ActiveWeaponEffect(int64_t sparkID, eWeaponType type, int level, eCombatType slot, int pieceID,
                                        bool isSendProtocol) {
    m_sparkID = sparkID;
    m_step = Step::HIT;
    m_weaponType = type;
    m_weaponLevel = level;
    m_combatType = slot;
    m_reportsHits = isSendProtocol;
    // The climbing firework must not hit anything on its way up; damage is left to its sparks.
    if (m_trigger) m_trigger->SetEnabled(false);
    m_forceList.clear();
    const auto* rows = DataManager::GetRefFireworkPieceData(pieceID);
    // m_step is already HIT and m_forceList is empty, so without this data the firework still
    // climbs and explodes, but throws no sparks.
    if (!rows || !DataManager::GetRefWeaponLVup(int(type), level)) return;
    float angle = 0;
    // Spreads the sparks evenly around the vertical axis: 4 rows give 0, 90, 180 and 270 degrees.
    // Prob stretches the horizontal part against the fixed height of 1.5, so a larger value means
    // a flatter throw. Prob 1 rises at about 56 degrees, Prob 3 at about 27. Normalizing leaves
    // the force of the throw to the spark.
    for (const auto& row : *rows) {
        const Vector3 flatDirection = AxisAngle({0, 1, 0}, angle) * Vector3(1, 0, 0) * float(row.Prob);
        m_forceList.push_back(Normalized(Vector3(flatDirection.x, 1.5f, flatDirection.z)));
        angle += 360.f / float(rows->size());
    }
}

void FireworkBullet::OnFrame() {  // doesn't call Projectile::OnFrame, so it hits by physical contact only
    // One step is handled per frame, so a step set by a method takes effect in the next frame.
    switch (m_step) {
        case Step::SHOOT: return MoveShadow();
        case Step::HIT: return BeginClimb();
        case Step::CLIMB: return Climb();
        case Step::EXPLOSION: return ThrowSparks();
        case Step::DROP: m_step = Step::NONE; return Host()->Destroy();
        default: return;
    }
}

void FireworkBullet::MoveShadow() {
    if (!shadowObject || !m_trigger) return;
    const auto ground =
        Physics::CastFirst(Probe::Point(m_trigger->Host()->Position()), {0, -1, 0}, 1000, Layers::Mask({"Background"}));
    // With no ground below, the shadow stays where it was last.
    if (ground) PlaceShadow(shadowObject, ground->point);
}

void FireworkBullet::BeginClimb() {
    Utility::SetActive(shadowObject, false);
    for (const Ref<ParticleSystem>& effect : shotEffect)
        if (effect) effect->Stop();
    m_step = Step::CLIMB;
    m_time = 0;
    m_startPosition = _position();
    Host()->SetForward({0, 1, 0});
    PlayIfSoundOn(m_audioSource, climbSound);
    if (roketMoveAnimation) roketMoveAnimation->Stop();
    Utility::SetActive(climbObject, true);
}

void FireworkBullet::Climb() {
    m_time += WorldClock().delta;
    // The height follows a quarter circle, fast at first and slowing towards the top. At 0.5 s
    // secondsFromTop is -0.5, which gives 100 * sqrt(0.75), about 87. The clamp keeps the value
    // under the root from going negative after a very long frame.
    const float secondsFromTop = std::clamp(m_time, 0.f, 1.f) - 1;
    _position(m_startPosition + Vector3(0, CLIMB_LIMITE * std::sqrt(1 - secondsFromTop * secondsFromTop), 0));
    // Bursts just before the top: at 0.95 s the height is already about 99.9 of 100.
    if (m_time < 0.95f) return;
    m_step = Step::EXPLOSION;
    // m_audioSource would be destroyed before the end of the sound.
    AudioMixerManager::Instance().PlayAudioClip(exposionSound, AudioType::Effect, AudioMixerType::Background);
}

void FireworkBullet::ThrowSparks() {
    // Set before the early return below, so that the object is destroyed in the next frame even if
    // it can't throw sparks.
    m_step = Step::DROP;
    if (explosionEffect) {
        // The copy has its own lifetime of 5 s, because this object is gone one frame later.
        const Ref<Object> explosion = explosionEffect->Copy();
        explosion->SetPosition(_position());
        explosion->DestroyAfter(5);
    }
    const auto effect = GetWeaponEffectValue(int(m_weaponType), m_weaponLevel, EEffectType::DivideDamage);
    if (!effect || !sparkObject) return;
    const CBattleEquipInfo* weapon = m_ownPlayer ? m_ownPlayer->FindEquip(int32_t(m_weaponType)) : nullptr;
    // Computed once, so all sparks of a burst carry the same damage.
    const int32_t damage = CommonDefine::BoostedDamage(effect->Value2, weapon);
    for (const Vector3& direction : m_forceList) {
        const Ref<Projectile> spark = CreateSubShot(sparkObject, _position());
        if (const Ref<FireworkSpark> sparkShot = spark.As<FireworkSpark>()) sparkShot->ID = m_sparkID;
        spark->Fire(direction, m_weaponType, m_weaponLevel, m_serverWeaponID, damage, m_combatType);
    }
}

// -- sparks

void FireworkSpark::OnFire(Vector3 direction) {
    StartFlight(direction, addPower);
    Restart("remove", After(5, [this] { Host()->Destroy(); }));
}

void FireworkSpark::OnFrame() {
    // Scaled by the frame time: at 50 frames per second each frame adds 200 of the default 10000,
    // so the sum per second doesn't depend on the frame rate.
    if (m_rdbody) m_rdbody->AddForce(Vector3(0, -WorldClock().delta * addGravity, 0));
}

void FireworkSpark::TriggerEnterImpl(Collider& other, CollisionType kind) {
    Stop("remove");
    if (m_rdbody) m_rdbody->Freeze();
    if (m_trigger) m_trigger->SetEnabled(false);
    if (const Ref<GameManager> battle = GameManager::Instance_noneCreate()) battle->EffectFireworkSpark(_position());
    AudioManager::Instance().PlayAudioClip(hitSount);
    // IsLandOrOther comes first in the condition so that it also runs for sparks that don't report
    // hits.
    if (!IsLandOrOther(other, kind) && m_reportsHits) {
        Damage hit = CreateDamage(other, eDebuff::NONE, eRestriction::NONE);
        CalculateDamage(other, kind, hit);
        // Replaces the weapon type with the ID of the burst, so the hit is reported under that
        // burst.
        hit.weaponType = eWeaponType(ID);
        OnDamage(kind, other, hit);
    }
    if (Host()) Host()->Destroy();
}
