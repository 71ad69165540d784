// The resource server's answer: where to connect, what to download, whether the game must wait or be updated.
#pragma once
#include <string>
#include <string_view>

#include "game/net/engine/enums.h"

namespace NORQ::Engine::NetworkCommon {

enum class EResourceErrorCode : int32_t {
    SUCCESS = 0,
    INVALID = 1,
    UNKNOWN = 2,
    NOT_FOUND_CONNECT_INFO = 100,
    MAINTENANCE_TIME = 101
};
NAMES(EResourceErrorCode, SUCCESS, INVALID, UNKNOWN, NOT_FOUND_CONNECT_INFO, MAINTENANCE_TIME)

struct CResultResourceServer {
    EResourceErrorCode ErrorCode{};
    EServerGroupType ServerGroupType{};
    int32_t ResourceVersion = 0;
    std::string MarketURL;  // if not empty, the game must be updated there
    bool IsRecommendUpdate = false;
    std::string RefsFileName, BaseAssetURL, AvFileName, LocalFileName;
    std::string ServerURI;  // the lobby server
    int32_t RemainMaintenanceSec = 0;
    bool operator==(const CResultResourceServer&) const = default;

    // Reads pairs "key$value", joined by ",". Throws DataError, but keeps the values that it read before the error.
    void Read(std::string_view answer);
};

}  // namespace NORQ::Engine::NetworkCommon
