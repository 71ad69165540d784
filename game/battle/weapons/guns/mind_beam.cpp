/*
 * Flies as a projectile, sticks to what it hits and draws a line back to the shooter. OnFire
 * starts the flight and a timer that removes a miss. The first contact ends both in
 * TriggerEnterImpl, which destroys the beam or passes it to AttachTo for damage and sounds. From
 * then on LocksWeapon is true until the beam is gone. OnLateFrame redraws the line once
 * SetShootTrans has supplied the muzzle, and destroys the beam when its owner dies.
 */
#include "game/battle/weapons/guns/mind_beam.h"

#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/weapons/splash.h"
#include "game/foundation/sound_switch.h"
#include "game/managers/state/account_manager.h"
#include "game/presentation/sound/audio_clip_manager.h"
#include "game/presentation/sound/audio_mixer_manager.h"

COMPONENT(MindBeam, Projectile)

using namespace CommonDefine;

// -- flight

void MindBeam::OnFire(Vector3 direction) {
    StartFlight(direction, ARROW_FORCE);
    // Removes a beam that hits nothing within 3 seconds. A hit stops this timer by its name,
    // because an attached beam has a longer time of its own.
    Restart("remove", After(3, [this] { Host()->Destroy(); }));
}

void MindBeam::SetShootTrans(const Ref<Object>& muzzle) {
    LineRootTrans = muzzle;
    // OnLateFrame sets the points as world positions, so the line must not be drawn relative to
    // its object.
    if (m_harpoonLine) m_harpoonLine->isWorldSpace = true;
}

void MindBeam::SetShootTrans2(const Ref<Object>& behindMuzzle) {
    LineRootTrans2 = behindMuzzle;
    if (m_harpoonLine) m_harpoonLine->isWorldSpace = true;
}

// -- hits

void MindBeam::TriggerEnterImpl(Collider& other, CollisionType kind) {
    Stop("remove");
    if (m_rdbody) m_rdbody->Freeze();
    // With the trigger off, the first contact decides what becomes of the beam.
    if (m_trigger) m_trigger->SetEnabled(false);
    m_colliderTrans = other.Host();
    const std::string& name = other.Host()->name;
    // Finds the word anywhere in the name and is case-sensitive. A match is enough on any layer.
    const auto nameContains = [&](std::string_view word) { return name.find(word) != name.npos; };
    // The mask has one bit per layer. Shifting it right by the object's layer number moves that
    // layer's bit to the lowest place, where & 1 reads it: for layer 9, bit 9 is tested.
    const LayerMask riderLayers = Layers::Mask({"EnemyPlayerHead", "EnemyPlayer", "Player", "ShieldEnemy"});
    if (kind == CollisionType::Land) {
        if (const Ref<GameManager> battle = GameManager::Instance_noneCreate())
            battle->EffectHitLand(other.ClosestPoint(_position()), GetMapMaterialEffectType(other.Host()->tag));
        Host()->Destroy();
    } else if (nameContains("tire") || nameContains("car") || (riderLayers >> other.Host()->Layer() & 1)) {
        AttachTo(other);
    } else {
        Host()->Destroy();
    }
}

void MindBeam::AttachTo(Collider& other) {
    const Vector3 at = other.ClosestPoint(_position());
    const Ref<NetworkPlayer> victim = GetPlayer(other.Host());
    // On the shooter's side the beam stays only if it hit a player. Elsewhere it also attaches to
    // an object without one.
    if (IsOwnShot() && !victim) return Host()->Destroy();
    m_isAttached = true;
    Host()->SetParent(other.Host());
    if (m_reportsHits && victim) HitPlayer(victim, at);
    // The hit may have destroyed the beam, so the host is tested again before it is used.
    if (!Host()) return;
    // This also limits how long LocksWeapon stays true.
    Host()->DestroyAfter(6);
    PlayHitSounds();
}

void MindBeam::HitPlayer(const Ref<NetworkPlayer>& victim, Vector3 at) {
    Damage hit = CreateDamage(victim);
    hit.isChar = true;
    hit.effectPos = at;
    hit.damageParts = victim->IsShield ? eDamageParts::SHIELD : eDamageParts::CHAR_BODY;
    Splash::ApplyHit(hit);
}

void MindBeam::PlayHitSounds() {
    // Without m_audioSmash nothing is played, not even m_audioPull or the voice.
    if (!m_audioSmash || !IsSoundOn()) return;
    if (m_audioSource) {
        m_audioSource->PlayOnce(m_audioPull);
        m_audioSource->PlayOnce(m_audioSmash);
    }
    AudioMixerManager::Instance().PlayAudioClip(AudioClipManager::Instance().Get("VOX_SMASH"), AudioType::Voice,
                                                AudioMixerType::Background);
}

// -- the line between shooter and victim

void MindBeam::OnLateFrame() {
    if (m_harpoonLine && LineRootTrans) {
        const Vector3 from = m_harpoonLine->Host()->Position(), to = LineRootTrans->Position();
        m_harpoonLine->SetPoint(0, from);
        // With a second anchor, the line runs from the beam over the muzzle to the point behind
        // it. Without one, the muzzle becomes the last point and the middle is computed: ends at x
        // = 0 and x = 10 put it at 5.
        m_harpoonLine->SetPoint(
            1, LineRootTrans2 ? to : (from + to) * 0.5f);  // a straight line also needs a point in the middle
        m_harpoonLine->SetPoint(2, LineRootTrans2 ? LineRootTrans2->Position() : to);
        if (!m_isLocalShot && m_isAttached) _localPosition({0, -3, 10});
    }
    // Comes after the local position is set above, so it wins if both apply.
    if (m_isOnlyPosLink && m_colliderTrans) _position(m_colliderTrans->Position());
    if (m_ownPlayer && m_ownPlayer->IsDeath) Host()->Destroy();
}

bool MindBeam::IsOwnShot() const { return m_ownPlayer && m_ownPlayer->ID == AccountManager::Instance().PID(); }
