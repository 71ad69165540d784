// The account: login and logout, data saved on the device, the link to the social network, consents.
#include <algorithm>
#include <random>

#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/chest_manager.h"
#include "game/managers/state/equipment_manager.h"
#include "game/managers/state/friend_manager.h"
#include "game/managers/state/gift_box_manager.h"
#include "game/managers/state/gift_manager.h"
#include "game/managers/state/rank_manager.h"
#include "game/managers/state/shop_manager.h"
#include "game/net/protocol/battle_messages.h"
#include "game/net/protocol/lobby_messages.h"
#include "io/preferences.h"
#include "io/settings.h"
#include "tests/game/items.h"
#include "tests/game/lobby_world.h"

// Plays the server's part against the account singleton: a test delivers protocol messages through
// a LobbyWorld, then reads the account and the managers that share its session, such as those of
// chests, friends, gifts and the shop. The managers are reached through Instance(), so each test
// builds its world before it touches them. Restart comes between writing and reading where a test
// asks what stays on the device, as with the identity and the tutorial. Several tests repeat their
// messages in another order, because the result must not depend on it.
static AccountManager& Account() { return AccountManager::Instance(); }

TEST(Account, IsLoggedInOnceAllLobbyDataHasArrived) {
    LobbyWorld world;
    auto deliveries = world.LoginMessages();
    // The fixed seed draws the same numbers in each run, so an order that fails can be produced
    // again.
    std::mt19937 random(1);
    for (int round = 0; round < 20; ++round) {
        ShopManager::Instance().ClearUnlockOffer();
        // All rounds share one world, so loading the lobby and connecting again have to undo the
        // login of the round before. Otherwise the first check in the loop below fails.
        Account().LoadLobbyServer();
        world.Connect(EServerType::Lobby);
        std::ranges::shuffle(deliveries, random);
        for (const auto& deliver : deliveries) {
            // Checked before each delivery, the last one included. A login that stops waiting for
            // one of the messages therefore fails in the rounds where that message comes last.
            EXPECT_FALSE(Account().IsLoggedIn());
            deliver();
        }
        EXPECT_TRUE(Account().IsLoggedIn());
    }
    // Twenty logins within one run leave the count at 1, so it doesn't count lobby connections.
    EXPECT_EQ(Account().GameConnectCount(), 1);
}

TEST(Account, BalanceFromTheBattleServerDoesNotCompleteTheLogin) {
    LobbyWorld world;
    int eventCount = 0;
    Account().OnNotifyMoneyInfoEvent.Add(nullptr, [&] { ++eventCount; });
    // The amounts are taken over and the event fires, but the flag stays unset. Otherwise a later
    // lobby login could pass for complete before the lobby has sent its own balance.
    world.Deliver(CPData_NotifyMoneyInfo4BS{.Gold = 5, .Cash = 6});
    EXPECT_EQ(Account().Gold(), 5);
    EXPECT_FALSE(Account().IsOnNotifyMoneyInfo());
    EXPECT_EQ(eventCount, 1);
}

TEST(Account, SurvivesARestart) {
    LobbyWorld world;
    // Without a saved identity the PID is 0 and the key is the text "0", not an empty string.
    EXPECT_EQ(Account().PID(), 0);
    EXPECT_EQ(Account().AccessKey(), "0");
    world.LogIn(7);
    world.Restart();
    EXPECT_EQ(Account().PID(), 7);
    EXPECT_EQ(Account().AccessKey(), "key7");
}

TEST(Account, MovesAnUnencryptedAccessKeyToTheCredentials) {
    LobbyWorld world;
    Preferences::Set("accountaccesskey", "old");
    Preferences::Set("accountplayer", "31");
    world.Restart();
    EXPECT_EQ(Account().AccessKey(), "old");
    EXPECT_EQ(Account().PID(), 31);
    EXPECT_FALSE(Preferences::Has("accountaccesskey"));
    // The preference is gone by now, so after this second restart the key can only come from the
    // place it was moved to.
    world.Restart();
    EXPECT_EQ(Account().AccessKey(), "old");
}

TEST(Account, IsSeparateForEachServer) {
    LobbyWorld world;
    const auto switchServer = [&](const std::string& server) {
        // Load picks the identity by the address in the settings, so the override has to come
        // first.
        Settings::Override(Value(Value::Record{{"net", Value(Value::Record{{"checkAddress", server}})}}));
        Account().Load();
    };
    Preferences::Set("accountplayer", "31");  // saved by a version that knew only one server
    ASSERT_TRUE(Credentials::Set("accountaccesskey", "old"));
    switchServer("https://home/check");
    EXPECT_EQ(Account().PID(), 31);
    // The entry without a server went to the home server, which was loaded first. If it were still
    // open to others, this server would find PID 31 too.
    switchServer("https://friend/check");
    EXPECT_EQ(Account().PID(), 0);
    EXPECT_EQ(Account().AccessKey(), "0");
    world.LogIn(7);
    switchServer("https://home/check");
    EXPECT_EQ(Account().PID(), 31);
    EXPECT_EQ(Account().AccessKey(), "old");
    switchServer("https://friend/check");
    EXPECT_EQ(Account().PID(), 7);
    EXPECT_EQ(Account().AccessKey(), "key7");
}

// Servers refuse a PID without its key, so neither may be saved alone.
TEST(Account, SavesNeitherPIDNorKeyOnAFullDisk) {
    LobbyWorld world;
    // The obstacle has to be in place before the login, because logging in is what saves the
    // identity. The nested folder also keeps a plain remove from clearing the way, since that
    // deletes only empty folders.
    const Path credentialsFile = DataFolders::Get().saved / "credentials";
    ASSERT_TRUE(std::filesystem::create_directories(credentialsFile / "x"));  // a folder can't be overwritten
    world.LogIn(7);
    EXPECT_FALSE(Account().IsIdentitySaved());
    EXPECT_EQ(Account().PID(), 7);  // the session goes on
    world.Restart();
    // A PID of 7 here would mean that the PID was saved although its key could not be.
    EXPECT_EQ(Account().PID(), 0);

    world.LogIn(8);
    std::filesystem::remove_all(credentialsFile);
    // Saves the identity still held in memory, so a failed save can be made good later without
    // another login.
    EXPECT_TRUE(Account().SaveIdentity());
    world.Restart();
    EXPECT_EQ(Account().PID(), 8);
    EXPECT_EQ(Account().AccessKey(), "key8");
}

TEST(Account, SumsUpArenaRecordsAndReportsANewArena) {
    LobbyWorld world;
    // This is 4294967396, which needs more than 32 bits. A sum narrowed to 32 bits would come out
    // as 100.
    constexpr int64_t LARGE_AMOUNT = (int64_t(1) << 32) + 100;
    // Each call delivers the complete records again. The totals must replace the earlier ones:
    // after three calls the trophies are 3 + 5 = 8, not 24.
    const auto unlocksArena = [&](int32_t arena) {
        world.Deliver(CPData_NotifyArenaRecordInfo{
            .MaxUnlockArenaID = arena,
            .ArenaRecordInfos = {{.Trophy = 3, .KillCnt = 4, .WinningGold = LARGE_AMOUNT}, {.Trophy = 5, .KillCnt = 6}},
            .BestStreakWinCnt = 8,
            .StreakWinCnt = 2});
        return Account().IsArenaUnlock;
    };
    // The first record of a session only sets the arena to compare with. A rise from 103 to 104 is
    // then reported once, and repeating 104 is no news.
    EXPECT_FALSE(unlocksArena(103));
    EXPECT_TRUE(unlocksArena(104));
    EXPECT_FALSE(unlocksArena(104));
    EXPECT_EQ(Account().TotalTrophy, 8);
    EXPECT_EQ(Account().TotalKillCount, 10);
    EXPECT_EQ(Account().TotalWinningGold, LARGE_AMOUNT);
    EXPECT_EQ(Account().BestStreakWinCnt, 8);
    Account().LogOut();
    // The first record after logging out is again no unlock, even if the arena known before has
    // been forgotten.
    EXPECT_FALSE(unlocksArena(101));
}

// Data of the previous account must not be shown.
TEST(Account, ForgetsChestsAndFriendsOnlyWhenThePlayerChangesAccounts) {
    for (const bool isAccountSwitched : {false, true}) {
        SCOPED_TRACE(isAccountSwitched ? "switch" : "server left");
        LobbyWorld world;
        // The data from here to the win count differs from what a cleared manager would return, so
        // the checks below can tell keeping from clearing.
        world.LogIn();
        world.Deliver(CPData_NotifySocialFriendInfo{.SocialFriendInfos = {{.PID = 8}}});
        world.Deliver(CPData_NotifySocialGiftInfo{.SocialGiftInfos = {{.FriendPID = 8}}});
        world.Deliver(CPData_DailyOfferAck{.RemainTimeInMs = 3600000, .EquipCurations = {{.EquipID = FLAME_THROWER}}});
        // The entry has to carry the PID of the logged-in player, which is 7 here, to become the
        // player's own ranking.
        world.Deliver(CPData_SearchRankingRecordAck{
            .SearchRankingRecordInfo = CSearchRankingRecordInfo{
                .RankingType = ERankingType::League, .DivisionID = 1, .RankingRecordInfos = {{.Rank = 1, .PID = 7}}}});
        world.Deliver(CPData_NonPurchaseAck{.ProductIDs = {1}});
        world.Deliver(CPData_NotifyVideoAdsInfo{
            .RewardCnt = 5, .ArenaID = 101, .NextResetTime = world.now + TimeSpan::OfSeconds(3600)});
        ShopManager::PrevArenaID(101);
        Account().ConnectWinCnt = 3;

        if (isAccountSwitched)
            Account().ChangeAccount(9, "other");
        else
            Account().LogOut();

        const int count = isAccountSwitched ? 0 : 1;
        EXPECT_EQ(FriendManager::Instance().ListFriendBattleInfosCount(), count);
        EXPECT_EQ(GiftBoxManager::Instance().InBoxCount(), count);
        EXPECT_EQ(ChestManager::Instance().GetListWinChestInfo().size(), isAccountSwitched ? 0u : 2u);
        EXPECT_EQ(RankManager::Instance().MyRankingInfo().has_value(), !isAccountSwitched);
        EXPECT_EQ(ShopManager::PrevArenaID(), isAccountSwitched ? 0 : 101);
        EXPECT_EQ(Account().ConnectWinCnt, isAccountSwitched ? 0 : 3);
        EXPECT_EQ(ShopManager::Instance().IsOnNonPurchase(), !isAccountSwitched);
        EXPECT_EQ(Account().VideoRewardCount, isAccountSwitched ? 0 : 5);
        ShopManager::Instance().Load();
        // Load asks for the daily offer only if none is held. After a plain logout the offer with
        // its remaining hour is still there, so no request goes out.
        EXPECT_EQ(world.Take(C2LSProtocol::DailyOfferReq), isAccountSwitched ? 1 : 0);
        // Balance and login end in both cases, whatever else is kept.
        EXPECT_EQ(Account().Gold(), 0);
        EXPECT_FALSE(Account().IsLoggedIn());
        EXPECT_EQ(Account().PID(), isAccountSwitched ? 9 : 7);
    }
}

TEST(Account, ReceivesMessagesAfterLogOutAndFromANewNetworkObject) {
    LobbyWorld world;
    world.LogIn();
    // Each call uses a number of configs not delivered before, so data left from an earlier
    // message can't pass for a new one.
    const auto receivesConfigs = [&](size_t count) {
        world.Deliver(CPData_NotifyConfigInfo{.Configs = std::vector<CConfigInfo>(count)});
        return Account().ConfigInfos().size() == count;
    };
    EXPECT_TRUE(receivesConfigs(1));
    Account().LogOut();
    EXPECT_TRUE(receivesConfigs(2));
    // The account isn't set up again here, so its handlers must also work with a network object
    // created later.
    Object::Create("QueltoNetwork")->Add<QueltoNetwork>()->Init();
    EXPECT_TRUE(receivesConfigs(3));
}

TEST(Account, LogsInAgainAfterTheServerWasLeft) {
    LobbyWorld world;
    world.LogIn();
    Account().LogOut();
    // Equipment is dropped on logout even without a change of account, unlike chests and friends.
    // The next login has to bring it again.
    EXPECT_TRUE(EquipmentManager::Instance().GetListMyEquipment().empty());
    world.LogIn();
    EXPECT_TRUE(Account().IsLoggedIn());
    EXPECT_EQ(Account().Gold(), 1000);
    EXPECT_EQ(ChestManager::Instance().GetListWinChestInfo().size(), 2u);
}

TEST(Account, SavesTheTutorialsProgress) {
    LobbyWorld world;
    world.LogIn();
    Account().SetTutorial(0, true);
    Account().SetTutorial(2, false);
    // Only the completed step is reported to the server. Steps count from 0 in calls and messages
    // but from 1 in the file, so step 0 is "step1".
    const auto stepMessages = world.Take<CPData_NotifyTutorialStep>();
    ASSERT_EQ(stepMessages.size(), 1u);
    EXPECT_EQ(stepMessages[0].Step, 0);
    const Path file = DataFolders::Get().cache / "tutorial_new";
    EXPECT_EQ(ToText(Files::Read(file).value()), R"({"step1":true,"step2":false,"step3":false,"step4":false})");

    // The file is replaced before the restart, and the restart drops the progress in memory, so
    // the answers come from the file alone.
    const auto reloadTutorial = [&](std::string_view text) {
        EXPECT_TRUE(Files::Replace(file, AsBytes(text)));
        world.Restart();
        Account().LoadTutorial();
    };
    // Steps that the file doesn't list count as not completed.
    reloadTutorial(R"({"step2":true})");
    EXPECT_TRUE(Account().CompletedTutorial(1));
    EXPECT_FALSE(Account().CompletedTutorial(0));
    // A file that can't be parsed reads as no progress instead of stopping the game.
    reloadTutorial("{damaged");
    EXPECT_FALSE(Account().CompletedTutorial(1));

    world.Connect(EServerType::Lobby);
    Account().SetAllCompletedTutorial();
    EXPECT_EQ(world.Take<CPData_NotifyTutorialStep>().size(), 4u);
    world.Restart();
    Account().LoadTutorial();
    EXPECT_TRUE(Account().CompletedTutorial());
}

TEST(Account, NewsAreDueOnceADay) {
    LobbyWorld world;
    EXPECT_TRUE(Account().IsLoginNews());
    Account().IsLoginNews(false);
    EXPECT_FALSE(Account().IsLoginNews());
    world.now = world.now + TimeSpan::OfSeconds(24 * 3600);
    EXPECT_TRUE(Account().IsLoginNews());
    // A saved text that isn't a date makes the news due.
    Preferences::Set("playerprefs_login_new", "some day");
    EXPECT_TRUE(Account().IsLoginNews());
    Account().IsLoginNews(false);
    // The news were last marked as read 30 days after the new time. Comparing only for a later day
    // would hold them back for a month.
    world.now = world.now - TimeSpan::OfSeconds(30 * 24 * 3600);  // the device's clock was ahead
    EXPECT_TRUE(Account().IsLoginNews());
}

TEST(Account, ConsentDoesNotDependOnTheOrderOfMessages) {
    struct Case {
        const char* country;
        bool isPolicyEnabled, isPlayerAsked;
    };
    // In DE the player is asked only if the notice enables the policy, while in kr the notice
    // doesn't matter. The lower-case code shows that such spelling is recognised.
    for (const Case& test : {Case{"DE", false, false}, Case{"DE", true, true}, Case{"kr", false, true}}) {
        for (const bool isNoticeFirst : {false, true}) {
            SCOPED_TRACE(test.country + std::string(isNoticeFirst ? ", notice first" : ", answer first"));
            LobbyWorld world;
            const auto deliverNotice = [&] {
                world.Deliver(
                    CPData_NotifyPrivacyPolicyInfo{.PrivacyPolicy = {.IsEnablePrivacyPolicy = test.isPolicyEnabled}});
            };
            if (isNoticeFirst) deliverNotice();
            world.DeliverLogin(7, test.country);
            if (!isNoticeFirst) deliverNotice();
            // True means that there is nothing left to ask, either because no consent is needed or
            // because it was given.
            EXPECT_EQ(Account().IsCheckPrivacyPolicy(), !test.isPlayerAsked);
            world.Deliver(CPData_UpdatePrivacyPolicyAck{});
            EXPECT_TRUE(Account().IsCheckPrivacyPolicy());
        }
    }
}

TEST(Account, ReceivesTheGiftForLinkingFacebook) {
    for (const bool isGiftFirst : {false, true}) {
        LobbyWorld world;
        world.LogIn();
        const auto deliverGift = [&] {
            // This gift must stay unclaimed: below, exactly one request is expected, and it names
            // gift 2.
            world.Deliver(CPData_NotifyGiftInfo{.GiftInfos = {{.GiftID = 1, .GiftType = EGiftType::System}}});
            world.Deliver(CPData_NotifyGiftInfo{.GiftInfos = {{.GiftID = 2, .GiftType = EGiftType::InterlockFacebok}}});
        };
        if (isGiftFirst) deliverGift();
        // The user ID of a failed answer must be ignored.
        world.Deliver(CPData_InterlockFacebookAck{.ErrorCode = EErrorCode::NOT_ENOUGH_GOLD, .FacebookUserID = "none"});
        EXPECT_FALSE(Account().IsFacebookLogin());
        // The PID is that of the current player, so the account is linked and not exchanged. The
        // gift is requested once both the link and the gift are known, whichever comes second.
        world.Deliver(CPData_InterlockFacebookAck{.InterlockedPlayerPID = 7, .FacebookUserID = "me"});
        EXPECT_EQ(Account().FacebookID, "me");
        world.Run(0.1f);  // sends the friend list to the server
        if (!isGiftFirst) deliverGift();
        const auto requests = world.Take<CPData_RecvGiftReq>();
        ASSERT_EQ(requests.size(), 1u);
        EXPECT_EQ(requests[0].GiftID, 2);
        world.Deliver(CPData_RecvGiftAck{.RecvedGiftID = 2});
        EXPECT_FALSE(GiftManager::Instance().GetGiftInfo(EGiftType::InterlockFacebok));
    }
}

TEST(Account, ChangesIfTheSocialUserBelongsToAnotherPlayer) {
    LobbyWorld world;
    world.LogIn();
    // PID 9 isn't the current player, so the account switches to it and the session ends. The new
    // identity is saved at once, as the restart follows without a login.
    world.Deliver(CPData_InterlockFacebookAck{.InterlockedPlayerPID = 9, .AccessKey = "nine"});
    EXPECT_FALSE(Account().IsLoggedIn());
    world.Restart();
    EXPECT_EQ(Account().PID(), 9);
    EXPECT_EQ(Account().AccessKey(), "nine");
}

TEST(Account, AssetListNameOmitsPathAndExtension) {
    LobbyWorld world;
    // The name ends at the first dot, not at the last: cutting only ".av" would leave "list.3".
    Account().AVversion("download/list.3.av");
    EXPECT_EQ(Account().AVversion(), "list");
    Account().AVversion("list.av");
    EXPECT_EQ(Account().AVversion(), "list");
}
