// Runs the whole program without a window, together with a practice server, and simulates touches.
#pragma once
#include <gtest/gtest.h>

#include "core/log.h"
#include "core/pending.h"
#include "game/connection/network_manager.h"
#include "game/content/client_version.h"
#include "game/foundation/json_file.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/shop_manager.h"
#include "game/refdata/data_manager.h"
#include "game/screens/panel_common_popup.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "io/preferences.h"
#include "io/settings.h"
#include "practice/practice_server.h"
#include "render/render.h"
#include "services/local.h"
#include "services/services.h"
#include "tests/game/built_content.h"
#include "tests/game/lobby_state.h"
#include "tests/platform/free_port.h"
#include "tests/platform/scratch.h"
#include "tests/platform/until.h"
#include "ui/interface.h"
#include "ui/testing.h"
#include "ui/texts.h"
#include "world/world.h"

// Gives each test a fresh device folder, a practice server, local services and a world, and drives
// them by hand. Nothing moves by itself: a test loads a scene, then calls Step, PassTime or one of
// the Until methods to run frames, and acts through touches. Restart rebuilds just the world and
// touches, so files, server settings and service logins carry over into the next start.
class StartWorld : public testing::Test {
protected:
    StartWorld() {
        // The folders come first because StartServer reads the content path from them. The
        // settings must be in use before the server overrides some of them.
        DataFolders::Use(BuiltContent::Folder(), device.folder);
        Settings::Use("settings/practice.json");
        StartServer();
        services = &Services::UseNewLocalServices();
        CompleteTutorial();
        Begin();
    }
    ~StartWorld() override { End(); }

    void StartServer() {
        // The old server must be gone before the new one is built, as both use the same port and
        // folder. Assigning alone would construct the new one first.
        server.reset();
        server = std::make_unique<PracticeServer>(device.folder / "server", DataFolders::Get().content, port.number);
        Settings::Override(server->ClientSettings());
    }
    // Without this, the game starts with the tutorial instead of the lobby.
    void CompleteTutorial() {
        const Value::Record steps{{"step1", true}, {"step2", true}, {"step3", true}, {"step4", true}};
        EXPECT_TRUE(JsonFile("tutorial_new").Save([=] { return steps; }));
    }
    // Ends the program and starts it again on the same device.
    void Restart() {
        End();
        Begin();
    }

    void Step(float seconds = 1 / 60.f) {
        // Work queued for the main thread runs before the frame, so the frame already sees its
        // results.
        MainThreadQueue::Run();
        world->Step(seconds);
    }
    bool Until(const std::function<bool()>& isDone, float seconds = 60) { return ::Until(*world, isDone, seconds); }
    bool UntilScene(std::string_view scene) {
        return Until([&] { return world->SceneName() == scene; });
    }
    void PassTime(float seconds) {  // advances game time as fast as possible
        // Rounds up to half seconds: 29 gives 58 frames, and 0.7 would give two frames, a full
        // second.
        for (; seconds > 0; seconds -= 0.5f) Step(0.5f);
    }

    // -- notices
    Ref<PanelCommonPopup> Notice() {
        const Ref<PanelCommonPopup> popup = UIPopupPanelManager::Instance().panelCommonPopup();
        // A popup that exists but is hidden counts as no notice.
        return popup && popup->IsActive() ? popup : Ref<PanelCommonPopup>();
    }
    bool UntilNotice() {
        return Until([&] { return bool(Notice()); });
    }
    std::string NoticeText() { return Notice() ? Notice()->m_NoticeLabel->text : "(no notice)"; }
    // Presses a button of the notice, such as "m_CenterOkBtn".
    void TapNotice(std::string_view button) {
        ASSERT_TRUE(Notice());
        ASSERT_TRUE(touch->Tap(FindByField(Notice(), button))) << button;
    }

    // Declared first and thus destroyed last, after the server and world that use its files.
    TemporaryDataFolder device;
    const BuiltContent content;
    const FreePort port;  // the server keeps its port when it restarts
    std::unique_ptr<PracticeServer> server;
    LocalServices* services = nullptr;
    std::unique_ptr<World> world;
    std::unique_ptr<TouchSimulator> touch;

private:
    void Begin() {
        world = std::make_unique<World>();
        Render::Attach(*world);
        Interface::Attach(*world);
        touch = std::make_unique<TouchSimulator>();
    }
    void End() {
        // Undoes Begin in reverse. The connection is closed while the world still exists, and the
        // shared state that outlives the world is cleared last, so the next Begin doesn't inherit
        // it.
        touch.reset();
        CNetworkManager::Instance().Dispose();
        world.reset();
        ResetLobby();
        DataManager::Instance().Clear();
    }
};
