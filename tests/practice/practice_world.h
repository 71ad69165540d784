// A practice server on its own port, and clients that use the game's connection class.
#pragma once
#include <gtest/gtest.h>

#include "core/pending.h"
#include "game/net/engine/net_client.h"
#include "game/net/protocol/game_protocols.h"
#include "io/files.h"
#include "practice/accounts.h"
#include "practice/practice_server.h"
#include "tests/platform/scratch.h"

class TestClient {
public:
    explicit TestClient(int port, const std::string& path = "/lobby");

    template <class Record>
    void Send(const Record& record) {
        net.SendProtocol(record);
    }
    void Send(EProtocolID id) { net.SendProtocol(id); }
    // Takes the oldest message of this type. Waits for it if necessary.
    template <class Record>
    std::optional<Record> Take(float seconds = 60) {
        const auto findMessage = [&] { return std::ranges::find(messages, Record::DeclaredID, &CMessage::ProtocolID); };
        if (!Run([&] { return findMessage() != messages.end(); }, seconds)) return std::nullopt;
        const CMessage found = *findMessage();
        messages.erase(findMessage());
        return found.ToProtocolData<Record>(net.CryptoSharedKey());
    }
    // Takes all messages of this type that have arrived, and returns the newest.
    template <class Record>
    std::optional<Record> Last() {
        std::optional<Record> newest;
        while (auto next = Take<Record>(0)) newest = next;
        return newest;
    }
    template <class Answer, class Request>
    Answer Ask(const Request& request) {
        messages.clear();
        Send(request);
        auto answer = Take<Answer>();
        EXPECT_TRUE(answer) << CProtocolMethodManager::FindProtocolName(Answer::DeclaredID);
        return answer.value_or(Answer{});
    }
    bool Run(const std::function<bool()>& isDone, float seconds = 60);
    CPData_LoginAck Login(int64_t pid = 0, const std::string& key = "0");

    static inline std::atomic<bool> isConnecting = false;  // whether the client that ran last is connecting
    std::vector<CMessage> messages;
    std::string netEvents;
    CNetClient net{true, ECryptographicKeySize::KS256};
};

class PracticeWorld : public testing::Test {
protected:
    PracticeWorld();
    void Restart();
    HttpResponse Get(const std::string& path);

    // Logs a player in. `prepare` may change the account before.
    TestClient& Enter(const std::function<void(Practice::Account&)>& prepare = {});
    // Returns the balance that arrived since the last call, or 0 if none did.
    int64_t Gold() { return client->Last<CPData_NotifyMoneyInfo>().value_or(CPData_NotifyMoneyInfo{}).Gold; }

    const TemporaryDataFolder scratch;
    const Path content = scratch.folder / "content", data = scratch.folder / "data";
    std::unique_ptr<PracticeServer> server;
    std::unique_ptr<TestClient> client;
    CPData_LoginAck login;
};
