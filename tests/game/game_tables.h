// The game's own tables, as the builder packs them.
#pragma once
#include <gtest/gtest.h>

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
