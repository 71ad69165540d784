// The connection's states, authentication and clock. net_client.messages.cpp sends and receives the messages.
#include "game/net/engine/net_client.h"

#include "core/log.h"
#include "core/text.h"

namespace NORQ::Engine::NetClient {

static constexpr int MAX_UNANSWERED_PINGS = 2;

// Passes on calls from the socket's and the timer's threads, which may still run when the client is destroyed.
class CNetClient::CallRelay : public SocketEventHandler {
public:
    explicit CallRelay(CNetClient* client) : m_client(client) {}
    void Close() {
        std::lock_guard guard(m_lock);
        m_client = nullptr;
    }
    template <class F>
    void CallWithClient(F&& call) {
        std::lock_guard guard(m_lock);
        if (!m_client) return;
        try {
            call(*m_client);
        } catch (const std::exception& failure) {
            m_client->_ReportLater(failure.what());
        }
    }
    void OnOpened(SocketId socketID) override {
        CallWithClient([&](CNetClient& client) { client._OnOpened(socketID); });
    }
    void OnMessage(SocketId socketID, Bytes message) override {
        CallWithClient([&](CNetClient& client) { client._OnDataReceived(socketID, message); });
    }
    void OnError(SocketId, const std::string& reason) override {
        CallWithClient([&](CNetClient& client) { client._ReportLater(reason); });
    }
    void OnClosed(SocketId socketID) override {
        CallWithClient([&](CNetClient& client) { client._OnClosed(socketID); });
    }

private:
    std::mutex m_lock;
    CNetClient* m_client;
};

CNetClient::CNetClient(WithPings enablePingTimer, ECryptographicKeySize keySize)
    : m_KeySize(keySize), m_EnablePingTimer(enablePingTimer), m_relay(std::make_shared<CallRelay>(this)) {
    // Creates the WirePlans of these messages before the socket's and the timer's threads use them.
    PlanOf<CPData_RecvedProtocolInfo4C>();
    PlanOf<CPData_Ping>();
}
CNetClient::~CNetClient() {
    m_relay->Close();
    if (m_PingTimer) m_PingTimer->Stop();
    if (m_WebSocket) m_WebSocket->Dispose();
}

// -- states

void CNetClient::_RequestState(EState state) {
    std::lock_guard guard(m_lock);
    m_NextState = state;
}
// Does nothing if another state was requested meanwhile, for example by a callback that connects again.
void CNetClient::_RequestState(EState state, EState expectedState) {
    std::lock_guard guard(m_lock);
    if (m_NextState == expectedState) m_NextState = state;
}

void CNetClient::Connect(const Address& uri) {
    _Try([&] {
        m_Uri = uri;
        _SetUpSocket();
        std::lock_guard guard(m_lock);
        m_NextState = EState::FirstConnecting;
        m_isConnectRequested = true;
    });
}

void CNetClient::Close(AtOnce isImmediately) {
    if (m_State == EState::Closing || m_State == EState::Closed) return;
    if (isImmediately)
        _Try([&] { _CloseNow(); });
    else
        _RequestState(EState::Closing);
}

void CNetClient::ForcedReConnect() {
    if (m_State == EState::Connected) _RequestState(EState::ReConnecting);
}

void CNetClient::Update() {
    std::vector<SystemException> failures;
    {
        std::lock_guard guard(m_lock);
        failures.swap(m_failures);
    }
    for (const SystemException& failure : failures) _ReportException(failure);
    _Try([&] { _ApplyState(); });
    _Try([&] { _UpdateSend(); });
    _UpdateRecv();
    _Try([&] { _CheckTimeouts(); });
}

void CNetClient::_ApplyState() {
    {
        std::lock_guard guard(m_lock);
        const bool isConnectRequested =
            std::exchange(m_isConnectRequested, false) && m_NextState == EState::FirstConnecting;
        if (m_NextState == m_State && !isConnectRequested) return;
        m_State = m_NextState;
    }
    _OnStateChanged();
}

void CNetClient::_OnStateChanged() {
    const DateTime now = DateTime::SteadyNow();
    switch (m_State) {
        case EState::FirstConnecting: {
            m_CryptoKey = std::make_unique<CCryptographicKey>(m_KeySize);
            m_SessionID.clear();  // without its key, the last session can't be resumed
            m_TimeOutReConnectTime.reset();
            m_earlyMessages.clear();
            {
                std::scoped_lock guard(m_sendLock);
                m_QueueWaitingSendMessage.clear();
            }
            {
                std::scoped_lock guard(m_recvLock);
                m_QueueWaitingRecvMessage.clear();
            }
            _Reset();
            m_WebSocket->Open();
            break;
        }
        case EState::FirstConnect:
            m_TimeoutAuthTime = now + TimeSpan::OfSeconds(5);
            _SendAuth();
            break;
        case EState::Offline:
            if (!m_TimeOutReConnectTime && OfflineServerHandler) OfflineServerHandler();  // once for each outage
            _RequestState(EState::ReConnecting, EState::Offline);
            break;
        case EState::ReConnecting: {
            _RestartResending();
            // Until this time, any failure leads to another attempt. At the first connection, the time limit is 0.
            if (!m_TimeOutReConnectTime) m_TimeOutReConnectTime = now + TimeSpan::OfSeconds(m_TimeOutReConnectSec);
            std::lock_guard guard(m_lock);
            m_NextReConnectTime = now + TimeSpan::OfSeconds(2);
            break;
        }
        case EState::Rejected:
            if (RejectServerHandler) RejectServerHandler();
            {
                std::lock_guard guard(m_lock);
                if (m_NextState != EState::Rejected) break;  // the callback has closed or connected again
            }
            _CloseNow();
            break;
        case EState::Closing: _CloseNow(); break;
        case EState::Closed:
            m_PeerID = EPeerID::None;
            m_SessionID.clear();
            m_TimeOutReConnectSec = 0;  // a change between lobby and battle skips this state
            _Reset();
            break;
        case EState::Connected:  // starts the pings now, since the first is sent at once and needs this state
            if (!m_EnablePingTimer) break;
            m_unansweredPings = 0;  // those of an earlier connection
            m_PingTimer = std::make_unique<Timer>(0, std::clamp(m_PingIntervalSec, 0, 86400) * 1000, [relay = m_relay] {
                relay->CallWithClient([](CNetClient& client) { client.SendPing(); });
            });
            break;
        case EState::None: break;
    }
}

void CNetClient::_CloseNow() {
    if (m_State == EState::Closed) return;
    m_TimeoutAuthTime.reset();
    m_TimeOutReConnectTime.reset();
    std::shared_ptr<WebSocket> socket;
    {
        std::lock_guard guard(m_lock);
        m_NextReConnectTime.reset();
        socket = std::move(m_WebSocket);
        m_WebSocket = nullptr;
        m_socketID = 0;
        m_NextState = EState::Closed;  // set before the callback, which may connect again
    }
    if (socket) socket->Dispose();
    m_PingTimer.reset();
    if (LeaveServerHandler) LeaveServerHandler();
}

void CNetClient::_SetUpSocket() {
    auto socket = std::make_shared<WebSocket>(m_Uri, m_relay);
    std::lock_guard guard(m_lock);
    m_socketID = socket->Id();
    m_WebSocket.swap(socket);
    if (socket) socket->Dispose();
}

void CNetClient::_CheckTimeouts() {
    const DateTime now = DateTime::SteadyNow();
    switch (m_State) {
        case EState::FirstConnect:
            // If authentication has just succeeded, another state is already requested: the time-out has no effect.
            if (m_TimeoutAuthTime && *m_TimeoutAuthTime <= now) _RequestState(EState::Offline, EState::FirstConnect);
            break;
        case EState::Connected: {
            // While nothing waits for an acknowledgement, only the pings show that the connection is dead.
            if (m_unansweredPings > MAX_UNANSWERED_PINGS && !m_hasPongArrived)
                return _RequestState(EState::Offline, EState::Connected);
            std::vector<MessagePtr> resendList;
            bool mustGoOffline;
            EProtocolID unansweredID;
            _CheckSendingMessages(resendList, mustGoOffline, unansweredID);
            if (mustGoOffline) {
                _RequestState(EState::Offline, EState::Connected);
                _WriteInformation("Forced Offline By Exceed ReSendCnt");
            } else
                _AddWaitingSendMessage(resendList);
            break;
        }
        case EState::ReConnecting: {
            if (m_TimeOutReConnectTime && *m_TimeOutReConnectTime <= now)
                return _RequestState(EState::Closing, EState::ReConnecting);
            {
                std::lock_guard guard(m_lock);
                if (m_NextState != EState::ReConnecting) return;  // another state was requested in this frame
                if (!m_NextReConnectTime || *m_NextReConnectTime > now) return;
                m_NextReConnectTime.reset();
            }
            _SetUpSocket();
            m_WebSocket->Open();
            break;
        }
        default: break;
    }
}

// -- authentication

const Bytes& CNetClient::CryptoSharedKey() const {
    static const Bytes emptyKey;
    return m_CryptoKey ? m_CryptoKey->SharedKey() : emptyKey;
}

void CNetClient::_SendAuth() {
    CPData_Auth request;
    request.MyPublicKey = m_CryptoKey->PublicKey();
    request.KeySize = m_KeySize;
    if (!m_SessionID.empty()) {
        request.PrevPeerID = m_PeerID;
        request.PrevSessionID = m_SessionID;
    }
    _SendMessage(std::make_shared<CMessage>(request, ByteView()));
}

void CNetClient::_OnAuthAck(const CPData_ResultAuth& answer) {
    if (m_State != EState::FirstConnect) return;  // too late: the client is about to try again
    if (answer.ErrorCode != ESystemErrorCode::SUCCESS) {
        m_TimeOutReConnectSec = 0;  // refused: after the time-out, there are no further attempts
        m_TimeOutReConnectTime.reset();
        return;
    }
    const bool wasResuming = !m_SessionID.empty();
    // Generates the key before saving the session: if it fails, the client must not resume a session without a key.
    if (!answer.IsReConnect) m_CryptoKey->GenerateSharedKey(answer.OpponentPublicKey);
    m_PeerID = answer.PeerID;
    m_SessionID = answer.SessionID;
    m_TimeOutReConnectSec = answer.TimeOutReConnectSec;
    m_PingIntervalSec = answer.PingIntervalSec;
    m_EnableBulkSend = answer.EnableBulkSend;
    m_MaxProtocolLength = answer.MaxProtocolLength * 1024;
    m_LastServerTime = answer.ServerTime;
    m_UpdateServerTime = DateTime::SteadyNow();
    m_MaxReSendCnt = std::max(answer.ReSendCnt, 5);
    m_TimeOutReConnectTime.reset();
    if (answer.IsReConnect)
        _AddWaitingSendMessage(_ProcessablePendingSendMessages());
    else {
        m_IsUtcServerTime = answer.IsUtcServerTime;
        if (wasResuming) {
            // The server has forgotten the old session. In the new one its sequence numbers, acknowledgements and
            // requests are invalid, and messages encrypted with its key can't be read.
            {
                std::lock_guard guard(m_sendLock);
                m_QueueWaitingSendMessage.clear();
            }
            _Reset();
        }
    }
    const auto& handler = answer.IsReConnect ? OnlineServerHandler : JoinServerHandler;
    if (handler) handler();  // sends the login, without which the server would ignore the early messages
    for (const MessagePtr& message : std::exchange(m_earlyMessages, {})) _Enqueue(message);
    _RequestState(EState::Connected, EState::FirstConnect);
}

void CNetClient::_OnNotifyReject() { _RequestState(EState::Rejected); }

// -- the socket's thread

void CNetClient::_OnOpened(SocketId socketID) {
    std::lock_guard guard(m_lock);
    if (socketID == m_socketID && m_NextState != EState::Closing) m_NextState = EState::FirstConnect;
}

void CNetClient::_OnClosed(SocketId socketID) {
    std::lock_guard guard(m_lock);
    // Keeps a pending rejection or closing, which reconnecting would undo.
    if (socketID != m_socketID || m_NextState == EState::Rejected || m_NextState == EState::Closing) return;
    if (m_State == EState::ReConnecting) {
        m_NextState = EState::ReConnecting;  // replaces FirstConnect if the socket had just opened
        m_NextReConnectTime = DateTime::SteadyNow() + TimeSpan::OfSeconds(2);
    } else if (m_State != EState::Offline)  // otherwise the client is about to try again anyway
        m_NextState = EState::Offline;
}

// -- pings and the server's clock

static int32_t Milliseconds(TimeSpan span) {
    const double ms = std::round(double(span.ticks) / 10000);
    return int32_t(std::clamp(ms, double(std::numeric_limits<int32_t>::min()), 2147483647.0));
}

int32_t CNetClient::AvgLatencyMs() {
    int32_t deviation;
    const int32_t averageLatency = m_LatencySample.GetValue(deviation);
    m_LatencyStddevMs = deviation;
    return averageLatency;
}

DateTime CNetClient::ServerTime() {
    const int32_t elapsedMs = std::max(0, Milliseconds(DateTime::SteadyNow() - m_UpdateServerTime));
    return m_LastServerTime + TimeSpan{(int64_t(elapsedMs) + AvgLatencyMs() / 2) * 10000};
}

void CNetClient::SendPing() {
    std::shared_ptr<WebSocket> socket;
    {
        std::lock_guard guard(m_lock);
        socket = m_WebSocket;
    }
    if (!socket || m_State != EState::Connected) return;
    // A pong since the last ping shows that messages get through: those still missing won't come any more.
    m_unansweredPings = m_hasPongArrived.exchange(false) ? 1 : m_unansweredPings + 1;
    m_LastSendPingTicks = DateTime::SteadyNow().ticks;
    CPData_Ping ping;
    ping.LastLatencyMs = LastLatencyMs();
    ping.AvgLatencyMs = AvgLatencyMs();
    ping.LatencyStddevMs = LatencyStddevMs();
    socket->Send(CMessage(ping, {}).ToArray());
}

void CNetClient::_OnNotifyPong(const CPData_Pong& pong) {
    if (!m_LastSendPingTicks) return;
    m_UpdateServerTime = DateTime::SteadyNow();
    m_LastServerTime = pong.ServerTime;
    // After an interruption, several pongs arrive together. Only the last one answers the last ping: if the others were
    // measured, too, they would outvote all later ones, and the server's time would stay wrong.
    m_hasPongArrived = true;
    if (m_unansweredPings > 1)
        --m_unansweredPings;
    else
        m_LatencySample.Regist(Milliseconds(m_UpdateServerTime - LastSendPingTime()));
}

// -- debug output and errors

std::string CNetClient::_AddTimestamp(std::string_view message) {
    return "[" + ServerTime().ToText() + "] " + std::string(message);
}
void CNetClient::_WriteInformation(const std::string& message) {
    if (InformationHandler && !message.empty()) InformationHandler(_AddTimestamp(message));
}
void CNetClient::_WriteDebug(std::string_view message, std::span<const Value> arguments) {
    if (DebugHandler && !message.empty()) DebugHandler(Format(_AddTimestamp(message), arguments));
}
void CNetClient::_ReportException(const std::exception& failure) {
    if (ExceptionHandler) LogExceptions([&] { ExceptionHandler(failure); });
}
void CNetClient::_ReportLater(const std::string& failure) {
    std::lock_guard guard(m_lock);
    m_failures.emplace_back(ESystemErrorCode::UNKNOWN, failure);
}

}  // namespace NORQ::Engine::NetClient
