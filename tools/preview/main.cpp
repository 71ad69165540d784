// Draws one screen to a PNG, as the game shows it:
//   preview PanelCommonPopup out.png [--size 2160x1080] [--seconds 1] [--scene NAME] [--language NAME]
//           [--text LABEL=WORDS] [--hide OBJECT] [--show OBJECT] ...
// --text, --hide and --show look up objects of the screen by name. Use "none" as the screen to draw only the scene.
#include <cstdio>
#include <cstdlib>

#include "core/flag.h"
#include "core/log.h"
#include "core/pending.h"
#include "core/text.h"
#include "device/application.h"
#include "game/screens/prefab_manager.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "io/files.h"
#include "physics/physics.h"
#include "platform/assets/bundle.h"
#include "render/render.h"
#include "ui/interface.h"
#include "ui/label.h"
#include "ui/texts.h"
#include "world/template.h"
#include "world/world.h"

static void ApplyOption(const Ref<Object>& screen, std::string_view option, const std::string& value) {
    // Splits at the first equals sign, so "title=a=b" sets the text "a=b" on title. The values of
    // --hide and --show normally have none, and the whole value is then the name.
    const size_t equalsAt = value.find('=');
    const std::string name = value.substr(0, equalsAt);
    Ref<Object> object = screen->Find(name);
    // An unknown name is reported but doesn't stop the preview.
    if (!object) return void(std::fprintf(stderr, "the screen has no object %s\n", name.c_str()));
    if (option == "--hide") object->SetActive(false);
    if (option == "--show") object->SetActive(true);
    if (option == "--text")
        if (Ref<Label> label = object->Below<Label>()) label->SetText(value.substr(equalsAt + 1));
}

struct Options {
    std::string screen, pictureFile;
    std::string size = "1136x640", scene, language;
    float seconds = 1;
    std::vector<std::pair<std::string, std::string>> changes;  // options and values, in the order of the command line
};

// Expects at least three words, which main has checked.
static Options ReadOptions(int count, char** words) {
    Options options{.screen = words[1], .pictureFile = words[2]};
    // Options come in pairs with their values. The bound keeps the value's index in range, so a
    // last option without a value is not read.
    for (int i = 3; i + 1 < count; i += 2) {
        const std::string option = words[i], value = words[i + 1];
        if (option == "--size")
            options.size = value;
        else if (option == "--seconds")
            options.seconds = Parse<float>(value).value_or(1);
        else if (option == "--scene")
            options.scene = value;
        else if (option == "--language")
            options.language = value;
        else if (option == "--text" || option == "--hide" || option == "--show")
            options.changes.emplace_back(option, value);
        else {
            std::fprintf(stderr, "Unknown option: %s\n", option.c_str());
            std::exit(2);
        }
    }
    return options;
}

static bool OpenScreen(const Options& options) {
    UIPopupPanelManager::Instance().Init();
    Ref<UIPopupPanel> panel;
    if (const Type* type = Type::Find(options.screen)) panel = PrefabManager::Instance().FindOrCreate(*type, {});
    // An unknown class and a missing layout both end here, and so does "none", which counts as
    // success so that the bare scene is drawn.
    if (!panel) {
        if (options.screen != "none") std::fprintf(stderr, "%s has no class or no layout\n", options.screen.c_str());
        return options.screen == "none";
    }
    UIPopupPanelManager::PlayPopup(panel, SILENTLY);
    // Applied after the popup has been opened, so that the options override what opening sets up.
    // They run in the order given: a later --show undoes an earlier --hide.
    for (const auto& [option, value] : options.changes) ApplyOption(panel->Host(), option, value);
    return true;
}

static bool Draw(const Options& options) {
    World world;
    Physics::Attach(world);
    Render::Attach(world);
    Interface::Attach(world);
    const auto widthAndHeight = Split(options.size, "x");
    // Takes the first and last part, so a size of "800" without an x gives a square window.
    if (!Application::OpenWindow("preview", std::atoi(widthAndHeight[0].c_str()),
                                 std::atoi(widthAndHeight.back().c_str())))
        return false;
    Render::Open();
    if (!options.language.empty()) (void)Texts::SetLanguage(options.language);
    if (options.scene.empty())
        FindTemplate("Kit/Screen")->Copy();
    else
        world.LoadScene(options.scene);
    // Steps the scene once before the screen is opened on it.
    world.Step(1 / 60.f);
    if (!OpenScreen(options)) return false;
    // Advances simulated time in fixed steps, whatever the real time taken: 1 second is about 60
    // steps, and 0 skips the loop. Queued work runs before the step, so the step already sees its
    // results.
    for (float t = 0; t < options.seconds; t += 1 / 60.f) {
        MainThreadQueue::Run();
        world.Step(1 / 60.f);
    }
    // The picture must be taken here, while the local world still exists.
    return Files::Replace(options.pictureFile, Render::TakePicture());
}

int main(int count, char** words) {
    if (count < 3) {
        std::fputs("preview SCREEN FILE.png [--size WxH] [--seconds N] ...\n", stderr);
        return 2;
    }
    // The process number gives simultaneous previews separate data folders.
    const Path data = std::filesystem::temp_directory_path() / ("preview-" + std::to_string(getpid()));
    // Finds the content beside the executable, so the working directory doesn't matter.
    DataFolders::Use(std::filesystem::canonical("/proc/self/exe").parent_path() / "content", data);
    // Added before the bundle is opened, so that messages from loading it are printed too.
    OnLog.Add(nullptr, [](const LogEntry& entry) {
        if (entry.kind != ELog::Debug) std::fprintf(stderr, "%s\n%s", entry.text.c_str(), entry.stack.c_str());
    });
    OpenBuiltInBundle(DataFolders::Get().content / "builtin.bundle");
    // The world is local to Draw and is thus destroyed before the renderer and the window are
    // closed.
    const bool isDrawn = Draw(ReadOptions(count, words));
    Render::Close();
    Application::CloseWindow();
    MainThreadQueue::Close();
    std::filesystem::remove_all(data);
    return isDrawn ? 0 : 1;
}
