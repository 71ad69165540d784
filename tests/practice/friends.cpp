// Friends, their gifts, and matches of several players.
#include <fstream>

#include "core/type.h"
#include "io/files.h"
#include "io/json.h"
#include "practice/lobby/bots.h"
#include "practice/lobby/friends.h"
#include "tests/practice/direct_servers.h"

namespace {

// Each test plays one or more people against servers that run inside the test. Join pairs a client
// with the answer to its login; requests then go through the client, while AccountOf reaches the
// account on the servers directly, to check results or to prepare a state that messages would
// reach only slowly. The inherited servers and login are shared by all people in a test.
class Friends : public DirectServerTest {
protected:
    struct Friend {
        std::unique_ptr<DirectClient> client;
        CPData_LoginAck login;
    };
    // An empty ID leaves the player without a linked account.
    Friend Join(const std::string& facebookID) {
        // Initializers in braces run from left to right, so Enter() has finished before the
        // fixture's login is copied. The next Join may change that field, hence the copy for each
        // person.
        Friend person{Enter(), login};
        if (!facebookID.empty()) LinkFacebook(person, facebookID);
        return person;
    }
    void LinkFacebook(Friend& person, const std::string& id) {
        person.client->Ask<CPData_InterlockFacebookAck>(CPData_InterlockFacebookReq{.FacebookUserID = id});
    }
    // The list holds a single ID. A test that needs two friends calls this twice, since a later
    // list adds to the earlier friends instead of replacing them.
    void SendFriendList(Friend& person, const std::string& friendID) {
        person.client->Ask<CPData_NotifySocialFriendInfo>(
            CPData_NotifySocialFriendFacebookInfo{.FriendFacebookUserIDs = {friendID}});
    }
    // The result of Find is dereferenced unchecked, so the PID must exist in the current servers.
    // Don't keep the reference when a test replaces the servers.
    Account& AccountOf(const Friend& person) { return *servers->accounts.Find(person.login.PID); }
};

TEST_F(Friends, HaveNamesOfAtMostFiftyCharacters) {
    Friend ann = Join("");
    std::string longName;
    // Makes 20'000 bytes, far above the limit. The letter needs two bytes so that counting letters
    // and counting bytes give different results: 50 letters are 100 bytes, which is what substr
    // counts.
    for (int i = 0; i < 10'000; ++i) longName += "é";
    ann.client->Ask<CPData_InterlockFacebookAck>(
        CPData_InterlockFacebookReq{.FacebookUserID = "7001", .FacebookFirstName = longName});
    EXPECT_EQ(AccountOf(ann).firstName, longName.substr(0, 100));  // each letter has two bytes
}

TEST_F(Friends, ReceiveGiftsBeforeTheyHaveSentTheirFriendList) {
    Friend ann = Join("7001"), ben = Join("7002");
    // Only Ann sends her list here. Ben's account must accept the gift although he has not yet
    // named her as a friend.
    SendFriendList(ann, "7002");
    const auto answer =
        ann.client->Ask<CPData_SendSocialGiftAck>(CPData_SendSocialGiftReq{.SendFriendPIDs = {ben.login.PID}});
    EXPECT_EQ(answer.SentFriendPIDs.size(), 1u);
    EXPECT_EQ(AccountOf(ben).socialGifts.size(), 1u);
    // Ann must appear once in Ben's list, and the gift that came before the list must still be
    // there to open.
    SendFriendList(ben, "7001");
    EXPECT_EQ(AccountOf(ben).friends.size(), 1u);
    // Read just before the gift is opened, so that the difference of 50 gold comes from this one
    // gift.
    const int64_t oldGold = AccountOf(ben).gold;
    ben.client->Ask<CPData_RecvAndSendSocialGiftAck>(CPData_RecvAndSendSocialGiftReq{.FriendPID = -1});
    EXPECT_EQ(AccountOf(ben).gold, oldGold + 50);
}

// Before Robin links the account, a bot must take Robin's place in the list. Its PID is the end of the social ID.
TEST_F(Friends, ReceiveGiftsFromPlayerWhoLinkedLater) {
    const Value people = ReadJson(ToText(Files::Read("practice/services.json").value()));
    const std::string robinID = people["user"]["id"].As<std::string>().value(),
                      minaID = people["friends"][0]["id"].As<std::string>().value();
    // The order matters: Mina must send her list while no account is linked to Robin's ID, or no
    // bot would enter it.
    Friend mina = Join(minaID);
    SendFriendList(mina, robinID);
    Friend robin = Join(robinID);
    SendFriendList(robin, minaID);
    robin.client->Ask<CPData_SendSocialGiftAck>(CPData_SendSocialGiftReq{.SendFriendPIDs = {mina.login.PID}});
    // The size shows that Robin has replaced the bot instead of being added beside it. ASSERT also
    // ends the test before an empty list is indexed.
    ASSERT_EQ(AccountOf(mina).friends.size(), 1u);
    EXPECT_EQ(AccountOf(mina).friends[0].PID, robin.login.PID);
    EXPECT_EQ(AccountOf(mina).friends[0].FacebookUserID, robinID) << "otherwise Mina sees neither name nor picture";
}

TEST_F(Friends, KeepTheirNamesAfterLinkingAnotherSocialAccount) {
    Friend mina = Join("7001"), robin = Join("7002");
    SendFriendList(mina, "7002");
    // Robin's account and PID stay the same and only the linked ID changes. Mina's next list names
    // 7003, which must update her entry for 7002 rather than add a second friend.
    LinkFacebook(robin, "7003");
    SendFriendList(mina, "7003");
    ASSERT_EQ(AccountOf(mina).friends.size(), 1u);
    EXPECT_EQ(AccountOf(mina).friends[0].PID, robin.login.PID);
    EXPECT_EQ(AccountOf(mina).friends[0].FacebookUserID, "7003") << "Mina's game finds the name by this ID";
}

TEST_F(Friends, WithTheSameNameGetOnlyTheirOwnGifts) {
    Friend ann = Join("7001"), robin = Join("7002"), otherRobin = Join("7003");
    // Sets the names directly in the accounts. The gift below is addressed by PID, so finding its
    // receiver by name could pick the wrong Robin.
    for (const Friend* person : {&robin, &otherRobin}) AccountOf(*person).firstName = "Robin";
    for (const char* id : {"7002", "7003"}) SendFriendList(ann, id);
    ann.client->Ask<CPData_SendSocialGiftAck>(CPData_SendSocialGiftReq{.SendFriendPIDs = {otherRobin.login.PID}});
    EXPECT_EQ(AccountOf(robin).socialGifts.size(), 0u);
    EXPECT_EQ(AccountOf(otherRobin).socialGifts.size(), 1u);
}

TEST_F(Friends, SendNoMoreGiftsThanTheGiftBoxHolds) {
    Friend ann = Join("7001");
    CPData_NotifySocialFriendFacebookInfo friends;
    // Nobody has linked the IDs 7000001 to 7000040, so each of them gets a bot that sends a gift.
    for (int i = 1; i <= 40; ++i) friends.FriendFacebookUserIDs.push_back(std::to_string(7000000 + i));  // bots
    ann.client->Ask<CPData_NotifySocialFriendInfo>(friends);
    // The 40 gifts arrive in two rounds. The box first holds 30; once these are opened, the other
    // 10 must follow, so gifts that found no room are delayed but not lost.
    for (const size_t giftCount : {30, 10}) {
        PassTime(1);
        EXPECT_EQ(AccountOf(ann).socialGifts.size(), giftCount);
        ann.client->Ask<CPData_RecvAndSendSocialGiftAck>(CPData_RecvAndSendSocialGiftReq{.FriendPID = -1});
    }
}

TEST_F(Friends, ReplaceTheirBotInListAndRankingsWhenTheyJoin) {
    Friend ann = Join("7001");
    SendFriendList(ann, "7002");  // no account is linked to 7002 yet, so a bot stands in for this friend
    Friend ben = Join("7002");
    // Puts Ben far ahead, so that he must be the first entry of the ranking below. If the bot
    // still held his place there, its PID would differ from his.
    AccountOf(ben).Record(102).Trophy = 9000;
    // Ann's list is sent again with the same ID, and this time an account is linked to it.
    SendFriendList(ann, "7002");
    ASSERT_EQ(AccountOf(ann).friends.size(), 1u);
    EXPECT_EQ(AccountOf(ann).friends[0].PID, ben.login.PID);
    const auto ranking = ann.client->Ask<CPData_SearchRankingRecordAck>(
        CPData_SearchRankingRecordReq{.RankingType = ERankingType::Global});
    EXPECT_EQ(ranking.SearchRankingRecordInfo->RankingRecordInfos.at(0).PID, ben.login.PID);
}

TEST_F(Friends, ExchangeGiftsAfterOneLinksAnAccountLater) {
    Friend ann = Join("7001");
    SendFriendList(ann, "7002");
    Friend ben = Join("7002");
    SendFriendList(ben, "7001");
    const auto sendGift = [](Friend& from, int64_t pid) {
        from.client->Ask<CPData_SendSocialGiftAck>(CPData_SendSocialGiftReq{.SendFriendPIDs = {pid}});
    };
    // Ann has not sent her list again since Ben joined. A gift to the old PID must reach Ben all
    // the same, because her game may still show the bot.
    sendGift(ann, AccountOf(ann).friends.at(0).PID);  // still the PID of the bot that stands in for Ben
    EXPECT_EQ(AccountOf(ben).socialGifts.size(), 1u);
    sendGift(ben, ann.login.PID);
    // Ben's gift comes from a PID that Ann's list did not contain at first. It must belong to the
    // existing entry and not create a second one.
    EXPECT_EQ(AccountOf(ann).friends.size(), 1u);
    ASSERT_EQ(AccountOf(ann).socialGifts.size(), 1u);
    EXPECT_EQ(AccountOf(ann).socialGifts[0].FriendPID, ben.login.PID);
    // She sent her gift to the bot's PID, so the waiting time must survive when the entry changes
    // to Ben. Otherwise she could send him two gifts in a row.
    EXPECT_GT(AccountOf(ann).friends[0].ExpireSendGiftCoolTime, DateTime::SteadyNow()) << "Ann has sent hers";
}

TEST_F(Friends, CanOpenGiftsOfTheirNewFriendAtOnceAlthoughTheyHaveOpenedOneOfTheBot) {
    Friend ann = Join("7001");
    SendFriendList(ann, "7002");
    // Gives the bot time to send its gift.
    PassTime(1);
    const auto openGifts = [&] {
        return ann.client->Ask<CPData_RecvAndSendSocialGiftAck>(CPData_RecvAndSendSocialGiftReq{.FriendPID = -1});
    };
    EXPECT_EQ(openGifts().RecvFriendPIDs.size(), 1u);  // the bot's
    Friend ben = Join("7002");
    SendFriendList(ben, "7001");
    ben.client->Ask<CPData_SendSocialGiftAck>(CPData_SendSocialGiftReq{.SendFriendPIDs = {ann.login.PID}});
    // Opening the bot's gift a moment ago must not count as having opened one of Ben's, although
    // both belong to the same entry in Ann's list.
    EXPECT_EQ(openGifts().RecvFriendPIDs.size(), 1u);
    // Opening a gift also sends one back, so Ben's box shows whether that second half worked too.
    EXPECT_EQ(AccountOf(ben).socialGifts.size(), 1u) << "Ann must be able to send one back";
}

TEST_F(Friends, WhoLinkAnAccountSendOnlyTheirOwnGifts) {
    Friend ann = Join("7001");
    SendFriendList(ann, "7002");  // a bot stands in for this friend, and sends a gift
    PassTime(1);
    ASSERT_EQ(AccountOf(ann).socialGifts.size(), 1u);
    Friend ben = Join("7002");
    // A new login of the same account. The new client is built before the assignment destroys the
    // old one.
    ann.client = std::make_unique<DirectClient>(servers->lobby.peers);
    ann.client->Login(ann.login.PID, ann.login.AccessKey);
    PassTime(1);
    // The bot's gift was still unopened when Ben linked the ID. It must vanish instead of
    // appearing as a gift from him.
    EXPECT_EQ(AccountOf(ann).socialGifts.size(), 0u) << "Ben has sent none";
    SendFriendList(ben, "7001");
    ben.client->Ask<CPData_SendSocialGiftAck>(CPData_SendSocialGiftReq{.SendFriendPIDs = {ann.login.PID}});
    const auto answer =
        ann.client->Ask<CPData_RecvAndSendSocialGiftAck>(CPData_RecvAndSendSocialGiftReq{.FriendPID = -1});
    // Compares the whole list: one gift, and from Ben's own PID rather than the bot's.
    EXPECT_EQ(answer.RecvFriendPIDs, std::vector{ben.login.PID}) << "Ann must be able to open Ben's gift at once";
}

TEST_F(Friends, ReceiveGiftsThatWereSentBeforeTheyJoined) {
    Friend ann = Join("7001");
    SendFriendList(ann, "7002");  // a bot stands in for this friend
    // The receiver is a bot at this time, so the servers must keep the gift for whoever links 7002
    // later.
    ann.client->Ask<CPData_SendSocialGiftAck>(
        CPData_SendSocialGiftReq{.SendFriendPIDs = {AccountOf(ann).friends.at(0).PID}});
    Friend ben = Join("7002");
    // Read after Join, so that the gold of a new account does not count as part of the gift.
    const int64_t oldGold = AccountOf(ben).gold;
    // Both rounds expect the same sum. If the second list delivered the old gift again, the gold
    // would rise by 100 instead of 50.
    for (int time = 0; time < 2; ++time) {  // each login sends the list again
        SendFriendList(ben, "7001");
        ben.client->Ask<CPData_RecvAndSendSocialGiftAck>(CPData_RecvAndSendSocialGiftReq{.FriendPID = -1});
        EXPECT_EQ(AccountOf(ben).gold, oldGold + 50);
        EXPECT_EQ(AccountOf(ben).socialGifts.size(), 0u);
    }
    EXPECT_EQ(AccountOf(ann).socialGifts.size(), 1u) << "Ben has sent one back";
}

TEST_F(Friends, AreListedOnceIfOneLinksAnotherIdentityToTheSameAccount) {
    Friend ann = Join("7001"), ben = Join("7002");
    // Ann now has two entries: Ben for 7002 and a bot for 7003.
    for (const char* id : {"7002", "7003"}) SendFriendList(ann, id);
    SendFriendList(ben, "7003");  // a bot so far
    // Ben takes over the ID that his own list already contains. The bot in that list would thus
    // become Ben himself, so its entry must change to 7002, the ID he has just given up.
    LinkFacebook(ben, "7003");
    EXPECT_EQ(AccountOf(ben).friends.at(0).FacebookUserID, "7002") << "players must not be their own friends";
    SendFriendList(ann, "7003");
    const auto& friends = AccountOf(ann).friends;
    ASSERT_EQ(friends.size(), 2u);
    // Ben moves to Ann's second entry, the one for 7003. The first must no longer have his PID, or
    // she would see him twice.
    EXPECT_NE(friends[0].PID, ben.login.PID);
    EXPECT_EQ(friends[1].PID, ben.login.PID);
}

TEST_F(Friends, WithEqualScoresSeeTheSameRankingOrder) {
    Friend ann = Join("7001"), ben = Join("7002");
    SendFriendList(ann, "7002");
    SendFriendList(ben, "7001");
    for (const Friend* person : {&ann, &ben}) {
        CArenaRecordInfo& record = AccountOf(*person).Record(102);
        // A tie leaves the order to a rule that must not depend on who asks. Otherwise both could
        // see themselves, or both the other, in first place.
        record.Trophy = record.BestTrophy = 5000;  // from earlier tables, which had higher limits
    }
    const auto topRankedPID = [](Friend& person) {
        const auto ranking = person.client->Ask<CPData_SearchRankingRecordAck>(
            CPData_SearchRankingRecordReq{.RankingType = ERankingType::Global});
        return ranking.SearchRankingRecordInfo->RankingRecordInfos.at(0).PID;
    };
    EXPECT_EQ(topRankedPID(ann), topRankedPID(ben));
}

TEST_F(Friends, SearchingSecondsApartGetTheSameMatchAndRandomTeams) {
    Friend ann = Join(""), ben = Join("");
    // Collects whether the two were on the same team. The set has two elements once both outcomes
    // have occurred, which ends the loop early; 20 matches without one of them fail the test.
    std::set<bool> sameTeamResults;
    for (int match = 0; match < 20 && sameTeamResults.size() < 2; ++match) {
        // A match costs gold, so both accounts are refilled before each one. Otherwise a long run
        // of matches could end for lack of gold.
        AccountOf(ann).gold = AccountOf(ben).gold = 1000;
        ann.client->Ask<CPData_MatchAck>(CPData_MatchReq{.ArenaID = 102, .MatchMode = EMatchMode::KillMode});
        // Ann has waited 7 seconds when Ben starts to search, and 10 when the match is checked.
        // Her search must stay open long enough for him to join.
        PassTime(7);
        ben.client->Ask<CPData_MatchAck>(CPData_MatchReq{.ArenaID = 102, .MatchMode = EMatchMode::KillMode});
        PassTime(3);  // no other player can join
        // Ask has returned the first answer to each request. Last takes the most recent one, from
        // which the room is known once the search is over.
        const auto firstMatch = ann.client->Last<CPData_MatchAck>(), secondMatch = ben.client->Last<CPData_MatchAck>();
        ASSERT_TRUE(firstMatch && secondMatch && firstMatch->RoomID == secondMatch->RoomID);
        Battle& battle = *servers->battles.Find(firstMatch->RoomID);
        sameTeamResults.insert(battle.Find(ann.login.PID)->team == battle.Find(ben.login.PID)->team);
    }
    EXPECT_EQ(sameTeamResults.size(), 2u);
}

TEST_F(Friends, MeetOpponentsWhoSuitTheBeginner) {
    Friend expert = Join(""), beginner = Join("");
    CArenaRecordInfo& record = AccountOf(expert).Record(102);
    // Gives the expert a record that differs clearly from a new account: 500 kills in 100 matches
    // are 5 in each.
    record.Trophy = record.BestTrophy = 900;
    record.PlayCnt = 100;
    record.KillCnt = 500;
    constexpr int32_t ARENA = 101;
    const auto suitablePatterns = PatternsOfGroup(EnemyPatternGroup(AccountOf(beginner), ARENA));
    // If both players had the same patterns, the checks below would pass whichever player the bots
    // were chosen for.
    ASSERT_NE(suitablePatterns, PatternsOfGroup(EnemyPatternGroup(AccountOf(expert), ARENA)));
    std::set<bool> sameTeamResults;
    for (int match = 0; match < 20 && sameTeamResults.size() < 2; ++match) {
        // The expert searches first, so a match that was simply fitted to the first player would
        // be found out.
        for (Friend* person : {&expert, &beginner}) {
            AccountOf(*person).gold = 1000;
            person->client->Ask<CPData_MatchAck>(CPData_MatchReq{.ArenaID = ARENA, .MatchMode = EMatchMode::KillMode});
            PassTime(1);
        }
        PassTime(6);
        Battle& battle = *servers->battles.Find(beginner.client->Last<CPData_MatchAck>()->RoomID);
        const ETeam expertsTeam = battle.Find(expert.login.PID)->team;
        const bool isSameTeam = battle.Find(beginner.login.PID)->team == expertsTeam;
        sameTeamResults.insert(isSameTeam);
        // Bots have no account. If both players are on the same team, only the bots of the other
        // team are checked, since those are the opponents. On different teams, bots on both sides
        // must suit the beginner.
        for (const auto& fighter : battle.fighters)
            if (!fighter->account && !(isSameTeam && fighter->team == expertsTeam)) {
                EXPECT_TRUE(std::ranges::count(suitablePatterns, fighter->patternID)) << "same team: " << isSameTeam;
            }
    }
    EXPECT_EQ(sameTeamResults.size(), 2u);
}

TEST_F(Friends, HaveDifferentNamesWithoutLinkedAccounts) {
    constexpr int COUNT = 50'000;
    std::set<std::string> names;
    for (const CRefAIProfile& bot : DataManager::DicRefAIProfile()) names.insert(bot.Name);
    // Counted after the set has merged equal names, so the sum at the end holds even if two bots
    // share one.
    const size_t botCount = names.size();
    for (int i = 0; i < COUNT; ++i) {
        // This account has nothing but a PID, so its name must be made from that alone.
        const Account player{.PID = FIRST_PLAYER_PID + i};
        const std::string name = ShownName(player);
        EXPECT_TRUE(name.ends_with(" " + std::to_string(player.PID))) << "the lobby shows the PID";
        names.insert(name);
    }
    // The set grows by 50'000 only if no player shares a name with another player or with a bot.
    EXPECT_EQ(names.size(), botCount + COUNT);
}

TEST_F(Friends, HaveDifferentNamesInTheSameMatch) {
    std::vector<Friend> people;
    const std::string botName = DataManager::DicRefAIProfile().begin()->Name;
    // Covers three kinds of clash: two players with the same name, two without any, and one who is
    // called like a bot.
    for (const std::string& name : std::vector<std::string>{"Robin", "Robin", "", "", botName}) {
        people.push_back(Join(""));
        AccountOf(people.back()).firstName = name;
    }
    // Send does not wait for an answer, so all five requests are made before time passes and can
    // end in one match.
    for (Friend& person : people)
        person.client->Send(CPData_MatchReq{.ArenaID = 102, .MatchMode = EMatchMode::KillMode});
    PassTime(8);
    const Friend& robin = people.front();
    const auto match = people.front().client->Last<CPData_MatchAck>();
    ASSERT_TRUE(match);
    std::vector<std::unique_ptr<DirectClient>> fighters;
    for (const Friend& person : people) {
        // The battle server has connections of its own. Each player logs in there with the key
        // from the lobby and the room of the first player's match, which all five must share.
        fighters.push_back(std::make_unique<DirectClient>(servers->battles.peers));
        fighters.back()->Ask<CPData_LoginAck4BS>(CPData_LoginReq4BS{
            .PID = person.login.PID, .AccessKey = person.login.AccessKey, .BattleFieldID = match->RoomID});
    }
    PassTime(1);
    const auto participants = fighters.front()->Last<CPData_NotifyJoinedBattlePlayerInfo>();
    ASSERT_TRUE(participants);
    std::set<std::string> names;
    for (const CJoinedBattlePlayerInfo& player : participants->JoinedBattlePlayerInfos) {
        names.insert(player.FacebookFirstName);
        if (player.PlayerPID == robin.login.PID) {
            // Even the first Robin gets an addition after the name, not just the second.
            EXPECT_TRUE(player.FacebookFirstName.starts_with("Robin "));
        }
    }
    // Five players and one more fighter make six names, and a set has six elements only if all of
    // them differ.
    EXPECT_EQ(names.size(), 6u);
}

// Changes a byte of an account in the database's file while the server runs.
TEST_F(Friends, LoseNothingIfTheFileIsDamagedWhileTheyPlay) {
    Friend ann = Join("7001"), ben = Join("7002");
    SendFriendList(ann, "7002");
    AccountOf(ben).firstName = "Benjamin";
    // SQLite reads these accounts last when it checks the file, which drops Ben's from its memory.
    for (int i = 0; i < 1000; ++i) servers->accounts.Create("DE").firstName = std::string(2000, 'x');
    PassTime(2);
    // The clients were made from the peers of these servers, so they go first.
    ann.client.reset();
    ben.client.reset();
    const auto restart = [this] {
        // The old servers must be gone before new ones open the same files. Assigning alone would
        // build the new ones while the old ones still exist.
        servers.reset();
        servers = std::make_unique<DirectServers>(m_data);
    };
    restart();
    // Opening for both reading and writing keeps the content, and binary mode makes a position in
    // the text equal to a position in the file.
    std::fstream file(m_data / "accounts.db", std::ios::in | std::ios::out | std::ios::binary);
    const std::string content(std::istreambuf_iterator<char>(file), {});
    file.clear();
    // Replaces one letter, Benjamin to Xenjamin, so the length of the file and the place of
    // everything else stay the same. The flush is needed because the stream remains open until the
    // end of the test.
    file.seekp(std::streamoff(content.find("Benjamin")));
    file.put('X').flush();

    for (const Friend* player : {&ann, &ben}) {
        DirectClient client(servers->lobby.peers);
        EXPECT_EQ(client.Login(player->login.PID, player->login.AccessKey).ErrorCode, EErrorCode::SUCCESS);
        // EnterBattle gets only the client, so the fixture's login has to be that of the same
        // player.
        login = player->login;
        EXPECT_TRUE(EnterBattle(client));
        const auto ranking = client.Ask<CPData_SearchRankingRecordAck>(
            CPData_SearchRankingRecordReq{.RankingType = ERankingType::Global});
        EXPECT_EQ(ranking.ErrorCode, EErrorCode::SUCCESS);
    }
    // Loads the accounts once more from the files. The name must be whole again there too, not
    // only in the memory of the servers that met the damage.
    restart();
    EXPECT_EQ(AccountOf(ben).firstName, "Benjamin");
}

TEST_F(Friends, CanPlayAgainAfterAServerCrash) {
    std::vector<CPData_LoginAck> logins;
    // Keeps only the logins. Each client is destroyed at the end of its statement, so all three
    // players are offline before the first match.
    for (int i = 0; i < 3; ++i) logins.push_back(Join("").login);
    for (int match = 0; match < 2; ++match) {
        if (match) {
            // CopyData() runs while the old servers are still alive, so the copy holds what they
            // had stored without an orderly shutdown, as after a crash.
            servers = std::make_unique<DirectServers>(CopyData());  // the next start of the servers
            PassTime(1);
        }
        // Declared inside the loop so that these clients are gone before the next round replaces
        // the servers.
        std::vector<std::unique_ptr<DirectClient>> lobbyClients, battleClients;
        std::vector<int64_t> oldGold;
        for (const CPData_LoginAck& loginAck : logins) {
            lobbyClients.push_back(std::make_unique<DirectClient>(servers->lobby.peers));
            EXPECT_EQ(lobbyClients.back()->Login(loginAck.PID, loginAck.AccessKey).ErrorCode, EErrorCode::SUCCESS);
            // Read before the search, which takes the stake.
            oldGold.push_back(servers->accounts.Find(loginAck.PID)->gold);
        }
        for (auto& client : lobbyClients)
            client->Ask<CPData_MatchAck>(CPData_MatchReq{.ArenaID = 102, .MatchMode = EMatchMode::KillMode});
        PassTime(6);
        std::set<int64_t> roomIDs;
        for (size_t i = 0; i < logins.size(); ++i) {
            const auto matchAck = lobbyClients[i]->Last<CPData_MatchAck>();
            ASSERT_TRUE(matchAck && matchAck->Result == EErrorCode::SUCCESS);
            roomIDs.insert(matchAck->RoomID);
            battleClients.push_back(std::make_unique<DirectClient>(servers->battles.peers));
            battleClients[i]->Ask<CPData_LoginAck4BS>(CPData_LoginReq4BS{
                .PID = logins[i].PID, .AccessKey = logins[i].AccessKey, .BattleFieldID = matchAck->RoomID});
        }
        EXPECT_EQ(roomIDs.size(), 1u);
        battleClients.pop_back();  // one player disconnects while loading: the others don't wait
        for (auto& client : battleClients) client->Send(C2BSProtocol::NotifyCompleteReadyToStartBattleField);
        PassTime(3);
        EXPECT_TRUE(battleClients[0]->Last<CPData_NotifyStartBattleFieldInfo>());
        PassTime(200);
        // Includes the player who disconnected: the match counts for all three, and no stake may
        // remain open. In the second round the count is 2, so the first match must have survived
        // the crash.
        for (size_t i = 0; i < logins.size(); ++i) {
            const Account& account = *servers->accounts.Find(logins[i].PID);
            EXPECT_EQ(account.Totals().PlayCnt, match + 1);
            EXPECT_TRUE(account.stakes.empty());
            // The third player, with index 2, has no battle client any more and thus no final
            // message to compare.
            if (i == battleClients.size()) continue;
            const auto endInfo = battleClients[i]->Last<CPData_NotifyEndBattleFieldInfo>();
            ASSERT_TRUE(endInfo && endInfo->ResultInfo);
            // The stake is 50 gold. With 1000 before the match and a reward of 80, the account
            // must hold 1030.
            EXPECT_EQ(account.gold, oldGold[i] - 50 + endInfo->ResultInfo->RewardGold);
        }
    }
}

TEST_F(Friends, OlderMatchDoesNotReplaceTheChestOfANewerOne) {
    Friend ann = Join("");
    // Fills every slot, so that none is free to take a chest from this match.
    for (CWinChestInfo& chest : AccountOf(ann).winChests) chest.ChestID = 1;
    const auto battleClient = EnterBattle(*ann.client);
    battleClient->Send(C2BSProtocol::NotifyCompleteReadyToStartBattleField);
    PassTime(5);
    // The time lies after the start of the running match, which itself ends during the 200 seconds
    // below.
    AccountOf(ann).latestMatch = After(m_now, 1);  // a later match has already ended
    AccountOf(ann).reservedChest = 3;
    PassTime(200);
    // Shows that the older match did end and was counted. Without this, an unchanged chest would
    // prove nothing.
    EXPECT_EQ(AccountOf(ann).Totals().PlayCnt, 1);
    EXPECT_EQ(AccountOf(ann).reservedChest, 3);
}

}  // namespace
