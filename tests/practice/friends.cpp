// Friends, their gifts, and matches of several players.
#include "tests/practice/one_machine.h"

namespace {

class Friends : public OneMachine {
protected:
    struct Friend {
        std::unique_ptr<DirectClient> lobby;
        CPData_LoginAck login;
    };
    Friend Join(const std::string& facebookID) {
        Friend person{Enter(), login};
        if (!facebookID.empty()) Link(person, facebookID);
        return person;
    }
    void Link(Friend& person, const std::string& id) {
        person.lobby->Ask<CPData_InterlockFacebookAck>(CPData_InterlockFacebookReq{.FacebookUserID = id});
    }
    void SendFriendList(Friend& person, const std::string& friendID) {
        person.lobby->Ask<CPData_NotifySocialFriendInfo>(
            CPData_NotifySocialFriendFacebookInfo{.FriendFacebookUserIDs = {friendID}});
    }
    Account& AccountOf(const Friend& person) { return *machine->accounts.Find(person.login.PID); }
};

TEST_F(Friends, HaveNamesOfAtMostFiftyCharacters) {
    Friend ann = Join("");
    std::string longName;
    for (int i = 0; i < 10'000; ++i) longName += "é";
    ann.lobby->Ask<CPData_InterlockFacebookAck>(
        CPData_InterlockFacebookReq{.FacebookUserID = "7001", .FacebookFirstName = longName});
    EXPECT_EQ(AccountOf(ann).firstName, longName.substr(0, 100));  // each letter has two bytes
}

TEST_F(Friends, ReceiveGiftsBeforeTheyHaveSentTheirFriendList) {
    Friend ann = Join("7001"), ben = Join("7002");
    SendFriendList(ann, "7002");
    const auto answer =
        ann.lobby->Ask<CPData_SendSocialGiftAck>(CPData_SendSocialGiftReq{.SendFriendPIDs = {ben.login.PID}});
    EXPECT_EQ(answer.SentFriendPIDs.size(), 1u);
    EXPECT_EQ(AccountOf(ben).socialGifts.size(), 1u);
    SendFriendList(ben, "7001");
    EXPECT_EQ(AccountOf(ben).friends.size(), 1u);
    const int64_t oldGold = AccountOf(ben).gold;
    ben.lobby->Ask<CPData_RecvAndSendSocialGiftAck>(CPData_RecvAndSendSocialGiftReq{.FriendPID = -1});
    EXPECT_EQ(AccountOf(ben).gold, oldGold + 50);
}

TEST_F(Friends, ReplaceTheirBotInListAndRankingsWhenTheyJoin) {
    Friend ann = Join("7001");
    SendFriendList(ann, "7002");  // no account is linked to 7002 yet, so a bot stands in for this friend
    Friend ben = Join("7002");
    AccountOf(ben).Record(102).Trophy = 5000;
    SendFriendList(ann, "7002");
    ASSERT_EQ(AccountOf(ann).friends.size(), 1u);
    EXPECT_EQ(AccountOf(ann).friends[0].PID, ben.login.PID);
    const auto ranking = ann.lobby->Ask<CPData_SearchRankingRecordAck>(
        CPData_SearchRankingRecordReq{.RankingType = ERankingType::Global});
    EXPECT_EQ(ranking.SearchRankingRecordInfo->RankingRecordInfos.at(0).PID, ben.login.PID);
}

TEST_F(Friends, ExchangeGiftsIfOneLinksAnAccountLater) {
    Friend ann = Join("7001");
    SendFriendList(ann, "7002");
    Friend ben = Join("7002");
    SendFriendList(ben, "7001");
    const auto send = [](Friend& from, int64_t pid) {
        from.lobby->Ask<CPData_SendSocialGiftAck>(CPData_SendSocialGiftReq{.SendFriendPIDs = {pid}});
    };
    send(ann, AccountOf(ann).friends.at(0).PID);  // still the PID of the bot that stands in for Ben
    EXPECT_EQ(AccountOf(ben).socialGifts.size(), 1u);
    send(ben, ann.login.PID);
    EXPECT_EQ(AccountOf(ann).friends.size(), 1u);
    ASSERT_EQ(AccountOf(ann).socialGifts.size(), 1u);
    EXPECT_EQ(AccountOf(ann).socialGifts[0].FriendPID, ben.login.PID);
}

TEST_F(Friends, WithEqualScoresSeeTheSameRankingOrder) {
    Friend ann = Join("7001"), ben = Join("7002");
    SendFriendList(ann, "7002");
    SendFriendList(ben, "7001");
    for (const Friend* person : {&ann, &ben}) AccountOf(*person).Record(102).Trophy = 5000;
    const auto firstPID = [](Friend& person) {
        const auto ranking = person.lobby->Ask<CPData_SearchRankingRecordAck>(
            CPData_SearchRankingRecordReq{.RankingType = ERankingType::Global});
        return ranking.SearchRankingRecordInfo->RankingRecordInfos.at(0).PID;
    };
    EXPECT_EQ(firstPID(ann), firstPID(ben));
}

TEST_F(Friends, SearchingSecondsApartGetTheSameMatchAndRandomTeams) {
    Friend ann = Join(""), ben = Join("");
    std::set<bool> sameTeamResults;
    for (int match = 0; match < 20 && sameTeamResults.size() < 2; ++match) {
        AccountOf(ann).gold = AccountOf(ben).gold = 1000;
        ann.lobby->Ask<CPData_MatchAck>(CPData_MatchReq{.ArenaID = 102, .MatchMode = EMatchMode::KillMode});
        PassTime(3.5);
        ben.lobby->Ask<CPData_MatchAck>(CPData_MatchReq{.ArenaID = 102, .MatchMode = EMatchMode::KillMode});
        PassTime(8);
        const auto firstMatch = ann.lobby->Take<CPData_MatchAck>(), secondMatch = ben.lobby->Take<CPData_MatchAck>();
        ASSERT_TRUE(firstMatch && secondMatch && firstMatch->RoomID == secondMatch->RoomID);
        Battle& battle = *machine->battles.Find(firstMatch->RoomID);
        sameTeamResults.insert(battle.Find(ann.login.PID)->team == battle.Find(ben.login.PID)->team);
    }
    EXPECT_EQ(sameTeamResults.size(), 2u);
}

TEST_F(Friends, CanPlayAgainAfterAServerCrash) {
    std::vector<CPData_LoginAck> logins;
    for (int i = 0; i < 3; ++i) logins.push_back(Join("").login);
    for (int match = 0; match < 2; ++match) {
        if (match) {
            machine = std::make_unique<Machine>(CopyData());  // the next start of the servers
            PassTime(1);
        }
        std::vector<std::unique_ptr<DirectClient>> lobbies, battles;
        std::vector<int64_t> oldGold;
        for (const CPData_LoginAck& ack : logins) {
            lobbies.push_back(std::make_unique<DirectClient>(machine->lobby.peers));
            EXPECT_EQ(lobbies.back()->Login(ack.PID, ack.AccessKey).ErrorCode, EErrorCode::SUCCESS);
            oldGold.push_back(machine->accounts.Find(ack.PID)->gold);
        }
        for (auto& lobby : lobbies)
            lobby->Ask<CPData_MatchAck>(CPData_MatchReq{.ArenaID = 102, .MatchMode = EMatchMode::KillMode});
        PassTime(6);
        std::set<int64_t> rooms;
        for (size_t i = 0; i < logins.size(); ++i) {
            const auto matchAck = lobbies[i]->Take<CPData_MatchAck>();
            ASSERT_TRUE(matchAck && matchAck->Result == EErrorCode::SUCCESS);
            rooms.insert(matchAck->RoomID);
            battles.push_back(std::make_unique<DirectClient>(machine->battles.peers));
            battles[i]->Ask<CPData_LoginAck4BS>(CPData_LoginReq4BS{
                .PID = logins[i].PID, .AccessKey = logins[i].AccessKey, .BattleFieldID = matchAck->RoomID});
        }
        EXPECT_EQ(rooms.size(), 1u);
        battles.pop_back();  // one player disconnects while loading: the others don't wait
        for (auto& battle : battles) battle->Send(C2BSProtocol::NotifyCompleteReadyToStartBattleField);
        PassTime(3);
        EXPECT_TRUE(battles[0]->Take<CPData_NotifyStartBattleFieldInfo>());
        PassTime(200);
        for (size_t i = 0; i < logins.size(); ++i) {
            const Account& account = *machine->accounts.Find(logins[i].PID);
            EXPECT_EQ(account.Totals().PlayCnt, match + 1);
            EXPECT_TRUE(account.stakes.empty());
            if (i == battles.size()) continue;
            const auto endInfo = battles[i]->Take<CPData_NotifyEndBattleFieldInfo>();
            ASSERT_TRUE(endInfo && endInfo->ResultInfo);
            EXPECT_EQ(account.gold, oldGold[i] - 50 + endInfo->ResultInfo->RewardGold);
        }
    }
}

TEST_F(Friends, OlderMatchDoesNotReplaceTheChestOfANewerOne) {
    Friend ann = Join("");
    for (CWinChestInfo& chest : AccountOf(ann).winChests) chest.ChestID = 1;
    const auto battle = EnterBattle(*ann.lobby);
    battle->Send(C2BSProtocol::NotifyCompleteReadyToStartBattleField);
    PassTime(5);
    AccountOf(ann).latestMatch = After(m_now, 1);  // a later match has already ended
    AccountOf(ann).reservedChest = 3;
    PassTime(200);
    EXPECT_EQ(AccountOf(ann).Totals().PlayCnt, 1);
    EXPECT_EQ(AccountOf(ann).reservedChest, 3);
}

}  // namespace
