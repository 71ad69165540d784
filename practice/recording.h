// A battle server's messages to one player, as text that can be read, edited and replayed without a server:
//
//     begin 2026-06-01 12:00:00 1000001              start time and PID of the player
//     14.03 CPData_NotifyFireInfo4BS {"PlayerPID":31,"WeaponID":1000000,"Pos":{"X":0,"Y":0,"Z":1}}
#pragma once
#include <functional>
#include <string_view>
#include <vector>

#include "game/net/engine/message.h"
#include "io/files.h"

namespace Practice {

// Overwrites the file. Returns a function that appends a message to it, until another recorder is created.
std::function<void(const CMessage&)> CreateRecorder(const Path& file, Bytes sharedKey, int64_t playerPID);

struct Recording {
    struct Entry {
        double seconds = 0;  // since the start
        CMessage message;
    };
    int64_t playerPID = 0;
    std::vector<Entry> entries;
};
// Shifts all dates as if the recording had started at `begin`. Throws DataError with the line's number.
Recording ReadRecording(std::string_view text, DateTime begin, ByteView sharedKey);

}  // namespace Practice
