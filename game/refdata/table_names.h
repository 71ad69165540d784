// Lists the texts, pictures and models that the tables refer to, so that callers can check that they exist.
#pragma once
#include <string>
#include <vector>

#include "game/refdata/file_compressor.h"

namespace NORQ::ReferenceTable {

struct ReferencedName {
    enum class Kind {
        Term,
        Sprite,
        Resource,   // a picture in a bundle, such as "iconweapon^spring_punch"
        Bundle,     // a bundle with a model or an arena's ground
        Template,   // a model in a bundle, such as "crossbow^crossbow3rd"
        WebPicture  // a picture to download, such as "offer101.jpg"
    };
    Kind kind{};
    std::string name;
    std::string table;  // the first table that contains the name
};
std::vector<ReferencedName> NamesInTables(const TableTexts& texts);  // returns each name once per kind

}  // namespace NORQ::ReferenceTable
