// Base of most weapons: idles, draws, holds, and shoots when the touch is released.
#pragma once
#include "game/battle/weapons/weapon.h"

class Launcher : public Weapon {
public:
    void Idle() override;
    void Pull() override;  // plays the clip that draws the weapon; after it, the weapon shoots when the touch ends

protected:
    virtual void OnPullEnd();
    void ShowShell(bool on) const;   // the ejected shell and the muzzle flash, which belong to the arm
    void HoldInHand(bool on) const;  // moves m_object to the arm or back to the weapon
    void CountUse(float seconds);    // counts a use, then reloads or changes weapons
    Ref<Object> Muzzle() const;      // m_aimCenter, or the camera if that is null; null without a camera
};
