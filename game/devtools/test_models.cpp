/*
 * Shows models and steps through weapons for test scenes. AddModel returns before its model is
 * shown and reports through a callback, while WeaponAfter answers at once from the reference
 * table.
 */
#include "game/devtools/test_models.h"

#include <algorithm>
#include <vector>

#include "core/flag.h"
#include "game/content/asset_loading.h"
#include "game/foundation/utility_objects.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"

void AddModel(Component& owner, const std::string& slot, const std::string& bundle, const std::string& name,
              Ref<Object> parent, std::function<void(Ref<Object>)> onShown) {
    const auto onLoaded = [onShown = std::move(onShown)](bool isPlaceholder, Ref<Object> model, Ref<Object> target) {
        // Without a real model and a parent nothing is copied, and onShown isn't called.
        if (isPlaceholder || !model || !target) return;
        const Ref<Object> copy = model->Copy(target);
        Utility::Reset(copy);
        copy->SetActive(true);
        onShown(copy);
    };
    owner.Restart(slot, Utility::CoLoadAssetIngame(bundle + "^" + name, parent, BLOCKING, {&owner, onLoaded}));
}

int32_t WeaponAfter(int32_t weaponType) {
    std::vector<int32_t> weaponTypes;
    for (const auto& row : NORQ::ReferenceTable::DataManager::DicRefWeapon())
        if (row.WeaponType != int(CommonDefine::eWeaponAttackType::CONSUMABLE)) weaponTypes.push_back(row.ID);
    // With no weapon to choose from, the caller keeps its current one.
    if (weaponTypes.empty()) return weaponType;
    const auto found = std::ranges::find(weaponTypes, weaponType);
    // With IDs 3, 5 and 9, 5 gives 9, while 9 and the unlisted 4 both give 3. The end is tested
    // first, because found + 1 is invalid there.
    return found == weaponTypes.end() || found + 1 == weaponTypes.end() ? weaponTypes.front() : found[1];
}
