// Recording and replaying battles.
#include "practice/recording.h"

#include "game/net/protocol/battle_messages.h"
#include "tests/practice/practice_world.h"

namespace {

TEST(Recording, ReplaysABattlesMessages) {
    const TemporaryDataFolder scratch;
    // Messages are recorded under key but read back under otherKey, so the recording can't depend
    // on the key of the connection it came from.
    const Bytes key(32, 7), otherKey(32, 9);
    DateTime now = DateTime::Of(2026, 6, 1, 12);
    DateTime::SetClock([&] { return now; });
    const auto recordMessage = Practice::CreateRecorder(scratch.folder / "a.txt", key, 31);
    recordMessage(CMessage(
        CPData_NotifyStartBattleFieldInfo{.EndTime = now + TimeSpan::OfSeconds(90), .AIPlayerPIDs = {3, 4}}, key));
    // The clock moves only here, which puts the last two messages 1.5 seconds after the first.
    now = now + TimeSpan::OfSeconds(1.5);
    recordMessage(CMessage(S2CSystemProtocol::NotifyReject));  // not recorded, because it isn't a battle message
    recordMessage(CMessage(BS2CProtocol::NotifyStartSuddenDeath));
    recordMessage(CMessage(CPData_NotifyActivateShieldInfo{.PID = 3}, key));

    const std::string text = ToText(Files::Read(scratch.folder / "a.txt").value());
    const DateTime replayTime = DateTime::Of(2027, 1, 1);
    const Practice::Recording recording = Practice::ReadRecording(text, replayTime, otherKey);
    const auto& entries = recording.entries;
    // The clock refers to the local now, so it is removed before an ASSERT can leave the test
    // early.
    DateTime::SetClock({});
    EXPECT_EQ(recording.playerPID, 31);
    ASSERT_EQ(entries.size(), 3u) << text;
    const auto startInfo = entries[0].message.ToProtocolData<CPData_NotifyStartBattleFieldInfo>(otherKey);
    // Times move along with the replay: an end recorded as 12:01:30 becomes 00:01:30 on the
    // replay's day.
    EXPECT_EQ(startInfo->EndTime, replayTime + TimeSpan::OfSeconds(90));
    EXPECT_EQ(startInfo->AIPlayerPIDs, (std::vector<int64_t>{3, 4}));
    EXPECT_EQ(entries[1].seconds, 1.5);
    EXPECT_EQ(entries[1].message.ProtocolID(), BS2CProtocol::NotifyStartSuddenDeath);
    // An unset time must stay unset instead of being moved too.
    EXPECT_EQ(entries[2].message.ToProtocolData<CPData_NotifyActivateShieldInfo>(otherKey)->ExpireTime, DateTime{});

    // An unknown message name and JSON that breaks off must both end in a DataError.
    EXPECT_THROW(Practice::ReadRecording("1.5 CPData_Nothing {}", replayTime, key), DataError);
    EXPECT_THROW(Practice::ReadRecording("1.5 CPData_NotifyActivateShieldInfo {\"PID\":", replayTime, key), DataError);
}

}  // namespace
