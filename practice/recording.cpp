/*
 * Saves the messages of a battle as lines of text and turns such a text back into messages. The
 * first line holds the word begin, a date and the player's PID; each further line holds the
 * seconds since then, the message's name and its data as JSON. CreateRecorder and ReadRecording
 * both look messages up in MessageKinds, one by ID and the other by name. When reading, all dates
 * in the data are moved so that the battle seems to begin at the time that the caller gives.
 */
#include "practice/recording.h"

#include <fstream>

#include "core/text.h"
#include "core/type.h"
#include "game/net/protocol/battle_messages.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/net/protocol/messages.h"
#include "io/json.h"

namespace Practice {

namespace {

// Connects a message's ID and name with the functions that convert its data. Function pointers
// suffice, because the lambdas in KindOf capture nothing.
struct MessageKind {
    EProtocolID id{};
    std::string_view name;
    std::string (*toJson)(const CMessage&, ByteView key) = nullptr;  // null for messages without data
    CMessage (*fromJson)(std::string_view json, TimeSpan timeShift, ByteView key) = nullptr;
};

// Walks through nested lists and records and changes their dates in place.
void ShiftDates(Value& value, TimeSpan timeShift) {
    if (auto* date = std::get_if<DateTime>(&value.data)) {
        // A default date means that none was set; shifting it would make it look like a real one.
        if (*date != DateTime{}) *date = *date + timeShift;
    } else if (auto* list = std::get_if<Value::List>(&value.data)) {
        for (Value& element : *list) ShiftDates(element, timeShift);
    } else if (auto* record = std::get_if<Value::Record>(&value.data)) {
        for (auto& [name, field] : *record) ShiftDates(field, timeShift);
    }
}

template <class Record>
MessageKind KindOf(std::string_view name) {
    return {Record::DeclaredID, name,
            [](const CMessage& message, ByteView key) {
                // A message that can't be read is recorded with the default values of its record.
                Record record = message.ToProtocolData<Record>(key).value_or(Record{});
                return WriteJson(VariableOf(record).Get());
            },
            [](std::string_view json, TimeSpan timeShift, ByteView key) {
                Record record;
                // JSON has no dates, only the record knows which fields are dates. So the data
                // goes into the record, comes back as typed values, is shifted and is stored
                // again.
                VariableOf(record).Set(ReadJson(json));
                Value value = VariableOf(record).Get();
                ShiftDates(value, timeShift);
                VariableOf(record).Set(value);
                return CMessage(record, key);
            }};
}

const std::vector<MessageKind>& MessageKinds() {
    // Built at the first call from the list of battle messages. The two messages added at the end
    // have no data, so their functions stay null.
    static const std::vector<MessageKind> kinds = {
#define KIND(record, handler, event, ...) KindOf<record>(#record),
        BATTLE_MESSAGES(KIND)
#undef KIND
            MessageKind{BS2CProtocol::NotifyReadyToStartBattleField, "NotifyReadyToStartBattleField"},
        MessageKind{BS2CProtocol::NotifyStartSuddenDeath, "NotifyStartSuddenDeath"}};
    return kinds;
}

}  // namespace

std::function<void(const CMessage&)> CreateRecorder(const Path& file, Bytes sharedKey, int64_t playerPID) {
    // Each new recorder raises this number, which silences all earlier ones.
    static int s_latestNumber = 0;  // number of the latest recorder, the only one that still writes
    const DateTime begin = DateTime::SteadyNow();
    // std::function requires a copyable target, which a stream isn't, so the copies share it.
    auto outFile = std::make_shared<std::ofstream>(file);
    *outFile << "begin " << begin.ToText() << ' ' << playerPID << std::endl;
    return [=, number = ++s_latestNumber, key = std::move(sharedKey)](const CMessage& message) {
        if (number != s_latestNumber) return;
        const auto kind = std::ranges::find(MessageKinds(), message.ProtocolID(), &MessageKind::id);
        if (kind == MessageKinds().end()) return;  // a message of the connection itself
        *outFile << Format("{0:0.00} ", (DateTime::SteadyNow() - begin).TotalSeconds()) << kind->name;
        // A line without data ends after the name, as in "12.50 NotifyStartSuddenDeath". Each line
        // is flushed, so the file is complete up to the latest message even if the process is
        // killed.
        if (kind->toJson) *outFile << ' ' << kind->toJson(message, key);
        *outFile << std::endl;
    };
}

Recording ReadRecording(std::string_view text, DateTime begin, ByteView sharedKey) {
    Recording result;
    TimeSpan timeShift;
    int lineNumber = 0;
    for (std::string_view rest = text; !rest.empty();) {
        const std::string_view line = rest.substr(0, rest.find('\n'));
        // The last line may lack its line break: for a rest of "ab", size() + 1 would be 3, but
        // only 2 characters can be removed.
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
        ++lineNumber;
        const auto lineError = [&](const std::string& problem) {
            return DataError(Format("Line {0} of the recording: {1}", lineNumber, problem));
        };
        const size_t firstBlank = line.find(' ');
        if (firstBlank == line.npos) continue;  // skips lines without a message
        const std::string_view time = line.substr(0, firstBlank), content = line.substr(firstBlank + 1);
        if (time == "begin") {
            // The PID follows the last blank, so the date's text may contain blanks itself. If
            // there is no blank, the player's part is empty and the line is refused.
            const size_t lastBlank = content.rfind(' ');
            const auto date = Parse<DateTime>(content.substr(0, lastBlank));
            const auto player = Parse<int64_t>(content.substr(std::min(lastBlank, content.size())));
            if (!date || !player) throw lineError("a date and a player are expected");
            // If the recording began at 10:00 and begin is 12:00, the shift is two hours, and a
            // date of 10:05 becomes 12:05. It applies to the lines that follow.
            timeShift = begin - *date;
            result.playerPID = *player;
            continue;
        }
        // Without data there is no second blank, and the name reaches to the end of the line.
        const size_t kindEnd = std::min(content.find(' '), content.size());
        const auto kind = std::ranges::find(MessageKinds(), content.substr(0, kindEnd), &MessageKind::name);
        const auto seconds = Parse<double>(time);
        if (!seconds || kind == MessageKinds().end()) throw lineError("a time and a known message are expected");
        try {
            result.entries.push_back({*seconds, kind->fromJson
                                                    ? kind->fromJson(content.substr(kindEnd), timeShift, sharedKey)
                                                    : CMessage(kind->id)});
        } catch (const DataError& failure) {
            // Adds the line number, which the conversion doesn't know.
            throw lineError(failure.what());
        }
    }
    return result;
}

}  // namespace Practice
