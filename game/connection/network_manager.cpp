/*
 * Links the game to its lobby, battle and resource servers. Initialize checks the settings and
 * registers the message table. Connect then opens the connection to a lobby or battle server, and
 * Update keeps the client working, whose callbacks return here. An incoming message passes through
 * _OnRecvMessage to the handler registered for its ID, which raises an event for the rest of the
 * game. Outgoing messages are checked against m_ConnectedServerType, so the type set by Connect
 * decides what can be sent. The resource server is asked separately over HTTP.
 */
#include "game/connection/network_manager.h"

#include <exception>

#include "core/flag.h"
#include "core/pending.h"
#include "core/text.h"
#include "game/content/client_version.h"
#include "game/net/engine/encryptor.h"
#include "game/net/protocol/game_protocols.h"
#include "io/http.h"

namespace NORQ::Engine::NetClient {

// RegionLatency calls these loggers on a thread of its own. They pass the messages on to the main thread.
CNetworkManager::CNetworkManager()
    : m_regionLatency(std::make_shared<RegionLatency>(
          RegionLatency::Loggers{[](const std::exception& failure) {
                                     // Copies the text, because the exception may be gone by the
                                     // time the main thread runs this. Its original type is lost:
                                     // the handler receives a runtime_error.
                                     MainThreadQueue::Post([text = std::string(failure.what())] {
                                         Instance().ReportFailure(std::runtime_error(text));
                                     });
                                 },
                                 [](const std::string& text) {
                                     // DebugHandler is looked up when the main thread gets here,
                                     // not when the message is logged.
                                     MainThreadQueue::Post([text] {
                                         if (Instance().DebugHandler) Instance().DebugHandler(text);
                                     });
                                 }})) {
    CreateClient();
}

void CNetworkManager::CreateClient() { UseClient(std::make_unique<CNetClient>(true, ECryptographicKeySize::KS256)); }

// Takes ownership of the client and attaches the callbacks, which a new client needs before it
// connects. They capture this manager, so the client must not call them after the manager is gone.
// The public handlers are read at the time of the call, so one assigned later takes effect, too.
void CNetworkManager::UseClient(std::unique_ptr<INetClient> newClient) {
    m_NetClient = std::move(newClient);
    INetClient& client = *m_NetClient;
    client.JoinServerHandler = [this] { JoinServerHandler(); };
    client.LeaveServerHandler = [this] { OnServerLeft(); };
    client.RejectServerHandler = [this] { RejectServerHandler(); };
    client.OfflineServerHandler = [this] { OfflineServerHandler(); };
    client.OnlineServerHandler = [this] { OnlineServerHandler(); };
    client.RecvMessageHandler = [this](const CMessage& message) { _OnRecvMessage(message); };
    client.ExceptionHandler = [this](const std::exception& failure) { ReportFailure(failure); };
    client.InformationHandler = [this](const std::string& text) {
        if (InformationHandler) InformationHandler(text);
    };
    client.DebugHandler = [this](const std::string& text) {
        if (DebugHandler) DebugHandler(text);
    };
}

CNetworkManager::~CNetworkManager() { Dispose(); }

// Can run more than once, as the destructor calls it again. Afterwards Update and Close do nothing
// and SendProtocol returns false, until Initialize creates a new client.
void CNetworkManager::Dispose() {
    m_regionLatency->Stop();
    m_regionLatency->Clear();
    if (!m_NetClient) return;
    // m_NetClient is still set during Close, so a callback made from there finds the client.
    m_NetClient->Close(AT_ONCE);
    m_NetClient.reset();
}

void CNetworkManager::ReportFailure(const std::exception& failure) const {
    if (ExceptionHandler) ExceptionHandler(failure);
}

// -- start and connection

bool CNetworkManager::Initialize(const std::string& resourceServerURL, EStoreType storeType) {
    // Each failed check throws, and the catch below turns that into a report and a false result.
    // Values stored before the failure stay: an unsupported store type leaves the new
    // m_ResourceServerURL in place.
    try {
        if (resourceServerURL.empty()) throw std::runtime_error("Invalid resourceServerURL");
        const std::string lowerURL = Lower(resourceServerURL);
        if (!lowerURL.starts_with("http://") && !lowerURL.starts_with("https://"))
            throw std::runtime_error("Invalid resourceServerURL - " + resourceServerURL);
        m_ResourceServerURL = resourceServerURL;
        if (!m_NetClient) CreateClient();  // null if the game starts again after Dispose

        if (storeType != EStoreType::AOS && storeType != EStoreType::IOS)
            throw std::runtime_error("Not Exist VersionClass : " + NameOf(storeType));
        StoreType = storeType;
        const std::string version = ClientVersion::BuildVersionDetailString();
        // Has to succeed before a lobby login or a resource request, which both send this version.
        if (!BuildVersion.Create(version)) throw std::runtime_error("Invalid BuildVersion : " + version);

        std::string reason;
        // _OnRecvMessage finds its handlers through this table, so it must be registered before
        // the first message arrives.
        if (!CProtocolMethodManager::Initialize(&ProtocolsAndHandlers(), reason))
            throw std::runtime_error("Failed Initialize CProtocolMethodManager - " + reason);
        return true;
    } catch (const std::exception& failure) {
        ReportFailure(failure);
        return false;
    }
}

static Address ParseAddress(const std::string& uri) {
    if (const std::optional<Address> address = Address::Parse(uri)) return *address;
    throw std::runtime_error("Invalid address");
}

void CNetworkManager::Connect(EServerType serverType, const std::string& uri) {
    ParseAddress(uri);  // throws if invalid, before the current connection closes
    if (m_NetClient && m_NetClient->State() == INetClient::EState::Connected) m_NetClient->Close(AT_ONCE);
    // Set before connecting, because LoginServer picks its message by this type and SendProtocol
    // filters by it.
    m_ConnectedServerType = serverType;
    Connect(uri);
}

void CNetworkManager::Connect(const std::string& uri) {
    if (!m_NetClient) throw std::runtime_error("m_NetClient is null");
    m_NetClient->Connect(ParseAddress(uri));
}

void CNetworkManager::Update() {
    // The local reference keeps the client alive until its Update returns, even if one of the
    // callbacks calls Dispose and resets m_NetClient.
    if (const std::shared_ptr<INetClient> client = m_NetClient) client->Update();
}

void CNetworkManager::Close(AtOnce isImmediately) {
    if (m_NetClient) m_NetClient->Close(isImmediately);
}

void CNetworkManager::OnServerLeft() {
    LeaveServerHandler();
    m_regionLatency->Stop();
}

int32_t CNetworkManager::LastLatencyMs() const { return m_NetClient ? m_NetClient->LastLatencyMs() : 0; }
int32_t CNetworkManager::AvgLatencyMs() const { return m_NetClient ? m_NetClient->AvgLatencyMs() : 0; }
// Without a client this is the device's own clock, which can differ from the server's.
DateTime CNetworkManager::ServerTime() const { return m_NetClient ? m_NetClient->ServerTime() : DateTime::UtcNow(); }

// -- sending

bool CNetworkManager::IsForConnectedServer(EProtocolID id) const {
    // The division drops the last three digits: 30123 gives 30 and passes for the lobby, while
    // 32005 gives 32 and passes for a battle server.
    const int serverCode = int(id) / 1000;  // identifies the kind of server
    if (m_ConnectedServerType == EServerType::Lobby) return serverCode == 30;
    if (m_ConnectedServerType == EServerType::Battle) return serverCode == 32;
    return false;
}

// True means that the client has taken the message, not that the server has received it. The
// request methods below ignore the result, so a request for the other kind of server is dropped
// without a report.
bool CNetworkManager::SendProtocol(IProtocolData ProtocolData) {
    if (!m_NetClient || !IsForConnectedServer(ProtocolData.ProtocolID())) return false;
    m_NetClient->SendProtocol(ProtocolData);
    return true;
}

bool CNetworkManager::SendProtocol(EProtocolID ProtocolID) {
    if (!m_NetClient || !IsForConnectedServer(ProtocolID)) return false;
    m_NetClient->SendProtocol(ProtocolID);
    return true;
}

void CNetworkManager::LoginServer(const std::string& pushID, int64_t playerPID, const std::string& accessKey,
                                  const std::string& deviceId, const std::string& deviceName,
                                  const std::string& osVersion) {
    if (m_ConnectedServerType == EServerType::Battle) {
        // The ID comes from the last successful match answer, so _OnMatchAck has to run before
        // this login.
        SendProtocol(CPData_LoginReq4BS{.PID = playerPID, .AccessKey = accessKey, .BattleFieldID = m_BattleFieldID});
    } else if (m_ConnectedServerType == EServerType::Lobby) {
        // Forgets the previous battle. The next successful match answer sets the ID again.
        m_BattleFieldID = 0;
        SendProtocol(CPData_LoginReq{.PID = playerPID,
                                     .StoreType = StoreType,
                                     .AccessKey = accessKey,
                                     .BuildVersion = BuildVersion.ToDetailString(),
                                     .PushID = pushID,
                                     .DeviceID = deviceId,
                                     .DeviceName = deviceName,
                                     .OsVersion = osVersion});
    } else {
        throw std::runtime_error("Invalid ServerType - " + NameOf(m_ConnectedServerType));
    }
}

void CNetworkManager::Match(int32_t arenaId, EMatchMode matchMode) {
    SendProtocol(
        CPData_MatchReq{.ArenaID = arenaId, .DictRegionLatencyTime = DicRegionLatencyMs(), .MatchMode = matchMode});
}
void CNetworkManager::MatchCancel() { SendProtocol(C2LSProtocol::NotifyMatchCancel); }
void CNetworkManager::AttachEquip(EEquipSlot slot, int32_t equipId) {
    SendProtocol(CPData_AttachEquipReq{.Slot = slot, .EquipID = equipId});
}
void CNetworkManager::LevelUpEquip(int32_t equipId) { SendProtocol(CPData_LevelUpEquipReq{.EquipID = equipId}); }
void CNetworkManager::CheatCommand(EItemType itemType, int32_t itemId, int32_t itemValue) {
    SendProtocol(CPData_NotifyCheatCommand{.ItemType = itemType, .ItemID = itemId, .ItemValue = itemValue});
}

// -- the resource server

HttpRequest CNetworkManager::MakeResourceRequest(int32_t curResourceVersion,
                                                 EServerGroupType forcedServerGroupType) const try {
    // Doubled braces stand for literal ones. All values are sent as quoted text, so version 12
    // becomes "ResourceVersion":"12".
    const std::string text =
        Format(R"({{"BuildVersion":"{0}", "StoreType":"{1}", "ResourceVersion":"{2}", "ServerGroupType":"{3}"}})",
               BuildVersion.ToDetailString(), NameOf(StoreType), curResourceVersion, NameOf(forcedServerGroupType));
    const std::string form = "MSG=" + CEncryptor::Encrypt(text);
    HttpRequest request;
    request.address = m_ResourceServerURL;
    request.headers = {{"Content-Type", "application/x-www-form-urlencoded"}};
    request.body = Bytes(form.begin(), form.end());
    return request;
} catch (const std::exception& failure) {
    ReportFailure(failure);
    return {};  // an empty request, which fails when it is sent
}

// Failures don't reach the caller as exceptions. They are reported and marked by ErrorCode
// INVALID, so callers must check that before they use the other fields.
CResultResourceServer CNetworkManager::ReadResourceAnswer(const HttpResponse& answer) const {
    CResultResourceServer result;
    try {
        if (!answer.error.empty()) throw std::runtime_error("Resource server: " + answer.error);
        result.Read(CEncryptor::Decrypt(ToText(answer.body)));
    } catch (const std::exception& failure) {
        result.ErrorCode = EResourceErrorCode::INVALID;
        ReportFailure(failure);
    }
    return result;
}

// Waits for the answer, so the calling thread stands still until the request ends.
// CheckResourceServerAsync returns at once instead.
void CNetworkManager::CheckResourceServer(int32_t curResourceVersion, EServerGroupType forcedServerGroupType) {
    CheckResourceServerHandler(
        ReadResourceAnswer(Http::Call(MakeResourceRequest(curResourceVersion, forcedServerGroupType))));
}

void CNetworkManager::CheckResourceServerAsync(int32_t curResourceVersion,
                                               Callback<const CResultResourceServer&> onAnswer) {
    // There is one check at a time: a new one replaces the one still under way.
    m_resourceCheck.Cancel();
    m_resourceCheck = Http::Start(MakeResourceRequest(curResourceVersion, EServerGroupType::None));
    m_resourceCheck.Finished().Add(this, [this, onAnswer = std::move(onAnswer)](const HttpResponse& answer) {
        onAnswer(ReadResourceAnswer(answer));
    });
}

// -- receiving

void CNetworkManager::_OnRecvMessage(const CMessage& message) {
    bool isHandlerCalled = false;  // distinguishes a failed handler from a damaged message
    try {
        const auto method = CProtocolMethodManager::FindProtocolMethodInfo(message.ProtocolID());
        if (!method) throw InvalidProtocol(message.ProtocolID());
        method->Invoke(this, message, m_NetClient->CryptoSharedKey(), isHandlerCalled);
    } catch (const std::exception& failure) {
        // An unknown ID or an unreadable message is reported as it is. If the handler itself threw
        // "x", the report reads "An occurred exception: x" and ends with a line break.
        if (!isHandlerCalled) return ReportFailure(failure);
        ReportFailure(std::runtime_error(std::string("An occurred exception: ") + failure.what() + "\r\n"));
    }
}

// Defines one handler for each row of the message lists, which does no more than raise the row's
// event. Handlers with further work, such as _OnLoginAck, are written out below.
#define MESSAGE_HANDLER(record, handler, event, ...) \
    void CNetworkManager::handler(const record& data) { event(data); }
BATTLE_MESSAGES(MESSAGE_HANDLER)
LOBBY_PLAIN_MESSAGES(MESSAGE_HANDLER)
#undef MESSAGE_HANDLER

void CNetworkManager::_OnLoginAck(const CPData_LoginAck& data) try {
    // Listeners hear of failed logins, too. If one of them throws, the measuring of latencies
    // doesn't start, and the error is reported here instead of in _OnRecvMessage.
    LoginAckEvent(data);
    if (data.ErrorCode != EErrorCode::SUCCESS) return;
    m_regionLatency->SetAddresses(data.DicRegionLatencyURL);
    m_regionLatency->Start();
} catch (const std::exception& failure) {
    ReportFailure(failure);
}

// A successful answer contains the battle server's address. Connecting to it closes the connection to the lobby.
void CNetworkManager::_OnMatchAck(const CPData_MatchAck& data) {
    // Raised first, while the lobby is still connected and m_BattleFieldID has its old value.
    MatchAckEvent(data);
    if (data.Result != EErrorCode::SUCCESS) return;
    // Stored before connecting, because the login to the battle server sends it.
    m_BattleFieldID = data.RoomID;
    // An invalid address throws before the lobby connection closes. The exception ends up in
    // _OnRecvMessage, which reports it.
    Connect(EServerType::Battle, data.BattleServerUrl);
}

const ProtocolModule& CNetworkManager::ProtocolsAndHandlers() {
    using Self = CNetworkManager;
// Uses the same rows as MESSAGE_HANDLER, so a handler's name and its record type can't drift apart
// between definition and registration.
#define HANDLES(record, handler, event, ...) HandlerOf<record, Self>(&Self::handler),
    // Static, because Initialize passes on its address, which has to stay valid after this call.
    // It is built once, on the first call.
    static const ProtocolModule module{
        GameProtocols().protocolGroups,
        {{BATTLE_MESSAGES(HANDLES) LOBBY_MESSAGES(HANDLES)  //
          HandlerOf(BS2CProtocol::NotifyReadyToStartBattleField, &Self::_OnNotifyReadyToStartBattleField),
          HandlerOf(BS2CProtocol::NotifyStartSuddenDeath, &Self::_OnNotifyStartSuddenDeath)}},
        {}};
#undef HANDLES
    return module;
}

}  // namespace NORQ::Engine::NetClient
