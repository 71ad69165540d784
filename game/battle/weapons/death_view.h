// The weapon of players who can't use any other. It is always usable and does nothing.
#pragma once
#include "game/battle/weapons/weapon.h"

class DeathView : public Weapon {
public:
    bool IsPossible() const override { return true; }
    void Idle() override { m_state = State::IDLE; }
    void Pull() override {}
    Vector3 Shoot() override { return {}; }
    void Reload() override {}
    void Cancel() override {}

protected:
    void OnStart() override {}
};
