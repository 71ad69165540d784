// The effects on a fighter and their end times. A newer hit of the same type can only prolong an effect.
#pragma once
#include <algorithm>
#include <array>
#include <map>

#include "core/datetime.h"
#include "game/net/protocol/battle_enums.h"
#include "game/net/protocol/enums.h"

namespace CommonDefine {

class FighterStatus {
public:
    void Begin(EEffectType type, DateTime end) { m_endTimes[type] = std::max(m_endTimes[type], end); }
    void End(EEffectType type) { m_endTimes.erase(type); }
    DateTime Shorten(EEffectType type, TimeSpan by) { return m_endTimes[type] = m_endTimes[type] - by; }
    void Clear() { *this = {}; }
    // Effects that a car wash removes, as does the loss of the vehicle. Clients show the same.
    static constexpr std::array WASHABLE{EEffectType::MakeFlame, EEffectType::MakeStun};
    void Wash() {
        for (const EEffectType type : WASHABLE) End(type);
    }
    void BeginPulling(DateTime end) { m_pullingUntil = std::max(m_pullingUntil, end); }
    bool Has(EEffectType type, DateTime now) const {
        const auto found = m_endTimes.find(type);
        return found != m_endTimes.end() && now < found->second;
    }
    // True if the effect was removed or never began. False if only its time is up.
    bool WasRemoved(EEffectType type) const { return !m_endTimes.contains(type); }
    // True while a harpoon connects the fighter with another one, at either end of the rope.
    bool IsInPull(DateTime now) const { return now < m_pullingUntil || Has(EEffectType::InPull, now); }
    bool CantAct(DateTime now) const {  // for bots
        return IsInPull(now) || Has(EEffectType::MakeStun, now) || Has(EEffectType::MakeElectricShock, now) ||
               Has(EEffectType::Knockback, now);
    }

private:
    std::map<EEffectType, DateTime> m_endTimes;
    DateTime m_pullingUntil;
};

}  // namespace CommonDefine
