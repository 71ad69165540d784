// A scene that can show screens, with the game's real layouts, and a finger to tap with.
//
//     ScreenWorld world;
//     Ref<Sheet> sheet = world.Make("outAnimationName=PopupOut");
//     UIPopupPanelManager::PlayPopup(sheet, SILENTLY);
//     EXPECT_TRUE(world.touch.Tap(sheet->button));
#pragma once
#include <gtest/gtest.h>

#include "game/screens/prefab_manager.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "tests/game/built_content.h"
#include "tests/platform/scratch.h"
#include "ui/interface.h"
#include "ui/layer.h"
#include "ui/testing.h"
#include "world/template.h"
#include "world/world.h"

class Sheet : public UIPopupPanel {  // a screen that notes what happens to it
public:
    Ref<Object> button;
    FIELDS(button)
    std::string told;  // a letter a call: i in, I in for the first time, o out, b back key, f and l the focus

    void OnIn(bool isFirstCall) override { told += isFirstCall ? 'I' : 'i'; }
    void OnOut() override { told += 'o'; }
    void OnFocus() override { told += 'f'; }
    void OnLostFocus() override { told += 'l'; }
    void OnBackButton() override { told += 'b'; }
    std::string Told() { return std::exchange(told, {}); }
};

class ScreenWorld : public BuiltContent {
public:
    ScreenWorld() {
        Interface::Attach(world);
        FindTemplate("Kit/Screen")->Copy();
        Step();
        Screens().Init();
    }

    static UIPopupPanelManager& Screens() { return UIPopupPanelManager::Instance(); }
    static Ref<Object> Root() { return PrefabManager::Instance().m_tfParent; }
    void Step(int frames = 1) {
        for (; frames > 0; --frames) world.Step(1 / 60.f);
    }

    // Hidden, as the registry makes screens; its own layer and that of a list in it lie one apart.
    Ref<Sheet> Make(const std::string& fields = "", int depth = 0, const std::string& more = "") {
        const auto layout = ReadTemplate("sheet", R"(
- sheet active=false
  DrawLayer depth=)" + std::to_string(depth) + R"(
  ClipPlayer clips=[<Clips/PopupIn>, <Clips/PopupOut>] playOnShow=false
  Sheet )" + fields + R"(
  - window
  - button
    TouchArea size=(200, 100)
  - list
    DrawLayer depth=)" + std::to_string(depth + 1) + more +
                                                      "\n");
        for (const Finding& finding : layout->findings) ADD_FAILURE() << finding.text;
        return layout->root->Copy(Root())->Get<Sheet>();
    }

    Scratch device;
    World world;
    TouchSimulator touch;
};
