/*
 * Checks how numbered messages are put in order, repeated until they are confirmed, queued while
 * offline and unpacked from a bulk message. The fixture derives from CMessageProcessor, so the
 * tests call its methods directly, without a socket. Time stands still unless a test calls
 * Advance, so the moments of repetition don't depend on the machine.
 */
#include "game/net/engine/message_processor.h"

#include <gtest/gtest.h>

#include "game/net/engine/protocol_method_manager.h"
#include "game/net/engine/system_messages.h"

namespace {

// UNRESENDABLE exempts Move from numbering, waiting and repetition, so it serves below as the
// counterpart of Numbered.
PROTOCOLS(DeliveryProtocol, (Numbered, 33010), (Move, 33007, UNRESENDABLE))

class MessageDelivery : public testing::Test, public CMessageProcessor {
protected:
    MessageDelivery() {
        std::string error;
        EXPECT_TRUE(CProtocolMethodManager::RegisterNames({{ProtocolGroupOf<DeliveryProtocol>()}, {}, {}}, error))
            << error;
        // The clock function reads a member of this fixture, so the destructor must take it away
        // before the fixture is gone.
        DateTime::SetClock([this] { return m_now; });
        m_MaxReSendCnt = 5;
    }
    ~MessageDelivery() override { DateTime::SetClock({}); }
    void Advance(double seconds) { m_now = m_now + TimeSpan::OfSeconds(seconds); }

    static MessagePtr MakeMessage(int64_t number = 0, EProtocolID id = DeliveryProtocol::Numbered) {
        auto message = std::make_shared<CMessage>(id);
        message->SetSequenceNum(number);
        return message;
    }
    // Feeds in one message and lists what can be delivered now: nothing while a lower number is
    // missing, or several at once when a gap closes. A negative number marks a message outside the
    // sequence.
    std::string Receive(int64_t number, EProtocolID id = DeliveryProtocol::Numbered) {
        std::string text;
        for (const auto& message : _ProcessableRecvMessages(MakeMessage(number, id)))
            text += message->SequenceNum() < 0 ? "move " : std::to_string(message->SequenceNum()) + " ";
        return text;
    }
    struct SendCheck {
        std::vector<MessagePtr> dueMessages;
        bool mustGoOffline;
        EProtocolID id;
    };
    SendCheck CheckSending() {
        SendCheck check;
        _CheckSendingMessages(check.dueMessages, check.mustGoOffline, check.id);
        return check;
    }

    DateTime m_now = DateTime::Of(2020, 1, 1);
};

TEST_F(MessageDelivery, DeliversEachMessageOnceAndInOrder) {
    // 3 waits for 2, and its repetition is dropped. The arrival of 2 releases both, after which 1
    // and 3 are old and 5 waits for 4.
    const struct {
        int64_t number;
        const char* deliveredNumbers;
    } arrivals[] = {{1, "1 "}, {3, ""}, {3, ""}, {2, "2 3 "}, {1, ""}, {3, ""}, {5, ""}};
    for (const auto& [number, deliveredNumbers] : arrivals) EXPECT_EQ(Receive(number), deliveredNumbers) << number;
    EXPECT_EQ(Receive(0, DeliveryProtocol::Move), "move ");  // doesn't wait for message 4
    EXPECT_EQ(Receive(4), "4 5 ");
    // After a reset the numbering starts at 1 again, so 2 has to wait although it was delivered
    // before.
    _Reset();
    EXPECT_EQ(Receive(2), "");
    EXPECT_EQ(Receive(1), "1 2 ");
}

// The limit counts from the last delivered number: once 1 is delivered, the highest acceptable
// number rises by one.
TEST_F(MessageDelivery, RefusesMessageNumbersFarAhead) {
    EXPECT_TRUE(_IsAcceptable(*MakeMessage(MAX_SEQUENCE_GAP)));
    EXPECT_FALSE(_IsAcceptable(*MakeMessage(MAX_SEQUENCE_GAP + 1)));
    EXPECT_TRUE(_IsAcceptable(*MakeMessage(0, DeliveryProtocol::Move)));
    EXPECT_EQ(Receive(1), "1 ");
    EXPECT_TRUE(_IsAcceptable(*MakeMessage(MAX_SEQUENCE_GAP + 1)));
}

TEST_F(MessageDelivery, ResendsFiveTimesAndThenGoesOffline) {
    const auto lostMessage = MakeMessage(), confirmedMessage = MakeMessage(),
               move = MakeMessage(0, DeliveryProtocol::Move);
    for (const auto& message : {lostMessage, confirmedMessage, move}) _AddSendingMessage(message);
    EXPECT_EQ(lostMessage->SequenceNum(), 1);
    EXPECT_EQ(confirmedMessage->SequenceNum(), 2);
    EXPECT_EQ(move->SequenceNum(), CMessage::NO_SEQUENCE_NUMBER);
    _RemoveSendingMessage(2);
    // Number 77 was never sent; confirming it must change nothing.
    _RemoveSendingMessage(77);

    std::vector<double> sendTimes;
    double time = 0;
    for (; time < 30; time += 0.1, Advance(0.1)) {
        const auto check = CheckSending();
        if (check.mustGoOffline) {
            EXPECT_TRUE(check.dueMessages.empty());
            EXPECT_EQ(check.id, DeliveryProtocol::Numbered);
            break;
        }
        for (const auto& message : check.dueMessages) {
            EXPECT_EQ(message, lostMessage);
            // Rounding removes the error that adds up when 0.1 is added many times.
            sendTimes.push_back(std::round(time * 10) / 10);
        }
    }
    // Repetitions are due after 0.5 s and then 1, 2, 3 and 4 s later, but the client checks for them once per second.
    EXPECT_EQ(sendTimes.size(), 5u);
    // The sendings fall at about 1, 2, 4, 7 and 11 s. The check one second after the last finds
    // the repetitions used up and demands to go offline.
    EXPECT_NEAR(sendTimes.front(), 1, 0.11);
    EXPECT_NEAR(sendTimes.back(), 11, 1.1);
    EXPECT_NEAR(time, sendTimes.back() + 1, 0.11);
    Advance(1);
    EXPECT_EQ(CheckSending().dueMessages.size(), 1u);  // resending starts again after the outage
}

TEST_F(MessageDelivery, SendsMessagesQueuedWhileOfflineInPortions) {
    for (int i = 0; i < 25; ++i) _AddPendingSendMessage(MakeMessage());
    EXPECT_EQ(_ProcessablePendingSendMessages().size(), 20u);
    EXPECT_EQ(_ProcessablePendingSendMessages().size(), 5u);
}

TEST_F(MessageDelivery, AcceptsOnlyGameMessagesInsideABulkMessage) {
    CPData_NotifyMessages bulk;
    // The empty entry is skipped silently. The system message, the nested bulk message and the two
    // stray bytes are each reported as a failure, and unpacking goes on with the next entry.
    bulk.Datas = {
        CMessage(DeliveryProtocol::Numbered).ToArray(),   Bytes(), CMessage(S2CSystemProtocol::NotifyReject).ToArray(),
        CMessage(BulkProtocol::NotifyMessages).ToArray(), {1, 2},  CMessage(DeliveryProtocol::Move).ToArray()};
    std::string output;
    UnpackAndDeliver(
        CMessage(bulk, {}), [&](const CMessage& message) { output += message.ProtocolName() + "\n"; },
        [&](const std::exception& failure) { output += std::string(failure.what()) + "\n"; });
    EXPECT_EQ(output,
              "DeliveryProtocol.Numbered\nInvalid Protocol : 203\nInvalid Protocol : 1000000\nInvalid Protocol : "
              "0\nDeliveryProtocol.Move\n");
}

}  // namespace
