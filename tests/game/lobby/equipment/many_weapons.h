// The game's tables with additional copies of some weapons, and the items of a player who owns them all.
#pragma once
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "game/net/protocol/shared_records.h"
#include "game/refdata/table_package.h"
#include "io/files.h"

// Builds table packages and player items for tests that need many weapons. The tables are copied
// to a temporary folder, rows of ten base weapons are repeated there under new IDs, and the result
// is packed. The matching items use the same ID formula, so both functions need the same copyCount
// if each item is to have its rows.
constexpr int32_t FIRST_WEAPON_ID = 1000000, COPIED_WEAPON_COUNT = 10,
                  COPY_ID_STEP = 100;  // copies of 1000003: 1000103, 1000203, …

// The folder "tables" must not hold these files yet, because the copy has no overwrite option and
// would throw.
inline Bytes TablesWithCopies(const Path& temporaryFolder, int copyCount) {
    const Path folder = temporaryFolder / "tables";
    std::filesystem::copy("assets/tables", folder, std::filesystem::copy_options::recursive);
    for (const char* table : {"RefWeapon", "RefWeaponLVup", "RefEquipInfo"}) {
        const Path file = folder / (std::string(table) + ".csv");
        std::string addedLines;
        std::ifstream input(file);
        for (std::string line; std::getline(input, line);) {
            const int32_t id = std::atoi(line.c_str());
            // Lines that don't begin with a number give 0 in atoi, so a header is skipped here as
            // well.
            if (id < FIRST_WEAPON_ID || id >= FIRST_WEAPON_ID + COPIED_WEAPON_COUNT) continue;
            // Only the ID before the first comma changes: for 1000003, copy 2 gets 1000203 and
            // keeps the other columns.
            for (int copyNumber = 1; copyNumber <= copyCount; ++copyNumber)
                addedLines += std::to_string(id + copyNumber * COPY_ID_STEP) + line.substr(line.find(',')) + "\n";
        }
        input.close();
        // The stream is a temporary, so the rows are written and the file is closed before the
        // tables are read below.
        std::ofstream(file, std::ios::app) << addedLines;
    }
    std::vector<NORQ::ReferenceTable::TableProblem> problems;
    return PackTables(ReadTableSources(folder, "https://127.0.0.1:28443", problems));
}

// Copy 0 is the original, so the result has (copyCount + 1) * 10 items. Only the first two
// originals are in a slot. Levels repeat from 1 to 10 and counts stay within 1 to 90: copy 13 has
// level 4 and count 1 + 91 % 90 = 2.
inline std::vector<CEquipInfo> ItemsWithCopies(int copyCount) {
    std::vector<CEquipInfo> items;
    for (int copyNumber = 0; copyNumber <= copyCount; ++copyNumber)
        for (int32_t weaponIndex = 0; weaponIndex < COPIED_WEAPON_COUNT; ++weaponIndex)
            items.push_back({.ID = FIRST_WEAPON_ID + weaponIndex + copyNumber * COPY_ID_STEP,
                             .Type = EEquipType::Weapon,
                             .Slot = copyNumber > 0 || weaponIndex > 1 ? EEquipSlot::None : EEquipSlot(weaponIndex + 1),
                             .Level = 1 + copyNumber % 10,
                             .Count = 1 + copyNumber * 7 % 90});
    return items;
}
