// Draws one screen to a PNG, as the game would show it:
//   preview PanelCommonPopup out.png [--size 2160x1080] [--seconds 1] [--scene NAME] [--language NAME]
//           [--text LABEL=WORDS] [--hide OBJECT] [--show OBJECT] ...
// The words and objects are looked up by name below the screen. "none" in the screen's place draws the scene alone.
#include <cstdio>
#include <cstdlib>

#include "core/in_words.h"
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

static void Apply(const Ref<Object>& screen, std::string_view what, const std::string& value) {
    const size_t equals = value.find('=');
    const std::string name = value.substr(0, equals);
    Ref<Object> object = screen->Find(name);
    if (!object) return void(std::fprintf(stderr, "nothing is called %s\n", name.c_str()));
    if (what == "--hide") object->SetActive(false);
    if (what == "--show") object->SetActive(true);
    if (what == "--text")
        if (Ref<Label> label = object->Below<Label>()) label->SetText(value.substr(equals + 1));
}

int main(int count, char** words) {
    if (count < 3) return std::fprintf(stderr, "preview SCREEN FILE.png [--size WxH] [--seconds N] ...\n"), 2;
    std::string size = "1136x640", scene, language;
    float seconds = 1;
    std::vector<std::pair<std::string, std::string>> changes;
    for (int i = 3; i + 1 < count; i += 2) {
        const std::string what = words[i], value = words[i + 1];
        if (what == "--size")
            size = value;
        else if (what == "--seconds")
            seconds = Parse<float>(value).value_or(1);
        else if (what == "--scene")
            scene = value;
        else if (what == "--language")
            language = value;
        else
            changes.emplace_back(what, value);
    }
    const auto sides = Split(size, "x");

    const Path data = std::filesystem::temp_directory_path() / ("preview-" + std::to_string(getpid()));
    Places::Use(std::filesystem::canonical("/proc/self/exe").parent_path() / "content", data);
    OnLog.Add(nullptr, [](const LogEntry& entry) {
        if (entry.kind != ELog::Debug) std::fprintf(stderr, "%s\n%s", entry.text.c_str(), entry.stack.c_str());
    });
    OpenBuiltIn(Places::Get().content / "builtin.bundle");
    {
        World world;
        Physics::Attach(world);
        Render::Attach(world);
        Interface::Attach(world);
        if (!Application::OpenWindow("preview", std::atoi(sides[0].c_str()), std::atoi(sides.back().c_str()))) return 1;
        Render::Open();
        if (!language.empty()) (void)Texts::SetLanguage(language);
        if (scene.empty())
            FindTemplate("Kit/Screen")->Copy();
        else
            world.LoadScene(scene);
        world.Step(1 / 60.f);

        UIPopupPanelManager::Instance().Init();
        Ref<UIPopupPanel> panel;
        if (const Type* type = Type::Find(words[1])) panel = PrefabManager::Instance().Find(*type, {});
        if (!panel && std::string(words[1]) != "none")
            return std::fprintf(stderr, "%s has no class or no layout\n", words[1]), 1;
        if (panel) {
            UIPopupPanelManager::PlayPopup(panel, SILENTLY);
            for (auto& [what, value] : changes) Apply(panel->Host(), what, value);
        }
        for (float t = 0; t < seconds; t += 1 / 60.f) {
            Intake::Run();
            world.Step(1 / 60.f);
        }
        const Bytes picture = Render::TakePicture();
        if (!Files::Replace(words[2], picture)) return 1;
    }
    Render::Close();
    Application::CloseWindow();
    Intake::Close();
    std::filesystem::remove_all(data);
    return 0;
}
