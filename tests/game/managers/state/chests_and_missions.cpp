// Win chests, daily missions, the free chest and the kill chest.
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/chest_manager.h"
#include "game/managers/state/mission_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "tests/game/items.h"
#include "tests/game/lobby_world.h"
#include "ui/texts.h"

// Feeds server messages to the chest and mission managers and checks the state they build from
// them. Win chests are kept by slot and updated in place. Missions, free chest and kill chest
// arrive in separate messages, and the mission manager combines them into one count of rewards,
// one loaded state and one time of the next reset. It also depends on the highest arena and on the
// server's clock.
static ChestManager& Chests() { return ChestManager::Instance(); }
static MissionManager& Missions() { return MissionManager::Instance(); }

// Joins slots and chests into one text, so a single comparison covers number, order and contents.
// Each entry ends with a space, the last one too.
static std::string SlotTexts() {
    std::string text;
    for (const CWinChestInfo& info : Chests().GetListWinChestInfo())
        text += Format("{0}:{1} ", info.Slot, info.ChestID);
    return text;
}

TEST(WinChests, UpdateOnlyTheSlotsListedInAMessage) {
    LobbyWorld world;
    world.Deliver(CPData_NotifyWinChestInfo{.WinChestInfos = {{1, 10, {}}, {2, 20, {}}}});
    // Slot 2 changes from chest 20 to 21, slot 1 isn't listed and keeps chest 10, and slot 5 is
    // ignored because the list held doesn't contain it.
    world.Deliver(CPData_NotifyWinChestInfo{.WinChestInfos = {{2, 21, {}}, {5, 50, {}}}});
    EXPECT_EQ(SlotTexts(), "1:10 2:21 ");
    // Removing a chest sets its ID to 0 but keeps the slot. An unknown slot such as 9 changes
    // nothing.
    Chests().RemoveWinChestInfo(1);
    Chests().RemoveWinChestInfo(9);
    EXPECT_EQ(SlotTexts(), "1:0 2:21 ");
}

TEST(WinChests, LastOpenedContentsAreClearedWhenAGiftIsRequested) {
    LobbyWorld world;
    world.Connect(EServerType::Lobby);
    world.Deliver(CPData_OpenChestAck{.ChestRewardInfo = CChestRewardInfo{.ChestID = 3}});
    EXPECT_EQ(Chests().GetChestInfo()->ChestID, 3);
    // The contents go with the request itself, before any answer, so the old chest can't be taken
    // for what the gift brings.
    QueltoNetwork::Instance().RecvGiftReq(1);
    EXPECT_FALSE(Chests().GetChestInfo());
}

// The kind of chest depends on the highest arena, which the server may send last.
TEST(Missions, OfferChestsOfTheHighestArena) {
    for (const bool isArenaFirst : {true, false}) {
        LobbyWorld world;
        const auto arena = [&] { world.Deliver(CPData_NotifyArenaRecordInfo{.MaxUnlockArenaID = 102}); };
        if (isArenaFirst) arena();
        world.Deliver(CPData_NotifyFreeChestInfo{.ChanceCnt = 0});
        world.Deliver(CPData_NotifyKillChestInfo{.KillCnt = 3});
        if (!isArenaFirst) arena();
        // Both orders must give the chests of arena 102. Choosing the chest when its own message
        // arrives would fail if the arena comes last.
        EXPECT_EQ(Missions().FreeChestID(), 207);
        EXPECT_EQ(Missions().KillChestID(), 208);
        EXPECT_FALSE(Missions().IsFull());
        world.Deliver(CPData_NotifyFreeChestInfo{.ChanceCnt = 1});
        EXPECT_TRUE(Missions().IsFull());
        // A chest ID in the message takes precedence over the one derived from the arena. The
        // previous kill count is that of the message before, 3.
        world.Deliver(CPData_NotifyKillChestInfo{.KillCnt = 5, .ChestID = 9});
        EXPECT_EQ(Missions().KillChestID(), 9);
        EXPECT_EQ(Missions().PrevKillCount(), 3);
    }
}

TEST(Missions, CountCollectableRewards) {
    LobbyWorld world;
    int refreshCount = 0;
    Missions().onRefreshMission.Add(nullptr, [&] { ++refreshCount; });
    EXPECT_EQ(Missions().TotalRewardCount(), 0);
    world.Deliver(CPData_NotifyDailyMissionInfo{
        .DailyMission = CDailyMissionInfo{.RenewCount = 5,
                                          .Missions = {{.ID = 11}, {.ID = 21, .State = EMissionState::Completed}}}});
    EXPECT_EQ(refreshCount, 1);
    // The 5 in the message reads as 0 here, so the manager doesn't pass the number on as it came.
    EXPECT_EQ(Missions().RenewCount(), 0);
    EXPECT_EQ(Missions().GetCompleteMission()->ID, 21);
    world.Deliver(CPData_NotifyDailyMissionInfo{});  // without missions
    EXPECT_EQ(Missions().GetCompleteMission()->ID, 21);
    world.Deliver(CPData_NotifyFreeChestInfo{.ChanceCnt = 2});
    EXPECT_FALSE(Missions().IsAllLoad());
    world.Deliver(CPData_NotifyKillChestInfo{.KillCnt = 10});
    EXPECT_TRUE(Missions().IsAllLoad());
    // One completed mission plus two free chests. The 10 kills add nothing while the kill chest
    // message has a daily chance count of 0; with a count of 1 the sum becomes 4.
    EXPECT_EQ(Missions().TotalRewardCount(), 1 + 2) << "all kill chests of the day must have been opened";
    world.Deliver(CPData_NotifyKillChestInfo{.DailyChanceCnt = 1, .KillCnt = 10});
    EXPECT_EQ(Missions().TotalRewardCount(), 1 + 2 + 1);
    Missions().Clear();
    EXPECT_FALSE(Missions().IsAllLoad());
    // Clear resets the loaded state but leaves this count as it was.
    EXPECT_EQ(Missions().HasCount(), 2);
}

TEST(Missions, HaveNamesThatStateTheirGoal) {
    LobbyWorld world;
    // In the descriptions, {0} takes the goal and {1} the weapon or its grade.
    Texts::ImportCsv(
        "Term,English [en]\nMissionDesc_1,{0} kills\nMissionDesc_7,{0} with {1} arms\n"
        "MissionDesc_11,{0} with {1}\nMissionDesc_16,{0} thrown {1}\nRare,rare\nName_1000000,Bow\n"
        "Name_1000015,Tomato\n");
    const auto name = [](int64_t id, EMissionType type, int32_t random = 0) {
        return MissionManager::GetMissionName({.ID = id, .Type = type, .RandomID = random});
    };
    EXPECT_EQ(name(11, EMissionType::TotalKillCount), "10 kills");
    EXPECT_EQ(name(72, EMissionType::UseWeaponGrade), "20 with rare arms");
    EXPECT_EQ(name(111, EMissionType::UseWeapon, CROSSBOW), "15 with Bow");
    // An unknown weapon leaves its place empty, while an unknown mission has no name at all.
    EXPECT_EQ(name(111, EMissionType::UseWeapon, 5), "15 with ");
    // No weapon is passed here, so the name Tomato doesn't come from the random ID.
    EXPECT_EQ(name(161, EMissionType::UseThrowWeapon), "5 thrown Tomato");
    EXPECT_EQ(name(999, EMissionType::UseWeapon), "");
}

TEST(Missions, UseTheServersClockForTheNextReset) {
    LobbyWorld world;
    // By this clock both reset times below would already be past, so a manager that used it could
    // return neither.
    DateTime::SetClock([&] { return world.now + TimeSpan::OfSeconds(86400); });  // the device is a day ahead
    const DateTime now = world.now, soon = now + TimeSpan::OfSeconds(60), later = now + TimeSpan::OfSeconds(600);
    // Before any message the time lies in the year 9999, so a real reset time is always the
    // earlier one.
    EXPECT_EQ(Missions().MinTime().Year(), 9999);
    world.Deliver(CPData_NotifyDailyMissionInfo{.DailyMission = CDailyMissionInfo{.NextRefreshTime = later}});
    world.Deliver(CPData_NotifyKillChestInfo{.NextRefreshDailyChanceTime = soon});
    EXPECT_EQ(Missions().MinTime(), soon);
    // After 120 seconds the reset at 60 is over and is skipped, which leaves the one at 600.
    world.now = world.now + TimeSpan::OfSeconds(120);
    EXPECT_EQ(Missions().MinTime(), later);
}
