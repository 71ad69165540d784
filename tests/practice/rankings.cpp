// Rankings of many players who don't know each other.
#include "practice/lobby/rankings.h"
#include "tests/practice/direct_servers.h"

namespace {

// Fills a server with 30 players whose scores are tied in groups of three, and checks which places
// they are shown, during a season and at its end. The constructor logs the players in and writes
// directly to their accounts. The tests then ask for rankings, or move m_now forward and call
// Update, which ends seasons and leaves results and gifts in the accounts. `players` and
// `accounts` have the same order, so the same index means the same person in both.
class Rankings : public DirectServerTest {
protected:
    Rankings() {
        for (int i = 0; i < 30; ++i) {
            players.push_back(std::make_unique<DirectClient>(servers->lobby.peers));
            accounts.push_back(servers->accounts.Find(players.back()->Login().PID));
            Account& account = *accounts.back();
            // Players 3, 13 and 23, for example, all get 40000. Such ties show whether places are
            // given out clearly.
            const int score = 10000 * (i % 10 + 1);  // more than any bot; always three players have the same
            account.facebookID = std::to_string(7000 + i);
            for (const CRefArena& arena : DataManager::DicRefArena()) {
                account.maxArena = arena.ArenaID;
                account.Record(arena.ArenaID) = {
                    .ArenaID = arena.ArenaID, .BestTrophy = arena.MaxTrophy, .Trophy = arena.MaxTrophy};
            }
            // After the loop, maxArena is the last arena. Its trophies are lowered by 0 to 9, so
            // the global ranking has groups of three equal players too.
            account.Record(account.maxArena).Trophy -= i % 10;
            for (const ERankingType type : {ERankingType::League, ERankingType::GoldRush})
                SeasonOf(account, type).score = score;
        }
    }
    // Places of the server's players, as one of them sees them.
    static std::map<int64_t, int32_t> PlacesIn(const std::vector<CRankingRecordInfo>& records) {
        // Leaves out PIDs below FIRST_PLAYER_PID, and maps can be compared as a whole, whatever
        // the order of the records was.
        std::map<int64_t, int32_t> places;
        for (const CRankingRecordInfo& record : records)
            if (record.PID >= FIRST_PLAYER_PID) places[record.PID] = record.Rank;
        return places;
    }
    std::vector<std::unique_ptr<DirectClient>> players;
    std::vector<Account*> accounts;
};

TEST_F(Rankings, AreTheSameForAllPlayers) {
    for (const ERankingType type : {ERankingType::Global, ERankingType::GoldRush, ERankingType::League}) {
        SCOPED_TRACE(NameOf(type));
        // Equal views become one element of the set, so a size of 1 at the end means that all 30
        // players saw the same places.
        std::set<std::map<int64_t, int32_t>> views;
        for (size_t i = 0; i < players.size(); ++i) {
            const auto answer =
                players[i]->Ask<CPData_SearchRankingRecordAck>(CPData_SearchRankingRecordReq{.RankingType = type});
            ASSERT_TRUE(answer.SearchRankingRecordInfo);
            const auto& records = answer.SearchRankingRecordInfo->RankingRecordInfos;
            views.insert(PlacesIn(records));
            for (const CRankingRecordInfo& record : records)
                EXPECT_TRUE(record.PID == accounts[i]->PID || record.FacebookUserID.empty())
                    << "who knows a social ID can log in with it";
        }
        ASSERT_EQ(views.size(), 1u);
        // The common view must also be complete. Otherwise lists that are equally empty would
        // pass.
        EXPECT_EQ(views.begin()->size(), players.size());
    }
}

TEST_F(Rankings, GiveEachPlaceToOnePlayerAtTheSeasonsEnd) {
    // Eight days are enough to end the gold rush, and Update then hands out the results that are
    // read below.
    m_now = After(m_now, 8 * 86400);
    servers->lobby.Update();
    std::map<ERankingType, std::map<int64_t, std::set<int32_t>>> places;  // by player, as the players see them
    for (const Account* account : accounts) {
        ASSERT_GE(account->seasonResults.size(), 1u);
        for (const SeasonResult& result : account->seasonResults)
            for (const auto& [pid, place] : PlacesIn(result.records)) places[result.type][pid].insert(place);
    }
    for (const auto& [type, placesByPID] : places) {
        SCOPED_TRACE(NameOf(type));
        std::set<int32_t> usedPlaces;
        for (const auto& [pid, seenPlaces] : placesByPID) {
            // All who see a player must see him at the same place. Together with the count below,
            // this means 30 different places for 30 players, although always three have the same
            // score.
            ASSERT_EQ(seenPlaces.size(), 1u);
            usedPlaces.insert(*seenPlaces.begin());
        }
        EXPECT_EQ(usedPlaces.size(), players.size());
    }
}

TEST_F(Rankings, ShowPlayersTheirOwnPlaceAtTheSeasonsEndWithoutScrolling) {
    constexpr auto VISIBLE_ROWS = 7;
    m_now = After(m_now, 8 * 86400);
    servers->lobby.Update();
    for (const Account* account : accounts)
        for (const SeasonResult& result : account->seasonResults) {
            const auto ownRecord = std::ranges::find(result.records, account->PID, &CRankingRecordInfo::PID);
            // A player at place 25 can't be among the first 7 rows of a full list, so the list has
            // to skip places, but still begin with the winner.
            EXPECT_LT(ownRecord - result.records.begin(), VISIBLE_ROWS) << ownRecord->Rank;
            EXPECT_EQ(result.records.front().Rank, 1);
        }
}

// The lobby opens again after each match, and shows the places without asking for them.
TEST_F(Rankings, ArriveWithEachLogin) {
    for (const ERankingType type : {ERankingType::League, ERankingType::GoldRush}) {
        DirectClient client(servers->lobby.peers);
        const CPData_LoginAck firstLogin = client.Login();
        // More than the 100000 of the best players in the fixture, so this player must be first
        // after the next login.
        SeasonOf(*servers->accounts.Find(firstLogin.PID), type).score = 200000;
        client.Login(firstLogin.PID, firstLogin.AccessKey);
        // Nothing was requested, so the answer can only come from the logins. Last returns the
        // newest one, which already knows the score.
        const auto answer = client.Last<CPData_SearchRankingRecordAck>();
        ASSERT_TRUE(answer && answer->SearchRankingRecordInfo) << NameOf(type);
        EXPECT_EQ(answer->SearchRankingRecordInfo->RankingType, type);
        EXPECT_EQ(answer->SearchRankingRecordInfo->RankingRecordInfos.at(0).PID, firstLogin.PID);
    }
}

// The others only get their prizes, since the gold rush ends every second day.
TEST_F(Rankings, ListTheGoldRushOnlyForTheFirstThreeAtItsEnd) {
    m_now = After(m_now, 2 * 86400);
    servers->lobby.Update();
    int listCount = 0, prizeCount = 0;
    for (const Account* account : accounts) {
        listCount += int(std::ranges::count(account->seasonResults, ERankingType::GoldRush, &SeasonResult::type));
        prizeCount += int(std::ranges::count(account->gifts, EGiftType::Ranking, &CGiftInfo::GiftType));
    }
    // These are sums over all accounts: three result lists in total, but 30 prizes.
    EXPECT_EQ(listCount, 3);
    EXPECT_EQ(prizeCount, int(accounts.size()));
}

// A player who watches the rankings sees a result as soon as it arrives, but not without a connection.
TEST_F(Rankings, KeepTheResultOfASeasonThatEndsDuringAnOutage) {
    players[0]->Send(CPData_NotifyClientPosInfo4LS{.Pos = EClientPos::Ranking});
    servers->lobby.peers.CutConnections();
    // Added after the connections are cut, so it can't have been sent before. The empty list of
    // records doesn't matter, since only the number of results is checked.
    accounts[0]->seasonResults = {{ERankingType::GoldRush, 1, 1, {}}};
    PassTime(1);
    EXPECT_EQ(accounts[0]->seasonResults.size(), 1u);
}

TEST_F(Rankings, TellTeammatesWhoHaveWonOnlyPlacesThatTheyKeep) {
    const std::vector team{accounts[0], accounts[1]};
    std::unique_ptr<Battle> battle;
    // The teams can differ from battle to battle, so new ones are created until both players are
    // on the same side.
    do {
        battle = std::make_unique<Battle>(1, *DataManager::GetRefArena(102), EMatchMode::KillMode, team);
    } while (battle->Find(team[0]->PID)->team != battle->Find(team[1]->PID)->team);
    battle->accounts = &servers->accounts;
    for (Account* account : team) account->Record(102).PlayCnt = 1;  // no places are sent after a player's first match
    // Both are far above the other players and only one point apart. If both win 50 and the first
    // is compared before the second has his share, 200050 would seem to pass 200001, and a notice
    // about a place that he doesn't keep would be sent.
    SeasonOf(*team[0], ERankingType::GoldRush).score = 200000;
    SeasonOf(*team[1], ERankingType::GoldRush).score = 200001;  // stays first, because both win the same
    const CCryptographicKey key{ECryptographicKeySize::KS256};
    std::vector<std::unique_ptr<CPeer>> peers;
    int goldRushNotices = 0, results = 0;
    for (const Account* account : team) {
        peers.push_back(
            std::make_unique<CPeer>(EPeerID(account->PID), ECryptographicKeySize::KS256, key.PublicKey(), 5));
        // `peer` refers to the CPeer itself and not to its entry in the vector, so it remains
        // valid when the vector grows for the second player.
        peers.back()->SentHandler = [&, &peer = *peers.back()](const CMessage& message) {
            results += message.ProtocolID() == CPData_NotifyEndBattleFieldInfo::DeclaredID;
            if (message.ProtocolID() != CPData_NotifyChangeRankingRecordInfo4C::DeclaredID) return;
            const auto notice = message.ToProtocolData<CPData_NotifyChangeRankingRecordInfo4C>(peer.CryptoSharedKey());
            goldRushNotices += notice->SearchRankingRecordInfo->RankingType == ERankingType::GoldRush;
        };
        Fighter& fighter = *battle->Find(account->PID);
        battle->Enter(fighter, *peers.back());
        battle->OnReady(fighter);
    }
    // Stops when both have their result, or after 4000 * 0.05 = 200 seconds of game time, so a
    // match that doesn't end can't block the test.
    for (int step = 0; step < 4000 && results < 2; ++step) {
        for (auto& fighter : battle->fighters)
            if (fighter->team != battle->Find(team[0]->PID)->team) fighter->deaths = 200;
        battle->Update(m_now = After(m_now, 0.05));
    }
    // Without a finished match there would be no notices either, and the next check would prove
    // nothing.
    EXPECT_EQ(results, 2);
    EXPECT_EQ(goldRushNotices, 0) << "both still have the same place";
}

}  // namespace
