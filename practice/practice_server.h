// Takes the place of the operator's servers on one machine: resource check, downloads, lobby and battle. It speaks the
// real protocol over real sockets, keeps accounts, and plays the other seats of a match.
//
// Its rules run on the main thread, in MainThreadQueue::Run: whoever makes one lets that run.
#pragma once
#include <memory>

#include "core/value.h"
#include "game/net/protocol/enums.h"
#include "practice/web.h"

class PracticeServer {
public:
    // The folder keeps its certificate and accounts; the content is the builder's tree. Port 0 takes a free one. Throws
    // std::runtime_error when the port is taken, DataError when something is missing or damaged.
    PracticeServer(const Path& folder, const Path& content, int port = 0);
    ~PracticeServer();
    PracticeServer(const PracticeServer&) = delete;
    PracticeServer& operator=(const PracticeServer&) = delete;

    int Port() const;
    const Value& ClientSettings() const;   // check address, trust file, analytics host; also for Settings::Override
    void RecordBattles(const Path& file);  // what a player is told in the latest one: practice/recording.h

    // -- failures, for tests
    Practice::SharedTexts& checkOverrides;  // "RemainMaintenanceSec" -> "600"
    std::atomic<float>& checkDelaySeconds;
    void CutConnections();               // as a lost network would; the sessions wait for their clients
    void RefuseLogins(EErrorCode code);  // SUCCESS: no longer
    void AnswerLate(float seconds);      // in the lobby
    void Grant(bool on);                 // for developers: players get whatever they ask for
    void SetCountry(std::string code);   // of new accounts, "US" at first; some laws ask for the player's consent
    std::vector<std::string> AnalyticsHits() const;  // the last ones

private:
    struct Parts;
    explicit PracticeServer(std::unique_ptr<Parts> parts);
    std::unique_ptr<Parts> m_parts;
};
