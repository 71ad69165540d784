// The game's own tables, as the builder packs them.
#pragma once
#include <gtest/gtest.h>

#include <stdexcept>

#include "game/refdata/data_manager.h"
#include "game/refdata/table_package.h"

// `server` replaces "{server}" in the tables' web addresses. Call Settings::Use first: PackTables needs the password.
inline Bytes GameTables(const std::string& server = "https://127.0.0.1:28443") {
    std::vector<TableProblem> problems;  // checked by the tables' own tests
    return PackTables(ReadTableSources("assets/tables", server, problems));
}

inline void UseTables(const Bytes& package) {
    DataManager::Instance().Clear();
    ASSERT_TRUE(DataManager::Instance().Load([&] { return package; }));
}

// Lets a test change a row. Each new LobbyWorld loads the tables again.
template <class Row>
Row& MutableRow(const Row& row) {
    return const_cast<Row&>(row);
}
template <class Row>
Row& MutableRow(const Row* row) {
    if (!row) throw std::out_of_range("The table has no such row");
    return const_cast<Row&>(*row);
}
