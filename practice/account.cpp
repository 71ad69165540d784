#include "practice/account.h"

#include <algorithm>

namespace Practice {

CEquipInfo* Account::FindEquip(int32_t id) {
    const auto found = std::ranges::find(equips, id, &CEquipInfo::ID);
    return found == equips.end() ? nullptr : &*found;
}

CArenaRecordInfo& Account::Record(int32_t arena) {
    const auto found = std::ranges::find(records, arena, &CArenaRecordInfo::ArenaID);
    if (found != records.end()) return *found;
    records.push_back({.ArenaID = arena});
    return records.back();
}

int32_t Account::Trophies() const {
    int32_t sum = 0;
    for (const CArenaRecordInfo& one : records) sum += one.Trophy;
    return sum;
}

}  // namespace Practice
