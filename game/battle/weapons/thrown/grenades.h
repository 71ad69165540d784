// Bombs that are thrown in an arc. Their effect depends on what they hit.
#pragma once
#include "core/flag.h"
#include "game/battle/weapons/launcher.h"
#include "game/battle/weapons/projectile.h"
#include "game/rules/throws.h"

class GrenadeLauncher : public Launcher {  // the weapon in the hand; shows the landing point until the throw
public:
    void Idle() override;
    void ActiveWeapon() override;
    void DeactiveWeapon() override;
    Vector3 Shoot() override;

protected:
    virtual void PrepareShot(Projectile& /*shot*/) {}
    virtual void OnThrown() { AfterShot(MAGAZINE_EMPTY); }  // called when the throwing clip has ended
    void ShowGuideLine(bool on) const;
};

class MolotovCocktailLauncher : public GrenadeLauncher {
public:
    void ActiveWeapon() override;
    void DeactiveWeapon() override;

protected:
    void PrepareShot(Projectile& shot) override { shot.SetHitAndDisable(true); }
};

class OilGun : public GrenadeLauncher {
public:
    bool HitsWithoutSparks() const override { return true; }
    void ShowStain(NetworkPlayer& victim, bool isRider, Vector3 at) const override;
};

class TomatoGrenadeLauncher : public GrenadeLauncher {
public:
    Ref<ClipPlayer> tomato;  // the tomato in the hand
    FIELDS(tomato)

    void Idle() override;
    void Pull() override;
    Vector3 Shoot() override;
    void Reloading(float seconds) override;
    void Cancel() override;
    void DeactiveWeapon() override;
    void ShowHitOnLocalPlayer(GameManager& battle) const override;
    void ShowStain(NetworkPlayer& victim, bool isRider, Vector3 at) const override;

protected:
    void PrepareShot(Projectile& shot) override { shot.SetHitAndDisable(true); }
    void OnPullEnd() override;
    void OnThrown() override;

private:
    void PlayTomato(const char* clip) const;
};

class ChainGrenadeLauncher : public GrenadeLauncher {
public:
    Ref<ClipPlayer> readyEffect;  // pinObject is hidden when its clip ends
    Ref<Object> pinObject;
    FIELDS(readyEffect, pinObject)

    void Idle() override;
    void Ready() override;
    void Reload() override;
    void DeactiveWeapon() override;

protected:
    void OnThrown() override;
    bool StretchesClips() const override { return false; }

private:
    void PullPin();
};

// -- projectiles

class Grenade : public Projectile {
public:
    float m_effectiveRange = 50;  // horizontal
    float m_fireForceMultiply = CommonDefine::THROW_FORCE, m_upForceMultifly = CommonDefine::THROW_LIFT;
    Ref<Object> m_shadowTrans;  // its shadow on the ground
    bool m_isPoison = false;    // its blast does no damage
    Ref<AudioClip> m_audioExplosion;
    FIELDS(m_effectiveRange, m_fireForceMultiply, m_upForceMultifly, m_shadowTrans, m_isPoison, m_audioExplosion)

protected:
    void OnFire(Vector3 direction) override;
    void OnWake() override;
    void OnLateFrame() override;
    Vector3 Land(Collider& other);  // stops and hides it, and returns its position
    void PlayExplosion() const;
    void HitDirectly(Collider& other, CollisionType kind, CommonDefine::eDebuff debuff);
    struct Blast {
        bool damageGrowsOutward = false;  // more damage at a greater distance; the server ignores it
        bool hitsStuckBombs = false;      // also hits stuck bombs, which makes them stronger
    };
    void WideExplosion(Vector3 at, CommonDefine::eDebuff debuff, const Blast& blast);
};

class TomatoGrenade : public Grenade {
protected:
    void TriggerEnterImpl(Collider& other, CollisionType kind) override;
};
class OilDrop : public Grenade {
protected:
    void TriggerEnterImpl(Collider& other, CollisionType kind) override;
};
class MolotovCocktail : public Grenade {
protected:
    void TriggerEnterImpl(Collider& other, CollisionType kind) override;
};
class ChainGrenade : public Grenade {  // its hits can stun
protected:
    void TriggerEnterImpl(Collider& other, CollisionType kind) override;
};
