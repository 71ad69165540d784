// Weapons that go on striking while the thumb holds, and carry their rider to the enemy.
#pragma once
#include "game/battle/weapons/launcher.h"

class ParticleSystem;

class SwingWeapon : public Launcher {
public:
    enum class AnimationState { NONE, AIM, SHOOT, RELOAD, COUNT };

    void Idle() override;
    void Pull() override;
    Vector3 OnShoot() override { return Shoot(); }  // each swing sounds by itself
    Vector3 Shoot() override;
    void Reloading(float seconds) override;
    void ActiveWeapon() override;
    void DeactiveWeapon() override;
    bool IsImmediateCrossHair() const override { return true; }
    void ShowAiming(CharacterObject& rider, bool isFirst) override;

protected:
    void OnFrame() override;
    void Drawn() override;
    virtual bool CanSwing() const { return true; }
    virtual float BeginAim() = 0;  // these three: how long it takes
    virtual float BeginSwing() = 0;
    virtual float Rest() const = 0;  // after the thumb has been lifted
    virtual void AfterStep() {}
    void Strike();  // one blow

    AnimationState m_animationState{};
    float m_time = 0, m_maxTime = 0;  // of the stage at work

private:
    void Enter(AnimationState stage);
    AnimationState m_saveAnimationState{};  // whose beginning is over
};

class Axe : public SwingWeapon {
public:
    bool IsBlow() const override { return true; }

protected:
    void OnRandomClip(int index) const override;  // of its swings
    void Drawn() override;
    float BeginAim() override;
    float BeginSwing() override;
    float Rest() const override;

private:
    float GetAnimationLength(State state, float seconds) const;
};

// Cracks with every hit that the server counts, and bursts over the last one.
class BaseballBat : public SwingWeapon {
public:
    Ref<Object> broken1, broken2, broken3, brokenFinal, bat;
    Ref<ParticleSystem> ptcbrokenFinal;
    FIELDS(broken1, broken2, broken3, brokenFinal, bat, ptcbrokenFinal)
    OPERATIONS(CheckCritical)

    void Idle() override;
    void Reloading(float seconds) override;
    void Preparing(float seconds) override;
    void ActiveWeapon() override;
    void DeactiveWeapon() override;
    int GetMaxBrokenCount() const;  // hits that it takes
    void CheckCritical() {}         // its clips may call
    std::string_view BareSound() const override { return "HIT_PUNCH"; }

protected:
    void OnEnable() override;
    bool CanSwing() const override { return !NotUse(); }
    float BeginAim() override;
    float BeginSwing() override;
    float Rest() const override;
    void AfterStep() override;

private:
    int Stack() const;
    void ShowCracks() const;
    void PlayCritical();
};
