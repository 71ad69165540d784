#include "game/managers/network/quelto_network_extension.h"

#include <algorithm>

#include "game/connection/network_manager.h"

namespace QueltoNetworkExtension {

template <class List, class Test>
static auto First(const List& list, Test&& fits) -> const typename List::value_type* {
    auto found = std::ranges::find_if(list, fits);
    return found == list.end() ? nullptr : &*found;
}

const CBattleEquipInfo* Get(const Equips& equips, EEquipSlot slot) {
    return First(equips, [=](const CBattleEquipInfo& one) { return one.Slot == slot; });
}

const Stats* GetStats(const Equips& equips, EEquipSlot slot) {
    const CBattleEquipInfo* one = Get(equips, slot);
    return one ? &one->Stats : nullptr;
}

const Stats* GetStats(const Equips& equips, EEquipSlot slot, int32_t id) {
    auto* found = First(equips, [=](const CBattleEquipInfo& one) { return one.Slot == slot && one.ID == id; });
    return found ? &found->Stats : nullptr;
}

const CEquipStatInfo* GetStat(const Stats* stats, EEquipStat type) {
    return stats ? First(*stats, [=](const CEquipStatInfo& one) { return one.Type == type; }) : nullptr;
}

int32_t GetValue(const Stats* stats, EEquipStat type) {
    const CEquipStatInfo* stat = GetStat(stats, type);
    return stat ? stat->Value : 0;
}

void UpdateStats(Stats& known, const Stats& told) {
    for (const CEquipStatInfo& news : told)
        if (const auto stat = std::ranges::find(known, news.Type, &CEquipStatInfo::Type); stat != known.end())
            stat->Value = news.Value;
}

int32_t GetDurability(const Equips& equips, EEquipSlot slot) {
    return GetValue(GetStats(equips, slot), EEquipStat::Durability);
}

void HitReport::Send() const { CNetworkManager::Instance().SendProtocol(m_hit); }

}  // namespace QueltoNetworkExtension
