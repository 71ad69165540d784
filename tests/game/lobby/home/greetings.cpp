// The intro and the notices when the lobby opens, and the display of the last battle's rewards.
#include <set>

#include "game/lobby/economy/chests/ui_win_chest_box.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/mission_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/panel_common_popup.h"
#include "game/screens/user_touch_defence.h"
#include "home_world.h"
#include "tests/game/game_tables.h"
#include "tests/game/items.h"

using State = CommonDefine::WinChestBoxState;
// The lobby uses this same instance, so the tests put the battle's result here before they load
// the scene.
static AccountManager& Account() { return AccountManager::Instance(); }
static bool AreTouchesBlocked() { return UIPopupPanelManager::IsActiveInputDefence(); }

TEST(ArrivalInTheLobby, BlocksTouchesOnlyDuringTheIntro) {
    HomeWorld home;
    home.LogIn();
    // The scene is loaded by hand and stepped once, so that the first check falls at the start of
    // the intro.
    home.world->LoadScene("main");
    home.Step();
    EXPECT_TRUE(AreTouchesBlocked());
    EXPECT_TRUE(home.world->Find<UserTouchDefence>()->m_goLoading->IsActive());
    home.Run(1.5f);
    EXPECT_FALSE(AreTouchesBlocked());
}

// The parameter is true if the game was restarted during the battle, so that it doesn't know the earlier kill count.
class BattleRewards : public testing::TestWithParam<bool> {};
INSTANTIATE_TEST_SUITE_P(Greetings, BattleRewards, testing::Bool());
TEST_P(BattleRewards, AreCountedUpInTheLobby) {
    const bool isRestarted = GetParam();
    HomeWorld home;
    home.LogIn();
    home.Deliver(CPData_NotifyWinChestInfo{.WinChestInfos = {{.Slot = 1}, {.Slot = 2, .ChestID = 1}}});
    // This total already includes the reward. The lobby must first show 1300 - 300 = 1,000 gold
    // and, with the trophies below, 52 - 12 = 40.
    home.Deliver(CPData_NotifyMoneyInfo{.Gold = 1300});
    Account().TotalTrophy = Account().ArenaRecordInfos[0].Trophy = 52;
    Account().TotalPlayCount = 1;
    // Without a restart, the manager sees the count go from 3 to 5. After a restart it knows only
    // 5, and the old count has to come from the result: 5 - 2 kills = 3.
    if (!isRestarted) MissionManager::Instance().SettingKillChest(2, 3, 0, home.now);
    MissionManager::Instance().SettingKillChest(2, 5, 0, home.now);
    Account().PlayerResultInfo = CBattlePlayerResultInfo{
        .KillCnt = 2, .RewardGold = 300, .RewardTrophy = 12, .RewardChestID = 1, .RewardChestSlot = 2};

    home.world->LoadScene("main");
    home.Step();
    // The panels are fetched after the scene is loaded, and the checks below read their labels
    // directly.
    home.screen = PrefabManager::Get<PanelBattle>();
    home.top = PrefabManager::Get<PanelOutgameTop>();
    const auto readLabel = [&](const char* widget) { return Read(FindByField(home.screen, widget)); };
    EXPECT_EQ(Read(FindByField(home.top, "labelGameMoney")), "1,000");
    EXPECT_EQ(readLabel("labelTrophySelect"), "40/50");
    EXPECT_EQ(readLabel("labelKillMissionCount"), "3/10");
    // Slot 2 of the message is index 1 here.
    EXPECT_EQ(home.screen->uiWinChestInfos[1]->GetBoxState(), State::EMPTY);  // the chest hasn't arrived yet

    // Collects each text that the label shows. The set sorts them as text, which matches the order
    // of numbers as long as they have two digits, so its first entry is the lowest number shown. A
    // count that began at 0 would put "0" first.
    std::set<std::string> shownTrophies;
    for (float elapsed = 0; elapsed < 7; elapsed += HomeWorld::FRAME) {
        home.Step();
        shownTrophies.insert(Read(FindByField(home.top, "labelTrophy")));
    }
    EXPECT_FALSE(AreTouchesBlocked());
    EXPECT_EQ(Read(FindByField(home.top, "labelGameMoney")), "1,300");
    EXPECT_EQ(Read(FindByField(home.top, "labelTrophy")), "52");
    EXPECT_EQ(*shownTrophies.begin(), "40") << "the trophies must count up from the old number";
    EXPECT_EQ(readLabel("labelTrophySelect"), "52/50");
    EXPECT_EQ(readLabel("labelKillMissionCount"), "5/10");
    EXPECT_EQ(home.screen->uiWinChestInfos[1]->GetBoxState(), State::UNLOCK);
    // The rewards are cleared once they have been shown, so that they are not counted up a second
    // time.
    EXPECT_EQ(Account().PlayerResultInfo->RewardGold + Account().PlayerResultInfo->RewardTrophy, 0);
}

TEST(ArrivalInTheLobby, ClosingTheHomeScreenEndsTheRewardAnimation) {
    HomeWorld home;
    home.LogIn();
    home.Deliver(CPData_NotifyMoneyInfo{.Gold = 1300});
    Account().PlayerResultInfo = CBattlePlayerResultInfo{.RewardGold = 300, .RewardTrophy = 12};
    home.world->LoadScene("main");
    // Half a second is still within the animation: touches are blocked and the gold is at its old
    // number, 1300 - 300.
    home.Run(0.5f);
    home.top = PrefabManager::Get<PanelOutgameTop>();
    EXPECT_TRUE(AreTouchesBlocked());
    EXPECT_EQ(Read(FindByField(home.top, "labelGameMoney")), "1,000");
    // Closing the screen midway must not leave the touches blocked or the old number on display.
    // One step later, the label has to show the full total.
    PrefabManager::Get<PanelBattle>()->OutNow();
    home.Step();
    EXPECT_FALSE(AreTouchesBlocked());
    EXPECT_EQ(Read(FindByField(home.top, "labelGameMoney")), "1,300");
}

// Touches must work again after any result, even with invalid slots and chests.
TEST(ArrivalInTheLobby, UnblocksTouchesAfterAnyMatchResult) {
    // Covers an empty result, a loss of trophies, kills and gold on their own, a chest for slot 4,
    // which is empty, one for slot 255, which is not in the message below, and a chest with the
    // unusual ID 12345.
    const CBattlePlayerResultInfo cases[] = {
        {},
        {.RewardTrophy = -3},
        {.KillCnt = 4},
        {.RewardGold = 10},
        {.RewardTrophy = 40},
        {.RewardChestID = 1, .RewardChestSlot = 4},
        {.RewardChestID = 1, .RewardChestSlot = 255},
        {.RewardTrophy = 1, .RewardChestID = 12345, .RewardChestSlot = 1},
    };
    for (const CBattlePlayerResultInfo& result : cases) {
        // Each case gets its own world, created before the result is set.
        HomeWorld home;
        home.LogIn();
        home.Deliver(CPData_NotifyWinChestInfo{.WinChestInfos = {{.Slot = 1}, {.Slot = 4}, {.Slot = 9, .ChestID = 1}}});
        Account().PlayerResultInfo = result;
        // Adds the unlocking of an arena to each case. The lobby must reset the flag, as checked
        // below, or it would stay set for the next visit.
        Account().IsArenaUnlock = true;
        home.world->LoadScene("main");
        // Long enough for the intro and the displays that follow it to end.
        home.Run(12);
        EXPECT_FALSE(AreTouchesBlocked()) << result.RewardChestSlot << " " << result.RewardTrophy;
        EXPECT_FALSE(Account().IsArenaUnlock);
    }
}

TEST(ArrivalInTheLobby, MentionsAUsedUpThrownWeaponOnce) {
    HomeWorld home;
    home.LogIn();
    MutableRow(DataManager::GetRefWeapon(GRENADE)).Haveview = 1;  // only such weapons cause a notice when used up
    // The grenade stays in its slot with a count of 0, which is what marks it as used up.
    home.Deliver(CPData_NotifyEquipInfo{
        .Equips = {{.ID = GRENADE, .Type = EEquipType::Weapon, .Slot = EEquipSlot::ThrowWeapon, .Count = 0}}});
    Account().PlayerResultInfo = CBattlePlayerResultInfo{};
    home.Open();
    const Ref<PanelCommonPopup> notice = PrefabManager::Get<PanelCommonPopup>();
    ASSERT_TRUE(notice->IsActive());
    // Looks only for the weapon's name, so the rest of the notice's text can change freely.
    EXPECT_NE(Read(FindByField(notice, "m_NoticeLabel")).find("Hot Sauce Bottle"), std::string::npos);
    EXPECT_TRUE(home.touch.Tap(notice->m_CenterOkBtn));
    // Leaves the battle tab and comes back to it. The notice was confirmed above, so the return
    // must not bring it up again.
    home.menu->InitButton(int(CommonDefine::eOutgameMenu::Equip));
    home.Run(1);
    home.menu->InitButton(int(CommonDefine::eOutgameMenu::Battle));
    home.Run(2);
    EXPECT_FALSE(notice->IsActive());
}
