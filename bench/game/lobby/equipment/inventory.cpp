// Measures a frame while an inventory of 500 weapons is scrolled, compared with a fixed piece of work.
#include "bench/figure.h"
#include "core/pending.h"
#include "game/lobby/equipment/panel_equip.h"
#include "game/managers/state/equipment_manager.h"
#include "game/refdata/data_manager.h"
#include "game/screens/prefab_manager.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "io/settings.h"
#include "render/render.h"
#include "tests/game/built_content.h"
#include "tests/game/lobby/equipment/many_weapons.h"
#include "tests/game/models.h"
#include "tests/platform/scratch.h"
#include "ui/interface.h"
#include "world/template.h"

// Loads tables in which the weapons are multiplied, opens the equipment panel with all those
// items, and times the scrolling of its list while the world is stepped by hand. The tables must
// be loaded before the items are added, and the screen template copied before a panel is
// requested. Models are awaited before the timing starts, so that their loading doesn't count as
// scrolling.
static constexpr int COPIES_PER_WEAPON = 49;

int main() {
    Settings::Use("settings/practice.json");
    const TemporaryDataFolder scratch;
    const Bytes tables = TablesWithCopies(scratch.folder, COPIES_PER_WEAPON);
    BuiltContent content;
    World world;
    world.OnInput.Add(nullptr, [](float) { MainThreadQueue::Run(); });
    Render::Attach(world);
    Interface::Attach(world);
    AddInstalledBundles(BuiltContent::Folder(), scratch.folder);
    if (!DataManager::Instance().Load([&] { return tables; })) return 1;
    const auto stepFrames = [&](int frames) {
        for (; frames > 0; --frames) world.Step(1 / 60.f);
    };
    FindTemplate("Kit/Screen")->Copy();  // creates the PrefabManager that screens need
    stepFrames(1);
    UIPopupPanelManager::Instance().Init();
    EquipmentManager::Instance().Add(ItemsWithCopies(COPIES_PER_WEAPON));
    UIPopupPanelManager::Play(PrefabManager::Get<PanelEquip>());
    WaitForModels(world);
    stepFrames(60);
    const Ref<ScrollView> scrollView = PrefabManager::Get<PanelEquip>()->m_uiEquipCategory->m_uiScrollview;
    constexpr int FRAMES = 30;
    // Thread time leaves out waiting and the work of other threads. The best of 20 runs is the one
    // least disturbed.
    const double scrollSeconds = Bench::BestSeconds(
        20,
        [&] {
            for (int frame = 0; frame < FRAMES; ++frame) {
                // 15 steps of 30 one way and 15 back cancel out, so that each run scrolls over the
                // same stretch.
                scrollView->MoveBy({0, frame < FRAMES / 2 ? 30.f : -30.f});
                stepFrames(1);
            }
        },
        CLOCK_THREAD_CPUTIME_ID);
    Bench::Report("a frame while an inventory of 500 items is scrolled / a fixed piece of work",
                  scrollSeconds / FRAMES / Bench::ReferenceSeconds(), 5);
    return Bench::s_exitCode;
}
