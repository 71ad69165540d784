// Responses kept as files, under the request's key in lower case. Nothing expires.
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "io/files.h"

class WWWCache {
public:
    const Path& MakeStringCacheDirectoryPath();
    Path MakeStringCachePath(std::string_view fileName);
    std::string MakeStringCacheWWWPath(std::string_view fileName);
    void MakeCacheDirectory();
    // Keys come from addresses: one that is no plain file name is never here, and can't be saved.
    bool IsExistFile(std::string_view filePath);
    // False also for one that is there already, unless `isOverlap`.
    bool SaveCache(std::string_view fileName, ByteView bytes, bool isOverlap = false);
    std::optional<Bytes> LoadCache(std::string_view fileName);
    void ClearCacheFiles();

private:
    Path m_cacheDirectoryPath;
};
