/*
 * Joins the HTTP handler, the accounts, the lobby and the battles behind one web server. The
 * constructor loads the tables, ensures a certificate, opens the port and then derives from it the
 * addresses that clients get. From then on, a callback of MainThreadQueue updates each running
 * server, which also publishes new tables when a limited offer ends. The lobby reaches the battles
 * only through functions that are set here. The public class mostly passes its calls on to Inner.
 */
#include "practice/practice_server.h"

#include <algorithm>

#include "core/pending.h"
#include "core/text.h"
#include "game/net/protocol/game_protocols.h"
#include "game/refdata/reference_manager.h"
#include "game/refdata/table_package.h"
#include "practice/battle/battle_server.h"
#include "practice/limited_offers.h"
#include "practice/lobby/lobby.h"

using namespace Practice;

// The largest request is a list of 5000 friends. Unfinished requests occupy memory.
static constexpr size_t MAX_REQUEST_BYTES = 512 << 10;

// The order of the members matters, because they are destroyed in reverse: first the web server,
// which delivers clients, then battles and lobby, and only then the accounts that both were
// constructed with.
struct PracticeServer::Inner {
    Inner(const Path& folder, const Path& content, int port);
    ~Inner();
    void Update() {
        // Without the test for 0, a server without limited offers would renew its tables at every
        // update.
        if (offersEnd.ticks && offersEnd <= DateTime::SteadyNow()) RenewOffers();
        lobby.Update();
        battles.Update();
        accounts.Update();
    }
    void LoadTables();
    void RenewOffers();

    std::shared_ptr<HttpHandler> httpHandler;  // shared with the socket's thread
    Accounts accounts;
    Lobby lobby;
    BattleServer battles;
    std::unique_ptr<WebServer> webServer;
    Value settings;
    // The texts as the builder made them. They stay unchanged, so that each renewal starts from
    // the original dates.
    TableTexts builtTables;
    DateTime offersEnd;  // when the first limited offer ends; 0 if there is none

    static std::vector<Inner*> s_runningServers;  // one MainThreadQueue callback, never removed, updates them all
};
std::vector<PracticeServer::Inner*> PracticeServer::Inner::s_runningServers;

void PracticeServer::Inner::LoadTables() {
    const Path& file = httpHandler->TableFile();
    // Loads the tables into the process-wide CReferenceManager, so servers in the same process
    // share them.
    if (!CFileCompressor::ExtractToDataStrings(file, builtTables) || !CReferenceManager::Instance().Load(builtTables))
        throw DataError("The tables in " + file.string() + " are damaged, or packed under another password");
    RenewOffers();
}

// Clients know only from their tables when an offer ends. So they need new ones when it begins again. This also renews
// the news.
void PracticeServer::Inner::RenewOffers() {
    // The dates are changed in a copy, never in the result of an earlier renewal.
    TableTexts tables = builtTables;
    const auto news = std::ranges::find(tables, "RefLoginPopUp", &TableTexts::value_type::first);
    if (news != tables.end()) RepeatNews(news->second, DateTime::SteadyNow());
    const auto products = std::ranges::find(tables, "RefShopProduct_new", &TableTexts::value_type::first);
    // Without a product table the end stays 0, and Update won't call this again.
    offersEnd = products == tables.end() ? DateTime() : LimitOffers(products->second, DateTime::SteadyNow());
    // The server loads the changed products as well, so that it sells by the same dates as the
    // clients see. Only this one table is loaded again.
    if (!offersEnd.ticks || !CReferenceManager::Instance().Load(TableTexts{*products})) return;
    // Adds the hours from 1970 to the offer's end, so that a later end gives another version: 100
    // with an end at 7200 seconds becomes 102. The sum is formed in 64 bits and reduced to the
    // range of int32_t. A file name without a number counts as 0.
    const int64_t builtVersion = Parse<int32_t>(httpHandler->TableFile().stem().string()).value_or(0),
                  version = (builtVersion + offersEnd.UnixSeconds() / 3600) % INT32_MAX;
    httpHandler->PublishTables(int32_t(version), PackTables(tables));
}

PracticeServer::Inner::Inner(const Path& folder, const Path& content, int port)
    : httpHandler(std::make_shared<HttpHandler>(content / "download")),
      accounts(folder / "accounts.db"),
      lobby(accounts),
      battles(accounts) {
    std::string reason;
    if (!CProtocolMethodManager::RegisterNames(GameProtocols(), reason)) throw std::runtime_error(reason);
    // The tables are loaded before the port opens, so no client can connect without them.
    LoadTables();
    // The certificate's path goes into the clients' settings, and a client may run in another
    // working directory.
    const Path certificate = absolute(folder / "certificate.pem"), key = absolute(folder / "key.pem");
    if (!EnsureCertificate(certificate, key))
        throw std::runtime_error("No certificate could be made in " + folder.string());

    // The first function holds its own shared pointer, so the handler lives as long as the
    // socket's thread can call it. The second one picks the lobby or the battles by path and
    // returns null for any other path.
    webServer = std::make_unique<WebServer>(
        WebServer::Options{.port = port, .certificate = certificate, .key = key, .maxRequestBytes = MAX_REQUEST_BYTES},
        [handler = httpHandler](const HttpRequest& request) { return handler->Answer(request); },
        [toLobby = lobby.peers.Acceptor(), toBattle = battles.peers.Acceptor()](
            const std::string& path, std::unique_ptr<WebSocket> client) -> std::shared_ptr<SocketEventHandler> {
            if (path == "/lobby") return toLobby(path, std::move(client));
            return path == "/battle" ? toBattle(path, std::move(client)) : nullptr;
        });
    // Asks the web server for its port, because the parameter may be 0.
    const std::string host = "127.0.0.1:" + std::to_string(webServer->Port()), httpsAddress = "https://" + host;
    httpHandler->SetHost(host);
    lobby.addresses = {"wss://" + host + "/lobby", "wss://" + host + "/battle", httpsAddress + "/ping"};
    battles.lobbyAddress = lobby.addresses.lobby;
    // These functions capture this, which stays valid because Inner is held by a unique_ptr and
    // never moves.
    lobby.OpenRoom = [this](const std::vector<Account*>& players, int32_t arena, EMatchMode mode) {
        return battles.OpenRoom(players, arena, mode);
    };
    lobby.ReopenMatch = [this](int64_t pid, const std::string& device) { return battles.ReopenMatch(pid, device); };
    lobby.FindPIDsInBattles = [this] { return battles.FindPIDs(); };
    using Record = Value::Record;
    // Clients have to trust the certificate made above, so its file is part of their settings.
    settings = Value(Record{{"io", Value(Record{{"trustFile", certificate.string()}})},
                            {"net", Value(Record{{"checkAddress", httpsAddress + "/check"}})},
                            {"analytics", Value(Record{{"host", httpsAddress}})}});

    // The initializer of a static variable runs once per process, so a second server doesn't
    // register a second callback.
    static const bool s_isUpdateRegistered [[maybe_unused]] = [] {
        MainThreadQueue::OnRun([] {
            // Iterates over a copy, so that a change of the list during an update doesn't
            // invalidate the loop.
            for (Inner* server : std::vector(s_runningServers)) server->Update();
        });
        return true;
    }();
    // Comes last: if anything above throws, the destructor doesn't run, and a pointer added
    // earlier would stay in the list.
    s_runningServers.push_back(this);
}

PracticeServer::Inner::~Inner() { std::erase(s_runningServers, this); }

PracticeServer::PracticeServer(const Path& folder, const Path& content, int port)
    : PracticeServer(std::make_unique<Inner>(folder, content, port)) {}
// The public references have to refer to members of the handler, so Inner must exist first. They
// are declared before m_inner and thus initialized while inner still holds the object.
PracticeServer::PracticeServer(std::unique_ptr<Inner> inner)
    : resourceCheckOverrides(inner->httpHandler->resourceCheckOverrides),
      resourceCheckDelaySeconds(inner->httpHandler->resourceCheckDelaySeconds),
      m_inner(std::move(inner)) {}
// Defined here because the unique_ptr can delete Inner only where its definition is known.
PracticeServer::~PracticeServer() = default;

int PracticeServer::Port() const { return m_inner->webServer->Port(); }
bool PracticeServer::HasMatches() const { return m_inner->battles.HasMatches(); }
const Value& PracticeServer::ClientSettings() const { return m_inner->settings; }
void PracticeServer::CutConnections() {
    m_inner->lobby.peers.CutConnections();
    m_inner->battles.peers.CutConnections();
}
void PracticeServer::RefuseLogins(EErrorCode code) { m_inner->lobby.loginRefusal = code; }
void PracticeServer::DelayAnswers(float seconds) { m_inner->lobby.answerDelaySeconds = seconds; }
void PracticeServer::RecordBattles(const Path& file) { m_inner->battles.recordingFile = file; }
void PracticeServer::EnableCheats(bool areEnabled) { m_inner->lobby.areCheatsEnabled = areEnabled; }
void PracticeServer::SetCountry(std::string code) { m_inner->lobby.country = std::move(code); }
std::vector<std::string> PracticeServer::AnalyticsHits() const { return m_inner->httpHandler->AnalyticsHits(); }
