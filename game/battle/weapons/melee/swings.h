// Weapons that keep swinging during the touch, and rush their player to the enemy.
#pragma once
#include "game/battle/weapons/launcher.h"

class ParticleSystem;

class SwingWeapon : public Launcher {
public:
    enum class AnimationState { NONE, AIM, SHOOT, RELOAD, COUNT };

    void Idle() override;
    void Pull() override;
    Vector3 OnShoot() override { return Shoot(); }  // silent, because each swing has played its sound
    Vector3 Shoot() override;
    void Reloading(float seconds) override;
    void ActiveWeapon() override;
    void DeactiveWeapon() override;
    bool IsImmediateCrossHair() const override { return true; }
    void ShowAiming(CharacterObject& rider, bool isFirstAim) override;

protected:
    void OnFrame() override;
    void OnPullEnd() override;
    virtual bool CanSwing() const { return true; }
    virtual float BeginAim() = 0;  // this and the next two functions return seconds
    virtual float BeginSwing() = 0;
    virtual float TimeAfterRelease() const = 0;
    virtual void OnSwingFrame() {}
    void Strike();  // one attack, in the view direction

    AnimationState m_animationState{};
    float m_time = 0, m_maxTime = 0;  // elapsed seconds and duration of the current animation state

private:
    void EnterStage(AnimationState stage);
    AnimationState m_saveAnimationState{};  // the last stage that was entered
};

class Axe : public SwingWeapon {
public:
    bool MovesVictim() const override { return true; }

protected:
    void OnRandomClip(int index) const override;  // shows the swing's effect
    void OnPullEnd() override;
    float BeginAim() override;
    float BeginSwing() override;
    float TimeAfterRelease() const override;

private:
    float GetAnimationLength(State state, float seconds) const;
};

// A bat that cracks with each hit that the server counts, and breaks at the last one.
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
    int GetMaxBrokenCount() const;  // hits until it breaks
    void CheckCritical() {}         // no clip calls it yet
    std::string_view UnprotectedHitSound() const override { return "HIT_PUNCH"; }

protected:
    void OnEnable() override;
    bool CanSwing() const override { return !NotUse(); }
    float BeginAim() override;
    float BeginSwing() override;
    float TimeAfterRelease() const override;
    void OnSwingFrame() override;

private:
    int Stack() const;
    void ShowCracks() const;
    void PlayCritical();
};
