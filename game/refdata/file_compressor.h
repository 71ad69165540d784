// Packages of reference tables: ZIP archives encrypted with the build's password, one table per entry.
#pragma once
#include <string>
#include <utility>
#include <vector>

#include "core/bytes.h"
#include "core/type_fwd.h"
#include "game/net/engine/namespaces.h"
#include "io/files.h"

// The section "refdata" of the build's settings.
struct RefdataSettings {
    std::string packagePassword;  // must be the same for the builder and the game
    FIELDS(packagePassword)
};

namespace NORQ::ReferenceTable {
using TableTexts = std::vector<std::pair<std::string, std::string>>;  // table name, text; in the package's order
}

namespace NORQ::Engine::Utility {

class CFileCompressor {
public:
    // Returns false for a damaged archive, a wrong password or a repeated table. Keeps the texts read so far.
    static bool ExtractToDataStrings(Bytes archive, ReferenceTable::TableTexts& texts);
    static bool ExtractToDataStrings(const Path& archive, ReferenceTable::TableTexts& texts);

    // Packs the folder's tables and programs (.dll, .exe, .pdb, .dat), without subfolders. Throws if a file can't be
    // read or the archive can't be written. Returns false for an empty folder, but still writes an archive.
    static bool CompressFiles(const Path& folderPath, const Path& compressFilePath);

    // Both delete the archive after success. They return false on any failure, also if a name leads out of the folder.
    static bool ExtractToTextFiles(const Path& compressFilePath, const Path& extractPath);  // writes UTF-8 without BOM
    static bool ExtractToFiles(const Path& compressFilePath, const Path& extractPath);
};

}  // namespace NORQ::Engine::Utility
