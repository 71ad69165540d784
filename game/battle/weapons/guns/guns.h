// Guns that shoot bullets.
#pragma once
#include "core/flag.h"
#include "game/battle/weapons/launcher.h"

class ParticleSystem;

class Gun : public Launcher {
public:
    float GetDamageDelay();  // seconds between two bullets or burns while the touch lasts

protected:
    using RemovedByHit = Flag<struct RemovedByHitTag>;
    static constexpr RemovedByHit REMOVED_BY_HIT = true;
    void FireBullet(Vector3 direction, RemovedByHit isRemovedByHit = false);         // from the muzzle
    static Vector3 Scatter(Vector3 direction, const Ref<Object>& from, int tenths);  // by up to tenths * 0.1° per axis
    void IdleOrReload(float seconds);                                                // waits, then reloads if empty
    bool UseAmmoWhileHeld();  // call in each frame of the touch; returns true if a shot was used up in this frame
    float m_damageDelay = 0;  // milliseconds between two shots; updated by GetDamageDelay

private:
    float m_damageDelayTime = 0;  // seconds since the last shot, without the time between touches
};

class Revolver : public Gun {  // draws fast and has a magazine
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

class Rifle : public Gun {  // with a scope; reloads after each shot
public:
    Ref<ParticleSystem> m_reloadEffect;
    FIELDS(m_reloadEffect)

    void Idle() override;
    Vector3 Shoot() override;
    void Reloading(float seconds) override;
    void ActiveWeapon() override { hasScope = true; }
    void DeactiveWeapon() override;
    bool IsLocked() const override;  // no weapon change between touch and shot

protected:
    void OnPullEnd() override { m_state = State::SHOOTWAIT; }

private:
    void EjectShell();
};

class ShotGun : public Gun {  // many bullets at once
public:
    void Idle() override;
    Vector3 Shoot() override;
    void DeactiveWeapon() override;
    bool ScattersShots() const override { return true; }

protected:
    void OnPullEnd() override;

private:
    void ShowFlash(bool on) const;  // the first object of m_effectList
};
