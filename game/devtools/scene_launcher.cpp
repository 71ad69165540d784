/*
 * Prepares the shared managers when the scene wakes: tables, audio, bundle lists and finally a
 * default arena. It keeps no state of its own; the results stay in the singletons.
 */
#include "game/devtools/scene_launcher.h"

#include <filesystem>

#include "game/content/asset_manager.h"
#include "game/content/resource_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/presentation/audio_manager.h"
#include "game/presentation/sound/audio_mixer_manager.h"
#include "game/refdata/data_manager.h"
#include "io/files.h"

COMPONENT(SceneLauncher, Component)

using NORQ::ReferenceTable::DataManager;

static constexpr int32_t FIRST_ARENA_ID = 101;

static void LoadShippedBundleLists() {
    const Path folder = DataFolders::Get().content / NameOf(AssetDefines::GetOSType());
    // With an error code, a folder that can't be opened yields an empty range instead of an
    // exception, so the scene starts without shipped lists.
    std::error_code ignoredError;
    for (const auto& file : std::filesystem::directory_iterator(folder, ignoredError))
        if (file.path().extension() == ".av")
            if (const auto list = Files::Read(file.path()))
                AssetManager::Instance().LoadAssetList(AssetManager::ATTACHED_LIST, *list);
}

void SceneLauncher::OnWake() {
    (void)DataManager::Instance().Load(&ResourceManager::GetCacheData);
    AudioManager::Instance().Init();
    AudioMixerManager::Instance().Init();
    LoadShippedBundleLists();
    int32_t& arena = AccountManager::Instance().SelectedArenaID;
    // 0 counts as no selection; an arena chosen earlier is kept.
    if (arena == 0) arena = FIRST_ARENA_ID;
}
