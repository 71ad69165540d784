// What a battle server tells one player, as text that can be read, changed and played back without a server:
//
//     begin 2026-06-01 12:00:00 1000001               who is told
//     14.03 CPData_NotifyFireInfo4BS {"PlayerPID":31,"WeaponID":1000000,"Pos":{"X":0,"Y":0,"Z":1}}
#pragma once
#include <functional>
#include <string_view>
#include <vector>

#include "game/net/engine/message.h"
#include "io/files.h"

namespace Practice {

// Begins the file anew. The result writes each message that it is called with.
std::function<void(const CMessage&)> Record(const Path& file, Bytes sharedKey, int64_t playerPID);

struct Recording {
    struct Entry {
        double seconds = 0;  // since it began
        CMessage message;
    };
    int64_t playerPID = 0;
    std::vector<Entry> entries;
};
// Its dates are moved as if it had begun at `begin`. Throws DataError, which names the line.
Recording ReadRecording(std::string_view text, DateTime begin, ByteView sharedKey);

}  // namespace Practice
