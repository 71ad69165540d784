// The reference tables that are in use: the downloaded package, or else the one that ships with the game.
#pragma once
#include <optional>

#include "core/bytes.h"

class ResourceManager {
public:
    static std::optional<Bytes> GetCacheData();  // none when there is neither
    static bool IsTablePackage(const Bytes& data);
};
