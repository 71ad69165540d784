// Reliable delivery for one end of a session: numbers what is sent, keeps it until it is acknowledged and sends it
// again, and delivers what arrives in order and once. The client and the server both build on it.
#pragma once
#include <deque>
#include <map>
#include <mutex>

#include "core/datetime.h"
#include "game/net/engine/message.h"

namespace NORQ::Engine::NetworkCommon {

using MessagePtr = std::shared_ptr<CMessage>;  // in the send queue and among the unacknowledged at once

struct CSendingMessage {
    explicit CSendingMessage(MessagePtr message);
    void Reset();
    void IncReSendCnt();

    MessagePtr Message;
    DateTime SendTime;
    uint8_t ReSendCnt = 0;
    std::optional<DateTime> NextReSendTime;
};

// Hands on what one delivered message holds: itself, or the messages of a bulk. Damage is reported and skipped.
void Unpack(const CMessage& message, const std::function<void(const CMessage&)>& deliver,
            const std::function<void(const std::exception&)>& report);

class CMessageProcessor {
public:
    // How far a number may be ahead of the last one delivered. What is farther is not kept, so it must not be
    // acknowledged either: the other end sends it again.
    static constexpr int64_t MAX_AHEAD = 65536;

protected:
    CMessageProcessor() = default;
    ~CMessageProcessor() = default;

    void _AddSendingMessage(const MessagePtr& message);
    void _RemoveSendingMessage(int64_t sequenceNum);
    void _CheckSendingMessages(std::vector<MessagePtr>& reSend, bool& isForcedOffline, EProtocolID& protocolID);
    void _AddPendingSendMessage(MessagePtr message);
    std::vector<MessagePtr> _ProcessablePendingSendMessages();
    std::vector<MessagePtr> _ProcessableRecvMessages(MessagePtr message);
    bool _IsAcceptable(const CMessage& message) const;  // any thread
    void _Reset();
    void FromCopy(CMessageProcessor* other);

    int32_t m_MaxReSendCnt = 0;

private:
    struct Sending {
        std::mutex lock;
        std::map<int64_t, CSendingMessage> messages;
    };
    struct Received {
        std::mutex lock;
        std::map<int64_t, MessagePtr> messages;
    };
    struct Pending {
        std::mutex lock;
        std::deque<MessagePtr> messages;
    };
    std::shared_ptr<Sending> m_DicSendingMessage = std::make_shared<Sending>();
    std::shared_ptr<Received> m_DicPendingRecvMessage = std::make_shared<Received>();
    std::shared_ptr<Pending> m_QueuePendingSendMessage = std::make_shared<Pending>();
    int64_t m_LatestSendingSequenceNum = 0;
    std::atomic<int64_t> m_LastHandledRecvSequenceNum = 0;
    std::optional<DateTime> m_NextCheckSendingMessageTime;
};

}  // namespace NORQ::Engine::NetworkCommon
using namespace NORQ::Engine::NetworkCommon;
