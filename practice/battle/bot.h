// A bot in a battle. It drives along its lane, chooses a target and aims. Its shots fly exactly where they will hit or
// miss, so that players can see and avoid them. RefAIPattern sets how often it attacks, and how well it aims.
//
// It calls the same functions of Battle as a player's client, and has the same limits: stuns, reloading, a shield that
// must recharge.
#pragma once
#include "game/rules/weapon_cycle.h"
#include "practice/battle/battle.h"

namespace Practice {

class Bot {
public:
    Bot(Battle& battle, Fighter& bot) : m_battle(battle), m_bot(bot) {}

    void Begin(DateTime firstThought) { m_nextThought = firstThought; }
    void Update();
    void OnAimedAt();  // call it repeatedly while an enemy aims at this bot
    // Moves the bot to this place within `seconds`, for example when a hit pulls it, and cancels its attack.
    void Drag(float x, float z, float seconds);

private:
    struct Shot {
        int attack = 0;  // number of the attack to which the shot belongs, see m_attackNumber
        int32_t weaponID = 0;
        int64_t target = 0;  // PID of the victim; 0 if the target is a supply box
        int32_t boxID = 0;
        EEquipSlot slot{};  // the victim's item that it hits; None for a miss or a supply box
        CommonDefine::eDamageParts part{};
        float height = 0, sideOffset = 0;  // where it hits, relative to the target's position
        float x = 0, z = 0;                // the target's position when the shot was fired
        using HasDirtyScreen = Flag<struct HasDirtyScreenTag>;
        void ChooseHit(const CRefAIPattern& pattern, float missFactor, HasDirtyScreen hasDirtyScreen);
    };

    DateTime Now() const { return m_battle.Now(); }
    const CRefAIPattern* Pattern() const;
    bool HasDirtyWindscreen() const { return m_bot.status.Has(EEffectType::ScreenBlank, Now()); }
    float SideSign() const { return m_bot.team == ETeam::A ? -1.0f : 1.0f; }

    // driving
    void DriveTo(float x, float z, float speed);
    bool IsLivingPlayerMate(const Fighter& fighter) const;
    Vector2 PlaceBesideMates(Vector2 place, Vector2 margin = {}) const;
    bool BlocksView() const;
    struct PlayerView {
        Vector2 eye, gaze, sideAxis;
        float Depth(Vector2 place) const { return dot(place - eye, gaze); }
        float Offset(Vector2 place) const { return dot(place - eye, sideAxis); }
    };
    std::vector<PlayerView> PlayerViews() const;
    Vector2 AvoidViews(Vector2 place) const;
    bool LeadsIntoView(const Fighter& target) const;
    Vector2 AddDetour(Vector2 place);
    void DriveToNextPlace();
    void Move();

    // thinking
    void Think();
    void HoldShield();
    bool HelpMate();
    bool IsReservedForPlayer(const Fighter& enemy) const;
    bool HasMateWithoutKill() const;
    int32_t CrownGapAfterKill(const Fighter& enemy) const;
    Fighter* ChooseTarget(const CRefAIPattern& pattern, bool isMelee);

    // attacking
    void Attack(const CRefAIPattern& pattern);
    float MissFactor() const;
    void AimFor(const Shot& shot, double seconds);
    CPosition DirectionOf(const Shot& shot) const;
    bool IsNearDeadEnemy(float x) const;
    void Shoot(Shot shot, int32_t remainingShots);
    void ReportHit(const Shot& shot);

    Battle& m_battle;
    Fighter& m_bot;
    DateTime m_nextThought;
    struct {
        DateTime departure, arrival, nextReport, draggedUntil;
        float fromX = 0, fromZ = 0, toX = 0, toZ = 0;
        Vector2 detour{};            // current offset from the straight way, which keeps players' views free
        int64_t meleeTargetPID = 0;  // PID of the enemy to which it drives for a melee attack
        bool wantsDodge = false;
    } m_path;
    struct {
        DateTime reactionTime, lastAim;  // when the bot will react to an enemy's aim; when an enemy last aimed at it
        bool hasReacted = false;
    } m_threat;
    int m_attackNumber = 0;  // number of the latest attack; remaining shots of earlier attacks are cancelled
    struct WeaponState {
        CommonDefine::WeaponCycle cycle;
        DateTime readyTime;  // when it can shoot again
    };
    std::map<int32_t, WeaponState> m_weapons;  // by weapon ID
};

}  // namespace Practice
