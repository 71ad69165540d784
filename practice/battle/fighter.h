// One participant of a battle: a player, or a bot.
#pragma once
#include <map>
#include <vector>

#include "game/net/engine/peer_server.h"
#include "game/net/protocol/shared_records.h"
#include "game/rules/common_define.h"
#include "practice/account.h"

namespace Practice {

struct Boost {  // of a supply box or a consumable, in ten-thousandths
    EEffectType type{};
    int32_t value = 0;
    DateTime end;
};

struct Fighter {
    int64_t PID = 0;
    Account* account = nullptr;  // none: a bot
    CPeer* peer = nullptr;       // none: a bot, or a player who is not here
    ETeam team{};
    uint8_t slot = 0;  // in the team, from 1
    int32_t trophies = 0, patternID = 0;
    std::vector<CBattleEquipInfo> equips;

    EBattlePlayerState state{};
    int32_t hp = 0, maxHP = 0;
    float x = 0, z = 0;  // as team A sees it
    int32_t weaponID = 0;
    bool isShieldUp = false, isReady = false, hasFired = false;
    float dodgeGauge = 0;
    DateTime protectedUntil;  // nothing hurts until then
    std::vector<Boost> boosts;
    std::map<int32_t, DateTime> effectEnds;  // of supply boxes
    std::map<int32_t, int32_t> stacks;       // hits with one weapon that build up to something
    std::vector<int64_t> hurtBy;             // since the last rebirth
    struct {                                 // what goes off later and then has hits of its own
        int32_t weaponID = 0, attack = 0;
        int32_t reportedID = 0;  // the weapon that the reports of these hits name
        DateTime end;
    } blast;

    int32_t kills = 0, headshots = 0, deaths = 0, helps = 0, crowns = 0;

    bool IsAlive() const { return state == EBattlePlayerState::Battle || state == EBattlePlayerState::Escape; }
    CBattleEquipInfo* FindEquip(int32_t id);
    CBattleEquipInfo* EquipIn(EEquipSlot slot);
    int32_t Stat(EEquipSlot slot, EEquipStat stat);
    float BoostOf(EEffectType type, DateTime now) const;  // 0 without one, 0.3 for three tenths more
};

int32_t& StatOf(CBattleEquipInfo& item, EEquipStat stat);  // made when missing
int32_t WholeDurability(const CBattleEquipInfo& item);     // as the tables have it
// Of all that is worn, with the values of its level.
std::vector<CBattleEquipInfo> BattleEquips(const std::vector<CEquipInfo>& equips);

}  // namespace Practice
