// Brings one weapon after the other out of its bundle to the stand.
#pragma once
#include "game/devtools/test_weapon.h"

class TestWeaponRack : public Component {
public:
    Ref<TestWeapon> stand;
    int32_t weaponType = 1000000;
    FIELDS(stand, weaponType)
    OPERATIONS(Next)

    void Next();

protected:
    void OnStart() override { Bring(); }

private:
    void Bring();
};
