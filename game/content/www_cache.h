// Saves responses as files, named after the request's key in lower case. They never expire.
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
    // True if the response for the key `filePath` is saved. Responses are only saved if the key is a plain file name.
    bool IsExistFile(std::string_view filePath);
    // `isOverlap` replaces an existing file. Otherwise returns false if the file exists.
    bool SaveCache(std::string_view fileName, ByteView bytes, bool isOverlap = false);
    std::optional<Bytes> LoadCache(std::string_view fileName);
    void ClearCacheFiles();

private:
    Path m_cacheDirectoryPath;
};
