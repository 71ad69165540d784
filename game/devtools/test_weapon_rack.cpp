/*
 * Loads the model of one weapon type after the other for the stand. The stand isn't given the
 * model: its old weapon is hidden, and FindWeapon then searches the world for the new one.
 */
#include "game/devtools/test_weapon_rack.h"

#include "game/devtools/test_models.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"

COMPONENT(TestWeaponRack, Component)

void TestWeaponRack::Next() {
    weaponType = WeaponAfter(weaponType);
    LoadWeapon();
}

void TestWeaponRack::LoadWeapon() {
    const auto* row = NORQ::ReferenceTable::DataManager::GetRefWeapon(weaponType);
    if (!row) return;
    AddModel(*this, "weapon", row->WeaponAssetID, row->WeaponAssetID, Host(),
             [this, type = row->ID](Ref<Object> model) {
                 const Ref<Weapon> weapon = model->Get<Weapon>();
                 if (!weapon) return model->Destroy();
                 // Must precede FindWeapon, which reads the type to look up the weapon's rows.
                 weapon->m_weaponType = CommonDefine::eWeaponType(type);
                 if (!stand) return;
                 if (stand->weapon) stand->weapon->SetActive(false);  // FindWeapon ignores hidden weapons
                 stand->FindWeapon();
             });
}
