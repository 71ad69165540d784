// Converts server groups, stores and rewards from and to other types and texts.
#pragma once
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

#include "game/net/protocol/error_codes.h"
#include "game/net/protocol/shared_records.h"

namespace Quelto::Shared {

struct ErrorCodeException : std::runtime_error {
    ErrorCodeException(EErrorCode code, const std::string& message) : runtime_error(message), ErrorCode(code) {}
    EErrorCode ErrorCode;
};

inline namespace CExtensionMethod {
std::string ToName(EServerGroupType group);  // accepts values of ELocalServerGroupType, too
bool IsLocalServerGroup(EServerGroupType group);
EServerGroupType ToServerGroupType(ELocalServerGroupType group);
bool IsMoney(EItemType type);
EMarketType ToMarketType(EStoreType store);
std::string ToOSType(EStoreType store);
std::string ToRewardString(const CRewardItem& item);             // type:ID:amount, such as "Gold:0:500"
std::optional<CRewardItem> ToRewardItem(std::string_view text);  // nullopt if invalid
}  // namespace CExtensionMethod

}  // namespace Quelto::Shared
