/*
 * Turns raw WebSocket traffic into authenticated, ordered sessions. The sockets' threads put
 * events into a shared inbox, and Update takes them out on the main thread, so the sessions
 * themselves need no lock. A new socket waits as pending until its client authenticates; it then
 * joins a new peer or one that survived an outage. A peer outlives its socket, stores what it
 * sends until the client acknowledges it, and leaves when it is closed, rejected or offline for
 * too long. Local clients skip the inbox, the rate limit and the storage.
 */
#include "game/net/engine/peer_server.h"

#include <chrono>
#include <deque>

#include "game/net/engine/protocol_method_manager.h"
#include "io/cipher.h"

namespace NORQ::Engine::NetworkCommon {

static constexpr double AUTHENTICATION_SECONDS = 30;  // sockets that haven't authenticated by then are dropped

// After this time, an update leaves the remaining messages to the next update, so that battles don't stall.
static constexpr std::chrono::milliseconds MAX_UPDATE_TIME(50);
static constexpr size_t MAX_WAITING_MESSAGES = 1000;  // per socket; clients send dropped ones again

// Sessions end if their client leaves more than this unacknowledged. An outage in a battle leaves much less.
static constexpr int64_t MAX_UNACKNOWLEDGED_BYTES = 4'000'000;

// Returns how many small messages may take as long to read. A compressed one can unpack to a thousand times its size.
static double WeightOf(const CMessage& message) {
    // A compressed message of 1000 bytes counts as 1 + 1000 / 100 = 11, an uncompressed one of
    // 8192 bytes as 1 + 1 = 2. The result is charged to the peer's rate limit.
    return 1 + message.Size() / (message.Header.IsExistOption(CMessage::EOption::Compress) ? 100.0 : 8192.0);
}

// Stores what the socket's thread has received until an update handles it.
class CPeerServer::Inbox : public SocketEventHandler {
public:
    struct ReceivedEvent {
        SocketId socketID;
        Bytes message;  // empty: the socket has opened or closed
        std::shared_ptr<WebSocket> openedSocket;
    };
    void OnMessage(SocketId socketID, Bytes message) override {
        // An empty message must not enter the queue, because HandleNextEvent would take it for the
        // closing of the socket.
        if (!message.empty()) Add({socketID, std::move(message), nullptr});
    }
    void OnClosed(SocketId socketID) override { Add({socketID, {}, nullptr}); }
    void Add(ReceivedEvent event) {
        std::lock_guard guard(m_lock);
        std::deque<ReceivedEvent>& queue = m_events[event.socketID];
        // Opening and closing events have no message, so they are queued even when the limit is
        // reached. Otherwise a client with a full queue would still count as connected after its
        // socket has closed.
        if (event.message.empty() || queue.size() < MAX_WAITING_MESSAGES) queue.push_back(std::move(event));
    }
    // Takes one event of each socket in turn, so that a client with many requests doesn't delay the others.
    std::optional<ReceivedEvent> TakeNextEvent() {
        std::lock_guard guard(m_lock);
        if (m_events.empty()) return {};
        // Continues with the next higher id, even if the last socket's queue is gone. With queues
        // for 3, 5 and 9, and 5 taken last, the next is 9, and then the search wraps around to 3.
        auto next = m_events.upper_bound(m_lastSocketID);
        if (next == m_events.end()) next = m_events.begin();
        m_lastSocketID = next->first;
        ReceivedEvent event = std::move(next->second.front());
        next->second.pop_front();
        // Removing the empty queue is what allows front() above to be called without a check.
        if (next->second.empty()) m_events.erase(next);
        return event;
    }

private:
    std::mutex m_lock;
    std::map<SocketId, std::deque<ReceivedEvent>> m_events;  // without empty queues
    SocketId m_lastSocketID = 0;                             // the socket whose event was taken last
};

// -- one client

CPeer::CPeer(EPeerID id, ECryptographicKeySize keySize, ByteView publicKey, int32_t reSendCnt, RateLimit rateLimit)
    : m_PeerID(id), m_CryptoKey(keySize), m_rateLimit(rateLimit) {
    m_CryptoKey.GenerateSharedKey(publicKey);
    // A smaller number is raised to 5, so 2 becomes 5, while 8 stays 8.
    m_MaxReSendCnt = std::max(reSendCnt, 5);
    // Limits the messages that wait for a missing one, because all are delivered at once when it arrives.
    m_MaxSequenceGap = 100;
    m_MaxEarlyBytes = 16384;
    std::array<uint8_t, 18> secret;  // a client that knows it could take over the session
    FillRandom(secret);
    // 18 bytes are 144 bits, which give 24 Base64 characters without padding. OnAuth compares this
    // text when a client wants to resume.
    m_SessionID = ToBase64(secret);
}

void CPeer::SendProtocol(IProtocolData record) { Send(std::make_shared<CMessage>(record, CryptoSharedKey())); }
void CPeer::SendProtocol(EProtocolID id) { Send(std::make_shared<CMessage>(id)); }
void CPeer::Send(const MessagePtr& message) {
    // An offline peer passes this check: its message is stored below, and Write does nothing
    // without a socket. After a reconnection, Update sends it again.
    if (m_State == EPeerState::Rejected || m_State == EPeerState::Closed) return;
    // For a local client this call is the delivery itself, so it must come before the return
    // below.
    if (SentHandler) SentHandler(*message);
    if (m_isLocal) return;
    _AddSendingMessage(message);
    // Checked after storing, so that the new message counts too. Close only changes the state and
    // releases the socket; Update removes the peer later, so the caller's reference stays valid
    // here.
    if (_UnacknowledgedBytes() > MAX_UNACKNOWLEDGED_BYTES) return Close();
    Write(*message);
}
void CPeer::Write(const CMessage& message) {
    if (m_socket) m_socket->Send(message.ToArray());
}
void CPeer::Reject() {
    // The order matters: the notice needs the socket, SetSocket overwrites the state with Offline,
    // and Send refuses everything once the state is Rejected.
    SendProtocol(S2CSystemProtocol::NotifyReject);
    SetSocket(nullptr);
    m_State = EPeerState::Rejected;
}
void CPeer::Close() {
    SetSocket(nullptr);
    m_State = EPeerState::Closed;
}
void CPeer::SetSocket(std::shared_ptr<WebSocket> socket) {
    // Must run before the state changes. It applies when a connection is lost and also when a
    // client reconnects before the server has noticed the loss. A peer that is already offline was
    // reset when it went offline.
    if (m_State == EPeerState::Connected) _RestartResending();
    if (m_socket) m_socket->Dispose();
    m_socket = std::move(socket);
    m_State = m_socket ? EPeerState::Connected : EPeerState::Offline;
    m_offlineSince = DateTime::SteadyNow();
}

// -- the server

CPeerServer::CPeerServer() : CPeerServer(Options{}) {}
CPeerServer::CPeerServer(const Options& options) : m_options(options), m_inbox(std::make_shared<Inbox>()) {}
CPeerServer::~CPeerServer() {
    // Closes the peers' sockets without calling LeaveHandler. A peer that someone still holds
    // sends nothing from now on.
    for (auto& [id, peer] : m_peers) peer->Close();
}

SocketAcceptor CPeerServer::Acceptor() const {
    return [inbox = m_inbox](const std::string&, std::unique_ptr<WebSocket> socket) {
        // The id is read first, because the next line moves the socket into the event. That event
        // is queued before the caller gets the inbox as its handler, so it precedes the socket's
        // messages.
        const SocketId id = socket->Id();
        inbox->Add({id, {}, std::move(socket)});
        return inbox;
    };
}

CPeer* CPeerServer::PeerOf(SocketId socketID) {
    // Offline and local peers have no socket and can't match. Nor does a socket that a
    // reconnection has replaced, so its late closing event doesn't take the resumed peer offline.
    for (auto& [id, peer] : m_peers)
        if (peer->m_socket && peer->m_socket->Id() == socketID) return peer.get();
    return nullptr;
}
void CPeerServer::ReportException(const std::exception& failure) {
    if (ExceptionHandler && m_reportLimit.Allow(DateTime::SteadyNow())) ExceptionHandler(failure);
}

bool CPeerServer::HandleNextEvent() {
    std::optional<Inbox::ReceivedEvent> event = m_inbox->TakeNextEvent();
    if (!event) return false;
    auto& [socketID, message, openedSocket] = *event;
    try {
        // Tested first, because an opening event has an empty message as well and would otherwise
        // count as a closing.
        if (openedSocket)
            m_pendingSockets.emplace(socketID, PendingSocket{std::move(openedSocket), DateTime::SteadyNow()});
        else if (message.empty())
            Disconnect(socketID);
        else
            OnMessage(socketID, message);
    } catch (const std::exception& failure) {
        // Exceptions from JoinHandler and ResumeHandler also arrive here. The peer then exists
        // already and goes offline, and its client can still resume the session.
        ReportException(failure);
        Disconnect(socketID);  // no real client sends such messages, and many would delay the other players
    }
    return true;
}

void CPeerServer::Update() {
    const auto end = std::chrono::steady_clock::now() + MAX_UPDATE_TIME;
    // The time is checked after each event, so every update handles at least one if any is
    // waiting, and a slow one can exceed the limit.
    while (HandleNextEvent() && std::chrono::steady_clock::now() < end) {
    }
    const DateTime now = DateTime::SteadyNow();
    // Messages of a dropped socket may still be in the inbox. OnMessage ignores them, since it
    // finds neither a pending socket nor a peer.
    std::erase_if(m_pendingSockets, [&](const auto& entry) {
        return now - entry.second.openTime > TimeSpan::OfSeconds(AUTHENTICATION_SECONDS);
    });
    // Peers are collected first, because erasing them inside the loop would invalidate its
    // iterator. The shared pointers also keep each one alive for LeaveHandler after its removal
    // from the map.
    std::vector<std::shared_ptr<CPeer>> departedPeers;
    for (auto& [id, peer] : m_peers) {
        // Offline peers stay until timeOutReConnectSec has passed, 30 seconds by default. Those in
        // another state, such as Closed or Rejected, leave in this update.
        if (peer->State() == EPeerState::Connected) {
            std::vector<MessagePtr> resendList;
            bool mustGoOffline;
            EProtocolID unansweredID;
            peer->_CheckSendingMessages(resendList, mustGoOffline, unansweredID);
            // Uses Write instead of Send, so that a repeated message is neither stored a second
            // time nor reported to SentHandler again.
            for (const MessagePtr& message : resendList) peer->Write(*message);
            if (mustGoOffline) peer->SetSocket(nullptr);
        } else if (peer->State() != EPeerState::Offline ||
                   now - peer->m_offlineSince > TimeSpan::OfSeconds(m_options.timeOutReConnectSec))
            departedPeers.push_back(peer);
    }
    for (const auto& peer : departedPeers) {
        m_peers.erase(peer->PeerID());
        if (LeaveHandler) LeaveHandler(*peer);
    }
}

void CPeerServer::CutConnections() {
    for (auto& [id, peer] : m_peers) peer->SetSocket(nullptr);
    m_pendingSockets.clear();
}

CPeer& CPeerServer::AddLocalClient(std::function<void(const CMessage&)> sendToClient) {
    // The peer needs some public key to derive its shared key, so it gets that of a temporary key
    // pair. The client reads the result from CryptoSharedKey instead of negotiating.
    const auto peer =
        std::make_shared<CPeer>(EPeerID(++m_lastPeerID), ECryptographicKeySize::KS256,
                                CCryptographicKey(ECryptographicKeySize::KS256).PublicKey(), m_options.reSendCnt);
    m_peers.emplace(peer->PeerID(), peer);
    // These fields must be set before JoinHandler runs, since it may already send. Without the
    // Connected state, the next Update would remove the peer as departed.
    peer->m_isLocal = true;
    peer->m_State = EPeerState::Connected;
    peer->SentHandler = std::move(sendToClient);
    if (JoinHandler) JoinHandler(*peer);
    return *peer;
}
void CPeerServer::Receive(CPeer& peer, const CMessage& message) try {
    // If the peer's id is no longer registered, at() throws, and the failure is reported instead
    // of reaching the caller.
    const auto sharedPeer = m_peers.at(peer.PeerID());  // keeps the peer alive
    if (RecvMessageHandler) RecvMessageHandler(peer, message);
} catch (const std::exception& failure) {
    ReportException(failure);
}

void CPeerServer::Disconnect(SocketId socketID) {
    m_pendingSockets.erase(socketID);
    // The peer only goes offline, so its client can resume the session within the reconnection
    // time.
    if (CPeer* peer = PeerOf(socketID)) peer->SetSocket(nullptr);
}

void CPeerServer::OnMessage(SocketId socketID, ByteView bytes) {
    const auto pendingSocket = m_pendingSockets.find(socketID);
    // A socket is either pending or belongs to a peer, because OnAuth moves it from one to the
    // other.
    CPeer* peer = pendingSocket == m_pendingSockets.end() ? PeerOf(socketID) : nullptr;
    if (pendingSocket == m_pendingSockets.end() && !peer) return;  // disconnected
    const auto message = std::make_shared<CMessage>(bytes);
    if (IsSystemProtocol(message->ProtocolID()) && message->Option() != CMessage::EOption::None)
        throw InvalidProtocol(message->ProtocolID());  // these are never compressed or encrypted
    if (!peer) {
        if (message->ProtocolID() != C2SSystemProtocol::AuthReq) return;  // must authenticate first
        if (const auto request = message->ToProtocolData<CPData_Auth>({})) OnAuth(socketID, *request);
    } else if (message->ProtocolID() == C2SSystemProtocol::AuthReq) {
        return;  // has already authenticated
    } else if (message->ProtocolID() == C2SSystemProtocol::NotifyRecvedProtocolInfo) {
        // Receipts are handled before the rate limit. If they were dropped, the server would keep
        // messages that the client already has, and send them again.
        if (const auto info = message->ToProtocolData<CPData_RecvedProtocolInfo4C>({}))
            peer->_RemoveSendingMessage(info->RecvedSequenceNum);
    } else if (!peer->m_rateLimit.Allow(DateTime::SteadyNow(), WeightOf(*message))) {
        // Dropped before a receipt is sent, so the client still regards the message as
        // unacknowledged.
        return;
    } else if (message->ProtocolID() == C2SSystemProtocol::NotifyPing) {
        CPData_Pong pong;
        pong.ServerTime = DateTime::SteadyNow();
        peer->SendProtocol(pong);
    } else if (IsSystemProtocol(message->ProtocolID()))
        throw InvalidProtocol(message->ProtocolID());
    else if (message->ProtocolID() == BulkProtocol::NotifyMessages && !m_options.enableBulkSend)
        throw InvalidProtocol(message->ProtocolID());
    else if (peer->_IsAcceptable(*message)) {
        // The receipt confirms the arrival, not the handling: a message that waits for an earlier
        // one is acknowledged at once.
        if (!IsUnReSendableProtocol(message->ProtocolID())) {
            CPData_RecvedProtocolInfo4S receipt;
            receipt.RecvedSequenceNum = message->SequenceNum();
            peer->SendProtocol(receipt);
        }
        const auto sharedPeer = m_peers.at(peer->PeerID());  // keeps the peer alive
        auto deliver = [&](const CMessage& innerMessage) {
            if (RecvMessageHandler) RecvMessageHandler(*peer, innerMessage);
        };
        // One arrival can release several messages or none. If 6 and 7 came before 5, they wait,
        // and the arrival of 5 delivers 5, 6 and 7.
        for (const MessagePtr& nextMessage : peer->_ProcessableRecvMessages(message))
            UnpackAndDeliver(*nextMessage, deliver, [&](const std::exception& failure) { ReportException(failure); });
    }
}

void CPeerServer::OnAuth(SocketId socketID, const CPData_Auth& request) {
    const auto pendingSocket = m_pendingSockets.find(socketID);
    if (pendingSocket == m_pendingSockets.end()) return;  // already authenticated or dropped
    CPData_ResultAuth answer;
    auto previousPeer = m_peers.find(request.PrevPeerID);
    // Resuming needs the id together with the secret session id. Connected is accepted too,
    // because a client may notice a broken connection before the server does. A request that fails
    // the test isn't refused but gets a new session.
    answer.IsReConnect = previousPeer != m_peers.end() && previousPeer->second->SessionID() == request.PrevSessionID &&
                         (previousPeer->second->State() == EPeerState::Connected ||
                          previousPeer->second->State() == EPeerState::Offline);
    std::shared_ptr<CPeer> peer;
    if (answer.IsReConnect)
        peer = previousPeer->second;
    else {
        peer = std::make_shared<CPeer>(EPeerID(++m_lastPeerID), request.KeySize, request.MyPublicKey,
                                       m_options.reSendCnt, m_options.rateLimit);
        m_peers.emplace(peer->PeerID(), peer);
        // Sent for a new session only. A resumed one keeps its shared key, so both sides can still
        // read stored messages.
        answer.OpponentPublicKey = peer->m_CryptoKey.PublicKey();
    }
    // The socket must be attached before the answer is sent, and moved out before its pending
    // entry is erased.
    peer->SetSocket(std::move(pendingSocket->second.socket));
    m_pendingSockets.erase(pendingSocket);
    answer.SessionID = peer->SessionID();
    answer.PeerID = peer->PeerID();
    answer.TimeOutReConnectSec = m_options.timeOutReConnectSec;
    answer.PingIntervalSec = m_options.pingIntervalSec;
    answer.IsUtcServerTime = true;
    answer.EnableBulkSend = m_options.enableBulkSend;
    answer.MaxProtocolLength = m_options.maxMessageKilobytes;
    answer.ServerTime = DateTime::SteadyNow();
    answer.ReSendCnt = m_options.reSendCnt;
    // Sent before the handler runs, so that the client learns its session before it gets messages
    // from JoinHandler or ResumeHandler.
    peer->SendProtocol(answer);
    const auto& handler = answer.IsReConnect ? ResumeHandler : JoinHandler;
    if (handler) handler(*peer);
}

}  // namespace NORQ::Engine::NetworkCommon
