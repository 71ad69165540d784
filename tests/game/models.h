// Models and pictures that come in bundles.
#pragma once
#include <filesystem>
#include <functional>

#include "core/pending.h"
#include "game/content/asset_manager.h"
#include "io/files.h"
#include "world/world.h"

// As they are shipped with the game: before the first scene.
inline void ShipBundles(const Path& content, const Path& device) {
    Places::Use(content, device);
    for (const auto& file : std::filesystem::directory_iterator(content / "Android"))
        if (file.path().extension() == ".av")
            AssetManager::Instance().LoadAssetList(AssetManager::ATTACHED, Files::Read(file.path()).value());
}

// And all others, as if the player had fetched them: what the program doesn't bring along lies beside it.
inline void FetchBundles(const Path& content) {
    AssetManager::Instance().SetBaseUrl("file://" + (content / "download").string());
    for (const auto& file : std::filesystem::directory_iterator(content / "download"))
        if (file.path().extension() == ".av")
            AssetManager::Instance().LoadAssetList(AssetManager::FETCHED, Files::Read(file.path()).value());
}

// They are another thread's, and a stepped clock would outrun it: the game's time stands still meanwhile.
inline void WaitForModels(World& world) {
    if (AssetManager::Instance().IsCompleted()) return;
    MainThreadQueue::RunUntil(
        [&] {
            world.Step(0);
            return AssetManager::Instance().IsCompleted();
        },
        60);
}

// Steps a test's world, which may need any models, until something is so.
template <class TestWorld>
bool UntilWithModels(TestWorld& of, const std::function<bool()>& done, float seconds) {
    for (float passed = 0; passed < seconds && !done(); passed += TestWorld::FRAME) {
        WaitForModels(*of.world);
        of.Step();
    }
    return done();
}
