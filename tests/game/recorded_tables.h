// Tables for tests that compare with recorded texts. They don't follow the game's balance, so a new damage value, price
// or weapon changes no record. Create the object before the world:
//
//     class LobbyLog : private RecordedTables, public ServedHome
//
// The rows are in FOLDER. To record a new weapon, copy its rows there, too. Tables and columns that are missing there
// are read from the game's tables, so nothing has to be done for a new column.
#pragma once
#include "core/bytes.h"
#include "core/random.h"
#include "io/files.h"

class RecordedTables {
public:
    static constexpr const char* FOLDER = "tests/game/tables";

    RecordedTables() {
        Random::Seed(1);  // for what the lobby chooses before the test sets its own seed
        s_isInUse = true;
    }
    ~RecordedTables() { s_isInUse = false; }
    RecordedTables(const RecordedTables&) = delete;

    static bool IsInUse() { return s_isInUse; }
    static Bytes Pack(const Path& temporaryFolder);

private:
    inline static bool s_isInUse = false;
};
