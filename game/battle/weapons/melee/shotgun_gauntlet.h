// A fist that hits several times per punch, at moments that the punch's animation sets.
#pragma once
#include <vector>

#include "game/battle/weapons/launcher.h"
#include "game/battle/weapons/projectile.h"

class ShotgunGauntlet : public Launcher {
public:
    Ref<AudioClip> m_axeReady;
    std::vector<Ref<Object>> m_hitEffect;  // one per hit
    Ref<ClipPlayer> shotEffect;
    FIELDS(m_axeReady, m_hitEffect, shotEffect)
    OPERATIONS(OnDamage, OnKnockBackDamage)  // the clip of the punch calls them

    void Idle() override;
    void Pull() override;
    Vector3 Shoot() override;
    void Reloading(float seconds) override;
    void Cancel() override;
    void ActiveWeapon() override;
    void DeactiveWeapon() override;
    bool IsPossible() const override { return true; }
    void OnDamage();
    void OnKnockBackDamage();

private:
    bool PrepareShot();  // prepares m_projectile, or a new one if it is gone
    void OnHit(int index);
    void ShowShotEffect(bool on) const;
    void HideSwingEffect() const;

    Ref<Projectile> m_projectile;
    int m_value = 0;  // index of the next hit
};
