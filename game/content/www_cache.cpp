/*
 * Stores files by name in a "cache" folder below the game's cache folder. Saving and loading check
 * the name first, then build the path with MakeStringCachePath.
 */
#include "game/content/www_cache.h"

#include "core/text.h"

const Path& WWWCache::MakeStringCacheDirectoryPath() {
    // Built on first use and then kept.
    if (m_cacheDirectoryPath.empty()) m_cacheDirectoryPath = DataFolders::Get().cache / "cache";
    return m_cacheDirectoryPath;
}

Path WWWCache::MakeStringCachePath(std::string_view fileName) {
    // "Icon.PNG" and "icon.png" share one file.
    return MakeStringCacheDirectoryPath() / Lower(fileName);
}

std::string WWWCache::MakeStringCacheWWWPath(std::string_view fileName) {
    return "file://" + MakeStringCachePath(fileName).string();  // the absolute path adds the third "/"
}

void WWWCache::MakeCacheDirectory() {
    std::error_code failure;  // ignored: Files::Replace reports it
    std::filesystem::create_directories(MakeStringCacheDirectoryPath(), failure);
}

bool WWWCache::IsExistFile(std::string_view filePath) {
    // The name is checked first, so a rejected one never becomes a path.
    return Files::IsSafeName(filePath) && Files::Exists(MakeStringCachePath(filePath));
}

bool WWWCache::SaveCache(std::string_view fileName, ByteView bytes, bool isOverlap) {
    // Without `isOverlap` an existing file is kept, and false is returned.
    if (!Files::IsSafeName(fileName) || (!isOverlap && IsExistFile(fileName))) return false;
    MakeCacheDirectory();
    return Files::Replace(MakeStringCachePath(fileName), bytes);
}

std::optional<Bytes> WWWCache::LoadCache(std::string_view fileName) {
    return IsExistFile(fileName) ? Files::Read(MakeStringCachePath(fileName)) : std::nullopt;
}

void WWWCache::ClearCacheFiles() {
    // Deletes the listed files but not the folder.
    for (const Path& file : Files::List(MakeStringCacheDirectoryPath())) Files::Delete(file);
}
