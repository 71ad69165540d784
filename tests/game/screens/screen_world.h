// A scene that can show screens, with the game's real layouts and simulated touches.
//
//     ScreenWorld world;
//     Ref<Sheet> sheet = world.AddSheet("outAnimationName=PopupOut");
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

class Sheet : public UIPopupPanel {  // a screen that records its calls
public:
    Ref<Object> button;
    FIELDS(button)
    std::string calls;  // a letter per call: I first OnIn, i OnIn, o OnOut, f OnFocus, l OnLostFocus, b OnBackButton

    void OnIn(bool isFirstCall) override { calls += isFirstCall ? 'I' : 'i'; }
    void OnOut() override { calls += 'o'; }
    void OnFocus() override { calls += 'f'; }
    void OnLostFocus() override { calls += 'l'; }
    void OnBackButton() override { calls += 'b'; }
    std::string TakeCalls() { return std::exchange(calls, {}); }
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

    // Creates a hidden screen with a button and a list, as PrefabManager does. The list is drawn above the rest.
    Ref<Sheet> AddSheet(const std::string& fields = "", int depth = 0, const std::string& moreNodes = "") {
        const auto layout = ReadTemplate("sheet", R"(
- sheet active=false
  DrawLayer depth=)" + std::to_string(depth) + R"(
  ClipPlayer clips=[<Clips/PopupIn>, <Clips/PopupOut>] playOnShow=false
  Sheet )" + fields + R"(
  - window
  - button
    TouchArea size=(200, 100)
  - list
    DrawLayer depth=)" + std::to_string(depth + 1) + moreNodes +
                                                      "\n");
        for (const Finding& finding : layout->findings) ADD_FAILURE() << finding.text;
        return layout->root->Copy(Root())->Get<Sheet>();
    }

    TemporaryDataFolder device;
    World world;
    TouchSimulator touch;
};
