#include "game/devtools/test_weapon_rack.h"

#include "game/devtools/test_models.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"

COMPONENT(TestWeaponRack, Component)

void TestWeaponRack::Next() {
    weaponType = WeaponAfter(weaponType);
    Bring();
}

void TestWeaponRack::Bring() {
    const auto* row = NORQ::ReferenceTable::DataManager::GetRefWeapon(weaponType);
    if (!row) return;
    BringModel(*this, "weapon", row->WeaponAssetID, row->WeaponAssetID, Host(),
               [this, type = row->ID](Ref<Object> one) {
                   const Ref<Weapon> weapon = one->Get<Weapon>();
                   if (!weapon) return one->Destroy();
                   weapon->m_weaponType = CommonDefine::eWeaponType(type);
                   if (!stand) return;
                   if (stand->weapon) stand->weapon->SetActive(false);  // what is hidden is not found
                   stand->FindWeapon();
               });
}
