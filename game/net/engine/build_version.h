// The version of a build as the servers see it.
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "game/net/engine/namespaces.h"

namespace NORQ::Engine::NetworkCommon {

class CBuildVersion {
public:
    uint8_t PreVersion = 0, MajorVersion = 0;
    int16_t MinorVersion = 0;
    int32_t BuildNum = 0;

    static CBuildVersion MinValue() { return {1, 1, 1, 1}; }
    static CBuildVersion MaxValue() { return {99, 99, 99, 999999}; }
    // Returns nullopt for an empty text. Throws DataError for an invalid one.
    static std::optional<CBuildVersion> Of(std::string_view text);

    bool Create(std::string_view text);  // "1.2.3" or "1.2.3.4"
    std::string ToString() const;        // "1.02.03"
    std::string ToDetailString() const;  // "1.02.03.000004", the form that servers receive
    int32_t ToInt32() const;
    int64_t ToInt64() const;
    bool operator==(const CBuildVersion&) const = default;
};

}  // namespace NORQ::Engine::NetworkCommon
