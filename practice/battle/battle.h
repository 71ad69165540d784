// One match on the battle server, from the gathering of its players to the result. The server alone decides who is hurt
// and who wins.
//
// Each concern has a source file of its own: battle.phases.cpp, battle.damage.cpp, battle.effects.cpp,
// battle.boxes.cpp, battle.bots.cpp, battle.result.cpp.
#pragma once
#include <functional>
#include <map>
#include <memory>

#include "game/net/protocol/battle_messages.h"
#include "game/refdata/data_manager.h"
#include "practice/battle/fighter.h"
#include "practice/lobby/rules.h"

namespace Practice {
using namespace NORQ::ReferenceTable;

class Battle {
public:
    enum class EPhase { Gathering, Loading, Fighting, SuddenDeath, Over };

    Battle(int64_t room, const CRefArena& row, EMatchMode matchMode, const std::vector<Account*>& players);

    // -- players come and go
    void Enter(Fighter& fighter, CPeer& peer);
    void Leave(CPeer& peer);
    void Watch();  // a client shows the battle's scene
    void BeReady(Fighter& fighter);
    void Update(DateTime time);  // a few times a second at least
    bool IsAbandoned() const;    // nobody is here, and nothing more will happen
    bool HasBegun() const { return m_begin != DateTime{}; }
    DateTime EndTime() const { return m_end; }
    size_t BoxCount() const { return m_boxes.size(); }

    // -- what they do
    void Move(Fighter& fighter, float x, float z);
    void Dodge(Fighter& fighter);
    void Aim(Fighter& fighter, int32_t weaponID, const CPosition& direction, bool isFirst);
    void Fire(Fighter& fighter, int32_t weaponID, const CPosition& direction);
    void Hit(Fighter& attacker, const CPData_NotifyHitInfo& hit);
    void ChangeWeapon(Fighter& fighter, int32_t weaponID);
    void RaiseShield(Fighter& fighter, bool isUp);
    void Help(Fighter& helper, int64_t requesterPID, EHelpGaugeState help);
    EErrorCode UseConsumable(Fighter& fighter, int32_t weaponID);

    Fighter* Find(int64_t pid);
    // To all players here, but for one.
    void Tell(IProtocolData record, const Fighter* except = nullptr);
    void Tell(EProtocolID id);

    const int64_t number;
    const CRefArena arena;
    const EMatchMode mode;
    std::string lobbyAddress;
    // Runs what credits the result to the accounts, and keeps them; false: it was taken back.
    std::function<bool(const std::function<void()>& credit)> Settle = [](const auto& credit) { return credit(), true; };
    std::vector<std::unique_ptr<Fighter>> fighters;
    EPhase phase = EPhase::Gathering;

private:
    bool IsFighting() const { return phase == EPhase::Fighting || phase == EPhase::SuddenDeath; }
    void Later(double seconds, std::function<void()> work);  // in this battle's time

    // phases
    void AddBots(const Account& player);
    void Announce(Fighter& to);
    void CatchUp(CPeer& peer, bool hasSeenIt) const;
    void Start();
    void Rebirth(Fighter& fighter);
    int32_t Score(ETeam team) const;
    CPData_NotifyBattleFieldScoreInfo ScoreInfo() const;
    void ShowScore();
    void CheckCrowns();
    void CheckTime();

    // damage
    void Hurt(Fighter& attacker, Fighter& victim, CBattleEquipInfo& weapon, int32_t equipID, int32_t part,
              const CPosition& at, bool isBlast = false);
    void TakeHP(Fighter& attacker, Fighter& victim, int32_t amount, CPData_NotifyDamageInfo damage);
    void Heal(Fighter& fighter, int32_t amount);
    void Kill(Fighter& killer, Fighter& victim, bool isHeadshot);
    void ShowState(const Fighter& fighter);
    void ShowEquip(Fighter& fighter, const CBattleEquipInfo& item);
    void UseUp(Fighter& fighter, CBattleEquipInfo& item);  // one of them, also of the player's stock

    // effects
    int32_t StackedAttack(Fighter& attacker, const CBattleEquipInfo& weapon, int32_t attack);
    void Afflict(Fighter& attacker, Fighter& victim, const CBattleEquipInfo& weapon, int32_t equipID);
    void Split(Fighter& attacker, const CBattleEquipInfo& weapon, const CPosition& at);
    void Burn(int64_t attacker, int64_t victim, int32_t weaponID, int32_t bites, double pause, int32_t damage,
              float healed);

    // supply boxes
    void DropBoxes();
    void HitBox(Fighter& attacker, int32_t box);
    void GiveBox(Fighter& attacker);

    // bots
    struct Brain {
        DateTime nextThought, departure, arrival, nextReport;
        float fromX = 0, fromZ = 0, toX = 0, toZ = 0;
        DateTime watchBegin, watched;  // when somebody began to aim at it, and was last seen to
        bool hasAnswered = false, isDodging = false;
        int64_t prey = 0;  // at whom it drives, weapon in hand
        int attack = 0;    // the latest one: what is left of others is off
    };
    struct Shot {
        int64_t bot = 0;
        int attack = 0;
        int32_t weaponID = 0;
        int64_t target = 0;  // or a supply box
        int32_t box = 0;
        EEquipSlot slot{};  // none: it misses
        CommonDefine::eDamageParts part{};
        float height = 0, side = 0;  // where it strikes, from the target's place on the ground
        float x = 0, z = 0;          // of the target when it was fired
        void Choose(const CRefAIPattern& pattern);
    };
    void MoveBot(Fighter& bot, Brain& brain);
    void Drive(Fighter& bot, Brain& brain, float x, float z, float speed);
    Vector2 OutOfSight(const Fighter& bot, Vector2 place, float wide) const;
    bool IsInSight(const Fighter& bot) const;
    void DriveOn(Fighter& bot, Brain& brain);
    void Think(Fighter& bot, Brain& brain);
    void Guard(Fighter& bot, Brain& brain);
    void Watch(const Fighter& shooter, const CPosition& direction);
    Fighter* ChooseTarget(const Fighter& bot, const CRefAIPattern& pattern);
    void Attack(Fighter& bot, const CRefAIPattern& pattern, Brain& brain);
    CPosition DirectionOf(const Shot& shot);
    void Shoot(const Shot& shot);
    void Strike(const Shot& shot);

    // result
    void End(ETeam winner);
    void ShowResult(Fighter& fighter, const CPData_NotifyEndBattleFieldInfo& end,
                    const std::optional<CSearchRankingRecordInfo>& climb, bool isRegistered);
    CBattlePlayerResultInfo Credit(Fighter& fighter, bool isWon);

    DateTime m_now, m_begin, m_end, m_readyEnd, m_dodgeTime;
    std::multimap<DateTime, std::function<void()>> m_later;
    std::map<int64_t, Brain> m_brains;
    struct Box {
        int32_t hits = 0;  // that it still takes
        float x = 0;
    };
    std::map<int32_t, Box> m_boxes;  // by id
    int32_t m_lastID = 0;            // of effects and boxes
    ETeam m_crownTeam{};
    DateTime m_crownEnd;
    bool m_isCalled = false;  // whoever is here, to load the battle
    bool m_isWatched = false;
};

}  // namespace Practice
