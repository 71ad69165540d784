// A boxing glove on a spring: flies to the enemy and back to its owner.
#pragma once
#include "game/battle/weapons/launcher.h"
#include "game/battle/weapons/projectile.h"

class SpringPunchLauncher : public Launcher {
public:
    Ref<AudioClip> audioReturn, audioCatch;
    FIELDS(audioReturn, audioCatch)

    void Idle() override;
    Vector3 Shoot() override;
    void Reloading(float seconds) override;
    void Cancel() override;
    void ShowHitOnLocalPlayer(GameManager& battle) const override;
    bool MovesVictim() const override { return true; }
    std::string_view UnprotectedHitSound() const override { return "HIT_PUNCH"; }
    void SetRotation(Vector3 angles) override { m_rotation = FromAngles(angles); }
    void DeactiveWeapon() override;
    Quaternion ProjectileRotation() const { return m_rotation; }

private:
    void OnGloveReturned();
    Quaternion m_rotation{1, 0, 0, 0};
};

class SpringPunch : public Projectile {
public:
    enum class Step { None, Send, Recall, Count };
    // MAX_RANGE is the length of the extended spring. The flight out takes 1 / TIME_SPEED seconds.
    static constexpr float MAX_RANGE = 400, TIME_SPEED = 4;

    Ref<ClipPlayer> animation;  // moves the glove; may be null
    Ref<AudioClip> m_audioStun;
    FIELDS(animation, m_audioStun)
    Callback<> onEnd;

    void SetCollisionData(float position, float scale);

protected:
    void OnFire(Vector3 direction) override;
    void OnFrame() override {}
    void OnLateFrame() override;
    void TriggerEnterImpl(Collider& other, CollisionType kind) override;

private:
    Routine coPlayAnimation();
    static bool CanHit(const Collider& other);
    Collider& ChooseTarget(Collider& touched) const;
    void Recall();
    void HitPlayer(Collider& other, CollisionType kind);
    void HitObstacle(Collider& other, CollisionType kind);
    void Finish();

    Vector3 m_initPosition{0, 0, 0};  // relative to the owner
    float m_startPosition = 0, m_startScale = 0, m_positionValue = 0, m_scaleValue = 0;
    float m_time = 0;  // progress of the flight out or back, 0 to 1
    Step m_step = Step::None;
    bool m_isSpringCollision = false, m_isLandCollision = false, m_isPlayAnimation = false;
};
