// A flail that spins during the touch and hits all enemies nearby.
#pragma once
#include <vector>

#include "game/battle/weapons/launcher.h"
#include "game/battle/weapons/projectile.h"

class ParticleSystem;

// The damage comes from the projectiles created during the spin, not from Shoot.
class Flail : public Launcher {
public:
    // Played and stopped together; null entries are skipped.
    std::vector<Ref<ParticleSystem>> windEffectList;
    // Switched on when the draw ends. It stays on during the shot, until the reload delay is over
    // or Idle runs.
    Ref<Object> headEffect;
    FIELDS(windEffectList, headEffect)

    void Idle() override;
    void OnPull() override;
    void Pull() override;
    void UpdatePull() override;
    Vector3 Shoot() override;
    void Reloading(float seconds) override;
    std::string_view UnprotectedHitSound() const override { return "HIT_PUNCH"; }
    void ActiveWeapon() override;
    void DeactiveWeapon() override;
    void RemoveEffects() override;
    bool IsImmediateCrossHair() const override { return true; }
    void AttachWeapon() override;
    void NpcIdle() override;
    void NpcAim() override;
    void ShowAiming(CharacterObject& rider, bool isFirstAim) override;
    void NpcFire() override;

protected:
    void OnPullEnd() override;

private:
    void ActiveWindEffect(bool on) const;
    void CreateProjectile();
    void PlayFromStart(const char* clip) const;
    float m_time = 0, m_shootWaitMaxTime = 0;  // elapsed seconds and duration of the current spin
};

// Stays for a second after launch, but deals its damage only at launch, around its own position.
class SplashMelee : public Projectile {
public:
    float splash = 0;  // enemies within this distance are hit
    Ref<AudioClip> m_axeHit, m_axeSwing;
    FIELDS(splash, m_axeHit, m_axeSwing)

protected:
    void OnFire(Vector3 direction) override;
    // Empty because the object doesn't fly.
    void OnFrame() override {}
    // Contacts are ignored, since OnFire has already hit everyone in range and a contact would
    // count twice.
    void TriggerEnterImpl(Collider&, CollisionType) override {}
};
