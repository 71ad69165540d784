// A weapon that is raised instead of fired. After some seconds it is lowered and has to cool down.
#pragma once
#include "game/battle/weapons/weapon.h"
#include "physics/physics.h"

class Shield : public Weapon {
public:
    Ref<ClipPlayer> effectAnimation;  // has the clips "Shield_On", "Shield_Hit" and "break"
    Ref<Collider> meshCollider;
    Ref<Object> enableEffect, whiteObject;  // enableEffect: shown while raised
    FIELDS(effectAnimation, meshCollider, enableEffect, whiteObject)

    using Weapon::Init;
    void Init(const NORQ::ReferenceTable::CRefShield* row, const NORQ::ReferenceTable::CRefShieldLVup* level);
    float MaxCollTime() const { return m_maxCoolTime; }  // seconds
    void Refresh();                                      // shows it undamaged, with collider off
    void EnableEffect(bool on);
    void EnableCollider(bool on);
    float PlayBrokenAnimation();  // returns its length in seconds

    bool IsPossible() const override;
    void Ready() override;
    void Idle() override;
    void Cancel() override;
    int Damage() override;
    void ActiveWeapon() override;
    void DeactiveWeapon() override;

private:
    Routine CoHolding();
    float m_maxHoldingTime = 0, m_maxCoolTime = 0;
};
