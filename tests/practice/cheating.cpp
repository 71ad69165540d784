// Players with modified clients: they must neither get goods for nothing nor disturb other players.
#include <limits>

#include "core/log.h"
#include "tests/game/items.h"
#include "tests/practice/direct_servers.h"

namespace {

// Fixture for tests in which a client sends whatever a modified game could send. Requests go
// through DirectClient, and the checks mostly read the servers' own accounts and battles, not just
// the answers. The member login belongs to the player of the latest Enter(), so a test with two
// players must copy it before the second Enter() or lose the first player's PID and key.
class Cheating : public DirectServerTest {
protected:
    // Sums over both teams, so an unexpected death of the sender or a teammate also changes the
    // result.
    static int32_t CountDeaths(const Battle& battle) {
        int32_t deaths = 0;
        for (const auto& fighter : battle.fighters) deaths += fighter->deaths;
        return deaths;
    }
    // The player must have entered battle 1 already, since both lookups are dereferenced
    // unchecked. The pointers refer to fighters owned by the battle and must not outlive it.
    std::vector<Fighter*> Opponents() {  // of the logged-in player, in the first battle
        std::vector<Fighter*> opponents;
        Battle& battle = *servers->battles.Find(1);
        for (const auto& fighter : battle.fighters)
            if (fighter->team != battle.Find(login.PID)->team) opponents.push_back(&*fighter);
        return opponents;
    }
    // Reports enough hits to kill everybody.
    static void HitAll(DirectClient& client, const Battle& battle, int32_t weapon = CROSSBOW) {
        // The sender and its teammates are not skipped, so the server has to sort out which hits
        // count. No time passes between the reports.
        for (const auto& fighter : battle.fighters)
            for (int i = 0; i < 30; ++i)
                client.Send(CPData_NotifyHitInfo{.WeaponID = weapon,
                                                 .HitTarget = EHitTarget::Player,
                                                 .VictimPID = fighter->PID,
                                                 .HitPos = {0, 5, 0}});
    }
    // Buys gems with a forged receipt of the simulated store.
    static EErrorCode BuyGems(DirectClient& client, const std::string& orderID, bool isRestored = false) {
        // PurchaseData is a JSON text inside a JSON string, hence the backslashes, which the raw
        // literals keep. For "order0" it holds {\"orderId\":\"order0\",\"productId\":\"cash_80\"}.
        // The order ID is inserted without escaping, so a caller can close its quotes and append
        // further fields.
        const std::string receipt = R"({"Signature":"practice","PurchaseData":"{\"orderId\":\")" + orderID +
                                    R"(\",\"productId\":\"cash_80\"}"})";
        const CIAPInfo info{.Token = "x", .StoreType = EStoreType::AOS, .Receipt = receipt, .IsRestore = isRestored};
        return client.Ask<CPData_BuyProductAck>(CPData_BuyProductReq{.ProductID = 1001, .IAPInfo = info}).Result;
    }
};

TEST_F(Cheating, AdvertsPayNoFasterThanTheyCanBeWatched) {
    const auto client = Enter();
    Account& account = *servers->accounts.Find(login.PID);
    const int64_t oldGold = account.gold;
    // All ten arrive without time passing in between, so they use up the whole allowance.
    for (int i = 0; i < 10; ++i) client->Send(C2LSProtocol::RewardAdReq);  // ten may arrive at once after an outage
    EXPECT_EQ(client->Last<CPData_RewardAdAck>()->Result, EErrorCode::SUCCESS);
    // Ten adverts at 50 gold each.
    EXPECT_EQ(account.gold, oldGold + 500);
    for (int i = 0; i < 100; ++i) client->Send(C2LSProtocol::RewardAdReq);
    // The last answer alone would not show that the other 99 were refused as well; the unchanged
    // gold below does.
    EXPECT_EQ(client->Last<CPData_RewardAdAck>()->Result, EErrorCode::REWARD_EXCEED_COUNT);
    EXPECT_EQ(account.gold, oldGold + 500);
    // A short wait makes a further advert count again: 500 + 50 = 550. Without this step, a server
    // that blocks adverts for good would pass.
    PassTime(4);
    client->Send(C2LSProtocol::RewardAdReq);
    EXPECT_EQ(account.gold, oldGold + 550);
}

TEST_F(Cheating, ManyAdvertsAtOnceDoNotOpenAChest) {
    const auto client = Enter();
    // A reference into the account, so the check at the end sees what the requests did to the
    // chest.
    CWinChestInfo& chest = servers->accounts.Find(login.PID)->winChests[0];
    const auto& chestRows = DataManager::DicRefChestInfo();
    // The chest with the longest time is taken so that the adverts which do count leave a clear
    // remainder.
    const CRefChestInfo& slowestChest = *std::ranges::max_element(chestRows, {}, &CRefChestInfo::OpenTime);
    // In the table, OpenTime is a duration, but in the account it is the moment at which the chest
    // opens. Writing it here puts the chest into the slot with its opening already under way.
    chest = {.Slot = 1, .ChestID = slowestChest.ChestID, .OpenTime = After(m_now, slowestChest.OpenTime * 60.0)};
    for (int i = 0; i < 1000; ++i) client->Send(CPData_ReduceOpenWinChestTimeReq{.Slot = 1});
    EXPECT_GT(chest.OpenTime, After(m_now, 1000));  // ten adverts shorten the time, the others don't
}

TEST_F(Cheating, MalformedSocialIDsAreRefused) {
    const auto client = Enter();
    const Account& account = *servers->accounts.Find(login.PID);
    // The second ID has characters with a meaning in paths and queries. The last has nothing but
    // digits, so its length must be the reason for refusing it.
    for (const std::string& id : {std::string(), std::string("../other?x="), std::string(1000, '7')}) {
        const auto answer = client->Ask<CPData_InterlockFacebookAck>(CPData_InterlockFacebookReq{.FacebookUserID = id});
        EXPECT_NE(answer.ErrorCode, EErrorCode::SUCCESS) << id;
        // The list of friends is a second way for such texts to reach the server, so it gets them
        // too, lengthened by a few digits.
        client->Send(CPData_NotifySocialFriendFacebookInfo{.FriendFacebookUserIDs = {id + "001"}});
    }
    // Checked after the loop, so that neither kind of request may have left an ID behind.
    EXPECT_EQ(account.facebookID, "");
}

// A linked account can be continued on another device by its social ID alone.
TEST_F(Cheating, OnlyFriendsLearnAPlayersSocialID) {
    const auto victim = Enter();
    // Copied because the next Enter() replaces login.
    const int64_t victimPID = login.PID;
    victim->Ask<CPData_InterlockFacebookAck>(CPData_InterlockFacebookReq{.FacebookUserID = "7001"});
    const auto other = Enter();
    // Asks the server anew at each call, so the same question can be compared before and after the
    // victim is named as a friend.
    const auto shownID = [&] {
        return other->Ask<CPData_AnotherPlayerProfileAck>(CPData_AnotherPlayerProfileReq{.PlayerPID = victimPID})
            .PlayerProfileInfo->FacebookUserID;
    };
    EXPECT_EQ(shownID(), "");
    // The other player names the ID and thus knows it already, so showing it afterwards reveals
    // nothing new. The victim does nothing for this.
    other->Send(CPData_NotifySocialFriendFacebookInfo{.FriendFacebookUserIDs = {"7001"}});
    EXPECT_EQ(shownID(), "7001");
}

// Anyone can link the ID of a friend who hasn't done so yet, and then gets the gifts for this friend.
TEST_F(Cheating, WhoLinksAFriendsSocialIDLearnsNoOthers) {
    const auto victim = Enter();
    const Account& victimAccount = *servers->accounts.Find(login.PID);
    victim->Ask<CPData_InterlockFacebookAck>(CPData_InterlockFacebookReq{.FacebookUserID = "7001"});
    // Nobody has linked 7002 yet, so the victim lists a friend whose ID can still be claimed.
    victim->Send(CPData_NotifySocialFriendFacebookInfo{.FriendFacebookUserIDs = {"7002"}});
    const auto other = Enter();
    const Account& otherAccount = *servers->accounts.Find(login.PID);
    other->Ask<CPData_InterlockFacebookAck>(CPData_InterlockFacebookReq{.FacebookUserID = "7002"});
    // The gift goes to the PID in the victim's list. It must reach the account that has claimed
    // 7002, or the next check fails.
    victim->Send(CPData_SendSocialGiftReq{.SendFriendPIDs = {victimAccount.friends.at(0).PID}});
    // An assertion that ends the test, because the next line reads the first element.
    ASSERT_EQ(otherAccount.friends.size(), 1u);
    // The receiver may know that there is a friend, but not under which ID this friend can be
    // continued elsewhere.
    EXPECT_EQ(otherAccount.friends[0].FacebookUserID, "");
    const auto ranking =
        other->Ask<CPData_SearchRankingRecordAck>(CPData_SearchRankingRecordReq{.RankingType = ERankingType::Global});
    // The ranking is another list that carries social IDs, so it must not show the victim's ID
    // either.
    EXPECT_EQ(std::ranges::count(ranking.SearchRankingRecordInfo->RankingRecordInfos, "7001",
                                 &CRankingRecordInfo::FacebookUserID),
              0);
}

TEST_F(Cheating, InventedFriendsSendFewGifts) {
    const auto client = Enter();
    const Account& account = *servers->accounts.Find(login.PID);
    client->Ask<CPData_InterlockFacebookAck>(CPData_InterlockFacebookReq{.FacebookUserID = "7001"});
    // Each round has its own connection and account, which names the player by the linked ID and
    // sends one gift. Limits per sender or per connection therefore don't help here; the
    // receiver's account needs its own.
    for (int i = 0; i < 200; ++i) {
        DirectClient inventedFriend(servers->lobby.peers);
        inventedFriend.Login();
        inventedFriend.Send(CPData_NotifySocialFriendFacebookInfo{.FriendFacebookUserIDs = {"7001"}});
        inventedFriend.Send(CPData_SendSocialGiftReq{.SendFriendPIDs = {account.PID}});
    }
    // Half of the 200 gifts are kept. The exact number also fails if the limit becomes stricter
    // and real friends lose gifts.
    EXPECT_EQ(account.socialGifts.size(), 100u);
}

TEST_F(Cheating, LimitsForFriendsDoNotAffectKnownFriends) {
    const auto client = Enter();
    const Account& account = *servers->accounts.Find(login.PID);
    client->Ask<CPData_InterlockFacebookAck>(CPData_InterlockFacebookReq{.FacebookUserID = "7001"});
    std::vector<std::string> ids{"300000000000001"};  // this friend is a bot until it links an account
    // Adds 199 IDs from 700001 to 70000199, each with an existing account, so that together with
    // the bot the list has 200 entries.
    for (int i = 1; i < 200; ++i) {
        ids.push_back("70000" + std::to_string(i));
        servers->accounts.Create("US").facebookID = ids.back();
    }
    PassTime(2);
    const CPData_NotifySocialFriendFacebookInfo friendList{.FriendFacebookUserIDs = ids};
    client->Send(friendList);
    // The list is now as long as EndlessFriendsDoNotFillTheAccount allows. What follows depends on
    // this, since a new entry would no longer fit.
    ASSERT_EQ(account.friends.size(), 200u);

    DirectClient friendClient(servers->lobby.peers);
    const int64_t friendPID = friendClient.Login().PID;
    // Uses the bot's ID, so a real account now stands behind the first entry.
    friendClient.Ask<CPData_InterlockFacebookAck>(CPData_InterlockFacebookReq{.FacebookUserID = ids[0]});
    PassTime(2);
    client->Send(friendList);
    // The entry must change from the bot to the real account in its old place. Treating the friend
    // as a new one would fail because the list is full.
    EXPECT_EQ(account.friends[0].PID, friendPID);
}

TEST_F(Cheating, FriendWhoseAccountIsNewCanSendGifts) {
    const auto client = Enter();
    const Account& account = *servers->accounts.Find(login.PID);
    client->Ask<CPData_InterlockFacebookAck>(CPData_InterlockFacebookReq{.FacebookUserID = "7001"});
    std::vector<std::string> ids{"300000000000001"};
    for (int i = 1; i < 150; ++i) {
        ids.push_back("70000" + std::to_string(i));
        servers->accounts.Create("US").facebookID = ids.back();
    }
    PassTime(2);
    client->Send(CPData_NotifySocialFriendFacebookInfo{.FriendFacebookUserIDs = ids});

    // This time the player does not send the list again. The friend has to be recognised from its
    // own messages alone.
    DirectClient friendClient(servers->lobby.peers);
    const int64_t friendPID = friendClient.Login().PID;
    friendClient.Ask<CPData_InterlockFacebookAck>(CPData_InterlockFacebookReq{.FacebookUserID = ids[0]});
    PassTime(2);
    // The friend first names the player by social ID, and then sends the gift by PID.
    friendClient.Send(CPData_NotifySocialFriendFacebookInfo{.FriendFacebookUserIDs = {"7001"}});
    friendClient.Send(CPData_SendSocialGiftReq{.SendFriendPIDs = {account.PID}});
    // Gifts from others may be present too, so those of this friend are counted.
    EXPECT_EQ(std::ranges::count(account.socialGifts, friendPID, &CSocialGiftInfo::FriendPID), 1);
}

TEST_F(Cheating, OneConnectionCreatesOneAccount) {
    DirectClient client(servers->lobby.peers);
    const CPData_LoginAck firstLogin = client.Login();
    // A second login without PID and key would create another account, so the connection that
    // already has one is refused.
    EXPECT_EQ(client.Login().ErrorCode, EErrorCode::NOT_EXIST_PLAYER_INFO);
    // The refusal concerns new accounts alone: the same connection can still log in to the account
    // it has.
    EXPECT_EQ(client.Login(firstLogin.PID, firstLogin.AccessKey).ErrorCode, EErrorCode::SUCCESS);
}

TEST_F(Cheating, HugeOrderIDsAreRefused) {  // they would slow down each later change of the account
    const auto client = Enter();
    EXPECT_EQ(BuyGems(*client, std::string(5000, 'x')), EErrorCode::SHOP_VERIFY_FAILED);
    // An ID of ordinary length must pass, which shows that the first one failed for its size and
    // not for its form.
    EXPECT_EQ(BuyGems(*client, std::string(24, 'x')), EErrorCode::SUCCESS);
}

TEST_F(Cheating, HugeReceiptsAreNotRead) {  // reading one would delay all players
    const auto client = Enter();
    // The text closes the order ID after "1" and puts the many letters into a field named other.
    // The order ID thus stays short, and it is the receipt as a whole that is too long.
    EXPECT_EQ(BuyGems(*client, "1\\\",\\\"other\\\":\\\"" + std::string(20'000, 'x')), EErrorCode::SHOP_VERIFY_FAILED);
    // The order ID is "1" again, so this also shows that the refused receipt was not recorded as a
    // completed purchase.
    EXPECT_EQ(BuyGems(*client, "1\\\",\\\"other\\\":\\\"" + std::string(2000, 'x')), EErrorCode::SUCCESS);
}

// Has the message ID of a battle server login, but is declared as compressed, so the test can send
// a login in a form that the server must not unpack.
struct CompressedLogin : ProtocolData<C2BSProtocol::LoginReq, Compressed> {
    int64_t PID = 0;
    std::string AccessKey;
    int64_t BattleFieldID = 0;
    FIELDS(PID, AccessKey, BattleFieldID)
};
TEST_F(Cheating, BattleServerIgnoresCompressedMessages) {  // a kilobyte can unpack to a megabyte
    DirectClient client(servers->battles.peers);
    // The compressed message must come first: an answer to the ordinary login would still be found
    // by Last and hide the difference.
    client.Send(CompressedLogin{.AccessKey = std::string(1000, 'x')});
    EXPECT_FALSE(client.Last<CPData_LoginAck4BS>());
    client.Send(CPData_LoginReq4BS{.AccessKey = std::string(1000, 'x')});
    // Any answer will do, even a refusal of the made-up key. It proves that the server reads the
    // same contents when they are not compressed.
    EXPECT_TRUE(client.Last<CPData_LoginAck4BS>());
}

// The whole account is written after each change, and sent in part.
TEST_F(Cheating, EndlessPurchasesDoNotFillTheAccount) {
    const auto client = Enter();
    const Account& account = *servers->accounts.Find(login.PID);
    const int64_t oldCash = account.cash;
    // Restored purchases arrive as gifts as long as there is room. Every order has its own ID, so
    // none is refused as a repetition.
    for (int i = 0; i < 300; ++i) ASSERT_EQ(BuyGems(*client, "order" + std::to_string(i), true), EErrorCode::SUCCESS);
    EXPECT_EQ(account.gifts.size(), 200u);
    // 199 of the 300 purchases became gifts, which means that the new account already had one of
    // its 200. The other 101 were paid out at once, 80 gems each.
    EXPECT_EQ(account.cash, oldCash + 80 * 101) << "purchases beyond the limit must be granted without a gift";
    EXPECT_EQ(account.receipts.size(), 200u);
    // The first order must still be known after 299 later ones, although the account keeps 200
    // receipts. Otherwise old receipts could be used again.
    EXPECT_EQ(BuyGems(*client, "order0"), EErrorCode::SHOP_ALREADY_COMPELTED_PURCHASE);
}

TEST_F(Cheating, EndlessRefundsDoNotFillTheAccount) {  // the whole account is written after each change
    const auto client = Enter();
    Account& account = *servers->accounts.Find(login.PID);
    // Enough for all fees, 250 * 50 = 12,500, so no match is refused for lack of gold.
    account.gold = 100'000;
    for (int i = 0; i < 250; ++i) {  // begins matches, but never enters them
        client->Send(CPData_MatchReq{.ArenaID = 102, .MatchMode = EMatchMode::KillMode});
        PassTime(2.5);
    }
    // Gives the last matches time to be given up and their fees to be refunded.
    PassTime(200);
    EXPECT_EQ(account.gifts.size(), 200u);
    // All 250 fees were taken and 51 came back as gold; the other 199 wait in gifts, beside the
    // one that a new account has. That leaves 100,000 - 9,950 = 90,050.
    EXPECT_EQ(account.gold, 100'000 - 199 * 50) << "fees beyond the limit must be refunded without a gift";
}

TEST_F(Cheating, EndlessLinkingDoesNotFillTheAccount) {
    const auto owner = Enter();
    const CPData_InterlockFacebookReq link{.FacebookUserID = "7001"};
    owner->Ask<CPData_InterlockFacebookAck>(link);
    DirectClient client(servers->lobby.peers);
    const CPData_LoginAck otherLogin = client.Login();
    for (int i = 0; i < 100; ++i) {
        // Each round ends in the owner's account, so the client must first go back to its own
        // before it can link again.
        client.Login(otherLogin.PID, otherLogin.AccessKey);
        // The ID belongs to the owner, so the answer has a key to the owner's account. Every round
        // thus asks for one more key.
        const auto linked = client.Ask<CPData_InterlockFacebookAck>(link);
        // The newest key must work in all 100 rounds, also once the limit is reached and another
        // key has to give way.
        ASSERT_EQ(client.Login(login.PID, linked.AccessKey).ErrorCode, EErrorCode::SUCCESS);
    }
    EXPECT_EQ(servers->accounts.Find(login.PID)->keys.size(), 50u);
    // This is the owner's first key. Simply dropping the oldest one at the limit would lock out
    // the owner's device.
    EXPECT_EQ(client.Login(login.PID, login.AccessKey).ErrorCode, EErrorCode::SUCCESS)
        << "the owner's device must still be able to log in";
}

TEST_F(Cheating, EndlessNewAccountsNeitherFillTheDiskNorKeepOthersOut) {
    auto lobbyClient = Enter();
    const int64_t playingPID = login.PID;
    const auto battleClient = EnterBattle(*lobbyClient);
    // Closes the lobby connection, while battleClient stays connected. The account must be kept
    // because of the running battle.
    lobbyClient.reset();
    // Without this, the pending fee could be the reason for keeping the account, and the test
    // would not show that the battle is enough.
    servers->accounts.Find(playingPID)->stakes.clear();  // as in an arena without a fee
    // Both clients are temporary and disconnect at the end of the statement, so no connection
    // protects these accounts.
    const CPData_LoginAck experiencedLogin = DirectClient(servers->lobby.peers).Login(),
                          unusedLogin = DirectClient(servers->lobby.peers).Login();
    // One match played is what separates this account from the unused ones.
    servers->accounts.Find(experiencedLogin.PID)->Record(101).PlayCnt = 1;

    for (int i = 0; i < 700; ++i) {
        DirectClient client(servers->lobby.peers);
        ASSERT_EQ(client.Login().ErrorCode, EErrorCode::SUCCESS) << i;
        // Linking a social ID must not count as use, or each new account could protect itself in
        // this way.
        client.Ask<CPData_InterlockFacebookAck>(
            CPData_InterlockFacebookReq{.FacebookUserID = std::to_string(8000 + i)});
    }
    PassTime(2);
    const auto exists = [&](int64_t pid) { return std::as_const(servers->accounts).Find(pid) != nullptr; };
    int accountCount = 0;
    // Relies on PIDs being given out in ascending order, starting with the first player of this
    // test. The range is wide enough for the 703 accounts created.
    for (int64_t pid = playingPID; pid < playingPID + 1000; ++pid) accountCount += exists(pid);
    // 500 unused accounts, the one in battle and the one with a match played.
    EXPECT_EQ(accountCount, 502) << "only 500 unused accounts may be kept";
    EXPECT_TRUE(exists(playingPID));
    EXPECT_TRUE(exists(experiencedLogin.PID));
    // This account was created before the 700 others and never played. A login with its old PID
    // and key must succeed even if the account is gone.
    const CPData_LoginAck nextLogin = DirectClient(servers->lobby.peers).Login(unusedLogin.PID, unusedLogin.AccessKey);
    EXPECT_EQ(nextLogin.ErrorCode, EErrorCode::SUCCESS) << "the player must get another account";
}

TEST_F(Cheating, EndlessListsOfFriendsAreNotSearched) {  // searching one would delay all players
    const auto client = Enter();
    // The same ID is repeated and a different one comes last, so the number of friends tells how
    // far the list was read: two would mean to its end.
    std::vector<std::string> ids(100000, "300000000000001");
    ids.push_back("300000000000002");
    client->Send(CPData_NotifySocialFriendFacebookInfo{.FriendFacebookUserIDs = ids});
    const Account& account = *servers->accounts.Find(login.PID);
    ASSERT_EQ(account.friends.size(), 1u);
    const int64_t friendPID = account.friends[0].PID;
    // The real friend comes after 100,000 zeros, so a server that searched the whole list would
    // find it and report success.
    CPData_SendSocialGiftReq request{.SendFriendPIDs = std::vector<int64_t>(100000)};
    request.SendFriendPIDs.push_back(friendPID);
    EXPECT_NE(client->Ask<CPData_SendSocialGiftAck>(request).ErrorCode, EErrorCode::SUCCESS);
    // The same friend alone is accepted, so the length was the reason for the refusal, and the
    // refused request did not use up the gift.
    request.SendFriendPIDs = {friendPID};
    EXPECT_EQ(client->Ask<CPData_SendSocialGiftAck>(request).ErrorCode, EErrorCode::SUCCESS);
}

TEST_F(Cheating, EndlessFriendsDoNotFillTheAccount) {  // the whole list is written after each change of the account
    const auto client = Enter();
    std::vector<std::string> ids;
    for (int i = 0; i < 300; ++i) {
        ids.push_back("70000" + std::to_string(i));
        servers->accounts.Create("US").facebookID = ids.back();
    }
    PassTime(2);
    // Each list of 150 is within the limit by itself, but both together have 300 IDs. The limit
    // must therefore count the friends already in the account: 150 from the first list and 50 from
    // the second.
    for (const size_t begin : {0, 150})
        client->Send(CPData_NotifySocialFriendFacebookInfo{
            .FriendFacebookUserIDs = {ids.begin() + ptrdiff_t(begin), ids.begin() + ptrdiff_t(begin) + 150}});
    EXPECT_EQ(servers->accounts.Find(login.PID)->friends.size(), 200u);
}

TEST_F(Cheating, UnknownRequestsDoNotFillTheLog) {
    const auto client = Enter();
    size_t entryCount = 0;
    // Set after Enter(), so that entries about the login are not counted. The callback refers to
    // local variables and must be removed before they go out of scope.
    OnLog.Set({nullptr, [&](const LogEntry&) { ++entryCount; }});
    for (int i = 0; i < 500; ++i) client->Send(EProtocolID(12345678));
    OnLog.Clear();
    EXPECT_EQ(entryCount, 100u);
}

TEST_F(Cheating, UnreadableMessagesDoNotFillTheLog) {
    size_t maxEntryLength = 0, entryCount = 0;
    OnLog.Set({nullptr, [&](const LogEntry& entry) {
                   maxEntryLength = std::max(maxEntryLength, entry.text.size());
                   ++entryCount;
               }});
    const Bytes wrongKey(24, 1);
    // 65,536 letters, so an entry that quoted the message would far exceed the 1000 characters
    // allowed below.
    const std::string text(1 << 16, 'x');
    for (const auto& [server, message] :
         {std::pair(&servers->lobby.peers, CMessage(CPData_LoginReq{.AccessKey = text}, wrongKey)),
          std::pair(&servers->battles.peers, CMessage(CPData_LoginReq4BS{.AccessKey = text}, wrongKey))}) {
        // Starts again for each server. Since the second one must also reach 100 entries, the
        // servers may not share one limit.
        maxEntryLength = entryCount = 0;
        CPeer& peer = server->AddLocalClient([](const CMessage&) {});
        // Hands over the finished message directly, because it has to keep the wrong key.
        for (int i = 0; i < 500; ++i) server->Receive(peer, message);
        EXPECT_EQ(entryCount, 100u);
        EXPECT_LT(maxEntryLength, 1000u);
    }
    OnLog.Clear();
}

TEST_F(Cheating, HitsBeforeTheFightDoNoDamage) {
    const auto lobbyClient = Enter();
    const auto client = EnterBattle(*lobbyClient);
    client->Send(C2BSProtocol::NotifyCompleteReadyToStartBattleField);
    PassTime(1);
    const Battle& battle = *servers->battles.Find(1);
    // The battle already counts as fighting at this moment, so the check of the phase alone would
    // let the hits through. There is a further wait before damage is possible.
    ASSERT_TRUE(battle.IsFighting());
    HitAll(*client, battle);
    EXPECT_EQ(CountDeaths(battle), 0);
    PassTime(4);
    HitAll(*client, battle);
    // The same hits now kill the opposing team, which proves that they failed before because of
    // the time and not because of their contents.
    EXPECT_EQ(CountDeaths(battle), 3);
}

// Otherwise, endless hits on a weapon could stun a victim for the whole match without hurting it.
TEST_F(Cheating, HitsOnAWeaponDamageTheVehicle) {
    const auto lobbyClient = Enter();
    const auto client = EnterBattle(*lobbyClient);
    client->Send(C2BSProtocol::NotifyCompleteReadyToStartBattleField);
    PassTime(5);
    for (Fighter* fighter : Opponents()) {
        const int32_t oldHP = fighter->hp;
        client->Send(CPData_NotifyHitInfo{.WeaponID = CROSSBOW,
                                          .HitTarget = EHitTarget::Player,
                                          .VictimPID = fighter->PID,
                                          .HitEquipID = fighter->EquipIn(EEquipSlot::Weapon1)->ID,
                                          .HitPos = {0, 5, 0}});
        // The hit names the weapon as its target, yet the vehicle itself must lose health.
        EXPECT_LT(fighter->hp, oldHP);
    }
}

// Each hit shakes the victim's view, so endless ones would make it impossible to aim.
TEST_F(Cheating, HitsThatCannotKillAreIgnored) {
    constexpr auto BOOSTER = int32_t(EWeaponID::OctaneBooster);
    const auto lobbyClient = Enter();
    lobbyClient->Send(CPData_BuyWeaponReq{.WeaponID = BOOSTER, .BuyCount = 10});
    // The booster must be bought before it can be attached, and attached before the battle is
    // entered.
    lobbyClient->Send(CPData_AttachEquipReq{.Slot = EEquipSlot::Consumable, .EquipID = BOOSTER});
    const auto client = EnterBattle(*lobbyClient);
    client->Send(C2BSProtocol::NotifyCompleteReadyToStartBattleField);
    PassTime(5);
    // Without the booster in the battle, its hit would be ignored for another reason and the test
    // would prove nothing.
    ASSERT_TRUE(servers->battles.Find(1)->Find(login.PID)->FindEquip(BOOSTER));
    Fighter& victim = *Opponents()[0];
    victim.isShieldUp = false;
    const int32_t shield = victim.EquipIn(EEquipSlot::Shield)->ID;
    // Two cases: equipment that does no damage hits the vehicle, and a real weapon hits a shield
    // that is not raised.
    for (const auto& [weapon, hitEquip] : {std::pair(BOOSTER, 0), std::pair(CROSSBOW, shield)}) {
        const CPData_NotifyHitInfo hit{.WeaponID = weapon,
                                       .HitTarget = EHitTarget::Player,
                                       .VictimPID = victim.PID,
                                       .HitEquipID = hitEquip,
                                       .HitPos = {0, 5, 0}};
        // A PID of 0 means that no damage to the victim was reported.
        EXPECT_EQ(client->Ask<CPData_NotifyDamageInfo>(hit).VictimPID, 0) << weapon;
    }
}

TEST_F(Cheating, GrenadesHitNobodyUnlessThrown) {
    const auto lobbyClient = Enter();
    const auto client = EnterBattle(*lobbyClient);
    client->Send(C2BSProtocol::NotifyCompleteReadyToStartBattleField);
    PassTime(5);
    Battle& battle = *servers->battles.Find(1);
    // A reference, so the last check sees the count after the throw.
    const CBattleEquipInfo& grenade = *battle.Find(login.PID)->EquipIn(EEquipSlot::ThrowWeapon);
    const int64_t oldCount = grenade.UsableCount;
    HitAll(*client, battle, grenade.ID);
    EXPECT_EQ(CountDeaths(battle), 0);
    client->Send(CPData_NotifyFireInfo{.WeaponID = grenade.ID, .Pos = {0, 0, 1}});
    HitAll(*client, battle, grenade.ID);
    // A single throw may hit several opponents, so all three die although one grenade is used up.
    EXPECT_EQ(CountDeaths(battle), 3);
    EXPECT_EQ(grenade.UsableCount, oldCount - 1);
}

// Otherwise, weak hits could stun a victim for most of the match before they kill it.
TEST_F(Cheating, ShortChargesWeakenNoOtherWeapon) {
    const auto lobbyClient = Enter();
    const auto client = EnterBattle(*lobbyClient);
    client->Send(C2BSProtocol::NotifyCompleteReadyToStartBattleField);
    PassTime(5);
    Fighter& victim = *Opponents()[0];
    // Restores full health before its one hit, so that results can be compared and the victim
    // never dies from the sum of them.
    const auto damage = [&] {
        victim.hp = victim.maxHP;
        client->Send(CPData_NotifyHitInfo{
            .WeaponID = CROSSBOW, .HitTarget = EHitTarget::Player, .VictimPID = victim.PID, .HitPos = {0, 5, 0}});
        return victim.maxHP - victim.hp;
    };
    // Must be measured before the short charge, as it is the value to compare with.
    const int32_t fullDamage = damage();
    client->Send(CPData_NotifyAimingInfo{.WeaponID = PHOTONCANNON, .Pos = {0, 0, 1}, .IsFirstAiming = true});
    // Fired without any time after aiming, which is the shortest charge possible. If it had an
    // effect on the victim or the shooter, the next crossbow hit would do a different damage.
    client->Send(CPData_NotifyFireInfo{.WeaponID = PHOTONCANNON, .Pos = {0, 0, 1}});
    EXPECT_EQ(damage(), fullDamage);
}

TEST_F(Cheating, NobodyFightsInTwoBattlesAtOnce) {
    const auto lobbyClient = Enter();
    std::unique_ptr<DirectClient> clients[2];
    for (auto& client : clients) {
        // The first client stays connected while the second battle is entered, so the same player
        // is present in both.
        client = EnterBattle(*lobbyClient);
        client->Send(C2BSProtocol::NotifyCompleteReadyToStartBattleField);
        PassTime(5);
    }
    // Battles are numbered from 1, clients from 0.
    for (const int64_t number : {1, 2}) HitAll(*clients[number - 1], *servers->battles.Find(number));
    // Entering the second battle ends the player's part in the first, so hits reported there no
    // longer count.
    EXPECT_EQ(CountDeaths(*servers->battles.Find(1)), 0);
    EXPECT_EQ(CountDeaths(*servers->battles.Find(2)), 3);
}

// Guns that fire while held may shoot more often. Clients create the shots of the weapon that they see.
TEST_F(Cheating, WeaponsChangedBeforeTheFightShootNoMoreOften) {
    const auto lobbyClient = Enter();
    // Kept for the battle login below, since the victim's Enter() replaces login.
    const CPData_LoginAck cheatersLogin = login;
    const auto victimsLobbyClient = Enter();
    for (DirectClient* searchingClient : {&*lobbyClient, &*victimsLobbyClient})
        searchingClient->Send(CPData_MatchReq{.ArenaID = 101, .MatchMode = EMatchMode::KillMode});
    PassTime(20);
    DirectClient cheater(servers->battles.peers), victim(servers->battles.peers);
    cheater.Send(
        CPData_LoginReq4BS{.PID = cheatersLogin.PID, .AccessKey = cheatersLogin.AccessKey, .BattleFieldID = 1});
    // Sent before the cheater reports ready and before the victim logs in, so the server cannot
    // rely on the fight having begun.
    cheater.Send(CPData_NotifyChangeWeaponInfo{.WeaponID = int32_t(EWeaponID::Minigun)});
    victim.Send(CPData_LoginReq4BS{.PID = login.PID, .AccessKey = login.AccessKey, .BattleFieldID = 1});
    for (DirectClient* client : {&cheater, &victim}) client->Send(C2BSProtocol::NotifyCompleteReadyToStartBattleField);
    PassTime(5);
    int shotCount = 0;
    // Counts every message to the victim, so it is set just before the shots, and no time passes
    // until it is removed.
    victim.OnMessage = [&] { ++shotCount; };
    // The shots still name the crossbow, although the minigun was chosen. They must be limited as
    // those of the crossbow.
    for (int i = 0; i < 200; ++i) cheater.Send(CPData_NotifyFireInfo{.WeaponID = CROSSBOW, .Pos = {0, 0, 1}});
    victim.OnMessage = {};
    // Of 200 shots reported at once, 20 may reach the victim's client.
    EXPECT_EQ(shotCount, 20);
}

// A match still counts if its player's game crashes and the player then begins another one.
TEST_F(Cheating, OnlyTheLatestOfSeveralLeftMatchesCanBeWon) {
    const auto lobbyClient = Enter();
    for (const int64_t number : {1, 2}) {
        const auto client = EnterBattle(*lobbyClient);
        client->Send(C2BSProtocol::NotifyCompleteReadyToStartBattleField);
        // Scores in several rounds, with pauses in which the opponents can return. The client is
        // destroyed after the last round, as if the game had crashed before the end.
        for (int i = 0; i < 5; ++i) {
            PassTime(11);
            HitAll(*client, *servers->battles.Find(number));
        }
    }
    // The returned client is dropped at once, so this third match is left without a single hit.
    EnterBattle(*lobbyClient);
    // Time for the matches that were left to come to their end.
    PassTime(170);
    const CArenaRecordInfo totals = servers->accounts.Find(login.PID)->Totals();
    EXPECT_EQ(totals.PlayCnt, 2);
    // The same rounds of hits were sent in both matches, but just one may count as a victory.
    // Otherwise a player could run several matches side by side.
    EXPECT_EQ(totals.WinCnt, 1);
}

TEST_F(Cheating, OpponentsCannotInterruptHelpForTeammates) {
    const auto lobbyClient = Enter();
    const auto client = EnterBattle(*lobbyClient);
    client->Send(C2BSProtocol::NotifyCompleteReadyToStartBattleField);
    PassTime(5);
    for (Fighter* fighter : Opponents())
        client->Send(
            CPData_NotifyChargingHelpGauge{.RequesterPID = fighter->PID, .HelpGaugeState = EHelpGaugeState::Abort});
    // The client itself would hear of a change in the help, so hearing nothing shows that its
    // requests had no effect.
    EXPECT_FALSE(client->Last<CPData_NotifyChargingHelpGauage4BS>());
}

TEST_F(Cheating, MatchBeginsWithoutClientThatNeverGetsReady) {
    // Logs in before Enter(), so that login belongs to the player who does get ready.
    DirectClient otherLobbyClient(servers->lobby.peers);
    const CPData_LoginAck otherLogin = otherLobbyClient.Login();
    const auto lobbyClient = Enter();
    otherLobbyClient.Send(CPData_MatchReq{.ArenaID = 101, .MatchMode = EMatchMode::KillMode});
    lobbyClient->Send(CPData_MatchReq{.ArenaID = 101, .MatchMode = EMatchMode::KillMode});
    PassTime(20);
    Battle& battle = *servers->battles.Find(1);
    DirectClient silentClient(servers->battles.peers), client(servers->battles.peers);
    silentClient.Send(CPData_LoginReq4BS{.PID = otherLogin.PID, .AccessKey = otherLogin.AccessKey, .BattleFieldID = 1});
    client.Send(CPData_LoginReq4BS{.PID = login.PID, .AccessKey = login.AccessKey, .BattleFieldID = 1});
    client.Send(C2BSProtocol::NotifyCompleteReadyToStartBattleField);
    PassTime(100);
    // The server has to wait a good while first, because a slow device may need long to load.
    EXPECT_EQ(battle.phase, Battle::EPhase::Loading);
    PassTime(100);
    // After twice the time, the match must go on without the silent client.
    EXPECT_TRUE(battle.IsFighting());
}

TEST_F(Cheating, FightDoesNotBeginBeforeTheOtherPlayersLogIn) {
    const auto lobbyClient = Enter();
    const CPData_LoginAck otherLogin = login;
    const auto otherLobbyClient = Enter();
    for (DirectClient* searchingClient : {&*lobbyClient, &*otherLobbyClient})
        searchingClient->Send(CPData_MatchReq{.ArenaID = 101, .MatchMode = EMatchMode::KillMode});
    PassTime(20);
    const Battle& battle = *servers->battles.Find(1);
    DirectClient hastyClient(servers->battles.peers), client(servers->battles.peers);
    hastyClient.Send(CPData_LoginReq4BS{.PID = otherLogin.PID, .AccessKey = otherLogin.AccessKey, .BattleFieldID = 1});
    // Reports ready while the other player has not logged in yet. Those present are then all
    // ready, which must not be enough to begin.
    hastyClient.Send(C2BSProtocol::NotifyCompleteReadyToStartBattleField);
    PassTime(2);
    client.Send(CPData_LoginReq4BS{.PID = login.PID, .AccessKey = login.AccessKey, .BattleFieldID = 1});
    PassTime(20);
    // The other player is now logged in but still loading, so the fight must wait for this one
    // too.
    EXPECT_FALSE(battle.IsFighting());
    client.Send(C2BSProtocol::NotifyCompleteReadyToStartBattleField);
    PassTime(1);
    EXPECT_TRUE(battle.IsFighting());
}

// A cheater who did this in each match would keep the others from playing.
TEST_F(Cheating, LeavingAtOnceDoesNotEndTheMatch) {
    const auto lobbyClient = Enter();
    const CPData_LoginAck cheatersLogin = login;
    // The cheater searches alone first and so gets battle 1, a place to go to later. The common
    // match then has number 2.
    lobbyClient->Send(CPData_MatchReq{.ArenaID = 101, .MatchMode = EMatchMode::KillMode});
    PassTime(5);
    const auto victimsLobbyClient = Enter();
    for (DirectClient* searchingClient : {&*lobbyClient, &*victimsLobbyClient})
        searchingClient->Send(CPData_MatchReq{.ArenaID = 101, .MatchMode = EMatchMode::KillMode});
    PassTime(20);
    DirectClient cheater(servers->battles.peers), victim(servers->battles.peers);
    for (const int64_t number : {2, 1})  // enters the common match, and leaves it for the earlier one
        cheater.Send(CPData_LoginReq4BS{
            .PID = cheatersLogin.PID, .AccessKey = cheatersLogin.AccessKey, .BattleFieldID = number});
    PassTime(1);
    // The victim arrives after the cheater has already left, so for a moment the match had no
    // player connected.
    victim.Send(CPData_LoginReq4BS{.PID = login.PID, .AccessKey = login.AccessKey, .BattleFieldID = 2});
    victim.Send(C2BSProtocol::NotifyCompleteReadyToStartBattleField);
    PassTime(1);
    const Battle* battle = servers->battles.Find(2);
    // A match that has ended may no longer be found, so the pointer is tested first. The victim
    // alone must be enough to begin.
    EXPECT_TRUE(battle && battle->IsFighting());
}

// Six cheaters who search again after each match could otherwise take all seats of every match.
TEST_F(Cheating, RepeatedSearchesDoNotKeepOthersFromAMatch) {
    std::vector<std::unique_ptr<DirectClient>> cheaters;
    // The clients are kept in a vector so that all six stay connected during the whole test.
    for (int i = 0; i < 6; ++i) cheaters.push_back(Enter());
    const auto client = Enter();
    const CPData_MatchReq search{.ArenaID = 101, .MatchMode = EMatchMode::KillMode};
    // Sent once, before the cheaters' first search. This one request must keep its place while the
    // others repeat theirs.
    client->Send(search);
    // 80 rounds of 0.25 make 20, the same wait that suffices for a match in the other tests.
    for (int i = 0; i < 80; ++i) {
        for (const auto& cheater : cheaters) cheater->Send(search);
        PassTime(0.25);
    }
    const auto match = client->Last<CPData_MatchAck>();
    EXPECT_TRUE(match && match->RoomID);
}

TEST_F(Cheating, InfiniteAimDoesNotStopTeammates) {
    const auto lobbyClient = Enter();
    const auto client = EnterBattle(*lobbyClient);
    client->Send(C2BSProtocol::NotifyCompleteReadyToStartBattleField);
    PassTime(10);
    // Arithmetic with an infinite coordinate gives no usable distance or direction, so it must not
    // get into the movement of the bots.
    client->Send(CPData_NotifyAimingInfo{.Pos = {std::numeric_limits<float>::infinity(), 0, 0}});
    PassTime(1);
    const Battle& battle = *servers->battles.Find(1);
    std::map<int64_t, float> oldPlaces;
    for (const auto& fighter : battle.fighters) oldPlaces[fighter->PID] = fighter->x;
    PassTime(5);
    // The player has an account and sends no position here, so only the bots are required to have
    // moved.
    for (const auto& fighter : battle.fighters)
        EXPECT_TRUE(fighter->account || fighter->x != oldPlaces[fighter->PID])
            << "bot " << fighter->PID << " must move";
}

// A player behind a shield takes no damage.
TEST_F(Cheating, ShieldsRechargeBetweenUses) {
    for (const bool isLowered : {false, true}) {  // one client never lowers its shield, the other raises it at once
        const auto lobbyClient = Enter();
        const auto client = EnterBattle(*lobbyClient);
        client->Send(C2BSProtocol::NotifyCompleteReadyToStartBattleField);
        PassTime(5);
        // Each pass enters a new battle: number 1 in the first pass and number 2 in the second.
        Fighter& me = *servers->battles.Find(isLowered ? 2 : 1)->Find(login.PID);
        me.protectedUntil = After(m_now, 100);  // so that the shield doesn't break
        int upCount = 0;
        for (int i = 0; i < 400; ++i) {
            // Lowers and raises the shield with no time in between, so this pause must not count
            // as time to recharge.
            if (isLowered) client->Send(CPData_NotifyActivateShield{.IsActivate = false});
            client->Send(CPData_NotifyActivateShield{.IsActivate = true});
            PassTime(0.25);
            // Adds one if the shield is up at the end of the round, which gives at most 400.
            upCount += me.isShieldUp;
        }
        // A shield that never rises would also pass the upper limit, so it has to work at least
        // once.
        EXPECT_GT(upCount, 0);
        // The shield must be down in more than a quarter of the rounds, whichever way the client
        // behaves.
        EXPECT_LT(upCount, 300);
    }
}

TEST_F(Cheating, VehiclesCannotLeaveTheArena) {
    const auto lobbyClient = Enter();
    const auto client = EnterBattle(*lobbyClient);
    client->Send(CPData_NotifySyncPos{.Pos = {1000, 0, 0}});
    // Either ignoring the position or limiting it meets this check; what counts is that 1000 is
    // not taken over.
    EXPECT_LE(servers->battles.Find(1)->Find(login.PID)->x, 200);
}

}  // namespace
