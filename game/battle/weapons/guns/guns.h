// Guns that settle a shot with one bullet.
#pragma once
#include "core/flag.h"
#include "game/battle/weapons/launcher.h"

class ParticleSystem;

class Gun : public Launcher {
public:
    float GetDamageDelay();  // seconds between two bullets, or bites of a flame, while the thumb holds
    void NpcFire() override;

protected:
    using RemovedByHit = Flag<struct RemovedByHitTag>;
    static constexpr RemovedByHit REMOVED_BY_HIT = true;
    void FireBullet(Vector3 direction, RemovedByHit isRemovedByHit = false);         // from the muzzle
    static Vector3 Scatter(Vector3 direction, const Ref<Object>& from, int tenths);  // of a degree to each side
    void ShowFlash(bool on) const;                                                   // the first object of m_effectList
    void RestOrReload(float seconds);                                                // after that time
    bool SpendHeld();         // each frame while the thumb holds: true when one more has left the magazine
    float m_damageDelay = 0;  // milliseconds, as last known

private:
    float m_damageDelayTime = 0;  // seconds since the last one that was held
};

class Revolver : public Gun {  // quick, with a magazine
public:
    void Preparing(float seconds) override;
    void Idle() override;
    void Pull() override;
    Vector3 Shoot() override;
    void ActiveWeapon() override { EnableEffects(false); }
    void DeactiveWeapon() override;
    bool IsImmediateCrossHair() const override { return true; }
    bool IsImmediateShowCrossHair() const override { return true; }
};

class Rifle : public Gun {  // with a scope; loads anew after each shot
public:
    Ref<ParticleSystem> m_reloadEffect;
    FIELDS(m_reloadEffect)

    void Idle() override;
    Vector3 Shoot() override;
    void Reloading(float seconds) override;
    void ActiveWeapon() override { hasScope = true; }
    void DeactiveWeapon() override;
    bool IsLocked() const override;  // nobody changes weapons with an eye at the scope

protected:
    void Drawn() override { m_state = State::SHOOTWAIT; }

private:
    void Eject();
};

class ShotGun : public Gun {  // many bullets at once
public:
    void Idle() override;
    Vector3 Shoot() override;
    void DeactiveWeapon() override { ShowShell(false); }
    bool IsSpread() const override { return true; }

protected:
    void Drawn() override;
};
