// The battle's display in an empty scene. The participants do nothing by themselves: the test calls the display's
// functions.
//
//     DisplayWorld world;
//     world.display->SetKillCount(3, 1);
//     EXPECT_EQ(Read(FindByField(world.display, "counters.m_teamKillCount")), "3");
#pragma once
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_notify.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/game_manager.h"
#include "game/content/asset_manager.h"
#include "game/managers/network/quelto_network.h"
#include "game/net/protocol/battle_messages.h"
#include "tests/game/battle/bare_participant.h"
#include "tests/game/look.h"
#include "tests/game/popup_world.h"

// Builds a scene with the battle's display, its notices and its badges, in which the local player
// has already joined. The constructor loads the asset lists and logs in before it creates any
// panel, then plays the display, and Join() adds further participants. AreApart() compares the
// places of two widgets, and the constants here give names to yes-or-no arguments.
inline constexpr PanelIngame::OfMyTeam MY_TEAM = true, ENEMIES = false;
inline constexpr PanelIngame::ByEnemy BY_ENEMY = true, BY_MATE = false;

class DisplayWorld : public PopupWorld {
public:
    static constexpr int64_t PID = 4242;

    DisplayWorld() {
        DataFolders::Use(Folder(), device.folder);
        for (const auto& file : std::filesystem::directory_iterator(Folder() / "Android"))
            if (file.path().extension() == ".av")
                AssetManager::Instance().LoadAssetList(AssetManager::ATTACHED_LIST, Files::Read(file.path()).value());
        LogIn(PID);
        GameManager::Instance();
        const Ref<Object> root = PrefabManager::Instance().m_tfParent;
        // These two panels are copied below the root by hand, and tests reach them through their
        // Instance().
        FindTemplate("UI/PanelIngameProfile")->Copy(root);
        FindTemplate("UI/PanelIngameNotify")->Copy(root);
        display = PrefabManager::Get<PanelIngame>();
        Run(0.1f);
        me = Join(PID, "Nugget", CommonDefine::Team::USER);
        UIPopupPanelManager::Play(display);
        // Lets the opening of the display pass, so that a test starts with it in place.
        Run(0.5f);
    }
    static GameManager& Battle() { return GameManager::Instance(); }
    Ref<NetworkPlayer> Join(int64_t pid, const std::string& name, CommonDefine::Team team) {
        const Ref<NetworkPlayer> player = CreateBareParticipant(pid, name, team);
        // Matches the 100 that tests pass to PlayHPBar() for full health.
        player->CharHP.HP = 100;
        Battle().AddPlayer(*player);
        return player;
    }

    Ref<PanelIngame> display;
    Ref<NetworkPlayer> me;
};

// True if the two widgets don't overlap.
inline bool AreApart(const Ref<Widget>& one, const Ref<Widget>& other) {
    const auto a = one->Corners(), b = other->Corners();  // lower left, upper left, upper right, lower right
    // Two opposite corners are enough for upright rectangles. Touching edges count as apart: one
    // ending at x = 100 doesn't overlap one starting there.
    return a[2].x <= b[0].x || b[2].x <= a[0].x || a[2].y <= b[0].y || b[2].y <= a[0].y;
}
