// A practice server on a port of its own, and clients that speak to it through the game's own connection class.
#pragma once
#include <gtest/gtest.h>

#include <filesystem>

#include "core/pending.h"
#include "game/net/engine/net_client.h"
#include "game/net/protocol/game_protocols.h"
#include "game/refdata/table_package.h"
#include "io/files.h"
#include "practice/practice_server.h"

// The builder's tree as far as the server reads it, made once for all tests.
struct PracticeFolders {
    PracticeFolders();
    ~PracticeFolders() { std::filesystem::remove_all(top); }
    Path top, content, data;
};

class TestClient {
public:
    explicit TestClient(int port, const char* path = "/lobby");

    template <class Record>
    void Send(const Record& record) {
        m_client.SendProtocol(record);
    }
    void Send(EProtocolID id) { m_client.SendProtocol(id); }
    // The oldest message of this kind that has not been taken yet; waits for it.
    template <class Record>
    std::optional<Record> Take(float seconds = 5) {
        std::optional<CMessage> found;
        Run(
            [&] {
                const auto at = std::ranges::find(arrived, Record::DeclaredID, &CMessage::ProtocolID);
                if (at == arrived.end()) return false;
                found = *at;
                arrived.erase(at);
                return true;
            },
            seconds);
        if (!found) return std::nullopt;
        return found->ToProtocolData<Record>(m_client.CryptoSharedKey());
    }
    // The answer to a request.
    template <class Answer, class Record>
    Answer Ask(const Record& request) {
        std::erase_if(arrived, [](const CMessage& one) { return one.ProtocolID() == Answer::DeclaredID; });
        Send(request);
        auto answer = Take<Answer>();
        EXPECT_TRUE(answer) << CProtocolMethodManager::FindProtocolName(Answer::DeclaredID);
        return answer.value_or(Answer{});
    }
    bool Run(const std::function<bool()>& done, float seconds = 5);
    CPData_LoginAck Login(int64_t pid = 0, const std::string& key = "0");

    std::vector<CMessage> arrived;
    std::string events;

private:
    CNetClient m_client{true, ECryptographicKeySize::KS256};
};
