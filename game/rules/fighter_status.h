// What a fighter suffers, and until when. A newer hit of the same kind prolongs it: the older one's end means nothing.
#pragma once
#include <algorithm>
#include <map>

#include "core/datetime.h"
#include "game/net/protocol/enums.h"

namespace CommonDefine {

class FighterStatus {
public:
    void Begin(EEffectType type, DateTime end) { m_ends[type] = std::max(m_ends[type], end); }
    void End(EEffectType type) { m_ends.erase(type); }
    void Clear() { *this = {}; }
    // By what he does himself: nobody struck him, so this prolongs no hit.
    void Occupy(DateTime end) { m_busyUntil = std::max(m_busyUntil, end); }
    bool Has(EEffectType type, DateTime now) const {
        const auto found = m_ends.find(type);
        return found != m_ends.end() && now < found->second;
    }
    // Since it began, even if its time is up.
    bool IsWashedOff(EEffectType type) const { return !m_ends.contains(type); }
    // Whoever is held neither drives nor shoots.
    bool IsHeld(DateTime now) const {
        return now < m_busyUntil || Has(EEffectType::MakeStun, now) || Has(EEffectType::MakeElectricShock, now) ||
               Has(EEffectType::InPull, now) || Has(EEffectType::Knockback, now);
    }

private:
    std::map<EEffectType, DateTime> m_ends;
    DateTime m_busyUntil;
};

}  // namespace CommonDefine
