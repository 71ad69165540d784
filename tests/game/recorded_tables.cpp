/*
 * Builds a table package that keeps recorded values while the game's balance changes. Pack goes
 * through the game's tables, takes the rows of a recorded file where one exists and brings them
 * into the game's current columns, then packs the whole folder. Recorded rows decide which rows
 * there are; the game's rows only fill gaps in them.
 */
#include "tests/game/recorded_tables.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>

#include "core/text.h"
#include "game/refdata/table_package.h"
#include "io/csv.h"

namespace {

std::vector<CsvLine> ReadTable(const Path& file) { return ReadCsv(ToText(Files::Read(file).value())); }

// Numbers rows by ID and by their order among rows with the same ID.
class RowCounter {
public:
    using Key = std::pair<std::string, int>;
    // Counts start at 1, so two rows with ID 7 get the keys {7, 1} and {7, 2}. Each list of rows
    // needs its own counter.
    Key Next(const CsvLine& row) { return {row.cells[0], ++m_counts[row.cells[0]]}; }

private:
    std::map<std::string, int> m_counts;
};

// Returns the recorded rows with the columns of the game's table.
std::string WithColumnsOf(const std::vector<CsvLine>& gameRows, const std::vector<CsvLine>& recordedRows) {
    const std::vector<std::string>&columns = gameRows[0].cells, &recordedColumns = recordedRows[0].cells;
    RowCounter gameCounter, recordedCounter;
    std::map<RowCounter::Key, const CsvLine*> gameRowsByKey;
    for (const CsvLine& row : gameRows) gameRowsByKey[gameCounter.Next(row)] = &row;
    std::string text;
    // The header passes through this loop, too: a column that wasn't recorded gets its name from
    // the game's header, which has the same key if the first column's name is the same.
    for (const CsvLine& row : recordedRows) {
        const auto gameRow = gameRowsByKey.find(recordedCounter.Next(row));
        for (size_t i = 0; i < columns.size(); ++i) {
            // A column that wasn't recorded gives recordedColumns.size(). That is past the end of
            // a row no longer than its header, so the cell comes from the game's row with the same
            // key.
            const auto column = size_t(std::ranges::find(recordedColumns, columns[i]) - recordedColumns.begin());
            const std::string cell = column < row.cells.size()        ? row.cells[column]
                                     : gameRow != gameRowsByKey.end() ? gameRow->second->cells[i]
                                                                      : "";
            text += Format("{0}\"{1}\"", i ? "," : "", cell);  // no table contains a quotation mark
        }
        text += "\n";
    }
    return text;
}

}  // namespace

Bytes RecordedTables::Pack(const Path& temporaryFolder) {
    const Path folder = temporaryFolder / "tables";
    std::filesystem::create_directories(folder);
    for (const auto& file : std::filesystem::directory_iterator("assets/tables")) {
        const std::string name = file.path().filename();
        const Path recordedFile = Path(FOLDER) / name;
        const std::string text = std::filesystem::exists(recordedFile)
                                     ? WithColumnsOf(ReadTable(file.path()), ReadTable(recordedFile))
                                     : ToText(Files::Read(file.path()).value());
        EXPECT_TRUE(Files::Replace(folder / name, AsBytes(text)));
    }
    std::vector<NORQ::ReferenceTable::TableProblem> problems;
    const Bytes package = PackTables(ReadTableSources(folder, "https://127.0.0.1:28443", problems));
    for (const auto& problem : problems) ADD_FAILURE() << FOLDER << "/" << problem.file << ": " << problem.text;
    return package;
}
