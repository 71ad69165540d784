/*
 * Chooses between the saved tables and the built-in ones, and deletes a saved package that can't
 * be used.
 */
#include "game/content/resource_manager.h"

#include "core/asset.h"
#include "game/content/client_version.h"
#include "game/content/version_manager.h"
#include "game/refdata/file_compressor.h"

bool ResourceManager::IsTablePackage(const Bytes& data) {
    NORQ::ReferenceTable::TableTexts texts;
    // A package that unpacks but holds no tables is rejected too.
    return CFileCompressor::ExtractToDataStrings(data, texts) && !texts.empty();
}

std::optional<Bytes> ResourceManager::GetCacheData() {
    // With built-in version 40, a recorded 40 or 39 skips the saved file.
    if (ClientVersion::BuiltInResVersion < ClientVersion::ResVersion()) {
        const Path cachedFile = VersionManager::TablesFile();
        if (std::optional<Bytes> content = Files::Read(cachedFile)) {
            if (IsTablePackage(*content)) return content;
            Files::Delete(cachedFile);  // the next start downloads it again
        }
    }
    const Ref<TextAsset> builtInTables = Load<TextAsset>("Data/table");
    return builtInTables ? std::optional(builtInTables->bytes) : std::nullopt;
}
