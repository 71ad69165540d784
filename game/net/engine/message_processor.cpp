/*
 * Keeps the state of reliable delivery in both directions. A numbered outgoing message stays in a
 * map until _RemoveSendingMessage takes it out, and repeated calls of _CheckSendingMessages pick
 * the ones that are due again. Incoming messages pass through a second map, sorted by number,
 * which releases them once no gap is left before them. Messages put aside for sending wait in a
 * queue. Each container has its own lock, and no method here holds two of them at once.
 */
#include "game/net/engine/message_processor.h"

#include "game/net/engine/protocol_method_manager.h"
#include "game/net/engine/system_messages.h"

namespace NORQ::Engine::NetworkCommon {

CSendingMessage::CSendingMessage(MessagePtr message) : Message(std::move(message)), SendTime(DateTime::SteadyNow()) {
    Reset();
}
void CSendingMessage::Reset() {
    ReSendCnt = 0;
    NextReSendTime = DateTime::SteadyNow() + TimeSpan::OfSeconds(0.5);
}
void CSendingMessage::IncReSendCnt() {
    ++ReSendCnt;
    // The wait grows with each repetition: 1, 2, 3, 4 and then 5 seconds at most, after the first
    // half second set by Reset.
    NextReSendTime = DateTime::SteadyNow() + TimeSpan::OfSeconds(std::min<int>(ReSendCnt, 5));
}

void UnpackAndDeliver(const CMessage& message, const std::function<void(const CMessage&)>& deliver,
                      const std::function<void(const std::exception&)>& report) {
    // Guards one step at a time, so a failure in the second of three messages still lets the third
    // through.
    auto runAndReport = [&](auto&& call) {
        try {
            call();
        } catch (const std::exception& failure) {
            report(failure);
        }
    };
    if (message.ProtocolID() != BulkProtocol::NotifyMessages) return runAndReport([&] { deliver(message); });
    std::optional<CPData_NotifyMessages> bulk;
    // The key is empty, so a bulk marked as encrypted fails here and is reported. One without a
    // body gives nullopt and is dropped without a report.
    runAndReport([&] { bulk = message.ToProtocolData<CPData_NotifyMessages>({}); });
    if (!bulk) return;
    for (const Bytes& data : bulk->Datas) {
        if (data.empty()) continue;
        runAndReport([&] {
            const CMessage submessage(data);
            // Bulks may contain only messages of the game.
            if (IsSystemProtocol(submessage.ProtocolID()) || submessage.ProtocolID() == BulkProtocol::NotifyMessages)
                throw InvalidProtocol(submessage.ProtocolID());
            deliver(submessage);
        });
    }
}

// -- sending

void CMessageProcessor::_AddSendingMessage(const MessagePtr& message) {
    std::lock_guard guard(m_DicSendingMessage->lock);
    if (!message || IsUnReSendableProtocol(message->ProtocolID())) return;
    // Numbers begin at 1, as 0 means not numbered yet. Counting under the lock keeps two threads
    // from drawing the same number.
    message->SetSequenceNum(++m_LatestSendingSequenceNum);
    m_DicSendingMessage->messages.emplace(m_LatestSendingSequenceNum, message);
    // _RemoveSendingMessage subtracts the size measured then, so the body mustn't change while the
    // message is in the map. A body of 100 bytes counts as 113.
    m_DicSendingMessage->byteCount += message->Size();
}
void CMessageProcessor::_RemoveSendingMessage(int64_t sequenceNum) {
    std::lock_guard guard(m_DicSendingMessage->lock);
    // For an unknown number, extract returns an empty node. A second acknowledgement therefore
    // doesn't reduce the byte count again.
    const auto sentMessage = m_DicSendingMessage->messages.extract(sequenceNum);
    if (sentMessage) m_DicSendingMessage->byteCount -= sentMessage.mapped().Message->Size();
}
int64_t CMessageProcessor::_UnacknowledgedBytes() const {
    std::lock_guard guard(m_DicSendingMessage->lock);
    return m_DicSendingMessage->byteCount;
}

void CMessageProcessor::_CheckSendingMessages(std::vector<MessagePtr>& resendList, bool& mustGoOffline,
                                              EProtocolID& unansweredID) {
    resendList.clear();
    mustGoOffline = false;
    unansweredID = EProtocolID::None;
    std::lock_guard guard(m_DicSendingMessage->lock);
    const DateTime now = DateTime::SteadyNow();
    // The first call checks at once, later ones at most once a second. Calls in between return the
    // cleared results.
    if (!m_NextCheckSendingMessageTime) m_NextCheckSendingMessageTime = now;
    if (now < *m_NextCheckSendingMessageTime) return;
    for (auto& [number, sentMessage] : m_DicSendingMessage->messages) {
        // With a limit of 3, a message is repeated three times, and the next check that still
        // finds it gives up. The limit must be set beforehand: at its initial 0, the first check
        // that finds a message kept here already ends the connection.
        if (sentMessage.ReSendCnt >= m_MaxReSendCnt) {
            mustGoOffline = true;
            unansweredID = sentMessage.Message->ProtocolID();
            break;
        }
        if (sentMessage.NextReSendTime && *sentMessage.NextReSendTime <= now) {
            // Must happen before the next check, or the message would be due again each time and
            // its count would never reach the limit.
            sentMessage.IncReSendCnt();
            resendList.push_back(sentMessage.Message);
        }
    }
    if (mustGoOffline) {
        // Drops what was collected before the break, since the caller is to go offline rather than
        // repeat anything. The counts start over, so the messages get all their attempts again
        // later.
        resendList.clear();
        for (auto& [number, sentMessage] : m_DicSendingMessage->messages) sentMessage.Reset();
    }
    m_NextCheckSendingMessageTime = now + TimeSpan::OfSeconds(1);
}

void CMessageProcessor::_RestartResending() {
    std::lock_guard guard(m_DicSendingMessage->lock);
    for (auto& [number, sentMessage] : m_DicSendingMessage->messages) sentMessage.Reset();
}

void CMessageProcessor::_AddPendingSendMessage(MessagePtr message) {
    std::lock_guard guard(m_QueuePendingSendMessage->lock);
    m_QueuePendingSendMessage->messages.push_back(std::move(message));
}
std::vector<MessagePtr> CMessageProcessor::_ProcessablePendingSendMessages() {
    std::lock_guard guard(m_QueuePendingSendMessage->lock);
    auto& queue = m_QueuePendingSendMessage->messages;
    // Takes at most 20 messages in a call, oldest first, so 50 waiting ones leave in groups of 20,
    // 20 and 10.
    const auto end = queue.begin() + ptrdiff_t(std::min<size_t>(queue.size(), 20));
    std::vector<MessagePtr> pendingMessages(queue.begin(), end);
    queue.erase(queue.begin(), end);
    return pendingMessages;
}

// -- receiving

bool CMessageProcessor::_IsAcceptable(const CMessage& message) const {
    const int64_t nextNumber = m_LastHandledRecvSequenceNum + 1, number = message.SequenceNum();
    // With 10 as the last number handled and a gap of 100, number 11 is taken at any size, 12 to
    // 110 only up to m_MaxEarlyBytes, and 111 is refused. Numbers already handled are acceptable
    // too, though _ProcessableRecvMessages won't deliver them again.
    return number <= nextNumber || (number < nextNumber + m_MaxSequenceGap && message.Size() <= m_MaxEarlyBytes);
}

std::vector<MessagePtr> CMessageProcessor::_ProcessableRecvMessages(MessagePtr message) {
    std::vector<MessagePtr> readyMessages;
    std::lock_guard guard(m_DicPendingRecvMessage->lock);
    auto& earlyMessages = m_DicPendingRecvMessage->messages;
    int64_t lastHandledNumber = m_LastHandledRecvSequenceNum;
    if (message->SequenceNum() > lastHandledNumber) {
        // Unnumbered messages carry the lowest int64_t, so they fail the comparison above and are
        // delivered at once by the next branch. Any other message with a handled number is a
        // repetition and is dropped.
        if (_IsAcceptable(*message)) earlyMessages.emplace(message->SequenceNum(), message);  // drops a second copy
    } else if (IsUnReSendableProtocol(message->ProtocolID()))
        readyMessages.push_back(message);
    // Releases the unbroken run at the start of the map. If 4 was handled last and 6 and 7 are
    // waiting, the arrival of 5 releases 5, 6 and 7, while 9 would go on waiting for 8.
    while (!earlyMessages.empty() && earlyMessages.begin()->first == lastHandledNumber + 1) {
        readyMessages.push_back(std::move(earlyMessages.begin()->second));
        earlyMessages.erase(earlyMessages.begin());
        ++lastHandledNumber;
    }
    // Published once, after the run is complete. It is atomic because _IsAcceptable reads it
    // without the lock.
    m_LastHandledRecvSequenceNum = lastHandledNumber;
    return readyMessages;
}

// -- reset and copy

void CMessageProcessor::_Reset() {
    {
        std::lock_guard guard(m_DicSendingMessage->lock);
        m_DicSendingMessage->messages.clear();
        m_DicSendingMessage->byteCount = 0;
        // Reset under the same lock as the map, so that no message can be added between the two
        // with an old number.
        m_LatestSendingSequenceNum = 0;
        m_NextCheckSendingMessageTime.reset();
    }
    {
        std::lock_guard guard(m_DicPendingRecvMessage->lock);
        m_DicPendingRecvMessage->messages.clear();
        // The next number expected is 1 again, so the other end has to restart its numbering as
        // well.
        m_LastHandledRecvSequenceNum = 0;
    }
    std::lock_guard guard(m_QueuePendingSendMessage->lock);
    m_QueuePendingSendMessage->messages.clear();
}

// Shares the containers and their locks with the other processor instead of copying the messages.
// The counters are copied as values and run apart from then on, so only one of the two may
// continue the session. The three limits aren't taken over. No lock is held here, so neither
// processor may be in use on another thread.
void CMessageProcessor::FromCopy(CMessageProcessor* other) {
    if (!other) return;
    m_DicSendingMessage = other->m_DicSendingMessage;
    m_DicPendingRecvMessage = other->m_DicPendingRecvMessage;
    m_QueuePendingSendMessage = other->m_QueuePendingSendMessage;
    m_LatestSendingSequenceNum = other->m_LatestSendingSequenceNum;
    m_LastHandledRecvSequenceNum = other->m_LastHandledRecvSequenceNum.load();
    m_NextCheckSendingMessageTime = other->m_NextCheckSendingMessageTime;
}

}  // namespace NORQ::Engine::NetworkCommon
