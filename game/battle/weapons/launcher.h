// What most weapons have in common that send off one thing and then wait: rest, pull, hold.
#pragma once
#include "game/battle/weapons/weapon.h"

class Launcher : public Weapon {
public:
    void Idle() override;
    void Pull() override;  // until its clip is over; then whoever lets go shoots

protected:
    virtual void Drawn();
    void ShowShell(bool on) const;   // and the flash, beside the arm
    void HoldInHand(bool on) const;  // m_object: in the rider's hand, or below the weapon
    void AfterUse(float seconds);    // one use less, then reload or another weapon
    Ref<Object> Muzzle() const;      // of the own weapon; none without a view to aim by
};
