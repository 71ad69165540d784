// Kills the real server while players buy and fight, also while its disk is full, and compares the last messages to the
// players with the data after the next start. KILLS=100 build/test_practice --gtest_filter='KilledServer.*' takes about
// 15 minutes. A file size limit imitates a full disk. To fill a real, small disk, set KILLS_FOLDER to a folder on it.
#include <sys/resource.h>

#include <csignal>
#include <cstdlib>
#include <fstream>
#include <random>

#include "core/text.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/table_package.h"
#include "io/json.h"
#include "io/settings.h"
#include "tests/platform/free_port.h"
#include "tests/platform/program.h"
#include "tests/practice/practice_world.h"

namespace {

// Buyer relies on what these products do: product 1002 adds 500 cash for a store receipt, and
// product 2001 turns 10 cash into 200 gold.
constexpr int32_t ARENA = 101, CASH_PRODUCT_ID = 1002, GOLD_PRODUCT_ID = 2001;
// WithShortMatches writes this fee into the arena table and MatchPlayer::CheckRecords calculates
// with it, so the server and the check use the same number.
constexpr int64_t ENTRY_FEE = 1;

// A player of the real server. Derived classes define the player's requests, and check the player's data after each
// start of the server.
class PlayerClient {
public:
    explicit PlayerClient(int number) : m_playerNumber(number) {}
    virtual ~PlayerClient() = default;

    // Logs in, waits for a fresh set of records and lets the derived class compare it with the set
    // from before the kill. The first call has no PID yet and passes on an empty old set, by which
    // CheckRecords recognises a new account. Later calls use the PID and key of the previous
    // login.
    void Connect(int port) {
        m_port = port;
        m_client = std::make_unique<TestClient>(port);
        // Emptying the records matters for the wait below: an old NotifyPuInfo would end it before
        // the restarted server had sent anything.
        const Records oldRecords = std::exchange(m_records, {});
        const CPData_LoginAck login = m_client->Login(m_login.PID, m_login.AccessKey);
        ASSERT_EQ(login.ErrorCode, EErrorCode::SUCCESS);
        if (m_login.PID) {
            ASSERT_EQ(login.PID, m_login.PID) << "the account must not be lost";
        }
        m_login = login;
        ASSERT_TRUE(m_client->Run([&] {
            HandleMessages();
            return m_records.contains(LS2CProtocol::NotifyPuInfo);  // at a login, it arrives after the other records
        }));
        // Must run before the pending flag is cleared, because Buyer::CheckRecords uses the flag
        // to find out whether a request was cut off by the kill.
        CheckRecords(oldRecords);
        m_isRequestPending = false;
    }
    // Keeps at most one request open per player. While it is open, ContinueRequest runs instead of
    // a new request; otherwise the next one starts 15 ms after the previous one at the earliest.
    void Update() {
        m_client->net.Update();
        HandleMessages();
        if (m_isRequestPending) return ContinueRequest();
        if (Clock::now() < m_nextRequestTime) return;
        m_nextRequestTime = Clock::now() + std::chrono::milliseconds(15);
        // Taken after the arrived messages were handled and before the request is sent, so any
        // later difference from this copy arrived during the request.
        m_recordsAtRequest = m_records;
        m_isRequestPending = true;
        AskServer();
    }
    void Disconnect() {  // disconnects after handling the messages that have already arrived
        // The condition is never true, so this receives for the full 0.05 seconds. What the killed
        // server had sent by then still counts as confirmed, and may even finish the open request.
        m_client->Run([] { return false; }, 0.05f);
        HandleMessages();
        m_client.reset();
    }
    // Totals over the whole test: Connect doesn't reset them.
    int answers = 0, refusals = 0;

protected:
    using Records = std::map<EProtocolID, std::string>;  // JSON with times in whole seconds, like the saved accounts
    virtual void AskServer() = 0;
    virtual void ContinueRequest() {}  // called until the request has been answered
    virtual void HandleMessage(const CMessage& message) = 0;
    virtual void CheckRecords(const Records& oldRecords) = 0;

    // Each finished request raises exactly one of the two counters. Clearing the flag allows
    // Update to start the next request.
    void FinishRequest(bool isRefused) {
        ++(isRefused ? refusals : answers);
        m_isRequestPending = false;
    }
    // Decodes with the key of the current connection, so it must be called before Disconnect drops
    // the client.
    template <class Record>
    Record Read(const CMessage& message) const {
        return message.ToProtocolData<Record>(m_client->net.CryptoSharedKey()).value();
    }
    // Rebuilds the record from its stored JSON. The lookup adds an empty entry if no such record
    // has arrived, so call it only after the login's records are there.
    template <class Record>
    Record LatestRecord() {
        Record record;
        VariableOf(record).Set(ReadJson(m_records[Record::DeclaredID]));
        return record;
    }

    const int m_playerNumber;
    int m_port = 0;
    std::unique_ptr<TestClient> m_client;
    CPData_LoginAck m_login;
    Records m_records, m_recordsAtRequest;  // the latest records, and those at the time of the request
    bool m_isRequestPending = false;

private:
    using Clock = std::chrono::steady_clock;
    Clock::time_point m_nextRequestTime;
    // Ignores messages of other types, which lets HandleMessages offer every message to every
    // record type. A newer record replaces the older one.
    template <class Record>
    void StoreRecord(const CMessage& message) {
        if (message.ProtocolID() == Record::DeclaredID)
            m_records[Record::DeclaredID] = WriteJson(Value(Read<Record>(message)));
    }
    // Handles messages in their order of arrival and stores a record before HandleMessage sees it.
    // Buyer depends on this: when the answer to a purchase comes, CheckMoney already reads the
    // money record that was sent ahead of it.
    void HandleMessages() {
        for (const CMessage& message : std::exchange(m_client->messages, {})) {
            StoreRecord<CPData_NotifyMoneyInfo>(message);
            StoreRecord<CPData_NotifyArenaRecordInfo>(message);
            StoreRecord<CPData_NotifyDailyMissionInfo>(message);
            StoreRecord<CPData_NotifyFreeChestInfo>(message);
            StoreRecord<CPData_NotifyKillChestInfo>(message);
            StoreRecord<CPData_NotifyGiftInfo>(message);
            StoreRecord<CPData_NotifyPuInfo>(message);
            HandleMessage(message);
        }
    }
};

// Buys cash for money and gold for cash. Repeats a purchase for money until the server has confirmed it.
class Buyer : public PlayerClient {
    using PlayerClient::PlayerClient;

    // Requests 1, 6, 11 and so on buy cash, the four between them buy gold. While an order is
    // unconfirmed, the counter stands still and the same order is sent again, also after a
    // restart.
    void AskServer() override {
        if (m_orderID.empty() && ++m_requestCount % 5 != 1)
            return m_client->Send(CPData_BuyProductReq{.ProductID = GOLD_PRODUCT_ID});
        // The player's number and the growing counter make the ID unique, such as "2-6" for the
        // sixth request of player 2. A reused ID would be answered as an already completed
        // purchase.
        if (m_orderID.empty()) m_orderID = Format("{0}-{1}", m_playerNumber, m_requestCount);
        // PurchaseData is itself JSON inside a JSON string, hence the escaped quotes.
        const std::string receipt = R"({"PurchaseData":"{\"orderId\":\")" + m_orderID +
                                    R"(\",\"productId\":\"cash_500\"}","Signature":"practice"})";
        m_client->Send(
            CPData_BuyProductReq{.ProductID = CASH_PRODUCT_ID,
                                 .IAPInfo = CIAPInfo{.Token = "1", .StoreType = EStoreType::AOS, .Receipt = receipt}});
    }
    void HandleMessage(const CMessage& message) override {
        if (message.ProtocolID() != LS2CProtocol::BuyProductAck) return;
        const EErrorCode result = Read<CPData_BuyProductAck>(message).Result;
        // Only a database error counts as a refusal. It keeps m_orderID, so the next request tries
        // the same purchase again.
        const bool isRefused = result == EErrorCode::DATABASE_ERROR;
        if (isRefused) {
            EXPECT_EQ(m_records, m_recordsAtRequest) << "a refused request must change nothing";
        } else {
            // If the server was killed between granting a purchase and answering it, the
            // repetition is answered as already completed. That proves the cash was granted, so it
            // counts like a success.
            const bool isRepeated = !m_orderID.empty() && result == EErrorCode::SHOP_ALREADY_COMPELTED_PURCHASE;
            EXPECT_TRUE(isRepeated || result == EErrorCode::SUCCESS) << int(result);
            // Adds 1 for a purchase with an order ID and 0 for a gold purchase, and clears the ID
            // so that the order is counted once.
            m_purchases += !std::exchange(m_orderID, "").empty();
            CheckMoney();
        }
        FinishRequest(isRefused);
    }
    // Derives the gold purchases from the gold itself, so one that was executed but never answered
    // doesn't upset the sum. Example: one cash purchase and 600 more gold must leave 500 - 10 *
    // 600 / 200 = 470 more cash than at the start.
    void CheckMoney() {
        const auto money = LatestRecord<CPData_NotifyMoneyInfo>();
        EXPECT_EQ(money.Cash, m_startMoney.Cash + 500 * m_purchases - 10 * (money.Gold - m_startMoney.Gold) / 200);
    }
    void CheckRecords(const Records& oldRecords) override {
        if (oldRecords.empty()) m_startMoney = LatestRecord<CPData_NotifyMoneyInfo>();
        // The server may have executed the last request without answering it. In this case, compares only the records
        // whose changes the client had already received.
        for (const auto& [id, record] : oldRecords)
            if (!m_isRequestPending || record != m_recordsAtRequest[id]) {
                EXPECT_EQ(m_records[id], record) << CProtocolMethodManager::FindProtocolName(id);
            }
        // With an open order it is unknown whether the 500 cash were granted, so the sum is
        // checked later, when the repeated order is answered.
        if (m_orderID.empty()) CheckMoney();
    }

    CPData_NotifyMoneyInfo m_startMoney;
    std::string m_orderID;  // ID of the purchase that the server hasn't confirmed yet
    int m_requestCount = 0, m_purchases = 0;
};

// Takes part in one match after the other. Each costs a fee, which comes back as a gift if there was no result.
class MatchPlayer : public PlayerClient {
    using PlayerClient::PlayerClient;

    void AskServer() override { m_client->Send(CPData_MatchReq{.ArenaID = ARENA, .MatchMode = EMatchMode::KillMode}); }
    // Success only starts the match: the request stays pending until ContinueRequest sees its end.
    // A refused match finishes the request here.
    void HandleMessage(const CMessage& message) override {
        if (message.ProtocolID() != LS2CProtocol::MatchAck) return;
        const auto match = Read<CPData_MatchAck>(message);
        if (match.Result != EErrorCode::SUCCESS) return FinishRequest(true);
        m_roomID = match.RoomID;
        ++m_begunMatches;
    }
    void ContinueRequest() override {
        // Taking the ID and setting it to 0 makes this connect to the battle once per match,
        // although the method runs at each update.
        if (const int64_t roomID = std::exchange(m_roomID, 0)) {
            m_battleClient = std::make_unique<TestClient>(m_port, "/battle");
            m_battleClient->Ask<CPData_LoginAck4BS>(
                CPData_LoginReq4BS{.PID = m_login.PID, .AccessKey = m_login.AccessKey, .BattleFieldID = roomID});
            m_battleClient->Send(C2BSProtocol::NotifyCompleteReadyToStartBattleField);
        }
        if (!m_battleClient) return;
        m_battleClient->net.Update();
        // Polls without waiting, because the updates of all players share one loop.
        const auto endInfo = m_battleClient->Take<CPData_NotifyEndBattleFieldInfo>(0);
        if (!endInfo) return;
        m_resultCount += endInfo->ErrorCode == EErrorCode::SUCCESS;
        m_battleClient.reset();
        // A match that ends with an error counts as a refusal. CheckRecords then expects to find
        // it among the ended matches or as a refund.
        FinishRequest(endInfo->ErrorCode != EErrorCode::SUCCESS);
    }
    // Balances the gold against the match records. Example: with 1000 gold at the start, 3 ended
    // matches, 5 gold won and 1 refund gift, the player must have 1000 + 5 - 1 * (3 + 1) = 1001.
    void CheckRecords(const Records& oldRecords) override {
        const int64_t gold = LatestRecord<CPData_NotifyMoneyInfo>().Gold;
        if (oldRecords.empty()) m_startGold = gold;
        int64_t endedMatches = 0, wonGold = 0;
        for (const CArenaRecordInfo& record : LatestRecord<CPData_NotifyArenaRecordInfo>().ArenaRecordInfos) {
            endedMatches += record.PlayCnt;
            wonGold += record.WinningGold;
        }
        const auto gifts = LatestRecord<CPData_NotifyGiftInfo>().GiftInfos;
        // A refund still lies among the gifts and hasn't been collected, so its fee is still
        // missing from the gold.
        const int64_t refunds = std::ranges::count(gifts, EGiftType::RefundEntryFee, &CGiftInfo::GiftType);
        EXPECT_EQ(gold, m_startGold + wonGold - ENTRY_FEE * (endedMatches + refunds));
        // At least, not exactly: the server may have saved a result, or begun a match, without the
        // message reaching the player before the kill.
        EXPECT_GE(endedMatches, m_resultCount);
        EXPECT_GE(endedMatches + refunds, m_begunMatches);
        // The room and the battle connection belonged to the killed server. A leftover ID would
        // send the next request into a room that is gone.
        m_roomID = 0;
        m_battleClient.reset();
    }

    std::unique_ptr<TestClient> m_battleClient;
    int64_t m_startGold = 0, m_roomID = 0;
    int64_t m_begunMatches = 0, m_resultCount = 0;  // matches and results that the server has confirmed
};

// Runs the server as a separate process on a data folder that outlives it. Start launches it and
// reconnects the same six players, whose Connect does the comparison; Run lets them play, and
// SetDiskFull takes away or returns the space.
class KilledServer : public testing::Test {
protected:
    KilledServer() {
        // A process keeps ignored signals when it starts another program, so this must happen
        // before Start. The server's writes beyond the limit then fail with an error instead of
        // ending it.
        std::signal(SIGXFSZ, SIG_IGN);  // lets the server survive the file limit, which imitates a full disk
        Settings::Use("settings/practice.json");
        std::vector<TableProblem> problems;
        TableTexts tables = ReadTableSources("assets/tables", "https://127.0.0.1:28443", problems);
        for (auto& [name, text] : tables)
            if (name == "RefArena") text = WithShortMatches(text);
        const Path settingsFile = m_content / "settings.json";
        EXPECT_TRUE(Files::Replace(settingsFile, *Files::Read("settings/practice.json")));
        EXPECT_TRUE(Files::Replace(m_content / "download/7.refs", PackTables(tables)));
        EXPECT_TRUE(Files::Replace(m_content / "download/8.av", AsBytes("assets")));
        EXPECT_TRUE(Files::Replace(m_content / "download/9.zip", AsBytes("texts")));
        for (int i = 0; i < 6; ++i) {
            if (i % 2)
                m_players.push_back(std::make_unique<MatchPlayer>(i));
            else
                m_players.push_back(std::make_unique<Buyer>(i));
        }
    }
    // With KILLS_FOLDER, the ballast lies outside the temporary folder and would otherwise keep
    // the disk full after a failed test.
    ~KilledServer() override { SetDiskFull(false); }

    // Rewrites the two columns in each row and joins the cells again. With the columns ID,
    // PlayingTime and EntryFee, "1;5;20##2;5;30" would become "1;1;1##2;1;1". Cells are matched to
    // the fields of CRefArena by position, so a row must not have more cells than the type has
    // fields.
    static std::string WithShortMatches(const std::string& table) {
        std::string text;
        for (const std::string& row : Split(table, "##")) {
            std::vector<std::string> cells = Split(row, ";");
            const auto& columns = TypeOf<CRefArena>().fields;
            for (size_t i = 0; i < cells.size(); ++i) {
                if (columns[i].name == std::string_view("PlayingTime")) cells[i] = "1";
                if (columns[i].name == std::string_view("EntryFee")) cells[i] = std::to_string(ENTRY_FEE);
                text += (i ? ";" : text.empty() ? "" : "##") + cells[i];
            }
        }
        return text;
    }
    void Start() {
        // Ends the old program first. The assignment alone would create the new one, with the same
        // port and log, before destroying the old one.
        m_server.reset();
        m_server = std::make_unique<Program>(
            "practice-server", std::vector<std::string>{"--data", m_data, "--port", std::to_string(m_freePort.number)},
            m_scratch.folder / "log", m_content);
        const auto isReady = [&] { return m_server->Output().find("Listening on port") != std::string::npos; };
        // Waits up to 600 * 50 ms = 30 seconds, but stops early if the server has exited.
        for (int i = 0; i < 600 && !isReady() && m_server->IsRunning(); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
        ASSERT_TRUE(isReady()) << m_server->Output();
        ASSERT_EQ(m_server->Output().find("damaged"), std::string::npos) << m_server->Output();
        Settings::Override(ReadJson(ToText(*Files::Read(m_data / "client.json"))));
        for (const auto& player : m_players) {
            player->Connect(m_freePort.number);
            // A failed ASSERT inside Connect only leaves Connect, so it has to be checked here.
            if (HasFatalFailure()) return;
        }
    }
    void SetDiskFull(bool isFull) {
        if (!std::getenv("KILLS_FOLDER")) {
            // Lowers only the soft limit, to 1 byte. The hard limit stays unlimited so that the
            // soft one can be raised again.
            const rlimit limit{isFull ? 1 : RLIM_INFINITY, RLIM_INFINITY};
            if (m_server) prlimit(m_server->ID(), RLIMIT_FSIZE, &limit, nullptr);
        } else if (isFull) {
            std::ofstream file(m_data / "ballast");
            const std::string block(4096, 'x');
            // Flushing each block makes a full disk show up at once as a failed stream, which ends
            // the loop.
            while (file.write(block.data(), 4096).flush()) {
            }
        } else {
            std::filesystem::remove(m_data / "ballast");
        }
    }
    int Refusals() const {
        int sum = 0;
        for (const auto& player : m_players) sum += player->refusals;
        return sum;
    }
    void Run(float seconds) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::duration<float>(seconds);
        // The condition does the work: it updates the players each time it is evaluated and ends
        // the loop when the time is over. The extra 60 seconds are only an outer limit.
        MainThreadQueue::RunUntil(
            [&] {
                for (const auto& player : m_players) player->Update();
                return std::chrono::steady_clock::now() > end;
            },
            seconds + 60);
    }

    // The order matters: the paths below are built from this folder, and as the first member it is
    // destroyed last, after the server.
    const TemporaryDataFolder m_scratch;
    const FreePort m_freePort;
    const Path m_content = std::filesystem::absolute(m_scratch.folder) / "content";
    const Path m_data = std::getenv("KILLS_FOLDER") ? std::getenv("KILLS_FOLDER")
                                                    : std::filesystem::absolute(m_scratch.folder) / "data";
    std::vector<std::unique_ptr<PlayerClient>> m_players;
    std::unique_ptr<Program> m_server;
};

// Even rounds kill a server with free disk space. In rounds 1, 5, 9 the disk fills up and is freed
// before the kill; in rounds 3, 7, 11 the kill comes while it is full. The default of 3 kills
// therefore doesn't reach the last case.
TEST_F(KilledServer, LosesNothingThatItHadConfirmedToPlayers) {
    const char* killCountText = std::getenv("KILLS");
    const int kills = killCountText ? std::atoi(killCountText) : 3;
    // The fixed seed repeats the same waiting times in each run.
    std::mt19937 random(1);
    const auto randomSeconds = [&](float maximum) { return std::uniform_real_distribution<float>(0, maximum)(random); };
    for (int i = 0; i < kills && !HasFailure(); ++i) {
        SCOPED_TRACE("kill " + std::to_string(i));
        Start();
        if (HasFatalFailure()) return;
        Run(randomSeconds(kills > 10 ? 12 : 2));
        if (i % 2) {
            SetDiskFull(true);
            Run(randomSeconds(1));
            // Waits up to 30 seconds more. Refusals are summed over all rounds, so this only waits
            // until the first one of the whole test.
            for (int wait = 0; wait < 60 && Refusals() == 0; ++wait) Run(0.5f);  // a slow server needs time to refuse
        }
        if (i % 4 == 1) {
            SetDiskFull(false);
            // The same server process must go on serving players once there is space again.
            Run(0.3f + randomSeconds(1));
        }
        // Kills before freeing the disk, so the server can't save anything belatedly, and
        // disconnects last to collect what it had already sent.
        m_server->Kill();
        SetDiskFull(false);
        for (const auto& player : m_players) player->Disconnect();
    }
    // The checks happen while connecting, so the last kill needs one more start.
    Start();
    int answers = 0;
    for (const auto& player : m_players) answers += player->answers;
    std::printf("%d kills, %d answers, %d refusals\n", kills, answers, Refusals());
    // Without answers and refusals the comparisons above would have passed without testing
    // anything.
    EXPECT_GT(answers, 0);
    EXPECT_GT(Refusals(), 0);
}

}  // namespace
