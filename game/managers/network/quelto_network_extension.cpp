/*
 * Searches battle equipment and stat lists from front to back and sends finished hit reports. The
 * lookups rest on Find and pass null along, so GetDurability can chain GetStats and GetValue
 * without checks of its own.
 */
#include "game/managers/network/quelto_network_extension.h"

#include <algorithm>

#include "game/connection/network_manager.h"

namespace QueltoNetworkExtension {

// The result points into the caller's list: it becomes invalid when the list is destroyed or
// reallocated. Among duplicates, the first wins.
template <class List, class Test>
static auto Find(const List& list, Test&& fits) -> const typename List::value_type* {
    auto found = std::ranges::find_if(list, fits);
    return found == list.end() ? nullptr : &*found;
}

const CBattleEquipInfo* Get(const Equips& equips, EEquipSlot slot) {
    return Find(equips, [=](const CBattleEquipInfo& equip) { return equip.Slot == slot; });
}

const Stats* GetStats(const Equips& equips, EEquipSlot slot) {
    const CBattleEquipInfo* equip = Get(equips, slot);
    return equip ? &equip->Stats : nullptr;
}

const Stats* GetStats(const Equips& equips, EEquipSlot slot, int32_t id) {
    auto* found = Find(equips, [=](const CBattleEquipInfo& equip) { return equip.Slot == slot && equip.ID == id; });
    return found ? &found->Stats : nullptr;
}

const CEquipStatInfo* GetStat(const Stats* stats, EEquipStat type) {
    return stats ? Find(*stats, [=](const CEquipStatInfo& stat) { return stat.Type == type; }) : nullptr;
}

int32_t GetValue(const Stats* stats, EEquipStat type) {
    const CEquipStatInfo* stat = GetStat(stats, type);
    // A result of 0 can mean a missing stat or a stored 0; use GetStat to tell them apart.
    return stat ? stat->Value : 0;
}

void UpdateStats(Stats& stats, const Stats& changes) {
    // If a type occurs twice in the changes, the later value stays.
    for (const CEquipStatInfo& change : changes)
        if (const auto stat = std::ranges::find(stats, change.Type, &CEquipStatInfo::Type); stat != stats.end())
            stat->Value = change.Value;
}

int32_t GetDurability(const Equips& equips, EEquipSlot slot) {
    return GetValue(GetStats(equips, slot), EEquipStat::Durability);
}

void HitReport::Send() const { CNetworkManager::Instance().SendProtocol(m_hit); }

}  // namespace QueltoNetworkExtension
