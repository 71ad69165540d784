// A practice server on a port of its own, and clients that speak to it through the game's own connection class.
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
    // The oldest message of this kind that has not been taken yet; waits for it.
    template <class Record>
    std::optional<Record> Take(float seconds = 60) {
        const auto find = [&] { return std::ranges::find(arrived, Record::DeclaredID, &CMessage::ProtocolID); };
        if (!Run([&] { return find() != arrived.end(); }, seconds)) return std::nullopt;
        const CMessage found = *find();
        arrived.erase(find());
        return found.ToProtocolData<Record>(net.CryptoSharedKey());
    }
    // The newest one so far.
    template <class Record>
    std::optional<Record> Last() {
        std::optional<Record> last;
        while (auto one = Take<Record>(0)) last = one;
        return last;
    }
    template <class Answer, class Request>
    Answer Ask(const Request& request) {
        arrived.clear();
        Send(request);
        auto answer = Take<Answer>();
        EXPECT_TRUE(answer) << CProtocolMethodManager::FindProtocolName(Answer::DeclaredID);
        return answer.value_or(Answer{});
    }
    bool Run(const std::function<bool()>& done, float seconds = 60);
    CPData_LoginAck Login(int64_t pid = 0, const std::string& key = "0");

    static inline std::atomic<bool> isConnecting = false;  // whichever ran last
    std::vector<CMessage> arrived;
    std::string events;
    CNetClient net{true, ECryptographicKeySize::KS256};
};

class PracticeWorld : public testing::Test {
protected:
    PracticeWorld();
    void Restart();
    HttpAnswer Get(const std::string& path);

    // A player in the lobby, whose account may be changed on the way in.
    TestClient& Enter(const std::function<void(Practice::Account&)>& prepare = {});
    int64_t Gold() { return client->Last<CPData_NotifyMoneyInfo>().value_or(CPData_NotifyMoneyInfo{}).Gold; }

    const Scratch device;
    const Path content = device.folder / "content", data = device.folder / "data";
    std::unique_ptr<PracticeServer> server;
    std::unique_ptr<TestClient> client;
    CPData_LoginAck login;
};
