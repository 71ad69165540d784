// Sends and receives messages: bulks, and the queues between the socket's thread and the main thread.
#include "game/net/engine/net_client.h"

namespace NORQ::Engine::NetClient {

// Packs messages into bulk messages. Starts a new one at the server's limit.
class BulkPacker {
public:
    BulkPacker(int32_t maxSize, std::function<void(MessagePtr)> send) : m_maxSize(maxSize), m_send(std::move(send)) {}
    // True if a bulk may contain the message. A message that is sent again has a sequence number already, which would
    // never be acknowledged inside a bulk.
    static bool CanPack(const CMessage& message) {
        return !IsSystemProtocol(message.ProtocolID()) && message.ProtocolID() != BulkProtocol::NotifyMessages &&
               message.SequenceNum() <= 0;
    }
    void Add(const CMessage& message) {
        // The test runs before the message is added. With a limit of 8192 and 8000 bytes packed, a
        // message of 300 sends the current bulk and starts a new one. A message larger than the
        // limit still goes out, in a bulk of its own.
        if (!m_bulk.Datas.empty() && size_t(m_maxSize) < m_size + size_t(message.Size())) Finish();
        m_bulk.Datas.push_back(message.ToArray());
        m_size += m_bulk.Datas.back().size();
    }
    // Must be called after the last Add, since the destructor doesn't send what is still packed.
    // Does nothing if there are no messages.
    void Finish() {
        if (m_bulk.Datas.empty()) return;
        auto bulk = std::make_shared<CMessage>(m_bulk, ByteView());
        // Emptied before sending, so that a failure in m_send can't carry the same messages over
        // into the next bulk.
        m_bulk.Datas.clear();
        m_size = 0;
        m_send(std::move(bulk));
    }

private:
    size_t m_size = 0;
    int32_t m_maxSize;
    CPData_NotifyMessages m_bulk;
    std::function<void(MessagePtr)> m_send;
};

// -- sending

void CNetClient::SendProtocol(IProtocolData record) {
    _Try([&] {
        const auto message = std::make_shared<CMessage>();
        message->Encode(record);
        _Enqueue(message);
    });
}
void CNetClient::SendProtocol(EProtocolID id) { _Enqueue(std::make_shared<CMessage>(id)); }

void CNetClient::_Enqueue(const MessagePtr& message) {
    // The key object exists from FirstConnecting on, but its shared key is empty until _OnAuthAck
    // generates it. Messages sent in between wait unencrypted and pass through here again once
    // JoinServerHandler has run. While reconnecting, the old key remains, so messages are
    // encrypted and queued at once.
    const bool isOpening = m_CryptoKey && CryptoSharedKey().empty();
    if (isOpening) return m_earlyMessages.push_back(message);
    message->Encrypt(CryptoSharedKey());
    _AddWaitingSendMessage({&message, 1});
}
void CNetClient::SendProtocol(std::span<const IProtocolData> records) {
    auto enqueue = [&](const MessagePtr& message) { _AddWaitingSendMessage({&message, 1}); };
    BulkPacker packer(m_MaxProtocolLength, enqueue);
    for (const IProtocolData& record : records)
        _Try([&] {
            const MessagePtr message = std::make_shared<CMessage>(record, CryptoSharedKey());
            if (m_EnableBulkSend && BulkPacker::CanPack(*message))
                packer.Add(*message);
            else
                enqueue(message);
        });
    _Try([&] { packer.Finish(); });
}

void CNetClient::_AddWaitingSendMessage(std::span<const MessagePtr> messages) {
    std::lock_guard guard(m_sendLock);
    m_QueueWaitingSendMessage.insert(m_QueueWaitingSendMessage.end(), messages.begin(), messages.end());
}

void CNetClient::_SendMessage(const MessagePtr& message) {
    switch (m_State) {
        // _SendAuth calls this directly in FirstConnect, while _UpdateSend still holds back the
        // queue.
        case EState::FirstConnect:
        case EState::Connected: {
            // 0 means not numbered yet. A message that is sent again keeps its number and must not
            // be registered twice.
            if (!message->SequenceNum()) _AddSendingMessage(message);
            std::shared_ptr<WebSocket> socket;
            {
                std::lock_guard guard(m_lock);
                socket = m_WebSocket;
            }
            if (socket) socket->Send(message->ToArray());
            break;
        }
        case EState::Offline:
        case EState::ReConnecting: _AddPendingSendMessage(message); break;
        default: break;  // not connected: drops the message
    }
}

void CNetClient::_UpdateSend() {
    // Until authentication succeeds, messages stay in the queue. After an outage they go out in
    // the resumed session, or _OnAuthAck discards them if the server has begun a new one.
    if (m_State != EState::Connected) return;
    std::vector<MessagePtr> readyMessages;
    {
        std::lock_guard guard(m_sendLock);
        auto& queue = m_QueueWaitingSendMessage;
        // Without bulks, at most 20 messages leave per frame: 50 waiting messages take three
        // frames, with 20, 20 and 10. With bulks, the whole queue is taken.
        const auto end = m_EnableBulkSend ? queue.end() : queue.begin() + ptrdiff_t(std::min<size_t>(queue.size(), 20));
        readyMessages.assign(std::make_move_iterator(queue.begin()), std::make_move_iterator(end));
        queue.erase(queue.begin(), end);
    }
    // A message that can't be sent doesn't affect the others.
    BulkPacker packer(m_MaxProtocolLength, [&](const MessagePtr& bulk) { _Try([&] { _SendMessage(bulk); }); });
    for (const MessagePtr& message : readyMessages)
        _Try([&] {
            if (m_EnableBulkSend && BulkPacker::CanPack(*message))
                packer.Add(*message);
            else
                _SendMessage(message);
        });
    // Sends the last bulk, whose messages have already left the queue and would otherwise be lost.
    _Try([&] { packer.Finish(); });
}

// -- receiving

// On the socket's thread. A new connection first changes m_socketID and then empties the queues. Comparing the socket
// under each queue's lock therefore keeps out all messages of the old connection.
void CNetClient::_OnDataReceived(SocketId socketID, ByteView bytes) {
    if (bytes.empty()) return;
    auto message = std::make_shared<CMessage>(bytes);
    const bool isNumbered = !IsUnReSendableProtocol(message->ProtocolID());
    if (isNumbered && !_IsAcceptable(*message)) return;
    CPData_RecvedProtocolInfo4C receipt;
    // Read now, since the message is moved into the queue before the acknowledgement is built.
    receipt.RecvedSequenceNum = message->SequenceNum();
    {
        std::lock_guard guard(m_recvLock);
        if (socketID != m_socketID) return;
        m_QueueWaitingRecvMessage.push_back({socketID, std::move(message)});
    }
    if (!isNumbered) return;
    auto acknowledgement = std::make_shared<CMessage>(receipt, ByteView());
    std::lock_guard guard(m_sendLock);
    // Compared again, because the main thread may have changed the socket between the two locks.
    // In a new session, this sequence number would be invalid.
    if (socketID == m_socketID) m_QueueWaitingSendMessage.push_back(std::move(acknowledgement));
}

void CNetClient::_UpdateRecv() {
    std::deque<ReceivedMessage> messages;  // handled after unlocking, since handlers may send, close and connect
    {
        std::lock_guard guard(m_recvLock);
        messages.swap(m_QueueWaitingRecvMessage);
    }
    for (const ReceivedMessage& message : messages) _Try([&] { _Dispatch(message); });
}

void CNetClient::_Dispatch(const ReceivedMessage& received) {
    const EProtocolID id = received.message->ProtocolID();
    if (!IsSystemProtocol(id)) {
        auto deliver = [this](const CMessage& message) {
            if (RecvMessageHandler) RecvMessageHandler(message);
        };
        auto report = [this](const std::exception& failure) { _ReportException(failure); };
        for (const MessagePtr& message : _ProcessableRecvMessages(received.message))
            UnpackAndDeliver(*message, deliver, report);
        return;
    }
    // Only system messages are dropped here: a late rejection from the old socket, for example,
    // would end the new connection. Numbered messages of the other kind were already acknowledged
    // on arrival, so dropping them could lose them.
    if (received.socketID != m_socketID) return;  // the message is from an old connection
    const auto method = CProtocolMethodManager::FindProtocolMethodInfo(id);
    if (!method) throw InvalidProtocol(id);
    bool isHandled = false;
    method->Invoke(this, *received.message, {}, isHandled);
}

void CNetClient::_OnNotifyRecvedProtocolInfo(const CPData_RecvedProtocolInfo4S& info) {
    _RemoveSendingMessage(info.RecvedSequenceNum);
}

ProtocolModule::Methods CNetClient::SystemMethods() {
    // The first three handlers are found by the type of the record they take. NotifyReject has no
    // record, so its ID is given explicitly.
    return {HandlerOf(&CNetClient::_OnAuthAck), HandlerOf(&CNetClient::_OnNotifyRecvedProtocolInfo),
            HandlerOf(&CNetClient::_OnNotifyPong),
            HandlerOf(S2CSystemProtocol::NotifyReject, &CNetClient::_OnNotifyReject)};
}

}  // namespace NORQ::Engine::NetClient
