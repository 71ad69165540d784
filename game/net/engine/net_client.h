// The client's end of the connection to a game server: opens it, negotiates a key, resumes the session after an outage,
// sends and receives messages. All functions except SendPing are for the main thread, which also runs the callbacks.
#pragma once
#include "core/flag.h"
#include "game/net/engine/diffie_hellman.h"
#include "game/net/engine/message_processor.h"
#include "game/net/engine/protocol_method_manager.h"
#include "game/net/engine/sampling.h"
#include "game/net/engine/system_messages.h"
#include "io/timer.h"
#include "io/websocket.h"

namespace NORQ::Engine::NetClient {

class INetClient {
public:
    enum class EState : int32_t {
        None,
        FirstConnecting,
        FirstConnect,  // the socket is open, authentication is in progress
        Connected,
        Offline,  // connection lost or not established; ReConnecting follows automatically
        ReConnecting,
        Rejected,
        Closing,
        Closed
    };

    virtual ~INetClient() = default;
    virtual EPeerID PeerID() const = 0;
    virtual const std::string& SessionID() const = 0;
    virtual std::string RemoteIP() const = 0;
    virtual int32_t RemotePort() const = 0;
    virtual EState State() const = 0;
    virtual int32_t LastLatencyMs() const = 0;
    virtual int32_t AvgLatencyMs() = 0;
    virtual int32_t LatencyStddevMs() const = 0;
    virtual int32_t PingIntervalSec() const = 0;
    virtual bool EnablePingTimer() const = 0;
    virtual DateTime LastSendPingTime() const = 0;
    virtual DateTime ServerTime() = 0;  // an estimate
    virtual bool EnableBulkSend() const = 0;
    virtual int32_t MaxProtocolLength() const = 0;
    virtual const Bytes& CryptoSharedKey() const = 0;  // empty before the authentication

    std::function<void()> JoinServerHandler;    // a new session has begun
    std::function<void()> LeaveServerHandler;   // the connection has ended or failed, unless Connect replaced it
    std::function<void()> RejectServerHandler;  // rejected by the server; LeaveServerHandler follows
    std::function<void(const CMessage&)> RecvMessageHandler;
    std::function<void()> OfflineServerHandler, OnlineServerHandler;  // an outage has begun; the session was resumed
    std::function<void(const std::exception&)> ExceptionHandler;
    std::function<void(const std::string&)> InformationHandler, DebugHandler;

    virtual void Connect(const Address& uri) = 0;
    virtual void Update() = 0;  // call it once per frame
    virtual void ForcedReConnect() = 0;
    virtual void Close(AtOnce isImmediately) = 0;
    virtual void SendPing() = 0;
    virtual void SendProtocol(IProtocolData record) = 0;
    virtual void SendProtocol(EProtocolID id) = 0;
};

class CNetClient : public INetClient, private CMessageProcessor {
public:
    using WithPings = Flag<struct WithPingsTag>;
    CNetClient(WithPings enablePingTimer, ECryptographicKeySize keySize);
    ~CNetClient() override;

    EPeerID PeerID() const override { return m_PeerID; }
    const std::string& SessionID() const override { return m_SessionID; }
    std::string RemoteIP() const override { return m_Uri.host; }
    int32_t RemotePort() const override { return m_Uri.port; }
    EState State() const override { return m_State; }
    int32_t LastLatencyMs() const override { return m_LatencySample.LastValue(); }
    int32_t AvgLatencyMs() override;
    int32_t LatencyStddevMs() const override { return m_LatencyStddevMs; }
    int32_t PingIntervalSec() const override { return m_PingIntervalSec; }
    bool EnablePingTimer() const override { return m_EnablePingTimer; }
    DateTime LastSendPingTime() const override { return {m_LastSendPingTicks}; }
    DateTime ServerTime() override;
    bool EnableBulkSend() const override { return m_EnableBulkSend; }
    int32_t MaxProtocolLength() const override { return m_MaxProtocolLength; }
    const Bytes& CryptoSharedKey() const override;

    void Connect(const Address& uri) override;
    void Update() override;
    void ForcedReConnect() override;
    void Close(AtOnce isImmediately) override;
    void SendPing() override;
    void SendProtocol(IProtocolData record) override;
    void SendProtocol(EProtocolID id) override;
    void SendProtocol(
        std::span<const IProtocolData> records);  // packs several into one message if the server allows it

    static ProtocolModule::Methods SystemMethods();

private:
    class CallRelay;  // used by the socket's and the timer's threads instead of the client
    struct ReceivedMessage {
        SocketId socketID;
        MessagePtr message;
    };

    void _ApplyState();
    void _OnStateChanged();
    void _RequestState(EState state);
    void _RequestState(EState state, EState expectedState);
    void _CloseNow();
    void _SetUpSocket();
    void _SendAuth();
    void _CheckTimeouts();

    void _Enqueue(const MessagePtr& message);
    void _AddWaitingSendMessage(std::span<const MessagePtr> messages);
    void _SendMessage(const MessagePtr& message);
    void _UpdateSend();
    void _UpdateRecv();
    void _Dispatch(const ReceivedMessage& received);

    void _OnAuthAck(const CPData_ResultAuth& answer);
    void _OnNotifyRecvedProtocolInfo(const CPData_RecvedProtocolInfo4S& info);
    void _OnNotifyPong(const CPData_Pong& pong);
    void _OnNotifyReject();

    // Called on the socket's thread.
    void _OnOpened(SocketId socketID);
    void _OnClosed(SocketId socketID);
    void _OnDataReceived(SocketId socketID, ByteView bytes);

    std::string _AddTimestamp(std::string_view message);  // puts the server's time in front
    void _WriteInformation(const std::string& message);
    void _WriteDebug(std::string_view message, std::span<const Value> arguments);  // `message`: a format string
    void _ReportException(const std::exception& failure);
    void _ReportLater(const std::string& failure);  // can be called on any thread
    template <class F>
    void _Try(F&& call) {
        try {
            call();
        } catch (const std::exception& failure) {
            _ReportException(failure);
        }
    }

    // Guarded by m_lock. Never take another lock while holding it.
    std::mutex m_lock;
    std::shared_ptr<WebSocket> m_WebSocket;
    EState m_NextState{};
    bool m_isConnectRequested = false;  // Connect was called, possibly while another connection is being opened
    std::optional<DateTime> m_NextReConnectTime;
    std::vector<SystemException> m_failures;

    std::atomic<SocketId> m_socketID = 0;  // the current socket; messages that arrive at earlier ones are ignored
    std::atomic<EState> m_State = EState::None;
    std::atomic<EPeerID> m_PeerID{};
    std::atomic<int64_t> m_LastSendPingTicks = 0;
    std::atomic<int32_t> m_LatencyStddevMs = 0;
    std::atomic<int32_t> m_unansweredPings = 0;
    std::atomic<bool> m_hasPongArrived = false;  // since the last ping
    CSampling m_LatencySample;

    std::mutex m_sendLock, m_recvLock;
    std::deque<MessagePtr> m_QueueWaitingSendMessage;
    std::deque<ReceivedMessage> m_QueueWaitingRecvMessage;

    // used by the main thread only
    Address m_Uri;
    std::string m_SessionID;
    std::optional<DateTime> m_TimeoutAuthTime, m_TimeOutReConnectTime;
    std::unique_ptr<CCryptographicKey> m_CryptoKey;
    std::vector<MessagePtr> m_earlyMessages;  // sent while a new connection is being opened; not encrypted yet
    ECryptographicKeySize m_KeySize;
    bool m_EnablePingTimer, m_EnableBulkSend = false, m_IsUtcServerTime = false;
    int32_t m_TimeOutReConnectSec = 0, m_PingIntervalSec = 0, m_MaxProtocolLength = 8192;
    DateTime m_LastServerTime, m_UpdateServerTime;
    std::unique_ptr<Timer> m_PingTimer;
    std::shared_ptr<CallRelay> m_relay;
};

}  // namespace NORQ::Engine::NetClient
