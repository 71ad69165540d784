// Makes the game's bundles available to tests, and waits until models are loaded.
#pragma once
#include <filesystem>
#include <functional>
#include <stdexcept>

#include "core/pending.h"
#include "game/content/asset_manager.h"
#include "io/files.h"
#include "io/http.h"
#include "world/world.h"

// Makes the bundles that are installed with the game available. `device`: a folder for the files that the game saves.
// Call it before the first scene.
inline void AddInstalledBundles(const Path& content, const Path& device) {
    DataFolders::Use(content, device);
    for (const auto& file : std::filesystem::directory_iterator(content / "Android"))
        if (file.path().extension() == ".av")
            AssetManager::Instance().LoadAssetList(AssetManager::ATTACHED_LIST, Files::Read(file.path()).value());
}

// Makes the other bundles available as downloads, from a local folder.
inline void AddDownloadableBundles(const Path& content) {
    AssetManager::Instance().SetBaseUrl("file://" + (content / "download").string());
    for (const auto& file : std::filesystem::directory_iterator(content / "download"))
        if (file.path().extension() == ".av")
            AssetManager::Instance().LoadAssetList(AssetManager::DOWNLOADED_LIST, Files::Read(file.path()).value());
}

// Waits until all files that have been requested so far are read, and runs the work that follows from that.
inline void FinishReading() {
    const Pending<HttpResponse> last = Http::Start({"file:///"});  // files are read in turn: this one is the last
    MainThreadQueue::RunUntil([&] { return last.Done(); }, 60);
    MainThreadQueue::RunUntil([] { return !MainThreadQueue::Run(); }, 60);
}

// Waits until another thread has loaded all models. The game's time doesn't advance meanwhile. The number of steps is
// the same on each machine, because some things change with each step, however short it is.
inline void WaitForModels(World& world) {
    if (AssetManager::Instance().IsCompleted()) return;
    const auto isLoaded = [&] {
        FinishReading();
        world.Step(0);
        return AssetManager::Instance().IsCompleted();
    };
    if (!MainThreadQueue::RunUntil(isLoaded, 60)) throw std::runtime_error("models are still loading after 60 s");
}

// Steps a test's world until `isDone` returns true or the time is over. Waits for models before each step.
template <class TestWorld>
bool UntilWithModels(TestWorld& testWorld, const std::function<bool()>& isDone, float seconds) {
    for (float elapsed = 0; elapsed < seconds && !isDone(); elapsed += TestWorld::FRAME) {
        WaitForModels(*testWorld.world);
        testWorld.Step();
    }
    return isDone();
}
