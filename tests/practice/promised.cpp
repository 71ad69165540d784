// Checks that effects, supply boxes and missions do what their texts promise to players. Fails if the tables contain a
// weapon's effect or a mission that is not tested here.
#include "core/text.h"
#include "io/files.h"
#include "practice/lobby/chests.h"
#include "practice/lobby/lobby.h"
#include "practice/lobby/operations.h"
#include "tests/game/game_tables.h"
#include "tests/game/items.h"
#include "tests/practice/in_battle.h"

namespace {

// Plays scripted matches and compares what happens to the player, an enemy and the account with
// sentences in terms.csv and with the data tables. The effect tests start with StartMatch, which
// sets the enemy, the item and the event list that HitEnemy, UseItem and HasEvent work on. After
// that they act, let game time pass with Run, and read health, status or stats. The later tests
// call InBattle::StartMatch directly, so they have to use Enemy() instead of `enemy`. Loops over
// the tables also work in the other direction: a weapon effect or mission type that has no case
// here makes a test fail.
class PromisesToPlayers : public InBattle {
protected:
    // The player holds the item, 100 units away from an enemy. Bots drive, but don't attack.
    void StartMatch(int itemID) {
        account = {};
        InBattle::StartMatch();
        for (auto& fighter : battle->fighters) fighter->patternID = 0;
        // Anything that is not a consumable goes to Weapon2, so Weapon1 keeps its usual weapon.
        // Stat() reads Weapon1 by default and is therefore not affected by the item under test.
        const bool isConsumable = DataManager::GetRefWeapon(itemID)->WeaponType == int(EWeaponType::Consumable);
        Arm(*me, itemID, isConsumable ? EEquipSlot::Consumable : EEquipSlot::Weapon2);
        m_itemID = itemID;
        enemy = &Enemy();
        Listen<CPData_NotifyEffectEvent>([this](const CPData_NotifyEffectEvent& event) { events.push_back(event); });
        // Forgets the events of earlier matches, because the cases read events[0] and
        // events.back() as events of their own match.
        events.clear();
        Run(5);
        // Comes after Run, since bots drive and would change the distance again. With the same x
        // and 100 units between the z values, Distance() starts at 100, and the cases choose their
        // limits from that: for an enemy at z = 30, a player of team A is put at -70.
        battle->Move(*me, enemy->x, enemy->z + (me->team == ETeam::A ? -100.0f : 100.0f));
        ResetFighters();
    }
    // Shields and protection are removed because they would hide damage. Status effects stay, so a
    // fighter that burns or carries a bomb still does so afterwards, and HealthLossWithin depends
    // on this.
    void ResetFighters() {
        for (auto& fighter : battle->fighters) {
            fighter->hp = fighter->maxHP;
            fighter->isShieldUp = false;
            fighter->protectedUntil = {};
        }
    }
    // Health is full before each shot, so the results of several calls can be compared and hits
    // don't add up. What the weapon or the battle counts is not reset. The cases also use the
    // result as a condition, where 0 means that the shot did nothing.
    int HitEnemy() {  // returns the health that the enemy loses
        ResetFighters();
        Shoot(*me, *enemy, m_itemID, EEquipSlot::Vehicle);
        return enemy->maxHP - enemy->hp;
    }
    // Measures only what happens after the shot, such as fire or an explosion, because the damage
    // of the hit itself is refilled first.
    int HealthLossWithin(double seconds) {
        ResetFighters();
        Run(seconds);
        return enemy->maxHP - enemy->hp;
    }
    float Distance() const { return std::hypot(enemy->x - me->x, enemy->z - me->z); }
    // Looks at all events since StartMatch, not only at those of the last shot.
    bool HasEvent(EEffectType type) const { return std::ranges::count(events, type, &CPData_NotifyEffectEvent::Type); }
    void UseItem() { EXPECT_EQ(battle->UseConsumable(*me, m_itemID), EErrorCode::SUCCESS); }
    int Stat(EEquipStat stat, EEquipSlot slot = EEquipSlot::Weapon1) const { return me->Stat(slot, stat); }

    std::vector<CPData_NotifyEffectEvent> events;
    Fighter* enemy = nullptr;
    int m_itemID = 0;
};

TEST_F(PromisesToPlayers, EachEffectDoesWhatItsTextSays) {
    using enum EEffectType;
    // Starts a new match for each call, so a bomb from the call before can't add damage. Hits on
    // the bomb name its ID, which comes from the first event. HealthLossWithin refills health
    // before it waits, so only what is lost in the next 5 seconds counts, and not the damage of
    // the first shot.
    const auto explosionDamage = [&](int hits) {  // damage of a time bomb that was hit this often
        StartMatch(WEAKENGUN);
        HitEnemy();
        for (int i = 0; i < hits; ++i) {
            battle->Hit(*me, {.HitTarget = EHitTarget::Player, .VictimPID = enemy->PID, .HitEquipID = events[0].ID});
            Run(0.2);
        }
        return HealthLossWithin(5);
    };
    // `text` has to occur word for word in terms.csv, but may be just a part of the sentence.
    // `effects` are the effect types that this case accounts for, and `isTextTrue` runs in a match
    // that has just been started with the item.
    struct Case {
        int32_t itemID;
        const char* text;
        std::vector<EEffectType> effects;
        std::function<bool()> isTextTrue;
    };
    const Case cases[] = {
        {HARPOON,
         "Tows an opponent over",
         {InPull},
         [&] {
             HitEnemy();
             Run(1.9);
             // The fighters start 100 units apart and the enemy is a bot that drives, so the limit
             // leaves 10 units for its own movement.
             return Distance() < 110;
         }},
        {FLAME_THROWER, "Well done, always.", {MakeFlame}, [&] { return HitEnemy() && HealthLossWithin(2.1) > 0; }},
        {SPRING_PUNCH,
         "Next stop: the other lane.",
         {KnockbackFromHitPosition},
         [&] {
             HitEnemy();
             Run(1.5);
             // The distance was 100 before the hit, so the punch has to add more than 40 units.
             return Distance() > 140;
         }},
        {SHOTGUN_GAUNTLET,
         "Three hot punches. The last one sends them flying.",
         {Knockback},
         [&] {
             // The first two punches must do damage without a Knockback event. Only then may the
             // third, which is fired separately below, throw the enemy from 100 to more than 140
             // units.
             const bool isStillNear = HitEnemy() && HitEnemy() && !HasEvent(Knockback);
             HitEnemy();
             Run(1.5);
             return isStillNear && Distance() > 140;
         }},
        {CHAIN_GRENADE, "drivers see stars", {MakeStun}, [&] { return HitEnemy() && enemy->status.CantAct(now); }},
        {OIL_GRENADE,
         "on the windscreen",
         {ScreenBlank},
         [&] { return HitEnemy() && HasEvent(ScreenBlank) && enemy->status.Has(ScreenBlank, now); }},
        {VAMPIRE,
         "Drinks seven times from each hit. You feel better!",
         {DotDamage, HealByDotDamage},
         [&] {
             HitEnemy();
             // Has to come after HitEnemy, which refills the player too. At full health no healing
             // could be seen.
             me->hp = 100;
             // The hit itself is the first sip, so the loop has to find six more. It watches for
             // 80 * 0.05 = 4 seconds.
             int32_t sips = 1, health = enemy->hp;
             for (int i = 0; i < 80; ++i) {
                 Run(0.05);
                 // std::exchange returns the health of the step before and stores the current one,
                 // so each step with a loss adds one sip. Two losses within one step of 0.05
                 // seconds would count as one.
                 sips += std::exchange(health, enemy->hp) > enemy->hp;
             }
             return me->hp > 100 && sips == 7;
         }},
        {WEAKENGUN,
         "Sticks, ticks and hates being hit.",
         {EquipBomb, DamageUpToBomb},
         [&] {
             // Both values come from matches of their own, which replace the one that was started
             // for this case.
             const int normalDamage = explosionDamage(0);
             return normalDamage > 0 && explosionDamage(3) > normalDamage;
         }},
        {FIREWORK,
         "Goes up as one, comes down as eight.",
         {DivideDamage},
         [&] {
             if (!HitEnemy() || !HasEvent(DivideDamage)) return false;
             m_itemID = 0;  // 0 stands for a spark
             // The event's Value2 leads to the list of pieces, which needs as many entries as the
             // text says. The shot after that uses item 0, so it measures a single spark.
             return DataManager::GetRefFireworkPieceData(events[0].Value2)->size() == 8 && HitEnemy() > 0;
         }},
        {REVOLVER,
         "Three hits in a row turn it to gold.",
         {ChangeWeapon},
         [&] {
             const int normalDamage = HitEnemy();
             // The second hit must still do the same damage and change nothing. So the change can
             // only come from the third hit.
             if (HitEnemy() != normalDamage || HasEvent(ChangeWeapon)) return false;
             HitEnemy();
             if (!HasEvent(ChangeWeapon)) return false;
             // The event names the weapon that replaces the revolver. The next shot is fired with
             // that one and has to do more damage than the first.
             m_itemID = events.back().ID;
             return HitEnemy() > normalDamage;
         }},
        {BASEBALL_BAT,
         "The third hit counts double, then it needs a rest.",
         {IncreaseStackCount, AttackUp},
         [&] {
             const int normalDamage = HitEnemy();
             // The operands run from left to right, so these are the second, third and fourth hit.
             // If the first one takes 40, the others must take 40, 80 and 0.
             return HitEnemy() == normalDamage && HitEnemy() == 2 * normalDamage && HitEnemy() == 0;
         }},
        {MJOLLNIR,
         "Four hits, and the weather turns.",
         {IncreaseAndResetStackCount, MakeElectricShock},
         [&] {
             HitEnemy();
             HitEnemy();
             HitEnemy();
             // Must be read before the fourth hit. Otherwise a stun that came too early, after the
             // third hit, would not be noticed.
             const bool canStillAct = !enemy->status.CantAct(now);
             return HitEnemy() && canStillAct && enemy->status.CantAct(now);
         }},
        {CAR_WASH,
         "Washes off fire",
         {ClearAbnormal},
         [&] {
             Arm(*enemy, FLAME_THROWER);
             Shoot(*enemy, *me, FLAME_THROWER, EEquipSlot::Vehicle);
             UseItem();
             // Refills the health that the flames took before the wash. If the player is still at
             // full health 2 seconds later, the fire is out.
             ResetFighters();
             Run(2);
             // The event proves that the player was on fire at all. Without this check, the case
             // would also pass if the flame thrower did nothing.
             return HasEvent(MakeFlame) && me->hp == me->maxHP;
         }},
        {ESPRESSO,
         "For the engine.",
         {MoveSpeedUp},
         [&] {
             const int oldSpeed = Stat(EEquipStat::MaxMoveSpeed, EEquipSlot::Vehicle);
             UseItem();
             return Stat(EEquipStat::MaxMoveSpeed, EEquipSlot::Vehicle) > oldSpeed;
         }},
        {FLOOR_POLISH,
         "hits slide off",
         {DefenceUp},
         [&] {
             UseItem();
             return me->BoostOf(EEquipStat::Defence, now) > 0;
         }},
        {SPINACH,
         "Faster hands for ten green seconds.",
         {ShotAndReloadDelayDown},
         [&] {
             const int delay = Stat(EEquipStat::ShootingDelay), reloadTime = Stat(EEquipStat::ReloadCooltime);
             UseItem();
             // The two waits enclose the ten seconds of the text: the effect must still work after
             // 9.9 seconds and be gone after 10.1. Lower values mean faster hands.
             Run(9.9);
             const bool isFast =
                 Stat(EEquipStat::ShootingDelay) < delay && Stat(EEquipStat::ReloadCooltime) < reloadTime;
             Run(0.2);
             return isFast && Stat(EEquipStat::ShootingDelay) == delay;
         }},
    };
    const std::string terms = ToText(Files::Read("assets/texts/terms.csv").value());
    std::set<EEffectType> testedEffects;
    for (const Case& test : cases) {
        SCOPED_TRACE(test.text);
        EXPECT_NE(terms.find(test.text), terms.npos);
        StartMatch(test.itemID);
        EXPECT_TRUE(test.isTextTrue());
        testedEffects.insert(test.effects.begin(), test.effects.end());
    }
    // Checks the other direction: each effect that a weapon has at level 1 must be listed by one
    // of the cases above. The zero value of EEffectType is accepted without a case.
    for (const CRefWeapon& row : DataManager::DicRefWeapon())
        for (const auto& effect : CommonDefine::GetWeaponEffectValue(DataManager::GetRefWeaponLVup(row.ID, 1)))
            EXPECT_TRUE(effect.EffectType == EEffectType{} || testedEffects.contains(effect.EffectType))
                << row.WeaponAssetID << ": " << NameOf(effect.EffectType);
}

// Players have no button for snacks.
TEST_F(PromisesToPlayers, SnacksWorkByThemselvesAfterAHitThatTheyHelpAgainst) {
    for (const int snack : {CAR_WASH, ESPRESSO, FLOOR_POLISH, SPINACH}) {
        SCOPED_TRACE(snack);
        StartMatch(snack);
        // Nothing here calls UseConsumable, so the count can only reach 0 if the battle uses the
        // snack by itself within a second of the hit.
        const auto isUsedUpAfterHitBy = [&](int weapon) {
            Arm(*enemy, weapon);
            Shoot(*enemy, *me, weapon, EEquipSlot::Vehicle);
            Run(1);
            return me->EquipIn(EEquipSlot::Consumable)->UsableCount == 0;
        };
        // Only the car wash has to survive both hits. The other snacks must already be gone after
        // the crossbow, and their count is still 0 when the next weapons are tried.
        for (const int weapon : {CROSSBOW, OIL_GRENADE})  // clients don't wash off oil
            EXPECT_EQ(isUsedUpAfterHitBy(weapon), snack != CAR_WASH) << "there is nothing to wash off yet";
        // This decides the case for the car wash, which was still unused until now and has fire to
        // wash off for the first time.
        EXPECT_TRUE(isUsedUpAfterHitBy(FLAME_THROWER));
    }
}

TEST_F(PromisesToPlayers, EachSupplyBoxDoesWhatItsTextSaysForTheRightTime) {
    using enum ESupplyBoxEffectType;
    const auto stat = [this](EEquipStat type) { return Stat(type); };
    // Filled again in each match before the box is opened, so hasChanged compares with the same
    // player without an effect.
    std::map<EEquipStat, int> usualStats;
    const auto hasChanged = [&](EEquipStat type) { return stat(type) != usualStats[type]; };
    using EffectCheck = std::pair<ESupplyBoxEffectType, std::function<bool()>>;
    // Each check tells whether its effect is active now. At most one may be true at a time,
    // because the loop below expects all others to be false.
    const EffectCheck effectChecks[] = {
        {RecoveryHP, [&] { return me->hp == me->maxHP; }},
        {IncAttackSpeed, [&] { return hasChanged(EEquipStat::ShootingDelay); }},
        {IncReloadSpeed, [&] { return hasChanged(EEquipStat::ReloadCooltime); }},
        {IncAttackPower,
         [&] {
             // SuperPower raises the attack too, so this one accepts only less than 1.5 times the
             // usual value. With a usual attack of 100, 120 passes (240 < 300), but 200 doesn't
             // (400 < 300 is false) and belongs to SuperPower.
             return stat(EEquipStat::Attack) * 2 < usualStats[EEquipStat::Attack] * 3 && hasChanged(EEquipStat::Attack);
         }},
        {SuperPower, [&] { return stat(EEquipStat::Attack) == usualStats[EEquipStat::Attack] * 2; }},
        {Invincible, [&] { return me->protectedUntil > now; }},
        {IncDefense, [&] { return me->BoostOf(EEquipStat::Defence, now) > 0; }},
    };
    // A copy, because the loop overwrites ScoreEqualProb in the tables themselves. The copy keeps
    // the old values for the end of the test.
    const auto rows = std::vector<CRefSupplyBoxEffect>(DataManager::DicRefSupplyBoxEffect().begin(),
                                                       DataManager::DicRefSupplyBoxEffect().end());
    for (const CRefSupplyBoxEffect& row : rows) {
        SCOPED_TRACE(row.DescriptionKey);
        for (const CRefSupplyBoxEffect& effect : DataManager::DicRefSupplyBoxEffect())  // all boxes get this effect
            MutableRow(effect).ScoreEqualProb = effect.ID == row.ID;
        StartMatch(CROSSBOW);
        for (const EEquipStat type : {EEquipStat::ShootingDelay, EEquipStat::ReloadCooltime, EEquipStat::Attack})
            usualStats[type] = stat(type);
        while (!battle->FirstBoxID()) Run(0.5);
        // Leaves health to refill. It also keeps the check for RecoveryHP false while other
        // effects are tested.
        me->hp = 1;
        for (int hit = 0; hit < 3; ++hit)
            battle->Hit(*me, {.HitTarget = EHitTarget::SupplyBox, .HitEquipID = battle->FirstBoxID()});
        // EffectDuration is in milliseconds. For 10000, the first look is after 9.9 seconds and
        // the second after 10.1. An effect without a duration is checked at once, since the wait
        // can't be negative.
        Run(std::max(0.0, row.EffectDuration * 0.001 - 0.1));
        for (const auto& [type, isOn] : effectChecks) EXPECT_EQ(isOn(), int(type) == row.EffectID) << NameOf(type);
        // A refill happens once and has no end that could be seen. Health is lowered again to show
        // that it doesn't go on.
        me->hp = 1;
        Run(0.2);
        for (const auto& [type, isOn] : effectChecks) EXPECT_FALSE(isOn()) << NameOf(type);
    }
    // The tables are shared with other tests, which would otherwise get boxes with only the last
    // effect.
    for (const CRefSupplyBoxEffect& row : rows)
        MutableRow(DataManager::GetRefSupplyBoxEffect(row.ID)).ScoreEqualProb = row.ScoreEqualProb;
}

TEST_F(PromisesToPlayers, SupplyBoxRefillsHealthEvenWithTheBestEquipment) {
    // Takes the highest value from all levels of all items, because the best one need not be the
    // last row.
    const auto highestHPOf = [](const auto& items) {
        int32_t highestHP = 0;
        for (const auto& levels : items)
            for (const auto& row : levels.rows) highestHP = std::max(highestHP, row.HP);
        return highestHP;
    };
    const CReferenceManager& tables = CReferenceManager::Instance();
    const int32_t maxHealth = highestHPOf(tables.GetRefVehicleLVups()) + highestHPOf(tables.GetRefHelmetLVups()) +
                              highestHPOf(tables.GetRefArmorLVups());
    // The box adds a fixed amount, so it has to cover the sum of the best vehicle, helmet and
    // armor. With 3000, 500 and 700, for example, at least 4200 is needed. Rows with other effects
    // pass without a check.
    for (const CRefSupplyBoxEffect& row : DataManager::DicRefSupplyBoxEffect())
        EXPECT_TRUE(row.EffectID != int32_t(ESupplyBoxEffectType::RecoveryHP) || row.EffectValue >= maxHealth);
}

TEST_F(PromisesToPlayers, NumbersInTextsAreThoseOfTheTables) {
    const std::string terms = ToText(Files::Read("assets/texts/terms.csv").value());
    struct Case {
        const char* text;
        // `column` is a pointer to a member, so that one loop can check different columns of the
        // weapon table.
        int32_t weapon, CRefWeapon::*column, expectedValue;
    };
    for (const Case& test : {Case{"Seven pebbles at once.", SHOTGUN, &CRefWeapon::ShootingCount, 7},
                             Case{"Three arrows, one aim", THREE_WAY_BOW, &CRefWeapon::ShootingCount, 3},
                             Case{"Five nails hold better", REPEATING_CROSSBOW_2, &CRefWeapon::ConsecutiveCount, 5},
                             Case{"Six loud reasons", REVOLVER, &CRefWeapon::Magazine, 6},
                             Case{"Seven loud reasons", GOLDEN_REVOLVER, &CRefWeapon::Magazine, 7},
                             Case{"Five arrows, one aim", GOLDEN_THREEWAYBOW, &CRefWeapon::ShootingCount, 5}}) {
        EXPECT_NE(terms.find(test.text), terms.npos) << test.text;
        EXPECT_EQ(DataManager::GetRefWeapon(test.weapon)->*test.column, test.expectedValue) << test.text;
    }
    // The line break and the comma belong to the search text. Without the comma, tip 1 would also
    // be found in the key of tip 10 or 11.
    for (int tip = 1; tip <= 11; ++tip)  // the intro of a battle shows one of these
        EXPECT_NE(terms.find(Format("\nGameTipText_{0},", tip)), terms.npos) << tip;
}

TEST_F(PromisesToPlayers, AVictoryPaysWhatTheArenaShows) {
    // Tries an empty bar, one that is nearly full and a full one. For a limit of 100 and 10
    // trophies per victory, a player with 97 must end with 100 in the arena, but with 107 in
    // wonTrophies.
    for (const CRefArena& arena : DataManager::DicRefArena())
        for (const int32_t trophies : {0, arena.MaxTrophy - 3, arena.MaxTrophy}) {
            SCOPED_TRACE(testing::Message() << arena.ArenaID << " with " << trophies << " trophies");
            account = {};
            account.Record(arena.ArenaID).Trophy = trophies;
            InBattle::StartMatch(EMatchMode::KillMode, arena.ArenaID);
            // Read after the start of the match, so an entry fee that is taken at the start
            // doesn't change the result. Only the payment at the end counts, which has to be twice
            // the fee.
            const int64_t oldGold = account.gold;
            while (battle->phase != Battle::EPhase::Over) {
                // Gives the player's team a lead that the enemy can't make up, so the match ends
                // with a victory.
                Enemy().deaths = 200;
                Run(1);
            }
            EXPECT_EQ(account.gold - oldGold, 2 * arena.EntryFee);
            EXPECT_EQ(account.Record(arena.ArenaID).Trophy, std::min(trophies + arena.WinTrophy, arena.MaxTrophy));
            EXPECT_EQ(account.wonTrophies, trophies + arena.WinTrophy) << "the trophy road must have no limit";
        }
}

TEST_F(PromisesToPlayers, AFullBarOpensTheNextArenaEvenAfterDefeatsInEarlierOnes) {
    // Carries the arenas played so far from one step to the next, with their trophies set to 0.
    std::vector<CArenaRecordInfo> records;
    for (const CRefArena& nextArena : DataManager::DicRefArena()) {
        if (nextArena.UnlockTrophy == 0) continue;  // open from the start
        // Relies on arena IDs without gaps: the arena before 103 has to be 102.
        const int32_t arena = nextArena.ArenaID - 1;
        account = {};
        account.records = records;
        // One trophy is missing, so any victory fills the bar. This has to follow the assignment
        // of the records, which would overwrite it.
        account.Record(arena).Trophy = DataManager::GetRefArena(arena)->MaxTrophy - 1;
        InBattle::StartMatch(EMatchMode::KillMode, arena);
        while (battle->phase != Battle::EPhase::Over) {
            Enemy().deaths = 200;
            Run(1);
        }
        EXPECT_EQ(account.maxArena, nextArena.ArenaID);
        records = account.records;
        for (CArenaRecordInfo& record : records) record.Trophy = 0;  // lost again
    }
}

TEST_F(PromisesToPlayers, EachMissionCountsWhatItsTextAsksFor) {
    using enum EMissionType;
    const auto playToEnd = [this] {
        while (battle->phase != Battle::EPhase::Over) Run(1);
    };
    using Action = std::pair<EMissionType, std::function<void()>>;
    // Each action runs in a new match with a single mission in the account, and has to bring that
    // mission forward at least once.
    const Action actions[] = {
        {TotalKillCount, [&] { Kill(*me, Enemy()); }},
        {TotalPlayCount, playToEnd},
        {TotalWinCount,
         [&] {
             // The comma makes both calls part of the loop, so 4 seconds pass after each of the 25
             // kills.
             for (int kill = 0; kill < 25; ++kill) Kill(*me, Enemy()), Run(4);
             playToEnd();
         }},
        {CumulativeDamage,
         [&] {
             Fighter& victim = Enemy();
             const int32_t oldHealth = victim.hp;
             Shoot(*me, victim, CROSSBOW);
             // Progress must be the health that the victim really lost, which can be less than
             // what the weapon could do.
             EXPECT_EQ(account.missions.Missions[0].ProgressCount, oldHealth - victim.hp);
         }},
        {OpenChest, [&] { OpenChestFor(account, EChestType::Free, 0, 1); }},
        {EMissionType::PlayRoulette,
         [&] {
             Accounts accounts(data / "wheel.db");
             Lobby lobby(accounts);
             Player player(lobby, peer, account);
             Practice::PlayRoulette(player, {.RouletteID = int32_t(ERouletteType::Free)});
         }},
        {UseWeaponGrade, [&] { Shoot(*me, Enemy(), CROSSBOW); }},
        {UseHelmetGrade, playToEnd},
        {UseArmorGrade, playToEnd},
        {UseVehicleGrade, playToEnd},
        {UseWeapon, [&] { Shoot(*me, Enemy(), CROSSBOW); }},
        {UseHelmet, playToEnd},
        {UseArmor, playToEnd},
        {UseVehicle, playToEnd},
        {UseConsumableItem,
         [&] {
             Arm(*me, ESPRESSO, EEquipSlot::Consumable);
             battle->UseConsumable(*me, ESPRESSO);
         }},
        {UseThrowWeapon,
         [&] {
             // Throws without aiming at anybody, since the throw alone has to count.
             battle->Fire(*me, GRENADE, {0, 0, 1});
         }},
        {DestorySupplyBox,
         [&] {
             while (!battle->FirstBoxID()) Run(0.5);
             // The player may have left this state while waiting for the box. Bots keep their
             // usual patterns here, unlike in the tests that use the StartMatch of this class.
             me->state = EBattlePlayerState::Battle;
             for (int hit = 0; hit < 3; ++hit)
                 battle->Hit(*me, {.HitTarget = EHitTarget::SupplyBox, .HitEquipID = battle->FirstBoxID()});
         }},
    };
    for (const CRefDailyMissionInfo& row : DataManager::DicRefDailyMissionInfo())
        EXPECT_TRUE(std::ranges::count(actions, EMissionType(row.MissionType), &Action::first)) << row.ID;
    for (const auto& [type, action] : actions) {
        SCOPED_TRACE(NameOf(type));
        for (int tries = 0; tries < 6; ++tries) {  // some missions need a victory, and not every match is won
            account = {};
            InBattle::StartMatch();
            CMissionInfo mission{.Type = type, .State = EMissionState::Progress};
            // The last row that fits is taken. For thrown weapons it has to ask for the grenade,
            // because that is what the action throws.
            for (const CRefDailyMissionInfo& row : DataManager::DicRefDailyMissionInfo())
                if (row.MissionType == int(type) && (type != UseThrowWeapon || row.MissionValueA == GRENADE) &&
                    row.MissionValueA != int(EEquipGrade::Rare))  // the player owns nothing rare
                    mission.ID = row.ID;
            // These missions ask for one particular item. Taking its ID from what the player wears
            // makes sure that the mission can be fulfilled in this match.
            const EEquipSlot slot = type == UseWeapon    ? EEquipSlot::Weapon1
                                    : type == UseHelmet  ? EEquipSlot::Helmet
                                    : type == UseArmor   ? EEquipSlot::Armor
                                    : type == UseVehicle ? EEquipSlot::Vehicle
                                                         : EEquipSlot::None;
            if (slot != EEquipSlot::None) mission.RandomID = me->EquipIn(slot)->ID;
            // Replaces all other missions, so Missions[0] is the one under test. It has to come
            // after StartMatch, since the item's ID is read from the fighter.
            account.missions.Missions = {mission};
            action();
            if (account.missions.Missions[0].ProgressCount) break;
        }
        EXPECT_GT(account.missions.Missions[0].ProgressCount, 0);
    }
}

}  // namespace
