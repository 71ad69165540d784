/*
 * Names the layers that count as targets, finds prefab templates by their converted asset ID, and
 * gives access to the cache folder.
 */
#include "game/foundation/common_resources.h"

#include "game/rules/common_define.h"
#include "world/template.h"

LayerMask CommonDefine::TargetLayer() {
    return Layers::Mask({"EnemyPlayerHead", "EnemyPlayer", "Enemies", "ShieldEnemy", "SupplyBox"});
}

Ref<Object> CommonDefine::GetResourceObject(std::string_view assetID, bool isWeapon, bool isFirstPerson) {
    return FindTemplate("Prefab/" + ConvertAssetID(assetID, isWeapon, isFirstPerson));
}

const Path& CommonDefine::GetStoragePath() { return DataFolders::Get().cache; }
