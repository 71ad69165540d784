// Finds entries in battle records and builds hit reports. A missing list or entry gives null or 0.
#pragma once
#include <functional>
#include <vector>

#include "core/maths.h"
#include "game/managers/network/unit_control.h"
#include "game/net/protocol/battle_messages.h"
#include "game/rules/positions.h"

namespace QueltoNetworkExtension {

using Equips = std::vector<CBattleEquipInfo>;
using Stats = std::vector<CEquipStatInfo>;

const CBattleEquipInfo* Get(const Equips& equips, EEquipSlot slot);
const Stats* GetStats(const Equips& equips, EEquipSlot slot);
const Stats* GetStats(const Equips& equips, EEquipSlot slot, int32_t id);
const CEquipStatInfo* GetStat(const Stats* stats, EEquipStat type);
inline const CEquipStatInfo* Get(const Stats* stats, EEquipStat type) { return GetStat(stats, type); }
int32_t GetValue(const Stats* stats, EEquipStat type);
void UpdateStats(Stats& stats, const Stats& changes);  // changes values, but adds no entries
int32_t GetDurability(const Equips& equips, EEquipSlot slot);

// Reports a hit to the server: HitReport().WeaponID(id).HitTarget(EHitTarget::SupplyBox).HitEquipID(box).Send()
class HitReport {
public:
    HitReport& WeaponID(int32_t id) { return m_hit.WeaponID = id, *this; }
    HitReport& HitTarget(EHitTarget target) { return m_hit.HitTarget = target, *this; }
    HitReport& VictimPID(int64_t pid) { return m_hit.VictimPID = pid, *this; }
    HitReport& HitEquipID(int32_t id) { return m_hit.HitEquipID = id, *this; }
    HitReport& PartsID(int32_t id) { return m_hit.PartsID = id, *this; }
    HitReport& HitPos(Vector3 at) { return m_hit.HitPos = Utility::ToCPosition(at), *this; }
    void Send() const;

private:
    CPData_NotifyHitInfo m_hit{.HitPos = {0, 0, 0}};
};

// Packets between the objects of a battle are never delivered, and the callback is never called.
inline void SendMessage(const UnitControl&, const std::function<void(const UnitControl&)>&) {}

}  // namespace QueltoNetworkExtension
