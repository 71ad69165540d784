// Checks content that is built from a few sources and the game's own kit.
#include <gtest/gtest.h>

#include <sstream>

#include "core/flag.h"
#include "game/screens/prefab_manager.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "platform/assets/bundle.h"
#include "tests/platform/scratch.h"
#include "tools/builder/build.h"
#include "tools/builder/disk.h"
#include "tools/checker/check.h"
#include "tools/checker/skeleton.h"
#include "ui/controls.h"
#include "ui/interface.h"
#include "ui/label.h"
#include "ui/layout.h"
#include "ui/scroll_view.h"
#include "ui/sprite.h"
#include "ui/testing.h"
#include "world/template.h"
#include "world/world.h"

using namespace Content;

namespace fs = std::filesystem;

// An entry of a list in the panel below. Its fields are bound for each row separately, so rows
// must not share objects.
struct CheckerRow {
    Ref<Label> labelName;
    Ref<Sprite> icon;
    int amount = 0;
    FIELDS(labelName, icon, amount)
};
// FIELDS lists what a template can set and what the checker expects to be bound, and OPERATIONS
// lists what a clip's event may call. A new field must be added to FIELDS to take part in these
// tests.
class PanelCheckerPopup : public UIPopupPanel {  // fields of many types
public:
    Ref<Object> btnClose, btnBuy, effect;
    Maybe<Label> labelTitle;
    Ref<Slider> gauge;
    Ref<Toggle> tick;
    Ref<ScrollView> scroll;
    Ref<Grid> grid;
    Ref<ClipPlayer> player;
    std::vector<CheckerRow> rows;
    std::array<Ref<Picture>, 2> pictures;
    std::vector<Ref<Object>> m_btnTabs;
    FIELDS(btnClose, btnBuy, effect, labelTitle, gauge, tick, scroll, grid, player, rows, pictures, m_btnTabs)
    OPERATIONS(OnShown)
    void OnShown() {}
};
COMPONENT(PanelCheckerPopup, UIPopupPanel)

namespace {
// Sets up a small project in a scratch folder for each test, so that builds never touch the real
// content. Tests add sources with PutAsset, then BuildAndCheck builds everything and returns the
// findings for one file.
class ContentChecker : public testing::Test {
protected:
    void SetUp() override {
        // This also creates the parent folders, without which the copies below would fail.
        fs::create_directories(m_root / "assets/builtin/UI.atlas");
        // The paths are relative, so the tests must be run from the folder that contains assets.
        for (const char* folder : {"Kit", "Clips", "Icon", "Material", "Texture"})
            fs::copy(Path("assets/builtin") / folder, m_root / "assets/builtin" / folder, fs::copy_options::recursive);
        fs::copy("assets/palette.json", m_root / "assets/palette.json");
        for (const char* sound : {"UI_Tap", "UI_Switch", "UI_Open", "UI_Close"})
            PutAsset(std::string("builtin/Sounds/") + sound + ".synth", "synth 0.01 sine 440\n");
        // Most terms have no German text. Long is short in English and very long in German, so a
        // label can fit in one language and fail in the other.
        PutAsset("texts/terms.csv",
                 "Term,English [en],German "
                 "[de]\nOk,Ok,\nOn,On,\nOff,Off,\nNew,New,\nLong,Ok,Donaudampfschifffahrtsgesellschaftskapitaen\n");
    }
    // Tests use FindTemplate right after a check, so the built content is still open at this
    // point. Opening an empty bundle keeps it from leaking into the next test, and it happens
    // before the scratch folder is destroyed.
    void TearDown() override { OpenBuiltInBundle({}); }
    void PutAsset(const Path& name, std::string_view text) { WriteIfChanged(m_root / "assets" / name, AsBytes(text)); }
    // The findings for one file, one per line.
    std::string BuildAndCheck(const std::string& file, const std::vector<RequiredName>& requiredNames = {}) {
        std::ostringstream notes;
        BuildContent({m_root / "assets", m_root / "generated", m_root / "content", m_root / "cache", {}, {}, {}},
                     notes);
        std::string findings;
        for (const Finding& finding : CheckContent(m_root / "content", requiredNames))
            if (finding.file == file)
                findings += (finding.isError ? "error " : "warning ") + std::to_string(finding.line) + ": " +
                            finding.text + "\n";
        return findings;
    }
    // Must stay above m_root, which is initialised from it.
    const TemporaryDataFolder m_scratch;
    const Path m_root = m_scratch.folder / "project";
};
// An entry has a kind, a component, a name and a detail. For a list the detail is the number of
// entries it needs; for a clip, "!" means that it must end.
const std::vector<RequiredName> REQUIRED_NAMES = {{"clip", "PanelCheckerPopup", "CheckerIn", "!"},
                                                  {"clip", "PanelCheckerPopup", "CheckerWait", "~"},
                                                  {"list", "PanelCheckerPopup", "rows", "3"}};
}  // namespace

TEST_F(ContentChecker, GeneratedLayoutsBindEveryField) {
    EXPECT_GT(DraftMissingLayouts(m_root / "assets", m_root / "generated", REQUIRED_NAMES), 0);
    // The drafts are built like any other source and must pass the check without a single finding.
    EXPECT_EQ(BuildAndCheck("UI/PanelCheckerPopup.template", REQUIRED_NAMES), "");
    const Ref<Object> screen = FindTemplate("UI/PanelCheckerPopup");
    ASSERT_TRUE(screen);
    const Ref<PanelCheckerPopup> panel = screen->Get<PanelCheckerPopup>();
    ASSERT_EQ(panel->rows.size(), 3u);
    EXPECT_TRUE(panel->rows[2].labelName);
    // If the rows were bound to the same object, filling one row would change the others.
    EXPECT_NE(panel->rows[0].icon, panel->rows[2].icon);
    EXPECT_TRUE(panel->pictures[1]);
    // No length is required for this list, so the draft has a single entry.
    ASSERT_EQ(panel->m_btnTabs.size(), 1u);
    EXPECT_TRUE(panel->scroll && panel->grid && panel->tick && panel->gauge && panel->effect);
    EXPECT_EQ(panel->player->clips.size(), 2u);

    PutAsset("builtin/UI/PanelCheckerPopup.template", "- PanelCheckerPopup");  // an author's layout replaces the draft
    // The second run must also remove the draft it wrote before; otherwise there would be two
    // sources for the same template.
    DraftMissingLayouts(m_root / "assets", m_root / "generated", REQUIRED_NAMES);
    EXPECT_FALSE(fs::exists(m_root / "generated/builtin/UI/PanelCheckerPopup.template"));
}

TEST_F(ContentChecker, DraftsAreNotWrittenIntoFolderWithOtherFiles) {
    const Path folder = m_root / "assets";
    const std::vector<Path> files = FilesBelow(folder);
    // Drafting deletes outdated drafts, so it must refuse a folder that holds an author's files,
    // and must do so before it changes anything there.
    EXPECT_THROW(DraftMissingLayouts(folder, folder, REQUIRED_NAMES), SourceError);
    EXPECT_EQ(FilesBelow(folder), files);
}

TEST_F(ContentChecker, GeneratedScreensOpenAndClose) {
    DraftMissingLayouts(m_root / "assets", m_root / "generated", REQUIRED_NAMES);
    // Just the build is needed here, so the findings are ignored.
    BuildAndCheck("", REQUIRED_NAMES);
    World world;
    Interface::Attach(world);
    // The kit's screen is copied and gets one step before the popup manager is set up and the
    // popup is placed under its parent.
    FindTemplate("Kit/Screen")->Copy();
    world.Step(0.02f);
    UIPopupPanelManager::Instance().Init();
    const Ref<PanelCheckerPopup> panel =
        FindTemplate("UI/PanelCheckerPopup")->Copy(PrefabManager::Instance().m_tfParent)->Get<PanelCheckerPopup>();
    // This is one of the clips that the required names made the draft include.
    panel->inAnimationName = "CheckerIn";
    UIPopupPanelManager::PlayPopup(panel, SILENTLY);
    TouchSimulator touch;
    touch.Wait(0.5f);
    ASSERT_TRUE(panel->IsActive());
    int taps = 0;
    // Tapping at the button's place on the screen, rather than calling its handler, also proves
    // that nothing in the draft covers it.
    Clicked(panel->btnBuy).Add(&*panel, [&](Ref<Object>) { ++taps; });
    EXPECT_TRUE(touch.Tap(panel->btnBuy));
    EXPECT_EQ(taps, 1);
    EXPECT_NE(Describe(panel->Host()).find("labelTitle"), std::string::npos) << Describe(panel->Host());
    touch.PressKey(Key::Escape);
    touch.Wait(0.5f);
    EXPECT_FALSE(panel->IsActive());
}

TEST_F(ContentChecker, ReportsMissingReferences) {
    PutAsset("builtin/UI/A.template",
             "- A\n"
             "  ClipPlayer clips=[<Clips/Jump>]\n"
             "  PanelCheckerPopup btnBuy=nobody inAnimationName=PopupGone\n"
             "  - btnClose\n"
             "    Sprite\n"
             "  - btnClose\n"
             "    Sprite\n"
             "  - tall\n"
             "    Label term=Long width=60 height=30\n"
             "  - idle\n"
             "  - area position=(700, 0, 0)\n"
             "    TouchArea size=(64, 30)\n"
             "    Sprite\n"
             "  - below position=(0, 200, 0)\n"
             "    TouchArea size=(70, 70)\n"
             "  - cover position=(0, 200, 0)\n"
             "    TouchArea size=(400, 200)\n"
             "  - turn0 position=(0, -200, 0)\n"
             "    TouchArea size=(70, 70)\n"
             "  - turn1 position=(0, -200, 0)\n"
             "    TouchArea size=(80, 80)\n"
             "  - effect position=(700, 0, 0)\n"
             "    Sprite width=400\n");
    // OnShown is an operation of the panel and OnGone is not. The template has no object called
    // head for the track to move.
    PutAsset("builtin/Clips/Jump.clip",
             "events=[{time=0, call=OnShown}, {time=0, call=OnGone}]\n- head position=[0: (0, 0, 0)]\n");
    const std::vector<RequiredName> requiredNames = {{"clip", "PanelCheckerPopup", "Jump", "!"},
                                                     {"list", "PanelCheckerPopup", "rows", "3"}};
    const std::string text = BuildAndCheck("UI/A.template", requiredNames);
    const auto contains = [&](const char* part) { return text.find(part) != text.npos; };
    EXPECT_TRUE(contains("error 3: btnBuy: there is nothing of the right type at nobody")) << text;
    // Nothing sets btnClose in the template, so it is looked up by name, and two objects at the
    // same depth match.
    EXPECT_TRUE(contains("error 3: PanelCheckerPopup.btnClose is ambiguous: two objects are equally near")) << text;
    EXPECT_TRUE(contains("error 3: PanelCheckerPopup.rows has 0 entries and needs 3")) << text;
    EXPECT_TRUE(contains("the clip Jump must end")) << text;
    EXPECT_TRUE(contains("error 3: A: nothing is bound to PanelCheckerPopup.gauge")) << text;
    EXPECT_TRUE(contains("Donaudampfschifffahrtsgesellschaftskapitaen\" is too long for its box (German)")) << text;
    EXPECT_TRUE(contains("idle: is not used by any component or clip")) << text;
    EXPECT_TRUE(contains("its touch area is only 64 by 30")) << text;
    EXPECT_TRUE(contains("area: lies outside the screen, at (700, 0)")) << text;
    // It is centered at 700 like area, but with a width of 400 it starts at 500, which is still on
    // the screen.
    EXPECT_FALSE(contains("effect: lies outside")) << text;  // a part of it is visible
    // The line is that of the touch area, not of the object. cover has about 16 times the area of
    // below.
    EXPECT_TRUE(contains("warning 15: below: is covered by cover")) << text;
    // With sides of 80 and 70, turn1 has just 1.3 times the area of turn0.
    EXPECT_FALSE(contains("turn0: is covered")) << text;  // turn1 covers it, but isn't much larger
    EXPECT_TRUE(contains("error 3: PanelCheckerPopup needs a clip named PopupGone")) << text;
    // Findings about a clip are listed under the clip's own file, even if they depend on the
    // template that plays it.
    const std::string clip = BuildAndCheck("Clips/Jump.clip", requiredNames);
    EXPECT_NE(clip.find("animates head, which is missing in UI/A.template"), clip.npos) << clip;
    EXPECT_NE(clip.find("calls OnGone"), clip.npos) << clip;
    EXPECT_EQ(clip.find("calls OnShown"), clip.npos) << clip;
}

TEST_F(ContentChecker, ReportsInvalidLines) {
    PutAsset("builtin/UI/B.template",
             "- B\n"
             "  DrawLayer depth=1\n"
             "  NeverCar speed=3\n"
             "  DrawLayer depth=2\n"
             "  - text\n"
             "    Label txt=Ok\n"
             "  - title\n"
             "    Label term=Oh\n");
    EXPECT_EQ(BuildAndCheck("UI/B.template"),
              "error 3: there is no component NeverCar\n"
              "error 6: txt: there is no such field\n"
              "error 4: this object already has a layer\n"
              "error 8: the term Oh has no text\n");
}

TEST_F(ContentChecker, ReportsScreensWithoutTheirComponent) {
    // The file has the name of a screen component, so its top object must have that component.
    // B.template above has no such component to match and gets no such finding.
    PutAsset("builtin/UI/UserTouchDefence.template", "- UserTouchDefence\n");
    const std::string text = BuildAndCheck("UI/UserTouchDefence.template");
    EXPECT_NE(text.find("error 1: the top object has no UserTouchDefence\n"), text.npos) << text;
}

TEST_F(ContentChecker, ReportsWeaponsThatNobodyCouldUse) {
    // Builds the whole project again on each call, so it sees the sources as they are at that
    // moment.
    const auto reports = [&](const std::string& file, const char* error) {
        return BuildAndCheck("sling/" + file).find(error) != std::string::npos;
    };
    const char *noProjectile = "the top object has no component that is a Projectile",
               *noWeapon = "the top object has no component that is a Weapon";
    PutAsset("bundles/sling/sling.template", "- sling\n  CrossBow m_strProjectile=Pebble\n");
    // An empty file must give a finding of its own instead of passing as a template without
    // mistakes.
    PutAsset("bundles/sling/sling3rd.template", "");
    EXPECT_TRUE(reports("sling.template", "there is no sling/Pebble.template"));
    EXPECT_TRUE(reports("sling3rd.template", "a template needs an object"));
    // Now the files exist and have an object, so the check gets as far as their components.
    PutAsset("bundles/sling/Pebble.template", "- Pebble\n");
    PutAsset("bundles/sling/sling3rd.template", "- sling3rd\n");
    EXPECT_TRUE(reports("Pebble.template", noProjectile));
    EXPECT_TRUE(reports("sling3rd.template", noWeapon));
    PutAsset("bundles/sling/Pebble.template", "- Pebble\n  Arrow\n");
    // Arrow is accepted as a Projectile and CrossBow as a Weapon, so the check goes by what a
    // component is derived from, not by its exact name.
    EXPECT_FALSE(reports("Pebble.template", noProjectile));
    EXPECT_FALSE(reports("sling.template", noWeapon));
}
