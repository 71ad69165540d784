// The lobby and battle servers without sockets, with a clock that the test sets. Most requests are answered at once.
//
//     const auto client = Enter();
//     EXPECT_EQ(client->Ask<CPData_RecvGiftAck>(CPData_RecvGiftReq{.GiftID = 1}).ErrorCode, EErrorCode::SUCCESS);
#pragma once
#include <stdexcept>

#include "core/text.h"
#include "game/refdata/data_manager.h"
#include "io/settings.h"
#include "practice/battle/battle_server.h"
#include "practice/lobby/due_dates.h"
#include "practice/lobby/gifts.h"
#include "practice/lobby/lobby.h"
#include "tests/game/game_tables.h"
#include "tests/platform/scratch.h"

using namespace Practice;

// Runs the lobby and battle logic inside the test process. DirectServers joins both servers to one
// account store, DirectClient hands messages straight to a server and keeps what comes back, and
// DirectServerTest owns the clock, the data folder and the servers. The test clock stands still
// unless PassTime moves it, so whatever depends on a timer happens during PassTime. EnterBattle
// needs the login that Enter stores.
struct DirectServers {
    explicit DirectServers(const Path& folder) : accounts(folder / "accounts.db"), lobby(accounts), battles(accounts) {
        // These callbacks are the lobby's way to the battles. They capture this, so the object
        // must keep its address; the fixture holds it by unique_ptr.
        lobby.OpenRoom = [this](const std::vector<Account*>& players, int32_t arena, EMatchMode mode) {
            return battles.OpenRoom(players, arena, mode);
        };
        lobby.FindPIDsInBattles = [this] { return battles.FindPIDs(); };
        lobby.ReopenMatch = [this](int64_t pid, const std::string& device) { return battles.ReopenMatch(pid, device); };
    }
    // Declared first because the lobby and the battles are constructed from it; destruction runs
    // in reverse, so the accounts outlast both.
    Accounts accounts;
    Lobby lobby;
    BattleServer battles;
};

class DirectClient {
public:
    explicit DirectClient(CPeerServer& server)
        : m_server(server), m_peer(server.AddLocalClient([this](const CMessage& message) {
              // Runs before the message is stored, so a callback that calls Last still gets the
              // older messages.
              if (OnMessage) OnMessage();
              m_messages.push_back(message);
          })) {}
    // The client holds references to the server and the peer, so it must be destroyed before the
    // server.
    ~DirectClient() { m_peer.Close(); }

    template <class Answer, class Request>
    Answer Ask(const Request& request) {
        // Without this, Last could return the answer to an earlier request.
        m_messages.clear();
        Send(request);
        // If no answer arrived during Receive, the caller gets a default Answer; use Last where a
        // missing answer must be told apart.
        return Last<Answer>().value_or(Answer{});
    }
    template <class Record>
    void Send(const Record& record) {
        m_server.Receive(m_peer, CMessage(record, m_peer.CryptoSharedKey()));
    }
    void Send(EProtocolID id) { m_server.Receive(m_peer, CMessage(id)); }
    template <class Record>
    std::optional<Record> Last() {  // returns the newest message of this type
        const auto found =
            std::ranges::find(m_messages.rbegin(), m_messages.rend(), Record::DeclaredID, &CMessage::ProtocolID);
        if (found == m_messages.rend()) return {};
        return found->template ToProtocolData<Record>(m_peer.CryptoSharedKey());
    }
    CPData_LoginAck Login(int64_t pid = 0, const std::string& key = "0") {
        return Ask<CPData_LoginAck>(CPData_LoginReq{.PID = pid, .AccessKey = key});
    }
    std::function<void()> OnMessage;

private:
    CPeerServer& m_server;
    CPeer& m_peer;
    std::vector<CMessage> m_messages;
};

class DirectServerTest : public testing::Test {
protected:
    DirectServerTest() {
        Settings::Use("settings/practice.json");
        // Built once per process and loaded again for each test.
        static const Bytes s_tables = GameTables();
        UseTables(s_tables);
        DateTime::SetClock([this] { return m_now; });
        std::filesystem::create_directories(m_data);
        servers = std::make_unique<DirectServers>(m_data);
    }
    // The clock lambda reads m_now, so it is removed before the members are destroyed.
    ~DirectServerTest() override { DateTime::SetClock({}); }

    // Returns a copy of the data folder as it would be if the servers were killed now.
    Path CopyData() {
        const Path copy = m_scratch.folder / ("killed" + std::to_string(++m_copyCount));
        std::filesystem::create_directories(copy);
        std::error_code failure;  // ignored, because a backup's temporary file may be renamed meanwhile
        for (const Path& file : Files::List(m_data)) std::filesystem::copy_file(file, copy / file.filename(), failure);
        return copy;
    }
    void PassTime(double seconds) {
        // Updates run first, then the clock moves by 0.25. PassTime(1.5) makes six rounds, the
        // last at 1.25; PassTime(0.3) makes two and ends at 0.5.
        for (const DateTime end = After(m_now, seconds); m_now < end; m_now = After(m_now, 0.25)) {
            servers->lobby.Update();
            servers->battles.Update();
            servers->accounts.Update();
        }
    }
    // Logs in a new player with some money, a gift, and a chest that was won while all slots were full.
    std::unique_ptr<DirectClient> Enter() {
        auto client = std::make_unique<DirectClient>(servers->lobby.peers);
        login = client->Login();
        Account& account = *servers->accounts.Find(login.PID);
        account.gold = account.cash = 1000;
        account.freeChests.count = 1;
        account.maxArena = 102;
        AddGift(account, EGiftType::System, EItemType::Gold, 0, 70);
        account.reservedChest = 5;
        PassTime(1.5);
        return client;
    }
    // Enters a battle against bots.
    std::unique_ptr<DirectClient> EnterBattle(DirectClient& lobbyClient) {
        // The direct answer is ignored. The match is announced while time passes, and Last finds
        // it because nothing clears the messages in between.
        lobbyClient.Ask<CPData_MatchAck>(CPData_MatchReq{.ArenaID = 102, .MatchMode = EMatchMode::KillMode});
        PassTime(8);
        const auto match = lobbyClient.Last<CPData_MatchAck>();
        if (!match) throw std::runtime_error("no match was found");  // ends the test
        auto client = std::make_unique<DirectClient>(servers->battles.peers);
        const auto answer = client->Ask<CPData_LoginAck4BS>(
            CPData_LoginReq4BS{.PID = login.PID, .AccessKey = login.AccessKey, .BattleFieldID = match->RoomID});
        EXPECT_EQ(answer.ErrorCode, EErrorCode::SUCCESS);
        return client;
    }
    static std::string DescribeGoods(const Account& account) {
        std::string goods = Format("gold {0} cash {1} gifts {2} receipts {3} chest {4}", account.gold, account.cash,
                                   account.gifts.size(), account.receipts.size(), account.reservedChest);
        for (const CEquipInfo& equip : account.equips)
            goods += Format(" {0}:{1}*{2}", equip.ID, equip.Level, equip.Count);
        return goods;
    }

    // Must stay above m_data, which is built from it, and above servers, so that the servers are
    // gone before the folder is.
    const TemporaryDataFolder m_scratch;
    const Path m_data = m_scratch.folder / "data";
    DateTime m_now = DateTime::Of(2026, 6, 1, 12);
    int m_copyCount = 0;
    std::unique_ptr<DirectServers> servers;
    CPData_LoginAck login;
};
