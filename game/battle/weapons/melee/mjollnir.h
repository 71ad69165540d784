// A hammer that flies back. The weapon reloads only when the hammer is near again.
#pragma once
#include "game/battle/weapons/launcher.h"
#include "game/battle/weapons/projectile.h"

class Mjollnir : public Launcher {
public:
    Ref<AudioClip> flySound, catchSound;  // played on the way back
    float delayCatchSound = 0;            // seconds from the end of catchSound to the catch
    FIELDS(flySound, catchSound, delayCatchSound)

    void Idle() override;
    Vector3 Shoot() override;
    using Launcher::PostFire;
    void PostFire(float delay, RandomClip isRandom, OnDone onDone) override;
    void OnReload() override {}  // the returning hammer starts the reload
    void Reload() override {}
    void Cancel() override;
    std::string_view HitSound() const override { return "HIT_MJOLLNIR"; }
    void StartReturn(float flightTime);
    void Return(float startTime);  // starts the reload, but skips its first `startTime` seconds

private:
    void PlayReloadSound(Ref<AudioClip> clip, float delay);
};

class MjollnirBullet : public Projectile {
public:
    enum class Step { NONE, SHOT, HIT, RETURN, ARRIVAL, COUNT };

    Ref<ClipPlayer> rotationAnimation;
    bool isActiveDamage = false;
    Ref<Object> trailObject;
    Vector3 shotTrailPosition{0, 0, 0}, returnTrailPosition{0, 0, 0}, returnRotation{0, 0, 0};
    // Distances from the returning hammer to its owner at which the reload begins, and at which the hammer disappears.
    float reloadDistance = 200, hideDistance = 30;
    Ref<AudioClip> shotSound, returnSound;
    FIELDS(rotationAnimation, isActiveDamage, trailObject, shotTrailPosition, returnTrailPosition, returnRotation,
           reloadDistance, hideDistance, shotSound, returnSound)
    Callback<float> onReturn, onStartReturn;

    Vector3 ReturnPosition() const;  // next to the owner's current position
    bool LocksWeapon() const override { return true; }

protected:
    void OnFire(Vector3 direction) override;
    void OnFrame() override;
    void TriggerEnterImpl(Collider& other, CollisionType kind) override;

private:
    void EndOutwardFlight();
    void BeginReturn();
    void FlyBack();

    Step m_step = Step::NONE;
    float m_time = 0, m_maxTime = 0;  // elapsed seconds and duration of the flight back
    Vector3 m_hitPosition{0, 0, 0};
    bool m_isCallback = false;
};
