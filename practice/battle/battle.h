// One match on the battle server, from the players' arrival to the result. Clients report hits, and the server decides
// what damage they cause and who wins.
//
// The source files are divided by topic: battle.phases.cpp, battle.damage.cpp, battle.effects.cpp, battle.boxes.cpp,
// battle.result.cpp. The bots' behaviour is in bot.h.
#pragma once
#include <functional>
#include <map>
#include <memory>

#include "core/flag.h"
#include "game/net/protocol/battle_messages.h"
#include "game/refdata/data_manager.h"
#include "practice/battle/fighter.h"

namespace Practice {

class Accounts;
class Bot;

class Battle {
public:
    enum class EPhase { Gathering, Loading, Fighting, SuddenDeath, Over };

    Battle(int64_t roomNumber, const CRefArena& arenaRow, EMatchMode matchMode, const std::vector<Account*>& players);
    ~Battle();

    // -- joining and leaving
    bool CanReturn(const Fighter& fighter) const;
    void PrepareReturn(Fighter& fighter);  // call it when a player whose game was closed has started it again
    void Enter(Fighter& fighter, CPeer& peer);
    void Leave(CPeer& peer);
    void OnResumed(Fighter& fighter);    // call it when the player's client continues its session after an outage
    void OnSceneShown(Fighter& viewer);  // call it when the player's client shows the battle's scene
    void OnDriving(Fighter& fighter);    // call it when the client puts its player's vehicle into the lane
    void OnReady(Fighter& fighter);
    void Update(DateTime time);  // call it at least a few times per second
    bool IsAbandoned() const;    // no player has a session, and none can return
    bool IsFighting() const { return phase == EPhase::Fighting || phase == EPhase::SuddenDeath; }
    DateTime Now() const { return m_now; }
    DateTime EndTime() const { return m_end; }
    void RunLater(double seconds, std::function<void()> work);

    // -- actions, and checks whether they are possible
    void Move(Fighter& fighter, float x, float z);
    bool CanDodge(Fighter& fighter) const;                  // the gauge is full enough
    bool Dodge(Fighter& fighter, int16_t side);             // side: 1 left, 2 right. Returns false if CanDodge does.
    void FollowClient(Fighter& fighter, Vector2 position);  // the position that the player's client has reported
    void DodgeForClient(Fighter& fighter, int16_t side);
    // `isAimStart`: true for the first of the messages that a player sends while aiming one shot.
    void Aim(Fighter& fighter, int32_t weaponID, const CPosition& direction, bool isAimStart);
    void Fire(Fighter& fighter, int32_t weaponID, const CPosition& direction);
    void Hit(Fighter& attacker, const CPData_NotifyHitInfo& hit);
    bool CanUse(const Fighter& fighter, const CBattleEquipInfo& weapon) const;
    void ChangeWeapon(Fighter& fighter, int32_t weaponID);
    bool CanRaiseShield(Fighter& fighter) const;
    void SetShieldUp(Fighter& fighter, bool isUp);
    void SetClientsShieldUp(Fighter& fighter, bool isUp);  // refuses what only a cheater's client would ask for
    bool CanHelp(const Fighter& helper, const Fighter& mate) const;
    void SetHelpState(Fighter& helper, int64_t requesterPID, EHelpGaugeState gaugeState);
    EErrorCode UseConsumable(Fighter& fighter, int32_t weaponID);
    void ShortenStun(Fighter& fighter);  // call it for each tap of a stunned player

    // Improves a stat by `share`, in 1/10000: delays become shorter. Ends after `seconds`, or at the next respawn.
    void AddBoost(Fighter& fighter, EEquipStat stat, int32_t share, double seconds);

    size_t BoxCount() const { return m_boxes.size(); }
    int32_t FirstBoxID() const { return m_boxes.empty() ? 0 : m_boxes.begin()->first; }
    float BoxX(int32_t boxID) const;  // its z is 0, the middle of the arena

    Fighter* Find(int64_t pid);
    int32_t Score(ETeam team) const;  // kills, or crowns in crown mode
    // Sends to all players with a session, except one.
    void Broadcast(IProtocolData message, const Fighter* excluded = nullptr);
    void Broadcast(EProtocolID id);

    const int64_t number;  // the room number that the lobby gets from OpenRoom
    const CRefArena arena;
    const EMatchMode mode;
    std::string lobbyAddress;
    // Runs `credit`, which adds the result to the accounts, and saves them. False if that failed and was undone.
    std::function<bool(const std::function<void()>& credit)> SaveResult = [](const auto& credit) {
        credit();
        return true;
    };
    const Accounts* accounts = nullptr;  // of all players, for the rankings
    std::vector<std::unique_ptr<Fighter>> fighters;
    EPhase phase = EPhase::Gathering;

private:
    // phases
    void AddBots(const Account& player);
    void SendParticipants(Fighter& receiver);
    using IsReturning = Flag<struct IsReturningTag>;
    static constexpr IsReturning RETURNING = true;
    void SendFightState(const Fighter& receiver, IsReturning isReturning = false) const;
    void Start();
    void Respawn(Fighter& fighter);
    void Protect(Fighter& fighter, double seconds);
    static CPData_NotifyMoveInfo4BS PositionOf(const Fighter& fighter);
    CPData_NotifyStartBattleFieldInfo StartInfo() const;
    CPData_NotifyBattleFieldScoreInfo ScoreInfo() const;
    void BroadcastScore();
    CPData_NotifyWinningCrown CrownCountdown() const;  // 0 seconds if no team leads with enough crowns
    void UpdateCrownLeader();
    void EndIfDecided();
    void FillDodgeGauges();
    static void SendDodgeGauge(const Fighter& fighter);
    void AddSubstitute(Fighter& fighter);
    void DriveForAbsentPlayers();
    void NotifyTarget(const Fighter& shooter, const CPosition& direction);
    bool IsSwinging(const Fighter& fighter) const;
    void ShowSwing(Fighter& fighter, int32_t weaponID);

    // hints for newcomers
    void SendHint(Fighter& fighter, int32_t effectID);
    void ExplainCrowns(Fighter& fighter);
    void HelpUntilFirstShot(Fighter& fighter);
    void HelpAfterAimStart(Fighter& fighter);
    void HelpAfterShot(Fighter& fighter);

    // damage
    struct Impact {
        int32_t weaponID = 0, attack = 0;
        int32_t equipID = 0, part = 0;  // the victim's item, and its part that was hit
        CPosition position;             // relative, see CPData_NotifyHitInfo::HitPos
        bool isAfterEffect = false;     // damage by an effect of the hit, not by the hit itself
    };
    void Hurt(Fighter& attacker, Fighter& victim, const Impact& impact);
    void TakeHP(Fighter& attacker, Fighter& victim, int32_t amount, CPData_NotifyDamageInfo damage);
    void Heal(Fighter& fighter, int32_t amount);
    void Kill(Fighter& killer, Fighter& victim, bool isHeadshot);
    void BroadcastState(const Fighter& fighter);
    void BroadcastEquip(Fighter& fighter, const CBattleEquipInfo& item);
    void Consume(Fighter& fighter, CBattleEquipInfo& item);  // uses up one piece, also in the account

    // effects
    struct Bomb {  // sticks to a fighter until it explodes
        CPData_NotifyEffectEvent event;
        int32_t hits = 0;
        DateTime lastHit;
    };
    void BroadcastStats(Fighter& fighter);
    void UseConsumableAfterHit(Fighter& victim);
    void ApplyEffects(Fighter& attacker, Fighter& victim, const CBattleEquipInfo& weapon, const Impact& impact);
    void BroadcastEffect(CPData_NotifyEffectEvent event, double seconds);
    void EndEffect(CPData_NotifyEffectEvent event);
    void ForceWeapon(Fighter& fighter, const CBattleEquipInfo& oldWeapon, CPData_NotifyEffectEvent event,
                     double seconds);
    void Drag(const Fighter& victim, float x, float z, float seconds);
    void Pull(Fighter& attacker, Fighter& victim);
    void KnockBack(const Fighter& attacker, Fighter& victim, float distance);
    void CountMissedPunches(Fighter& attacker, CBattleEquipInfo& gauntlet);
    void CountHitForAttacker(Fighter& attacker, const CBattleEquipInfo& weapon, int32_t neededHits);
    void CountHitOnVictim(Fighter& attacker, Fighter& victim, const CBattleEquipInfo& weapon,
                          CPData_NotifyEffectEvent event, int32_t neededHits, double seconds);
    void PlantBomb(CPData_NotifyEffectEvent event, double seconds);
    void OnBombHit(int32_t id);
    void ExplodeBomb(int32_t id);
    void ExplodeBombsWithVehicle(Fighter& victim);
    void ShowExplosion(CPData_NotifyEffectEvent event, int32_t damage);
    void SplitFirework(Fighter& attacker, const CBattleEquipInfo& weapon, const CPosition& hitOffset);
    struct RepeatedDamage {
        int64_t attackerPID = 0, victimPID = 0;
        int32_t weaponID = 0, damage = 0;  // `damage`: per hit
        int32_t hits = 1;
        double pauseSeconds = 0;  // before each hit
        float healShare = 0;      // share of the damage that heals the attacker
    };
    void DamageRepeatedly(const RepeatedDamage& series);

    // supply boxes
    void DropBoxes();
    void SendBoxes(const Fighter& receiver) const;
    void OnBoxHit(Fighter& attacker, int32_t boxID);
    void ApplyBoxEffect(Fighter& attacker);

    // result
    struct Result {
        CPData_NotifyEndBattleFieldInfo message;
        std::vector<CPData_NotifyChangeRankingRecordInfo4C> rankNotices;
    };
    void End(ETeam winner);
    void SendEnd(Fighter& fighter);
    void SendResult(const Fighter& fighter);
    CBattlePlayerResultInfo CreditResult(Fighter& fighter, bool hasWon);

    DateTime m_now, m_begin, m_end, m_loginEnd, m_loadingEnd, m_lastGaugeFill, m_resultEnd;
    std::multimap<DateTime, std::function<void()>> m_delayedWork;
    std::map<int64_t, std::unique_ptr<Bot>> m_bots, m_substitutes;  // m_substitutes: for disconnected players
    std::map<int32_t, Bomb> m_bombs;                                // by id
    // The latest effect of each type on each fighter, by the fighter's PID.
    std::map<std::pair<int64_t, EEffectType>, CPData_NotifyEffectEvent> m_latestEffects;
    std::vector<std::pair<DateTime, CPData_NotifyEffectEvent>> m_endedEffects;  // with the times of their ends
    struct Box {
        int32_t hitsLeft = 0;  // until the box breaks
        float x = 0;
    };
    std::map<int32_t, Box> m_boxes;  // by id
    struct BoxWave {
        int32_t firstID = 0, lastID = 0;
        DateTime end;
    };
    std::vector<BoxWave> m_boxWaves;      // all waves so far
    int32_t m_lastID = 0;                 // latest ID of an effect or a supply box
    std::map<int64_t, Result> m_results;  // by PID; empty if they could not be saved
    ETeam m_crownLeader{}, m_winner{};
    DateTime m_crownWinTime;
    bool m_hasNotifiedClients = false;  // clients have been told to load the battle
};

}  // namespace Practice
