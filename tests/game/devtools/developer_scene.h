// Opens a developers' scene like ./play --scene does: without title and login.
#pragma once
#include "game/refdata/data_manager.h"
#include "tests/game/built_content.h"
#include "tests/game/lobby_world.h"
#include "tests/game/look.h"
#include "tests/game/models.h"
#include "ui/interface.h"
#include "ui/testing.h"

// Points the game at the built content and the device's folder, drops the reference tables loaded
// so far, attaches the interface and then loads the named scene, if there is one. Tests look up
// components, tap buttons and let time pass through it. Run is an Until whose condition never
// holds, so it lasts for the full time.
class DeveloperScene : public LastingContent, public LobbyWorld {
public:
    explicit DeveloperScene(const std::string& scene = {}) {
        DataFolders::Use(BuiltContent::Folder(), device.folder);
        NORQ::ReferenceTable::DataManager::Instance().Clear();
        Interface::Attach(*world);
        // Drops what the setup logged, so that a test's check of the log covers the scene alone.
        log.clear();
        if (!scene.empty()) Open(scene);
    }
    void Open(const std::string& scene) {
        world->LoadScene(scene);
        Run(3 * FRAME);
    }
    template <class T>
    Ref<T> Find() {
        Ref<T> found = world->Find<T>();
        EXPECT_TRUE(found);
        return found;
    }
    bool Until(const std::function<bool()>& isDone, float seconds) { return UntilWithModels(*this, isDone, seconds); }
    void Run(float seconds) {
        Until([] { return false; }, seconds);
    }
    bool Tap(const std::string& button) { return touch.Tap(world->Find(button)); }
    TouchSimulator touch;
};
