/*
 * Looks up entries in an account's lists by linear search and sums its arena records. The returned
 * pointers and references lead into the vectors, so they must not be kept while entries are added
 * or removed.
 */
#include "practice/account.h"

#include <algorithm>

namespace Practice {

CEquipInfo* Account::FindEquip(int32_t id) {
    const auto found = std::ranges::find(equips, id, &CEquipInfo::ID);
    return found == equips.end() ? nullptr : &*found;
}

const CEquipInfo* Account::EquipIn(EEquipSlot slot) const {
    const auto found = std::ranges::find(equips, slot, &CEquipInfo::Slot);
    return found == equips.end() ? nullptr : &*found;
}

// An entry whose ChestID is zero counts as an empty slot.
CWinChestInfo* Account::FindWinChest(int32_t slot) {
    const auto found = std::ranges::find(winChests, slot, &CWinChestInfo::Slot);
    return found == winChests.end() || !found->ChestID ? nullptr : &*found;
}

CArenaRecordInfo& Account::Record(int32_t arena) {
    const auto found = std::ranges::find(records, arena, &CArenaRecordInfo::ArenaID);
    if (found != records.end()) return *found;
    records.push_back({.ArenaID = arena});
    return records.back();
}

CArenaRecordInfo Account::Totals() const {
    CArenaRecordInfo totals;
    for (const CArenaRecordInfo& record : records) {
        // Adds up each arena's own best, so bests of 120 and 80 give 200.
        totals.BestTrophy += record.BestTrophy;
        totals.Trophy += record.Trophy;
        totals.PlayCnt += record.PlayCnt;
        totals.WinCnt += record.WinCnt;
        totals.KillCnt += record.KillCnt;
        totals.HeadShotCnt += record.HeadShotCnt;
        totals.DeadCnt += record.DeadCnt;
        totals.WinningGold += record.WinningGold;
    }
    return totals;
}

}  // namespace Practice
