// A cannon that charges during the touch, which makes the shot larger and stronger.
#pragma once
#include "game/battle/weapons/launcher.h"
#include "game/battle/weapons/projectile.h"

class PhotonCannon : public Launcher {
public:
    Ref<Object> cannonBody, objEffect;  // cannonBody turns while the player aims
    Ref<Object> photon, pipe;           // photon: the growing ball on another player's weapon
    Ref<AudioClip> audioStateMax;       // played when it is fully charged
    FIELDS(cannonBody, objEffect, photon, pipe, audioStateMax)

    int32_t PhotonBaseDamage(int32_t shotDamage) const override { return shotDamage; }
    void Ready() override;
    void Idle() override;
    void UpdatePull() override;
    Vector3 OnShoot() override { return Shoot(); }
    Vector3 Shoot() override;
    using Launcher::PostFire;
    void PostFire(float delay, RandomClip isRandom, OnDone onDone) override;
    void Cancel() override;
    void ActiveWeapon() override;
    void DeactiveWeapon() override;
    void NpcAim() override;
    void NpcFire() override;
    void ShowAiming(CharacterObject& rider, bool isFirstAim) override;
    bool IsShotRemovedByHit() const override { return true; }

protected:
    void OnWake() override;
    void OnDisable() override;
    void OnPullEnd() override;

private:
    float ChargeFraction() const;  // share of the full charge, at most 1
    void OnHit(CollisionType kind);
    void HidePhoton() const;
    float m_delayTime = 0, m_maxDelay = 0;  // seconds charged so far; seconds until fully charged
    bool b_pullMax = false;
};
