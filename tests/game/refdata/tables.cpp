// The game's own tables: whether they are whole, and whether the look-ups answer from them.
#include <gtest/gtest.h>

#include "game/refdata/csv.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/table_check.h"
#include "game/refdata/table_names.h"
#include "io/settings.h"

namespace {
const TableTexts& Sources() {
    static const TableTexts texts = [] {
        std::vector<TableProblem> problems;
        TableTexts read = ReadTableSources("assets/tables", "https://127.0.0.1:28443", problems);
        for (const TableProblem& one : problems) ADD_FAILURE() << one.file << ":" << one.line << ": " << one.text;
        return read;
    }();
    return texts;
}

class Tables : public testing::Test {
protected:
    static void SetUpTestSuite() {
        Settings::Use("settings/practice.json");
        DataManager::Instance().Clear();
        ASSERT_TRUE(DataManager::Instance().Load([] { return PackTables(Sources()); }));
    }
};
}  // namespace

TEST_F(Tables, HoldWhatTheGameReliesOn) {
    for (const TableProblem& one : CheckTables(Sources())) ADD_FAILURE() << one.file << ": " << one.text;
    EXPECT_EQ(Sources().size(), 52u);
}

TEST_F(Tables, HaveATranslationForEveryTerm) {
    std::map<std::string, std::vector<std::string>> terms;
    for (const CsvLine& line : ReadCsv(ToText(Files::Read("assets/texts/terms.csv").value())))
        terms[line.cells.front()] = line.cells;
    for (const TableName& one : NamesInTables(Sources())) {
        if (one.kind != TableName::Kind::Term) continue;
        EXPECT_TRUE(terms.contains(one.name) && terms[one.name].size() == 3 && !terms[one.name][2].empty())
            << one.table << ": " << one.name;
    }
}
