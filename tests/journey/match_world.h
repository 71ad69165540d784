// A complete match on one simulated clock: the client with its real screens and the practice servers, connected without
// a socket.
//
//     MatchWorld match;
//     ASSERT_TRUE(match.GoHome() && match.OpenFreeChest() && match.Start());
//     ASSERT_TRUE(match.Until(match.IsFighting, 90));
//     match.Shoot();
#pragma once
#include "core/preparing.h"
#include "core/text.h"
#include "game/battle/display/panel_ingame_result.h"
#include "game/battle/phase_manager.h"
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/economy/chests/ui_reward_popup_reward_total.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "render/counts.h"
#include "tests/game/game_tables.h"
#include "tests/game/lobby/home/served_home.h"
#include "tests/platform/render/small_screen.h"

class UndrawnMatch : public ServedHome {  // saves time by not drawing anything
public:
    // The player has played once, and the arena is unlocked.
    explicit UndrawnMatch(int32_t arena = 101, int32_t playSeconds = 25) {
        MutableRow(DataManager::GetRefArena(arena)).PlayingTime = playSeconds;
        Practice::Account& account = Account();
        account.Record(arena).PlayCnt = 1;
        account.maxArena = std::max(account.maxArena, arena);
        account.gold += 10000;  // enough for the entry fee
    }
    ~UndrawnMatch() { Preparing::Listener = {}; }

    bool OpenFreeChest() {  // call it before Start, because the chest's button covers the start button
        if (!touch.Tap(screen->BtnFreeReward)) return false;
        if (!Until([] { return bool(PrefabManager::Shown<PanelOpenChest>()); }, 5)) return false;
        Run(1);
        touch.PressKey(Key::Escape);
        const Ref<PanelOpenChest> chest = PrefabManager::Shown<PanelOpenChest>();
        if (!Until([&] { return chest->objRewardTotal->IsActive(); }, 20)) return false;
        Run(0.5f);
        if (!touch.Tap(chest->uiRewardPopupRewardTotal->BtnTotalCenterOK)) return false;
        Run(1);
        return true;
    }
    bool Start(EMatchMode mode = EMatchMode::KillMode) {  // the mode only matters in arenas with two modes
        const Ref<Object>& startButton = screen->BtnStartKill;
        if (startButton->IsActive()) return touch.Tap(startButton);
        return touch.Tap(mode == EMatchMode::KillMode ? screen->BtnStartSelectKill : screen->BtnStartSelectCrown);
    }
    bool UntilScene(std::string_view scene) {
        return Until([&] { return world->SceneName() == scene; }, 30);
    }
    static bool IsFighting() {
        const Ref<PhaseManager> phases = PhaseManager::Instance_noneCreate();
        return phases && phases->Phase == CommonDefine::ePhase::GAME;
    }
    // Resources that were loaded during the fight instead of before it, one per line.
    std::string lateResources;
    void RecordLateResources() {
        Preparing::Listener = [this, fightBegin = world->clock.now + 1](EPreparedResource kind, std::string_view name) {
            if (world->clock.now > fightBegin && !Result()) lateResources += Format("{0} {1}\n", NameOf(kind), name);
        };
    }
    void Shoot() {  // shoots straight ahead
        touch.Touch({Screen::Width() * 0.5f, Screen::Height() * 0.5f});
        Run(1);
        touch.Release();
        Run(0.5f);
    }
    Ref<PanelIngameResult> Result() const { return PrefabManager::Shown<PanelIngameResult>(); }
};

class MatchWorld : private SmallScreen, public UndrawnMatch {
public:
    explicit MatchWorld(int32_t arena = 101, int32_t playSeconds = 25) : UndrawnMatch(arena, playSeconds) {
        world->OnInput.Add(nullptr, [frame = 0](float) mutable { Render::isDrawingOff = ++frame % 10; });
    }
};
