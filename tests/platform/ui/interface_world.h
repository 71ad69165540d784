// A world with an interface: a root under its camera, an atlas, a font, texts in two languages. Needs no display.
#pragma once
#include <gtest/gtest.h>

#include "core/asset.h"
#include "core/log.h"
#include "device/input.h"
#include "io/files.h"
#include "render/render.h"
#include "tests/platform/scratch.h"
#include "ui/controls.h"
#include "ui/interface.h"
#include "ui/label.h"
#include "ui/layer.h"
#include "ui/layout.h"
#include "ui/scroll_view.h"
#include "ui/sprite.h"
#include "ui/stage.h"
#include "ui/testing.h"
#include "ui/texts.h"
#include "ui/tween.h"
#include "world/screen.h"
#include "world/template.h"
#include "world/world.h"

// Gives interface tests a small set of assets and a fresh world for each test. TestAssets fills a
// map and registers a source that answers asset requests from it; one shared instance serves the
// whole process. InterfaceWorld makes sure that the assets exist before it chooses a language and
// attaches rendering and the interface to its world. Tests then add widgets under the root and
// call Step to run frames, and the destructor fails a test that has left anything in the log.
class TestAssets {  // replaces the assets that are built into the game
public:
    std::map<std::string, std::unique_ptr<Asset>> assets;
    void Put(const std::string& kind, const std::string& name, std::unique_ptr<Asset> asset) {
        asset->name = name;
        // The key is the kind directly followed by the name, as in "templateUI", and the asset
        // source and FindAtlas build or spell it the same way. Putting a key again destroys the
        // asset that was there.
        assets[kind + name] = std::move(asset);
    }
    void PutText(const std::string& name, std::string text) {
        auto asset = std::make_unique<TextAsset>();
        asset->text = std::move(text);
        Put("text", name, std::move(asset));
    }
    static std::unique_ptr<Font> ReadFont(const std::string& name) {
        return std::make_unique<Font>(Files::Read("/usr/share/fonts/truetype/" + name).value());
    }
    // Whatever the file, the font is stored as Main, the name listed in the "fonts" text.
    void PutFont(const std::string& name) { Put("font", "Main", ReadFont(name)); }
    TestAssets() {
        PutText("fonts", "Main\n");
        PutText("Texts", "Term,English [en],German [de]\nPlay,Play,Spielen\nLevel,Level {0},Stufe {0}\n");
        PutFont("nanum/NanumGothicBold.ttf");
        Put("template", "UI", ReadTemplate("UI", R"(
- UI
  Atlas sprites=[{name="icon", uv=(0, 0, 0.5, 0.5), size=(40, 20)},
      {name="plate", uv=(0.5, 0, 0.5, 0.5), size=(32, 32), border=(8, 8, 8, 8)}]
)"));
        atlasTexture = Own<Texture>(std::make_unique<Texture>(64, 64));
        // Needs the template that was put in just above, as FindAtlas uses the map entry without a
        // check.
        FindAtlas()->texture = atlasTexture;
        // The source keeps a pointer to this object, so the object must outlive every request. The
        // map stays the owner of the assets, and an unknown key gives an empty Ref.
        SetAssetSource([this](const Type& type, std::string_view name) -> Ref<Asset> {
            auto found = assets.find(FindReader(type)->kind + std::string(name));
            return found == assets.end() ? Ref<Asset>() : Ref<Asset>(found->second.get());
        });
    }
    Ref<Atlas> FindAtlas() { return static_cast<Template&>(*assets["templateUI"]).root->Get<Atlas>(); }
    Ref<Texture> atlasTexture;
};
inline TestAssets& SharedAssets() {
    // Created at first use and not deleted, so the registered source stays valid until the process
    // ends.
    static auto* s_assets = new TestAssets;
    return *s_assets;
}

class InterfaceWorld : public testing::Test {
protected:
    InterfaceWorld() {
        Screen::Set(1136, 640);
        SharedAssets();
        Texts::SetLanguage("English");
        Render::Attach(world);
        Interface::Attach(world);
        auto camera = Object::Create("Camera")->Add<Camera>();
        camera->isOrthographic = true;
        // Widgets lie at a depth of 0, so the visible range has to reach to both sides of it.
        camera->nearClip = -10;
        camera->farClip = 10;
        root = Object::Create("Root", camera->Host())->Add<Root>();
        rootObject = root->Host();
        // Comes last, so messages from the set-up above are not recorded.
        log = StartLog();
    }
    // A test that provokes a message on purpose has to empty the text before it ends.
    ~InterfaceWorld() override { EXPECT_EQ(*log, ""); }

    template <class T>
    Ref<T> Add(const std::string& name, Vector2 place = {}, Ref<Object> parent = {}) {
        Ref<Object> object = Object::Create(name, parent ? parent : rootObject);
        object->SetLocalPosition({place, 0});
        return object->Add<T>();
    }
    Ref<Sprite> AddSprite(const std::string& name, Vector2 place = {}, Ref<Object> parent = {}) {
        Ref<Sprite> sprite = Add<Sprite>(name, place, parent);
        // Chooses the picture but not the size: the widget stays 100 by 100 and doesn't take the
        // icon's 40 by 20.
        sprite->SetSprite("icon");
        return sprite;
    }
    Ref<Label> AddLabel(const std::string& name, std::string text, Ref<Object> parent = {}) {
        Ref<Label> label = Add<Label>(name, {}, parent);
        label->SetText(std::move(text));
        return label;
    }
    void Step(int frames = 1) {
        for (; frames > 0; --frames) world.Step(1 / 60.f);
    }

    // Declared before the world, so the folder exists before the world is created and goes away
    // after it.
    TemporaryDataFolder scratch;  // so that tests share no preferences
    World world;
    Ref<Root> root;
    Ref<Object> rootObject;
    TouchSimulator touch;
    std::shared_ptr<std::string> log;  // logged texts; must be empty at the end of the test

private:
    std::shared_ptr<std::string> StartLog() {
        auto text = std::make_shared<std::string>();
        m_logSubscriber = std::make_unique<Tracked>();
        // The function shares ownership of the text, so it can still write to it if the fixture's
        // own pointer is gone.
        OnLog.Add(m_logSubscriber.get(), [text](const LogEntry& entry) { *text += entry.text + "\n"; });
        return text;
    }
    std::unique_ptr<Tracked> m_logSubscriber;
};
