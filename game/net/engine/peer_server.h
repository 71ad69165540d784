// The server's end of the connection: accepts sockets, negotiates keys, keeps sessions during an outage and delivers
// their messages in order. Used by the practice server and the tests.
#pragma once
#include "core/rate_limit.h"
#include "game/net/engine/diffie_hellman.h"
#include "game/net/engine/message_processor.h"
#include "game/net/engine/system_messages.h"
#include "io/websocket.h"

namespace NORQ::Engine::NetworkCommon {

class CPeer : private CMessageProcessor {  // the session of one client; use it on the main thread
public:
    CPeer(EPeerID id, ECryptographicKeySize keySize, ByteView publicKey, int32_t reSendCnt,
          RateLimit rateLimit = {100, 1000});

    EPeerID PeerID() const { return m_PeerID; }
    const std::string& SessionID() const { return m_SessionID; }
    EPeerState State() const { return m_State; }
    const Bytes& CryptoSharedKey() const { return m_CryptoKey.SharedKey(); }

    void SendProtocol(IProtocolData record);  // sent again after an outage, unless UNRESENDABLE
    void SendProtocol(EProtocolID id);
    void Reject();  // tells the client to leave, unless it is offline
    void Close();

    std::function<void(const CMessage&)> SentHandler;  // called with each message sent

private:
    friend class CPeerServer;
    void Send(const MessagePtr& message);
    void Write(const CMessage& message);
    void SetSocket(std::shared_ptr<WebSocket> socket);  // null: offline

    EPeerID m_PeerID;
    std::string m_SessionID;
    EPeerState m_State = EPeerState::Authorized;
    CCryptographicKey m_CryptoKey;
    std::shared_ptr<WebSocket> m_socket;
    DateTime m_offlineSince;
    RateLimit m_rateLimit;   // limits received messages
    bool m_isLocal = false;  // the client is in this process: no message can be lost, so none is stored
};

class CPeerServer {
public:
    struct Options {
        int32_t timeOutReConnectSec = 30, pingIntervalSec = 5, reSendCnt = 5;
        bool enableBulkSend = false;
        uint8_t maxMessageKilobytes = 8;  // in units of 1024 bytes
        // Limit for messages from one client, of which many arrive together after an outage. Further ones are dropped;
        // the client sends them again later, unless they are UNRESENDABLE. A large or compressed one counts as several.
        RateLimit rateLimit{100, 1000};
    };
    CPeerServer();
    explicit CPeerServer(const Options& options);
    ~CPeerServer();

    // Returns the function that a web server calls for each new socket. It uses only the inbox, so it may outlive this
    // object on the socket's thread.
    SocketAcceptor Acceptor() const;
    void Update();          // delivers and resends messages, ends abandoned sessions
    void CutConnections();  // simulates a network failure: the sessions wait for their clients

    // Adds a client in this process, without a socket. `sendToClient` is called at once with each message for it. Pass
    // its own messages to Receive. Encrypted messages use the peer's shared key. CPeer::Close removes the client.
    CPeer& AddLocalClient(std::function<void(const CMessage&)> sendToClient);
    void Receive(CPeer& peer, const CMessage& message);

    std::function<void(CPeer&)> JoinHandler, LeaveHandler;
    std::function<void(CPeer&)> ResumeHandler;  // called when a client has reconnected and continues its session
    std::function<void(CPeer&, const CMessage&)> RecvMessageHandler;
    std::function<void(const std::exception&)> ExceptionHandler;

private:
    class Inbox;
    bool HandleNextEvent();                             // false if nothing has arrived
    void OnMessage(SocketId socketID, ByteView bytes);  // throws if the client breaks the protocol
    void Disconnect(SocketId socketID);
    void OnAuth(SocketId socketID, const CPData_Auth& request);
    CPeer* PeerOf(SocketId socketID);
    void ReportException(const std::exception& failure);

    Options m_options;
    RateLimit m_reportLimit{1, 100};  // more reports would fill the disk with the log
    std::shared_ptr<Inbox> m_inbox;
    struct PendingSocket {  // a socket whose client has not authenticated yet
        std::shared_ptr<WebSocket> socket;
        DateTime openTime;
    };
    std::map<SocketId, PendingSocket> m_pendingSockets;
    std::map<EPeerID, std::shared_ptr<CPeer>> m_peers;
    int32_t m_lastPeerID = 0;
};

}  // namespace NORQ::Engine::NetworkCommon
