// A hammer that flies back: the weapon loads only when it is near again.
#pragma once
#include "game/battle/weapons/launcher.h"
#include "game/battle/weapons/projectile.h"

class Mjollnir : public Launcher {
public:
    Ref<AudioClip> flySound, catchSound;  // of the way back
    float delayCatchSound = 0;            // seconds from the end of the latter to the catch
    FIELDS(flySound, catchSound, delayCatchSound)

    void Idle() override;
    Vector3 Shoot() override;
    void PostFire(float delay, bool isRandom, Done done) override;
    void OnReload() override { EnableRifleUI(true); }
    void Reload() override {}
    void StartReturn(float flightTime);
    void Return(float startTime);  // seconds into its reload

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
    float reloadDistance = 200, hideDistance = 30;  // from the hand: the weapon loads; it has arrived
    Ref<AudioClip> shotSound, returnSound;
    FIELDS(rotationAnimation, isActiveDamage, trailObject, shotTrailPosition, returnTrailPosition, returnRotation,
           reloadDistance, hideDistance, shotSound, returnSound)
    Callback<float> onReturn, onStartReturn;

    using Projectile::Fire;
    void Fire(Vector3 direction, CommonDefine::eWeaponType type, int level, int serverWeaponID, int damage,
              CommonDefine::eCombatType slot) override;
    Vector3 ReturnPosition() const;  // beside its owner, wherever he is

protected:
    void OnFrame() override;
    void TriggerEnterImpl(Collider& met, CollisionType kind) override;

private:
    void TurnBack();
    void BeginReturn();
    void FlyBack();
    void LetWeaponsChange(bool on) const;

    Step m_step = Step::NONE;
    float m_time = 0, m_maxTime = 0;  // of the way back
    Vector3 m_hitPosition{0, 0, 0};
    bool m_isCallback = false;
};
