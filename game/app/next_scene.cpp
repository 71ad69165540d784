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

using Names = std::vector<std::string>;

static constexpr double LONGEST_WAIT = 10;  // real seconds: whatever comes later is shown when it does

// Of one rider, as he is seen from outside.
template <class Item>
static void AddModels(Names& names, const std::vector<Item>& items) {
    for (const Item& item : items) {
        const std::string model = EquipmentManager::GetAssetID(item.ID);
        if (model.empty()) continue;
        if (item.Slot == EEquipSlot::Weapon1) names.push_back(CommonDefine::InOthersHands(model));
        if (item.Slot == EEquipSlot::Vehicle || item.Slot == EEquipSlot::Helmet || item.Slot == EEquipSlot::Armor)
            names.push_back(model);
    }
}

namespace {
struct Wishes {
    SaveFlag holder = SaveFlag::Ingame;
    Names models;
    std::string picture;  // "": none
};
}  // namespace

static Wishes OfLobby() {
    const AccountManager& account = AccountManager::Instance();
    const CRefArena* arena =
        DataManager::GetRefArena(account.SelectedArenaID ? account.SelectedArenaID : account.MaxUnlockArenaID);
    Wishes wishes{SaveFlag::Global, {}, arena ? Format("IconArena^{0}", arena->MainAssetID) : ""};
    AddModels(wishes.models, EquipmentManager::Instance().GetListMyBattleEquipInfos());
    const auto isToFetch = [](const std::string& name) { return !AssetManager::Instance().IsPreCached(name); };
    std::erase_if(wishes.models, isToFetch);  // no download keeps anybody from his home
    if (isToFetch(wishes.picture)) wishes.picture.clear();
    return wishes;
}

static Wishes OfLesson() {
    Wishes wishes;
    AddModels(wishes.models, QueltoNetwork::CreateDummyEquipInfos({}));
    return wishes;
}

static Wishes OfBattle() {
    const QueltoNetwork& network = QueltoNetwork::Instance();
    Wishes wishes;
    wishes.models = {BackGroundManager::NameOfGround(AccountManager::Instance().SelectedArenaID)};
    for (const CJoinedBattlePlayerInfo& one : network.PlayerList)
        if (one.Team == network.TEAM) AddModels(wishes.models, one.EquipInfos);
    return wishes;
}

static Wishes Of(std::string_view scene) {
    if (scene == "main") return OfLobby();
    if (scene == "tutorial") return OfLesson();
    return scene == "game" ? OfBattle() : Wishes();
}

Routine OpenScene(Ref<Component> screen, std::string scene) {
    AssetManager& assets = AssetManager::Instance();
    const Wishes wishes = Of(scene);
    const delegateGameObjectLoading model(&*screen, [](bool, const std::string&, Ref<Object>) {});
    for (const std::string& name : wishes.models)
        assets.LoadGameObject(name, wishes.holder, model, AssetManager::WITH_SCRIPTS, AssetManager::FIRST);
    const delegateImageLoading picture(&*screen, [](bool, const std::string&, Ref<Texture>) {});
    if (!wishes.picture.empty()) assets.LoadImage(wishes.picture, wishes.holder, picture, AssetManager::FIRST);

    const double end = WorldClock().real + LONGEST_WAIT;
    const auto isOnItsWay = [&assets](const std::string& name) { return assets.IsOnItsWay(name); };
    while (WorldClock().real < end && (isOnItsWay(wishes.picture) || std::ranges::any_of(wishes.models, isOnItsWay)))
        co_await NextFrame();
    World::Current().LoadScene(scene);
}
