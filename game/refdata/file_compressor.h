// Packages of reference tables: ZIP archives under the build's password, one text an entry.
#pragma once
#include <string>
#include <utility>
#include <vector>

#include "core/bytes.h"
#include "core/type_fwd.h"
#include "io/files.h"

// The section "refdata" of the build's settings.
struct RefdataSettings {
    std::string packagePassword;  // the same for who packs and who reads
    FIELDS(packagePassword)
};

namespace NORQ::ReferenceTable {
using TableTexts = std::vector<std::pair<std::string, std::string>>;  // table name, text; in the package's order
}

namespace NORQ::Engine::Utility {

class CFileCompressor {
public:
    // False: no archive, another password, damage, or two entries for one table. The texts read so far are there.
    static bool ExtractToDataStrings(Bytes archive, ReferenceTable::TableTexts& texts);
    static bool ExtractToDataStrings(const Path& archive, ReferenceTable::TableTexts& texts);

    // Packs the tables and server files that lie directly in the folder; throws when one cannot be read or the archive
    // not be written. False: the folder holds no files, and the archive none either.
    static bool CompressFiles(const Path& folderPath, const Path& compressFilePath);

    // Both delete the archive once all is written. False on any failure, also when a name leads out of the folder.
    static bool ExtractToTextFiles(const Path& compressFilePath, const Path& extractPath);  // as UTF-8 without a mark
    static bool ExtractToFiles(const Path& compressFilePath, const Path& extractPath);
};

}  // namespace NORQ::Engine::Utility
using namespace NORQ::Engine::Utility;
