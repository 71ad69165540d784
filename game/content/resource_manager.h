// Finds the reference tables to use: the downloaded package, or else the one shipped with the game.
#pragma once
#include <optional>

#include "core/bytes.h"

class ResourceManager {
public:
    static std::optional<Bytes> GetCacheData();  // nullopt if there are neither downloaded nor built-in tables
    static bool IsTablePackage(const Bytes& data);
};
