// Runs the server and the game as ./play starts them, without a display.
#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/file.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <thread>

#include "game/foundation/json_file.h"
#include "io/files.h"
#include "io/json.h"
#include "tests/game/built_content.h"
#include "tests/journey/journey.h"
#include "tests/platform/free_port.h"
#include "tests/platform/program.h"
#include "tests/platform/scratch.h"

namespace {

// Starts programs and scripts as separate processes in a temporary folder and judges them from
// outside, by their files, locks and output. Until polls in real time and asks once more after the
// deadline, so its condition must bear repeated calls. Files of tap commands play the game, and
// HideDisplay must run before the game starts, because a new process inherits the environment. The
// last test has its server object in this process and waits with MainThreadQueue::RunUntil
// instead.
bool Until(const std::function<bool()>& isDone, int seconds) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(seconds);
    while (!isDone() && std::chrono::steady_clock::now() < end)
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    return isDone();
}

// Instead of starting games, the test holds the locks that ./play holds while a game runs.
TEST(Programs, ServerEndsWhenLastGameEnds) {
    const TemporaryDataFolder scratch;
    const std::string folder = std::filesystem::absolute(scratch.folder);
    // A flock lock belongs to one opening of a file, so opening the same name twice gives two
    // independent locks, each held until its descriptor is closed. O_CLOEXEC keeps commands
    // started later from inheriting a descriptor and holding its lock. The result is -1 if the
    // lock wasn't obtained.
    const auto openAndLock = [&](const char* name, int lockMode) {
        const int file = open((folder + "/" + name).c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
        if (flock(file, lockMode) == 0) return file;
        close(file);
        return -1;
    };
    // Tries the lock without waiting: failure means that somebody holds it. A lock obtained here
    // is released at once, or this probe would itself look like a running server.
    const auto isServerRunning = [&] {
        const int file = openAndLock("running", LOCK_EX | LOCK_NB);
        if (file >= 0) close(file);
        return file < 0;
    };
    // Two shared locks stand for two running games.
    const int firstLock = openAndLock("players", LOCK_SH), secondLock = openAndLock("players", LOCK_SH);
    const std::string serverCommand = "bash -c 'touch " + folder + "/begun; exec sleep 300' > /dev/null 2>&1 &";
    ASSERT_EQ(std::system(("setsid tools/setup/keep " + folder + " " + serverCommand).c_str()), 0);
    // The status of a background command doesn't tell whether it ran, but this file does.
    ASSERT_TRUE(Until([&] { return Files::Exists(folder + "/begun"); }, 30));
    close(firstLock);
    // Leaves time for a wrong reaction to the first closed lock, which an immediate check would
    // miss.
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    EXPECT_TRUE(isServerRunning());
    close(secondLock);
    EXPECT_TRUE(Until([&] { return !isServerRunning(); }, 30));
}

TEST(Programs, RefuseUnknownOption) {
    const TemporaryDataFolder scratch;
    const Path log = std::filesystem::absolute(scratch.folder) / "log";
    for (const char* name : {"game-client", "practice-server"}) {
        Program program(name, {"--sice", "100x100"}, log);
        EXPECT_TRUE(Until([&] { return !program.IsRunning(); }, 30)) << name;
        EXPECT_TRUE(program.Output().starts_with("Unknown option --sice;")) << name;
    }
}

void HideDisplay() {  // keeps the game from opening a window
    for (const char* variable : {"DISPLAY", "WAYLAND_DISPLAY", "SDL_VIDEODRIVER"}) unsetenv(variable);
}

TEST(Programs, ServerAndGameLetNewPlayerFireFirstShot) {
    HideDisplay();
    const TemporaryDataFolder scratch;
    const Path folder = std::filesystem::absolute(scratch.folder), settings = folder / "server/client.json";
    std::string tapCommands = "tap PanelTutorial m_objSkip\n";
    // The test ends at the first shot that the server reports, so the remaining holds are spare.
    for (int i = 0; i < 100; ++i) tapCommands += "hold PanelIngameInput m_objInput 1.5\n";
    ASSERT_TRUE(Files::Replace(folder / "taps", AsBytes(tapCommands)));

    const FreePort port;
    Program server("practice-server", {"--data", folder / "server", "--port", std::to_string(port.number)},
                   folder / "server.log");
    // The game needs the settings file that the server writes. If the server ends early, the wait
    // stops too, and the second condition makes the test fail.
    ASSERT_TRUE(Until([&] { return Files::Exists(settings) || !server.IsRunning(); }, 60) && server.IsRunning())
        << server.Output();
    Program game("game-client",
                 {"--data", folder / "game", "--settings", settings, "--services", "practice/services.json", "--size",
                  "284x160", "--taps", folder / "taps"},
                 folder / "game.log");
    const auto hasShot = [&] { return server.Output().find("has fired in battle") != std::string::npos; };
    // The wait also stops when either program ends, so hasShot is asked again to tell success from
    // a crash.
    EXPECT_TRUE(Until([&] { return hasShot() || !game.IsRunning() || !server.IsRunning(); }, 200) && hasShot())
        << game.Output() << server.Output();
}

class SecondPlayerOnMachine : public Journey {};

// Uses the settings of the simulated services that ./play creates for its second game.
TEST_F(SecondPlayerOnMachine, SeesOwnNameAfterSocialLogin) {
    PreparePlayer([](Practice::Account& account) { account.privacy = {}; });
    // Without this, the assignment below would build the new server while the old one still
    // existed and might hold the port.
    server.reset();
    server = std::make_unique<PracticeServer>(scratch.folder / "server", BuiltContent::Folder(), port.number);
    const std::string folder = scratch.folder;
    ASSERT_TRUE(Files::Replace(folder + "/settings", AsBytes(WriteJson(server->ClientSettings()))));
    ASSERT_EQ(std::system(("tools/setup/services 2 > " + folder + "/services").c_str()), 0);
    std::string tapCommands =
        "reach PanelOutgameTop btnProfile PanelProfilePopup\ntap PanelProfilePopup btnFacebookLogin\n";
    // The name may appear only some time after the login, so the bar is read repeatedly.
    for (int i = 0; i < 30; ++i) tapCommands += "read PanelOutgameTop 0.5\n";
    ASSERT_TRUE(Files::Replace(folder + "/taps", AsBytes(tapCommands)));
    // The tap commands need the lobby's top bar, so the lesson's steps are stored as done
    // beforehand.
    const Value::Record finishedSteps{{"step1", true}, {"step2", true}, {"step3", true}, {"step4", true}};
    ASSERT_TRUE(JsonFile("tutorial_new").Save([&] { return finishedSteps; }));

    HideDisplay();
    Program game("game-client",
                 {"--data", folder, "--settings", folder + "/settings", "--services", folder + "/services", "--size",
                  "64x64", "--taps", folder + "/taps"},
                 folder + "/game.log");
    const auto isNameShown = [&] {
        return game.Output().find("labelUserName Label \"Mina\"") != std::string::npos || !game.IsRunning();
    };
    // The wait also ends if the game does, hence the second condition.
    EXPECT_TRUE(MainThreadQueue::RunUntil(isNameShown, 60) && game.IsRunning()) << game.Output();
}

}  // namespace
