/*
 * Checks the panel of test settings, whose rows show a setting as text and change it with a left
 * and a right button. The first test works on the scene's own panel and closes it with OK. The
 * second builds panels from a layout whose first row names an unknown setting, and expects that
 * row to do nothing while the row below still works.
 */
#include "game/devtools/panel_test_setting.h"

#include "game/managers/state/account_manager.h"
#include "tests/game/devtools/developer_scene.h"
#include "ui/controls.h"
#include "ui/interface.h"
#include "ui/label.h"
#include "ui/layer.h"
#include "ui/layout.h"
#include "world/template.h"

TEST(TestSettings, ToggleWithEachPressOfAButton) {
    DeveloperScene scene;
    // Sets the field and binds a reference to it, so the checks below see the account manager's
    // own value change.
    bool& areBotsAttacking = AccountManager::Instance().IsAIAttack = true;
    scene.Open("test_setting");
    const auto panel = scene.Find<PanelTestSetting>();
    const PanelTestSetting::ListData row = panel->listData.at(0);
    EXPECT_TRUE(areBotsAttacking);  // opening the panel doesn't change the setting
    EXPECT_EQ(Read(row.Text->Host()), "Attack");
    // Both buttons flip the setting, whatever its state: it goes from true to false, to true and
    // to false again.
    for (const Ref<Object>& button : {row.Left, row.Right, row.Right}) {
        const bool wereBotsAttacking = areBotsAttacking;
        EXPECT_TRUE(scene.touch.Tap(button));
        EXPECT_NE(areBotsAttacking, wereBotsAttacking);
        EXPECT_EQ(Read(row.Text->Host()), areBotsAttacking ? "Attack" : "No Attack");
    }
    EXPECT_TRUE(scene.touch.Tap(panel->btnOK));
    EXPECT_FALSE(panel->IsActive());
    EXPECT_TRUE(scene.log.empty());
    // The account manager outlives the test, so the setting is put back for later ones.
    areBotsAttacking = true;
}

// Layouts must not be able to call other functions of the panel.
TEST(TestSettings, ButtonsOfUnknownSettingsAreDisabled) {
    // "aiattack" differs from the known name only in its case, so names have to match exactly.
    for (const std::string name : {"SetActive", "Out", "aiattack", ""}) {
        SCOPED_TRACE(name);
        DeveloperScene scene("test_setting");
        scene.Find<PanelTestSetting>()->SetActive(false);  // the scene's own panel
        AccountManager::Instance().IsAIAttack = true;
        const auto layout = ReadTemplate("panel", R"(
- panel active=false
  DrawLayer
  PanelTestSetting listData=[{FunName=")" + name + R"("}, {FunName="AIAttack"}]
  - listData0
    - Left <Kit/Button> position=(-200, 100, 0)
    - Text <Kit/Text> position=(0, 100, 0)
    - Right <Kit/Button> position=(200, 100, 0)
  - listData1
    - Left <Kit/Button> position=(-200, -100, 0)
    - Text <Kit/Text> position=(0, -100, 0)
    - Right <Kit/Button> position=(200, -100, 0)
  - btnOK <Kit/Button> position=(0, -250, 0)
)");
        const auto panel = layout->root->Copy(scene.Find<Root>()->Host())->Get<PanelTestSetting>();
        // The copy is still inactive here, so what it logs on opening comes after this and is
        // counted below.
        scene.log.clear();
        panel->SetActive(true);
        scene.Run(2 * scene.FRAME);
        // The unknown name is reported once, not once for each of the row's two buttons.
        EXPECT_EQ(scene.log.size(), 1u);
        EXPECT_EQ(panel->listData[0].Left->Get<Button>()->CurrentLook(), Button::Look::Disabled);
        // The results of these taps are ignored; what counts is that the panel stays open and the
        // setting keeps its value.
        scene.touch.Tap(panel->listData[0].Left);
        scene.touch.Tap(panel->listData[0].Right);
        EXPECT_TRUE(panel->IsActive());
        EXPECT_TRUE(AccountManager::Instance().IsAIAttack);
        EXPECT_TRUE(scene.touch.Tap(panel->listData[1].Left));  // other rows work
        // Checks that the tap switched the setting off, and switches it on again for the next
        // round.
        EXPECT_FALSE(std::exchange(AccountManager::Instance().IsAIAttack, true));
    }
}
