// One participant of a battle: a player, or a bot.
#pragma once
#include <map>
#include <set>
#include <vector>

#include "game/net/engine/peer_server.h"
#include "game/net/protocol/battle_messages.h"
#include "game/net/protocol/shared_records.h"
#include "game/rules/common_define.h"
#include "game/rules/fighter_status.h"
#include "practice/account.h"

namespace Practice {

struct Boost {  // from a supply box or a consumable
    EEquipStat stat{};
    int32_t increase = 0;  // improvement of the stat, in 1/10000
    DateTime end;
};
struct HitCount {  // hits that add up to an effect
    int32_t hits = 0;
    DateTime end;  // when the hits expire; not set: no time limit
};

struct Fighter {
    int64_t PID = 0;
    Account* account = nullptr;    // null for bots
    CPeer* peer = nullptr;         // null for bots and players without a session
    bool hasLoggedIn = false;      // also true if the player has left since
    std::string accessKey;         // of the device that has logged in last
    bool hasGivenUp = false;       // the player has begun two other matches, and loses this one
    bool allowsSubstitute = true;  // the server drives while the player has no connection; tests can switch it off
    ETeam team{};
    uint8_t slot = 0;  // place in the team, from 1
    int32_t trophies = 0, patternID = 0;
    std::vector<CBattleEquipInfo> equips;

    EBattlePlayerState state{};
    int32_t hp = 0, maxHP = 0;
    float x = 0, z = 0;  // in team A's coordinates
    struct {
        Vector2 position{};
        DateTime time;
    } reported;                     // by the player's client
    DateTime sideStepEnd;           // only for players
    bool isReloading = false;       // the player's game was closed, and has not yet begun the battle again
    bool isPlacingVehicle = false;  // after a lost session, the client has not yet reported where it puts the vehicle
    int32_t weaponID = 0;
    bool isShieldUp = false, hasSeenScene = false, isReady = false, hasFired = false;
    float dodgeGauge = 0;
    DateTime escapeTime;       // of the latest escape on foot
    DateTime protectedUntil;   // takes no damage until then
    DateTime shieldReadyTime;  // the shield recharges until then
    DateTime shieldEndTime;    // a raised shield is lowered then
    DateTime lastThrowTime;
    DateTime claimedUntil;  // until then, bots may leave this fighter to the player who aims at it
    Vector2 gaze{};         // horizontal direction of the last aim; 0: straight ahead
    CommonDefine::FighterStatus status;
    double tappedSeconds = 0;  // by which the player's taps have shortened the current stun
    std::vector<Boost> boosts;
    struct BoxEffect {
        DateTime begin, end;
    };
    std::map<int32_t, BoxEffect> boxEffects;    // by ID of the supply box's effect
    std::map<int32_t, HitCount> hitCounts;      // by weapon ID
    std::map<int32_t, DateTime> unusableUntil;  // by weapon ID
    std::vector<int64_t> attackerPIDs;          // attackers since the last respawn
    std::set<int64_t> helpedPIDs;               // teammates that it has helped since the last respawn
    int64_t currentlyHelpedPID = 0;             // the teammate that it is helping now, or 0
    struct {                                    // the current shot
        DateTime aimStart;
        CPosition direction{};  // of the last aim
        float charge = 1;       // damage factor of the latest shot; below 1 if a charged weapon was fired early
    } shot;
    struct {  // shows which hints a newcomer needs
        int32_t aimsSinceShot = 0, shots = 0;
        bool hasHit = false;
        DateTime pauseEnd;  // no hints until then
    } hints;
    DateTime lastSwing;  // latest swing of a player that was shown because it hit
    // Clients report the hits of bomb guns and of a firework's sparks without a weapon ID.
    int32_t bombGunID = 0;  // the bomb gun that was fired last, until its shot hits
    struct {                // of the latest firework
        int32_t weaponID = 0, attack = 0;
        DateTime end;
    } sparks;

    struct {                // the weapon that replaces the fighter's own for a while
        int32_t hitID = 0;  // with which the client reports its hits; 0 without such a weapon
        CBattleEquipInfo item;
    } forcedWeapon;

    // More shots and bursting fireworks would freeze the other players' clients.
    RateLimit shotLimit{5, 20}, fireworkLimit{1, 10};
    // For shields that seem to be raised too early, because an outage has delayed the message that they were lowered.
    RateLimit earlyShieldLimit{1.0 / 30, 1};

    int32_t kills = 0, headshots = 0, deaths = 0, helps = 0, crowns = 0;

    struct {
        CPData_NotifyDamageInfo message;  // sent again to players who missed it in an outage
        DateTime time;
    } latestDeath;
    DateTime lastContact;        // time of the latest message from the player's client
    int32_t lastContactHP = 0;   // health at that time
    bool hasSeenResult = false;  // the client has shown the match's result

    bool IsConnected() const { return peer && peer->State() != EPeerState::Offline; }
    bool IsPlaying() const { return IsConnected() && !isReloading; }
    bool HasPosition() const { return z != 0; }  // false until the player's client reports one
    bool IsAlive() const { return state == EBattlePlayerState::Battle || state == EBattlePlayerState::Escape; }
    CBattleEquipInfo* FindEquip(int32_t id);  // also finds the forced weapon, by both of its IDs
    CBattleEquipInfo* EquipIn(EEquipSlot slot);
    int32_t Stat(EEquipSlot slot, EEquipStat stat);
    float BoostOf(EEquipStat stat, DateTime now) const;  // 0.3 if improved by 30 %, 0 without a boost
};

float MaxDodgeGauge();
int32_t& StatOf(CBattleEquipInfo& item, EEquipStat stat);                           // created if missing
std::vector<CEquipStatInfo> BaseStats(EEquipType type, int32_t id, int32_t level);  // without boosts
int32_t FullDurability(const CBattleEquipInfo& item);
// Returns the equipped items with the stats of their levels.
std::vector<CBattleEquipInfo> BattleEquips(const std::vector<CEquipInfo>& equips);

}  // namespace Practice
