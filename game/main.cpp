// The game: puts the engine together, opens the window and starts with the first scene.
#include <cstdio>
#include <cstdlib>

#include "audio/audio.h"
#include "core/log.h"
#include "core/pending.h"
#include "core/text.h"
#include "device/application.h"
#include "game/app/build_settings.h"
#include "game/lobby/progression/panel_date_popup.h"
#include "game/screens/shots.h"
#include "io/files.h"
#include "io/start_option.h"
#include "physics/physics.h"
#include "platform/assets/bundle.h"
#include "render/render.h"
#include "services/services.h"
#include "ui/interface.h"
#include "world/world.h"

static constexpr const char* HELP =
    "  --scene NAME       starts with another scene\n"
    "  --size 1920x1080   sets the window's size\n"
    "  --seconds N        ends by itself\n"
    "  --shots FOLDER     leaves a PNG each second, and one of each screen that opens\n"
    "  --data FOLDER      keeps the player's files there\n"
    "  --content FOLDER   takes the content from there\n"
    "  --settings FILE    replaces single settings of the build\n"
    "  --services FILE    says how store, adverts and friends answer on this machine\n"
    "  --taps FILE        plays by itself what stands there; not in a release\n";

static std::optional<Vector2> ReadSize(std::string_view text) {
    auto parts = Split(text, "x");
    if (parts.size() != 2) return {};
    auto width = Parse<int>(parts[0]), height = Parse<int>(parts[1]);
    if (!width || !height || *width < 64 || *height < 64 || *width > 8192 || *height > 8192) return {};
    return Vector2(*width, *height);
}

static constexpr const char* TITLE = "Quelto";

static int Refuse(const std::string& why) {
    std::fprintf(stderr, "%s\n", why.c_str());
    return 2;
}
static int RefuseAloud(const std::string& why) {  // to whoever started it by its icon, too
    if (Application::HasDisplay()) Application::ShowError(TITLE, why);
    return Refuse(why);
}

int main() {
    if (StartOption("help")) {
        std::printf("game-client: the game\n%s", HELP);
        return 0;
    }
    if (const auto stray = StrayArgument(HELP)) return Refuse("What is " + *stray + "? --help names the options");
    auto size = ReadSize(StartOption("size").value_or("1280x720"));
    if (!size) return Refuse("--size wants two numbers, such as 1920x1080");
    auto seconds = Parse<float>(StartOption("seconds").value_or("0"));
    if (!seconds || *seconds < 0) return Refuse("--seconds wants a number");
    if (!Places::Occupy())
        return RefuseAloud("The game runs already with these files. Start another one with --data FOLDER.");

    OnLog.Add(nullptr, [](const LogEntry& entry) {
        if (entry.kind != ELog::Debug) std::fprintf(stderr, "%s\n%s", entry.text.c_str(), entry.stack.c_str());
    });
    try {
        CheckBuildSettings();
        OpenBuiltIn(Places::Get().content / "builtin.bundle");
        World world;
        Physics::Attach(world);
        Audio::Attach(world);
        Render::Attach(world);
        Interface::Attach(world);
        if (Application::OpenWindow(TITLE, int(size->x), int(size->y)))
            Render::Open();
        else if (Application::HasDisplay())
            return 1;  // nobody would see the game
        if (std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY")) Services::UseDesktop();
        Application::OnNewContext(Render::Open);
        Application::WhileHidden(Services::RunHidden);
        Services::SetDatePicker(PanelDatePopup::Ask);
        Audio::Open();
        world.LoadScene(StartOption("scene").value_or("splash"));
        world.Step(0);  // so that the first frame shown is not an empty one
        if (auto folder = StartOption("shots")) Shots::Begin(world, *folder);
        if (*seconds > 0)
            world.OnEffects.Add(nullptr, [&, end = double(*seconds)](float) {
                if (world.clock.real >= end) Application::Quit();
            });
        Application::Run(world);
    } catch (const DataError& error) {
        return RefuseAloud(error.what());
    }
    Render::Close();
    Application::CloseWindow();
    MainThreadQueue::Close();
    return 0;
}
