// One participant of a battle: a player, or a bot.
#pragma once
#include <map>
#include <set>
#include <vector>

#include "game/net/engine/peer_server.h"
#include "game/net/protocol/shared_records.h"
#include "game/rules/common_define.h"
#include "game/rules/fighter_status.h"
#include "practice/account.h"

namespace Practice {

struct Boost {  // of a supply box or a consumable
    EEquipStat stat{};
    int32_t share = 0;  // so many ten-thousandths more; less, if it is negative
    DateTime end;
};
struct Count {  // of hits that build up to something
    int32_t hits = 0;
    DateTime end;  // until then they count; none: for good
};

struct Fighter {
    int64_t PID = 0;
    Account* account = nullptr;  // none: a bot
    CPeer* peer = nullptr;       // none: a bot, or a player who is not here
    std::vector<const Account*> friends;
    ETeam team{};
    uint8_t slot = 0;  // in the team, from 1
    int32_t trophies = 0, patternID = 0;
    std::vector<CBattleEquipInfo> equips;
    std::map<int32_t, int32_t> strengths;  // of a bot's things: this ID is only as strong as that one

    EBattlePlayerState state{};
    int32_t hp = 0, maxHP = 0;
    float x = 0, z = 0;  // as team A sees it
    int32_t weaponID = 0;
    bool isShieldUp = false, isReady = false, hasFired = false;
    float dodgeGauge = 0;
    DateTime protectedUntil;  // nothing hurts until then
    DateTime shieldReady;     // it rests until then
    DateTime claimedUntil;    // a player aims at him: until then no mate's blow hides him
    Vector2 gaze{};           // along the ground, where a player has last aimed; none: straight ahead
    CommonDefine::FighterStatus status;
    std::vector<Boost> boosts;
    std::map<int32_t, DateTime> effectEnds;  // of supply boxes
    std::map<int32_t, Count> stacks;         // by weapon
    std::map<int32_t, DateTime> spent;       // weapons that need a rest, and until when
    std::vector<int64_t> hurtBy;             // since the last rebirth
    std::set<int64_t> helped;                // mates; each once a life
    struct {                                 // of the weapon in hand
        DateTime begin;
        float charge = 1;  // of the latest shot, where a longer pull makes it stronger
    } pull;
    struct {  // sparks that fly on their own; their hits name no weapon
        int32_t weaponID = 0, attack = 0;
        DateTime end;
    } sparks;

    int32_t kills = 0, headshots = 0, deaths = 0, helps = 0, crowns = 0;

    bool IsHere() const { return peer && peer->State() != EPeerState::Offline; }
    bool IsAlive() const { return state == EBattlePlayerState::Battle || state == EBattlePlayerState::Escape; }
    CBattleEquipInfo* FindEquip(int32_t id);
    CBattleEquipInfo* EquipIn(EEquipSlot slot);
    void Dress(const std::vector<CEquipInfo>& looks);  // changes how his things look, not what they are worth
    std::vector<CEquipStatInfo> PlainStats(const CBattleEquipInfo& item) const;  // without boosts
    int32_t WholeDurability(const CBattleEquipInfo& item) const;
    int32_t Stat(EEquipSlot slot, EEquipStat stat);
    float BoostOf(EEquipStat stat, DateTime now) const;  // 0 without one, 0.3 for three tenths more
};

int32_t& StatOf(CBattleEquipInfo& item, EEquipStat stat);                            // made when missing
std::vector<CEquipStatInfo> PlainStats(EEquipType type, int32_t id, int32_t level);  // without boosts
// Of all that is worn, with the values of its level.
std::vector<CBattleEquipInfo> BattleEquips(const std::vector<CEquipInfo>& equips);

}  // namespace Practice
