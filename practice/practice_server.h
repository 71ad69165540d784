// Replaces the operator's servers on one machine: resource check, downloads, lobby and battle. It speaks the real
// protocol over real sockets, saves accounts, and fills matches with bots.
//
// Lobby and battles run on the main thread, in MainThreadQueue::Run, which the program has to call.
#pragma once
#include <memory>

#include "core/value.h"
#include "game/net/protocol/enums.h"
#include "game/net/protocol/error_codes.h"
#include "practice/http_handler.h"

class PracticeServer {
public:
    // `folder` is for the certificate and the accounts, `content` is the builder's output. Port 0 chooses a free port.
    // Throws std::runtime_error if the port is taken, DataError if something is missing or damaged.
    PracticeServer(const Path& folder, const Path& content, int port = 0);
    ~PracticeServer();
    PracticeServer(const PracticeServer&) = delete;
    PracticeServer& operator=(const PracticeServer&) = delete;

    int Port() const;
    bool HasMatches() const;               // also true while players can return to see a result
    const Value& ClientSettings() const;   // what clients need to connect, for Settings::Override or a settings file
    void RecordBattles(const Path& file);  // saves the messages sent to the player who entered last, see recording.h

    // -- failures and options, mostly for tests
    Practice::SharedTexts& resourceCheckOverrides;  // values to replace in the resource check's answer, by key
    std::atomic<float>& resourceCheckDelaySeconds;
    void CutConnections();                           // simulates a lost network; clients can return to their sessions
    void RefuseLogins(EErrorCode code);              // SUCCESS accepts them again
    void DelayAnswers(float seconds);                // delays the lobby's answers
    void EnableCheats(bool areEnabled);              // for developers: executes the clients' cheat commands
    void SetCountry(std::string code);               // for new accounts, default "US"; some countries require consent
    std::vector<std::string> AnalyticsHits() const;  // the last hundred

private:
    struct Inner;
    explicit PracticeServer(std::unique_ptr<Inner> inner);
    std::unique_ptr<Inner> m_inner;
};
