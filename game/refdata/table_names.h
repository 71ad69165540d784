// What the tables name outside themselves, for those who can tell whether it exists.
#pragma once
#include <string>
#include <vector>

#include "game/refdata/file_compressor.h"

namespace NORQ::ReferenceTable {

struct TableName {
    enum class Kind {
        Term,
        Sprite,
        Resource,  // "iconweapon^spring_punch"
        Bundle,    // a model or a ground
        Template,  // "crossbow^crossbow3rd"
        Picture    // fetched by address: "offer101.jpg"
    };
    Kind kind{};
    std::string name;
    std::string table;  // the first one that names it
};
std::vector<TableName> NamesInTables(const TableTexts& texts);  // each name once

}  // namespace NORQ::ReferenceTable
using namespace NORQ::ReferenceTable;
