#include "game/app/next_scene.h"

#include <algorithm>
#include <vector>

#include "core/text.h"
#include "game/battle/back_ground_manager.h"
#include "game/content/asset_manager.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/equipment_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/common_define.h"
#include "world/component.h"
#include "world/world.h"

using AssetNames = std::vector<std::string>;

static constexpr double LONGEST_WAIT = 10;  // real seconds; then the scene opens without the missing assets

// Adds the models of vehicle, helmet, armour and the weapons in the given slots.
template <class Item>
static void AddModels(AssetNames& names, const std::vector<Item>& items,
                      std::initializer_list<EEquipSlot> weaponSlots = {EEquipSlot::Weapon1}) {
    for (const Item& item : items) {
        const std::string modelName = EquipmentManager::GetAssetID(item.ID);
        if (modelName.empty()) continue;
        if (std::ranges::count(weaponSlots, item.Slot)) names.push_back(CommonDefine::ThirdPersonModel(modelName));
        if (item.Slot == EEquipSlot::Vehicle || item.Slot == EEquipSlot::Helmet || item.Slot == EEquipSlot::Armor)
            names.push_back(modelName);
    }
}

namespace {
struct SceneAssets {
    SaveFlag saveFlag = SaveFlag::Ingame;
    AssetNames modelNames, pictureNames;
};
}  // namespace

static SceneAssets LobbyAssets() {
    const AccountManager& account = AccountManager::Instance();
    const CRefArena* arena =
        DataManager::GetRefArena(account.SelectedArenaID ? account.SelectedArenaID : account.MaxUnlockArenaID);
    // The popups that open first may show any chest. The bundle of this one has the pictures of all.
    SceneAssets content{SaveFlag::Global, {}, {"IconChest^ChestWood"}};
    if (arena) content.pictureNames.push_back(Format("IconArena^{0}", arena->MainAssetID));
    // The character holds the weapon that arrives last. If the thrown one had to be loaded, it would replace the first.
    AddModels(content.modelNames, EquipmentManager::Instance().GetListMyBattleEquipInfos(),
              {EEquipSlot::Weapon1, EEquipSlot::ThrowWeapon});
    const auto needsDownload = [](const std::string& name) { return !AssetManager::Instance().IsPreCached(name); };
    for (AssetNames* names : {&content.modelNames, &content.pictureNames})
        std::erase_if(*names, needsDownload);  // the lobby opens without waiting for downloads
    return content;
}

static SceneAssets TutorialAssets() {
    SceneAssets content;
    AddModels(content.modelNames, QueltoNetwork::CreateDummyEquipInfos({}));
    return content;
}

static SceneAssets BattleAssets() {
    const QueltoNetwork& network = QueltoNetwork::Instance();
    SceneAssets content;
    content.modelNames = {BackGroundManager::NameOfGround(AccountManager::Instance().SelectedArenaID)};
    for (const CJoinedBattlePlayerInfo& info : network.PlayerList)
        if (info.Team == network.TEAM) AddModels(content.modelNames, info.EquipInfos);
    return content;
}

static SceneAssets AssetsOf(std::string_view scene) {
    if (scene == "main") return LobbyAssets();
    if (scene == "tutorial") return TutorialAssets();
    return scene == "game" ? BattleAssets() : SceneAssets();
}

Routine OpenScene(Ref<Component> screen, std::string scene) {
    AssetManager& assets = AssetManager::Instance();
    const SceneAssets content = AssetsOf(scene);
    const delegateGameObjectLoading ignoreModel(&*screen, [](bool, const std::string&, Ref<Object>) {});
    for (const std::string& name : content.modelNames)
        assets.LoadGameObject(name, content.saveFlag, ignoreModel, AssetManager::WITH_SCRIPTS, AssetManager::FIRST);
    const delegateImageLoading ignoreImage(&*screen, [](bool, const std::string&, Ref<Texture>) {});
    for (const std::string& name : content.pictureNames)
        assets.LoadImage(name, content.saveFlag, ignoreImage, AssetManager::FIRST);

    const double end = WorldClock().realNow + LONGEST_WAIT;
    const auto isFetching = [&assets](const std::string& name) { return assets.IsFetching(name); };
    while (WorldClock().realNow < end && (std::ranges::any_of(content.pictureNames, isFetching) ||
                                          std::ranges::any_of(content.modelNames, isFetching)))
        co_await NextFrame();
    World& world = World::Current();
    if (!world.WillLoadScene()) world.LoadScene(scene);  // a log-out in this frame leads to the title
}
