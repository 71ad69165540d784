// The game: sets up the engine, opens the window and loads the first scene.
#include <cstdio>
#include <cstdlib>

#include "audio/audio.h"
#include "core/log.h"
#include "core/pending.h"
#include "core/text.h"
#include "device/application.h"
#include "game/app/build_settings.h"
#include "game/kit/money.h"
#include "game/lobby/progression/panel_date_popup.h"
#include "game/managers/services/achievement.h"
#include "game/screens/screenshots.h"
#include "io/files.h"
#include "io/start_option.h"
#include "physics/physics.h"
#include "platform/assets/bundle.h"
#include "render/render.h"
#include "services/services.h"
#include "ui/interface.h"
#include "world/template.h"
#include "world/world.h"

// This text is more than the output of --help: main also hands it to UnknownArgument to check the
// options that were given.
static constexpr const char* HELP =
    "  --scene NAME       starts with another scene\n"
    "  --size 1920x1080   sets the window's size\n"
    "  --seconds N        ends after N seconds\n"
    "  --shots FOLDER     saves a PNG each second, and one of each screen that opens\n"
    "  --data FOLDER      stores the player's files there\n"
    "  --content FOLDER   loads the game's content from there\n"
    "  --settings FILE    overrides settings of the build\n"
    "  --services FILE    sets how the simulated store, adverts and friends respond\n"
    "  --taps FILE        replays the input in this file; not in a release\n";

// Accepts exactly two whole numbers around an "x", each from 64 to 8192. So "800x600" gives (800,
// 600), while "800" and "32x600" give nothing.
static std::optional<Vector2> ReadSize(std::string_view text) {
    auto parts = Split(text, "x");
    if (parts.size() != 2) return {};
    auto width = Parse<int>(parts[0]), height = Parse<int>(parts[1]);
    if (!width || !height || *width < 64 || *height < 64 || *width > 8192 || *height > 8192) return {};
    return Vector2(*width, *height);
}

static constexpr const char* TITLE = "Quelto";

// Returns the exit code, so that main can report and leave in one statement.
static int Fail(const std::string& message) {
    std::fprintf(stderr, "%s\n", message.c_str());
    return 2;
}
static int FailWithDialog(const std::string& message) {  // for players who can't see the terminal
    if (Application::HasDisplay()) Application::ShowError(TITLE, message);
    return Fail(message);
}

int main() {
    if (StartOption("help")) {
        std::printf("game-client: the game\n%s", HELP);
        return 0;
    }
    if (const auto unknownArgument = UnknownArgument(HELP))
        return Fail("Unknown option " + *unknownArgument + "; --help lists all options");
    auto size = ReadSize(StartOption("size").value_or("1280x720"));
    if (!size) return Fail("--size needs two numbers, such as 1920x1080");
    // Without the option this is 0, which means no time limit.
    auto seconds = Parse<float>(StartOption("seconds").value_or("0"));
    if (!seconds || *seconds < 0) return Fail("--seconds needs a number");
    // Comes after the options are checked, so a mistyped option is reported on the terminal
    // without taking the lock.
    if (!DataFolders::Lock())
        return FailWithDialog("The game is already running with these files. To start another one, use --data FOLDER.");

    OnLog.Add(nullptr,
              [](const LogEntry& entry) { std::fprintf(stderr, "%s\n%s", entry.text.c_str(), entry.stack.c_str()); });
    // A DataError from the setup, the first scene or the running game ends in a dialog and exit
    // code 2.
    try {
        CheckBuildSettings();
        OpenBuiltInBundle(DataFolders::Get().content / "builtin.bundle");
        // Belongs to the try block, so the world is destroyed before the renderer and the window
        // are closed below.
        World world;
        Physics::Attach(world);
        Audio::Attach(world);
        Render::Attach(world);
        Interface::Attach(world);
        // There are three outcomes: with a window the renderer opens, with a display but no window
        // the game ends with code 1, and without a display it goes on with neither.
        if (Application::OpenWindow(TITLE, int(size->x), int(size->y)))
            Render::Open();
        else if (Application::HasDisplay())
            return 1;  // the window could not be opened
        if (std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY")) Services::AllowDesktop();
        // The renderer has to be opened again for each new graphics context, because what it
        // created in the old one is gone.
        Application::OnNewContext(Render::Open);
        Application::SetStepWhileHidden(Services::RunWhileMinimised);
        Services::SetDatePicker(PanelDatePopup::AskForMonth);
        Services::SetAchievementScreen(Achievement::ShowCompletedCount);
        Services::SetPriceList(SimulatedStorePrice);
        Audio::Open();
        Interface::LoadSharedResources();
        const std::string firstScene = StartOption("scene").value_or("splash");
        if (firstScene == "splash") Load<Scene>("title");  // it follows at once, and opens without a delay
        world.LoadScene(firstScene);
        world.Step(0);  // so that the first visible frame isn't empty
        if (auto folder = StartOption("shots")) Screenshots::Begin(world, *folder);
        // Compares the real clock with the limit instead of counting frames: with --seconds 10,
        // the game quits at the first effects step where realNow is at least 10.
        if (*seconds > 0)
            world.OnEffects.Add(nullptr, [&, end = double(*seconds)](float) {
                if (world.clock.realNow >= end) Application::Quit();
            });
        Application::Run(world);
    } catch (const DataError& error) {
        return FailWithDialog(error.what());
    }
    // The renderer closes while its window still exists.
    Render::Close();
    Application::CloseWindow();
    MainThreadQueue::Close();
    return 0;
}
