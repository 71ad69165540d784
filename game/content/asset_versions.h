// A list of bundles, with the version and the content hash of each.
#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <string_view>

#include "core/bytes.h"

struct AssetVersionData {
    int32_t version = 0;
    std::string filename;
    int32_t revision = 0;
    std::string hash;  // 32 hexadecimal digits

    static AssetVersionData GetData(std::string_view line);  // throws DataError
};

class AssetVersions {
public:
    static constexpr const char* FILE_EXTENTION = ".av";
    using Table = std::map<std::string, AssetVersionData, std::less<>>;  // rows by bundle name
    static Table Load(ByteView data);                                    // throws DataError
};
