// The server's end of the connection: accepts sockets, agrees keys, keeps a session through an outage and delivers its
// messages in order. The practice server and the tests are built on it.
#pragma once
#include "game/net/engine/diffie_hellman.h"
#include "game/net/engine/message_processor.h"
#include "game/net/engine/system_messages.h"
#include "io/websocket.h"

namespace NORQ::Engine::NetworkCommon {

class CPeer : private CMessageProcessor {  // one client; main thread
public:
    CPeer(EPeerID id, ECryptographicKeySize keySize, ByteView publicKey, int32_t reSendCnt);

    EPeerID PeerID() const { return m_PeerID; }
    const std::string& SessionID() const { return m_SessionID; }
    EPeerState State() const { return m_State; }
    const Bytes& CryptoSharedKey() const { return m_CryptoKey.SharedKey(); }

    void SendProtocol(IProtocolData record);  // kept through an outage
    void SendProtocol(EProtocolID id);
    void Reject();  // tells the client to leave
    void Close();

    std::function<void(const CMessage&)> SentHandler;  // hears each message that leaves

private:
    friend class CPeerServer;
    void Send(const MessagePtr& message);
    void Write(const CMessage& message);
    void SetSocket(std::shared_ptr<WebSocket> socket);  // none: offline

    EPeerID m_PeerID;
    std::string m_SessionID;
    EPeerState m_State = EPeerState::Authorized;
    CCryptographicKey m_CryptoKey;
    std::shared_ptr<WebSocket> m_socket;
    DateTime m_offlineSince;
    bool m_isHere = false;  // in this program: nothing is lost on the way, so nothing is kept
};

class CPeerServer {
public:
    struct Options {
        int32_t timeOutReConnectSec = 30, pingIntervalSec = 5, reSendCnt = 5;
        bool enableBulkSend = false;
        uint8_t maxProtocolLength = 8;  // in units of 1024 bytes
    };
    CPeerServer();
    explicit CPeerServer(const Options& options);
    ~CPeerServer();

    // For a web server. It holds nothing of this object but its inbox, and so may outlive it on the socket's thread.
    SocketAccept Acceptor() const;
    void Update();          // delivers what has arrived, sends again, ends sessions that were given up
    void CutConnections();  // as a lost network would; the sessions wait for their clients

    // A client in this program, without a socket. It takes the peer's shared key, hears each message at once, and
    // hands over its own to Receive. CPeer::Close ends it.
    CPeer& Join(std::function<void(const CMessage&)> client);
    void Receive(CPeer& peer, const CMessage& message);

    std::function<void(CPeer&)> JoinHandler, LeaveHandler;
    std::function<void(CPeer&, const CMessage&)> RecvMessageHandler;
    std::function<void(const std::exception&)> ExceptionHandler;

private:
    class Inbox;
    void OnMessage(SocketId socket, const MessagePtr& message);
    void OnAuth(SocketId socket, const CPData_Auth& request);
    CPeer* PeerOf(SocketId socket);
    void Report(const std::exception& failure);

    Options m_options;
    std::shared_ptr<Inbox> m_inbox;
    std::map<SocketId, std::shared_ptr<WebSocket>> m_strangers;  // not authenticated yet
    std::map<EPeerID, std::shared_ptr<CPeer>> m_peers;
    int32_t m_lastPeerID = 0;
};

}  // namespace NORQ::Engine::NetworkCommon
using namespace NORQ::Engine::NetworkCommon;
