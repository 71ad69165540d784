/*
 * Maps enum values and reward items to other types and texts. ToName first asks IsLocalServerGroup
 * which enum holds the name, since both kinds of group are passed as EServerGroupType.
 * ToRewardString and ToRewardItem share one text format and must change together.
 */
#include "game/net/protocol/extension_method.h"

#include "core/text.h"
#include "core/type.h"

namespace Quelto::Shared {
inline namespace CExtensionMethod {

std::string ToName(EServerGroupType group) {
    return IsLocalServerGroup(group) ? NameOf(ELocalServerGroupType(group)) : NameOf(group);
}
bool IsLocalServerGroup(EServerGroupType group) {
    // Whatever lies outside None to Max counts as local, even a number ELocalServerGroupType
    // doesn't name.
    return group < EServerGroupType::None || group > EServerGroupType::Max;
}
EServerGroupType ToServerGroupType(ELocalServerGroupType group) { return EServerGroupType(group); }
bool IsMoney(EItemType type) { return type == EItemType::Gold || type == EItemType::Cash; }
EMarketType ToMarketType(EStoreType store) {
    if (store == EStoreType::AOS) return EMarketType::GooglePlay;
    return store == EStoreType::IOS ? EMarketType::AppStore : EMarketType::None;
}
std::string ToOSType(EStoreType store) { return NameOf(store); }

std::string ToRewardString(const CRewardItem& item) {
    return Format("{0}:{1}:{2}", NameOf(item.ItemType), item.ItemID, item.ItemValue);
}
std::optional<CRewardItem> ToRewardItem(std::string_view text) {
    const auto parts = Split(text, ":");
    // Too few or too many parts end here; a bad type or number is caught below, so no half-filled
    // item is returned.
    if (parts.size() != 3) return std::nullopt;
    const auto type = FromName<EItemType>(parts[0]);
    const auto id = Parse<int32_t>(parts[1]), value = Parse<int32_t>(parts[2]);
    if (!type || !id || !value) return std::nullopt;
    return CRewardItem{.ItemType = *type, .ItemID = *id, .ItemValue = *value};
}

}  // namespace CExtensionMethod
}  // namespace Quelto::Shared
