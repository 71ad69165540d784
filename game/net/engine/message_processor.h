// Reliable delivery for one end of a session. Numbers outgoing messages and sends them again until acknowledged;
// delivers incoming ones in order and once. System messages and those marked UNRESENDABLE are exempt.
#pragma once
#include <deque>
#include <map>
#include <mutex>

#include "core/datetime.h"
#include "game/net/engine/message.h"

namespace NORQ::Engine::NetworkCommon {

using MessagePtr = std::shared_ptr<CMessage>;  // shared by the send queue and the unacknowledged messages

struct CSendingMessage {
    explicit CSendingMessage(MessagePtr message);
    void Reset();
    void IncReSendCnt();

    MessagePtr Message;
    DateTime SendTime;
    uint8_t ReSendCnt = 0;
    std::optional<DateTime> NextReSendTime;
};

// Calls `deliver` with the message, or with each message inside a bulk. Passes errors to `report` and continues.
void UnpackAndDeliver(const CMessage& message, const std::function<void(const CMessage&)>& deliver,
                      const std::function<void(const std::exception&)>& report);

class CMessageProcessor {
public:
    // How far a sequence number may be ahead of the last one delivered, unless m_MaxSequenceGap is lower. Messages
    // beyond it are neither stored nor acknowledged, so that the other end sends them again.
    static constexpr int64_t MAX_SEQUENCE_GAP = 65536;

protected:
    CMessageProcessor() = default;
    ~CMessageProcessor() = default;

    void _AddSendingMessage(const MessagePtr& message);
    void _RemoveSendingMessage(int64_t sequenceNum);
    int64_t _UnacknowledgedBytes() const;  // size of the messages that are kept because they may be sent again
    void _CheckSendingMessages(std::vector<MessagePtr>& resendList, bool& mustGoOffline, EProtocolID& unansweredID);
    // Call it when the connection is lost. Otherwise, repetitions on the old connection would count on the next one,
    // and could end it at once.
    void _RestartResending();
    void _AddPendingSendMessage(MessagePtr message);
    std::vector<MessagePtr> _ProcessablePendingSendMessages();
    std::vector<MessagePtr> _ProcessableRecvMessages(MessagePtr message);
    bool _IsAcceptable(const CMessage& message) const;  // can be called on any thread
    void _Reset();
    void FromCopy(CMessageProcessor* other);

    int32_t m_MaxReSendCnt = 0;
    int64_t m_MaxSequenceGap = MAX_SEQUENCE_GAP;
    int32_t m_MaxEarlyBytes = std::numeric_limits<int32_t>::max();  // for messages that must wait for earlier ones

private:
    struct SentMessages {
        std::mutex lock;
        std::map<int64_t, CSendingMessage> messages;
        int64_t byteCount = 0;
    };
    struct EarlyMessages {
        std::mutex lock;
        std::map<int64_t, MessagePtr> messages;
    };
    struct UnsentMessages {
        std::mutex lock;
        std::deque<MessagePtr> messages;
    };
    std::shared_ptr<SentMessages> m_DicSendingMessage = std::make_shared<SentMessages>();
    std::shared_ptr<EarlyMessages> m_DicPendingRecvMessage = std::make_shared<EarlyMessages>();
    std::shared_ptr<UnsentMessages> m_QueuePendingSendMessage = std::make_shared<UnsentMessages>();
    int64_t m_LatestSendingSequenceNum = 0;
    std::atomic<int64_t> m_LastHandledRecvSequenceNum = 0;
    std::optional<DateTime> m_NextCheckSendingMessageTime;
};

}  // namespace NORQ::Engine::NetworkCommon
