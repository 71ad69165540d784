// The game's own tables, as the builder packs them.
#pragma once
#include <gtest/gtest.h>

#include <stdexcept>

#include "game/refdata/data_manager.h"
#include "game/refdata/table_package.h"

// `server` is where the tables say that pictures and texts lie. The settings must be in use: they hold the password.
inline Bytes GameTables(const std::string& server = "https://127.0.0.1:28443") {
    std::vector<TableProblem> problems;  // are the business of the tables' own tests
    return PackTables(ReadTableSources("assets/tables", server, problems));
}

inline void UseTables(const Bytes& package) {
    DataManager::Instance().Clear();
    ASSERT_TRUE(DataManager::Instance().Load([&] { return package; }));
}

// A row that a test needs otherwise. Each world reads the tables anew.
template <class Row>
Row& ChangeRow(const Row& row) {
    return const_cast<Row&>(row);
}
template <class Row>
Row& ChangeRow(const Row* row) {
    if (!row) throw std::out_of_range("There is no such row");
    return const_cast<Row&>(*row);
}
