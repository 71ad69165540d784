// Loads one weapon after the other and puts it on the stand.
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
    void OnStart() override { LoadWeapon(); }

private:
    void LoadWeapon();
};
