// A bot in a battle. It drives along its lane, chooses somebody, aims, and fires at just what it will strike: who
// watches can tell a hit from a miss, and get out of the way. The tables say how often it does what, and how well.
//
// It acts through the battle's own operations, as a player's client does, and obeys what holds players: a stun, an
// empty magazine, a shield that must rest.
#pragma once
#include "game/rules/weapon_cycle.h"
#include "practice/battle/battle.h"

namespace Practice {

class Bot {
public:
    Bot(Battle& battle, Fighter& self) : m_battle(battle), m_me(self) {}

    void Begin(DateTime firstThought) { m_nextThought = firstThought; }
    void Update(DateTime now);
    void Notice(DateTime now);  // somebody aims at it
    // It is moved, and can do nothing else until it is there.
    void Drag(float x, float z, float seconds);

private:
    struct Shot {
        int attack = 0;  // to which it belongs
        int32_t weaponID = 0;
        int64_t target = 0;  // or a supply box
        int32_t box = 0;
        EEquipSlot slot{};  // none: it misses
        CommonDefine::eDamageParts part{};
        float height = 0, side = 0;  // where it strikes, from the target's place on the ground
        float x = 0, z = 0;          // of the target when it was fired
        void Choose(const CRefAIPattern& pattern);
    };

    const CRefAIPattern* Pattern() const;
    float SideSign() const { return m_me.team == ETeam::A ? -1.0f : 1.0f; }

    // driving
    void Drive(float x, float z, float speed);
    Vector2 OutOfSight(Vector2 place, Vector2 more = {}) const;
    bool IsInSight() const;
    struct View {
        Vector2 eye, gaze, across;
        float Ahead(Vector2 place) const { return dot(place - eye, gaze); }
        float Beside(Vector2 place) const { return dot(place - eye, across); }
    };
    std::vector<View> Views() const;
    Vector2 BesideViews(Vector2 place) const;
    bool IsInView(const Fighter& target) const;
    Vector2 GiveWay(Vector2 place);
    void DriveOn();
    void Move();

    // thinking
    void Think();
    void Guard();
    bool HelpMate();
    bool IsLeftToPlayer(const Fighter& enemy) const;
    bool IsShortOfCrowns() const;
    Fighter* ChooseTarget(const CRefAIPattern& pattern, bool isBlow);

    // attacking
    void Attack(const CRefAIPattern& pattern);
    void AimUntil(const Shot& shot, double seconds);
    CPosition DirectionOf(const Shot& shot) const;
    bool IsNearDead(float x) const;
    void Shoot(Shot shot, int32_t more);
    void Strike(const Shot& shot);

    Battle& m_battle;
    Fighter& m_me;
    DateTime m_now, m_nextThought;
    struct {
        DateTime departure, arrival, nextReport, draggedUntil;
        float fromX = 0, fromZ = 0, toX = 0, toZ = 0;
        Vector2 aside{};   // so far it has left this way
        int64_t prey = 0;  // after whom it drives, weapon in hand
        bool isQuick = false;
    } m_way;
    struct {
        DateTime answer, last;  // when the bot answers the present aim at it, and when it was last aimed at
        bool isAnswered = false;
    } m_threat;
    int m_attack = 0;  // the latest one: what is left of others is off
    struct Hand {
        CommonDefine::WeaponCycle cycle;
        DateTime ready;  // to shoot again
    };
    std::map<int32_t, Hand> m_hands;  // by weapon
};

}  // namespace Practice
