// Effects of weapons, supply boxes and boosts besides damage, checked by the messages to players.
#include "core/flag.h"
#include "game/rules/weapon_cycle.h"
#include "tests/game/game_tables.h"
#include "tests/game/items.h"
#include "tests/practice/in_battle.h"

namespace {
using CommonDefine::eDamageParts;

// Checks what hits, supply boxes and boosts do to fighters by running a battle and examining the
// messages it sends. StartMatch arms the player, records effect events and picks an enemy; a test
// then causes hits through HitEnemy or the battle itself, lets time pass with Run, and compares
// event counts or health. Events add up until the next StartMatch or an explicit clear, so most
// counts are totals. Bots act during Run, which is why tests disarm them, protect fighters or
// refill health before measuring.
class Effects : public InBattle {
protected:
    void StartMatch(int weapon, EMatchMode mode = EMatchMode::KillMode) {
        // Tests call this repeatedly, so each match begins with a fresh account. The base class
        // must start the match before the player can be armed and an enemy picked, and the enemy
        // pointer is fetched anew because it belongs to the previous battle.
        account = {};
        InBattle::StartMatch(mode);
        Arm(*me, weapon);
        Listen<CPData_NotifyEffectEvent>([this](const CPData_NotifyEffectEvent& event) { events.push_back(event); });
        // Drops the events of an earlier match, so that counts begin at zero.
        events.clear();
        enemy = &Enemy();
        enemy->protectedUntil = {};
    }
    void HitEnemy(int weapon, EEquipSlot slot = EEquipSlot::Vehicle) {
        Shoot(*me, *enemy, weapon, slot);
        // Lifts the health of a fatally hit enemy back to 1. Through DamageOf, a deadly hit on an
        // enemy with 500 health therefore counts as 499.
        enemy->hp = std::max(enemy->hp, 1);
    }
    int DamageOf(const std::function<void()>& hit) {
        // Starting from full health makes the result independent of earlier hits. All damage until
        // hit returns is included, so a callback that lets time pass must refill the health
        // itself.
        enemy->hp = enemy->maxHP;
        hit();
        return enemy->maxHP - enemy->hp;
    }
    int Count(EEffectType type, EEffectAction action) const {
        // Neither attacker nor victim is compared, so events of other fighters count too. Tests
        // that expect an exact number have to keep the bots from causing the same effect.
        return int(std::ranges::count_if(events, [=](const CPData_NotifyEffectEvent& event) {
            return event.Type == type && event.Action == action;
        }));
    }
    std::vector<CPData_NotifyEffectEvent> events;
    Fighter* enemy = nullptr;
};
constexpr auto INVOKE = EEffectAction::Invoke, RELEASE = EEffectAction::Release;

TEST_F(Effects, StunnedOrPulledFightersNeitherShootNorDrive) {
    struct Case {
        int weapon;
        int hits;
        float effectSeconds;
        float shift;  // distance that the enemy is moved away from the player; negative: closer
    };
    // The sign of shift selects the check below: a negative value only demands that the enemy ends
    // up near the pull distance, so the 100 itself is not compared. Zero and positive values are
    // compared with a tolerance of 8.
    for (const Case& test : {Case{CHAIN_GRENADE, 1, 1.5f, 0}, Case{MJOLLNIR, 4, 2, 0}, Case{HARPOON, 1, 2, -100},
                             Case{SPRING_PUNCH, 1, 2, 70}}) {
        SCOPED_TRACE(test.weapon);
        StartMatch(test.weapon);
        battle->Move(*me, 0, (me->team == ETeam::A ? -1.0f : 1.0f) * 100);
        Run(5);
        int shots = 0;
        // Registered after the first five seconds, so that shots fired before the effect are not
        // counted.
        Listen<CPData_NotifyFireInfo4BS>(
            [&](const CPData_NotifyFireInfo4BS& message) { shots += message.PlayerPID == enemy->PID; });
        const auto distance = [&] { return std::hypot(enemy->x - me->x, enemy->z - me->z); };
        const float oldDistance = distance();
        for (int hit = 0; hit < test.hits; ++hit) {
            enemy->hp = enemy->maxHP;
            // Bots raise shields on their own, and a raised shield would stop the effect.
            enemy->isShieldUp = false;
            HitEnemy(test.weapon);
        }
        enemy->protectedUntil = After(now, test.effectSeconds);  // so that teammates don't knock the enemy back as well
        // Stops 0.1 seconds before the effect ends, for example after 1.4 of the grenade's 1.5
        // seconds, because the enemy may shoot and drive again afterwards.
        Run(test.effectSeconds - 0.1);
        EXPECT_EQ(shots, 0);
        if (test.shift < 0)
            EXPECT_LT(distance(), CommonDefine::PULL_DISTANCE + 34);
        else
            EXPECT_NEAR(distance() - oldDistance, test.shift, 8);
        Run(20);
        EXPECT_FALSE(enemy->status.CantAct(now));
    }
}

TEST_F(Effects, PullAndPushWorkOnVehiclesOfAbsentPlayers) {
    for (const int weapon : {HARPOON, SPRING_PUNCH}) {
        SCOPED_TRACE(weapon);
        StartMatch(weapon);
        battle->Move(*me, 0, (me->team == ETeam::A ? -1.0f : 1.0f) * 100);
        Arm(*enemy, weapon);
        // From here on, the player's vehicle stays in the battle without a client, and the enemy
        // becomes the attacker.
        battle->Leave(peer);
        Run(1);
        const auto distance = [&] { return std::hypot(enemy->x - me->x, enemy->z - me->z); };
        const float oldDistance = distance();
        me->protectedUntil = {};
        Shoot(*enemy, *me, weapon, EEquipSlot::Vehicle);
        // Protection begins after the hit under test, so it keeps others from moving the vehicle
        // without blocking the pull or push. The 1.9 seconds that follow stay within it.
        me->protectedUntil = After(now, 2);
        Run(1.9);
        if (weapon == HARPOON)
            EXPECT_LT(distance(), CommonDefine::PULL_DISTANCE + 34);
        else
            EXPECT_GT(distance(), oldDistance + 40);
    }
}

TEST_F(Effects, AShieldStopsDamageAndEffects) {
    for (const CRefWeapon& row : DataManager::DicRefWeapon()) {
        if (row.WeaponType == int(EWeaponType::Consumable)) continue;
        SCOPED_TRACE(row.WeaponAssetID);
        StartMatch(row.ID);
        enemy->isShieldUp = true;
        // Four hits, because some effects need a series: the gauntlet's knockback takes three and
        // the hammer's stun four. A single hit would prove nothing for them.
        for (int hit = 0; hit < 4; ++hit) {
            // Refilled before each hit, so that strong weapons don't break the shield and reach
            // the vehicle.
            StatOf(*enemy->EquipIn(EEquipSlot::Shield), EEquipStat::Durability) = 10000;
            battle->Hit(*me, {.WeaponID = row.ID,
                              .HitTarget = EHitTarget::Player,
                              .VictimPID = enemy->PID,
                              .HitEquipID = enemy->EquipIn(EEquipSlot::Shield)->ID,
                              .HitPos = {0, 10, 0},
                              .PartsID = int(eDamageParts::SHIELD)});
        }
        EXPECT_TRUE(events.empty());
        EXPECT_EQ(enemy->hp, enemy->maxHP);
    }
}

TEST_F(Effects, TheBatsThirdHitIsItsLastAndTheHardest) {
    StartMatch(BASEBALL_BAT);
    // If a normal hit does 40 damage, the four hits must do 40, 40, 80 and 0. The NotUsed event
    // marks the third hit, and its release shows that the bat can be used again.
    const int normalDamage = DamageOf([&] { HitEnemy(BASEBALL_BAT); });
    EXPECT_EQ(DamageOf([&] { HitEnemy(BASEBALL_BAT); }), normalDamage);
    EXPECT_EQ(Count(EEffectType::NotUsed, INVOKE), 0);
    EXPECT_EQ(DamageOf([&] { HitEnemy(BASEBALL_BAT); }), normalDamage * 2);
    EXPECT_EQ(Count(EEffectType::NotUsed, INVOKE), 1);
    EXPECT_EQ(DamageOf([&] { HitEnemy(BASEBALL_BAT); }), 0);  // the bat is broken
    Run(5.1);
    EXPECT_EQ(Count(EEffectType::NotUsed, RELEASE), 1);
    // The battle went on for five seconds, so the target is looked up again and its protection
    // removed, as at the start.
    enemy = &Enemy();
    enemy->protectedUntil = {};
    EXPECT_GT(DamageOf([&] { HitEnemy(BASEBALL_BAT); }), 0);
}

TEST_F(Effects, DependOnThePartThatWasHit) {
    // Changes the loaded table itself, so that the flame needs a hit on the head. The same weapon
    // then hits the vehicle and the helmet, and only the part differs.
    auto& row = MutableRow(DataManager::GetRefWeaponLVup(FLAME_THROWER, 1));
    row.EffectCondition1 = int(CommonDefine::eWeaponActiveType::HIT_CHAR_HEAD);
    StartMatch(FLAME_THROWER);
    HitEnemy(FLAME_THROWER, EEquipSlot::Vehicle);
    EXPECT_EQ(Count(EEffectType::MakeFlame, INVOKE), 0);
    HitEnemy(FLAME_THROWER, EEquipSlot::Helmet);
    EXPECT_EQ(Count(EEffectType::MakeFlame, INVOKE), 1);
    // Puts the condition back for whatever uses the table next. EXPECT lets the test go on after a
    // failure, so this line is still reached; an ASSERT above it could skip it.
    row.EffectCondition1 = int(CommonDefine::eWeaponActiveType::HIT);
}

// A player's client reports the punches that hit, here after these shares of the shooting delay.
TEST_F(Effects, OnlyTheGauntletsLastPunchKnocksTheVictimBack) {
    struct Case {
        const char* text;
        std::vector<double> hits;
        int knockbacks;
    };
    const Case cases[] = {{"all hit", {0.1, 0.45, 0.85}, 1},
                          {"the first one misses", {0.45, 0.85}, 1},
                          {"the second one misses", {0.1, 0.85}, 1},
                          {"only the last one hits", {0.85}, 1},
                          {"the last one misses", {0.1, 0.45}, 0},
                          {"the network delays the hits", {0.6, 1}, 1},
                          {"the network delays the shot", {0.3, 0.7}, 1},
                          {"the network delays the second one", {0.1, 0.8, 0.85}, 1},
                          {"all arrive at once after an outage", {0, 0, 0}, 1}};
    for (const int boost : {0, 4000})
        for (const Case& test : cases) {
            SCOPED_TRACE(testing::Message() << test.text << ", boost " << boost);
            StartMatch(SHOTGUN_GAUNTLET);
            for (auto& fighter : battle->fighters) fighter->patternID = 0;  // bots only drive
            battle->AddBoost(*me, EEquipStat::ShootingDelay, boost, 60);
            battle->AddBoost(*me, EEquipStat::ReloadCooltime, boost, 60);
            // The stats are in milliseconds. They are read after the boosts were added, so that
            // the times below follow the boosted values.
            const auto seconds = [&](EEquipStat stat) {
                return StatOf(*me->FindEquip(SHOTGUN_GAUNTLET), stat) * 0.001;
            };
            const double delay = seconds(EEquipStat::ShootingDelay);
            for (int shot = 1; shot <= 3; ++shot) {
                const DateTime fireTime = now;
                battle->Fire(*me, SHOTGUN_GAUNTLET, {0, 0, 1});
                for (const double hit : test.hits) {
                    // Runs up to a point counted from the shot, not from the previous hit. With a
                    // delay of 1 second, the shares 0.1, 0.45 and 0.85 give runs of 0.1, 0.35 and
                    // 0.4 seconds; equal shares give runs of zero.
                    Run((After(fireTime, hit * delay) - now).TotalSeconds());
                    EXPECT_GT(DamageOf([&] { HitEnemy(SHOTGUN_GAUNTLET); }), 0);
                }
                // Events are not cleared between shots, so the expected total grows: one knockback
                // per shot makes 1, 2 and 3.
                EXPECT_EQ(Count(EEffectType::Knockback, INVOKE), test.knockbacks * shot);
                // Waits for the shooting delay plus the reload time, so that the next shot begins
                // a new series of punches.
                Run((After(fireTime, delay + seconds(EEquipStat::ReloadCooltime)) - now).TotalSeconds());
            }
        }
}

TEST_F(Effects, ABotsOnlyPunchKnocksTheVictimBack) {
    StartMatch(CROSSBOW);
    // The other fighters get pattern 0, so that the knockbacks counted at the end come from the
    // enemy's gauntlet.
    for (auto& fighter : battle->fighters)
        if (fighter.get() != enemy) fighter->patternID = 0;
    enemy->equips[0] = BattleEquips(
        {{.ID = SHOTGUN_GAUNTLET, .Type = EEquipType::Weapon, .Slot = EEquipSlot::Weapon1, .Level = 1, .Count = 1}})[0];
    int hits = 0;
    Listen<CPData_NotifyDamageInfo>([&](const CPData_NotifyDamageInfo& damage) {
        // Deadly punches are left out because a dead victim is not knocked back. Each remaining
        // hit must bring exactly one knockback, without a series of three as for players.
        hits += damage.WeaponID == SHOTGUN_GAUNTLET && damage.VictimState != EBattlePlayerState::Dead;
    });
    Run(60);
    EXPECT_GT(hits, 0);
    EXPECT_EQ(Count(EEffectType::Knockback, INVOKE), hits);
}

TEST_F(Effects, AllStartWithTheLastHitOfASeries) {
    StartMatch(SHOTGUN_GAUNTLET);
    auto& row = MutableRow(DataManager::GetRefWeaponLVup(SHOTGUN_GAUNTLET, 1));
    row.EffectType2 = int(EEffectType::ScreenBlank);
    row.EffectCondition2 = int(CommonDefine::eWeaponActiveType::LAST_ATTACK);
    for (int punch = 1; punch <= 6; ++punch) {
        // The returned damage is not needed; DamageOf is used because it refills the enemy's
        // health before each punch.
        DamageOf([&] { HitEnemy(SHOTGUN_GAUNTLET); });
        // Integer division gives 0 for punches 1 and 2, 1 for punches 3 to 5, and 2 for punch 6.
        // Both effects must follow the same count.
        EXPECT_EQ(Count(EEffectType::Knockback, INVOKE), punch / 3);
        EXPECT_EQ(Count(EEffectType::ScreenBlank, INVOKE), punch / 3);
    }
    // The table outlives this match, so the added second effect is removed again.
    row.EffectType2 = row.EffectCondition2 = 0;
}

TEST_F(Effects, HammerHitsFromLongAgoDoNotCauseAnElectricShock) {
    StartMatch(MJOLLNIR);
    for (int hit = 0; hit < 3; ++hit) DamageOf([&] { HitEnemy(MJOLLNIR); });
    Run(5);
    enemy->protectedUntil = {};
    // Bots may have killed the enemy during the five seconds; the test then ends without a
    // verdict.
    if (!enemy->IsAlive()) return;
    // The fourth hit in total. It would cause the shock if the three old ones still counted.
    DamageOf([&] { HitEnemy(MJOLLNIR); });
    EXPECT_EQ(Count(EEffectType::MakeElectricShock, INVOKE), 0);
}

TEST_F(Effects, ASecondFlameHitMakesTheVictimBurnLonger) {
    StartMatch(FLAME_THROWER);
    HitEnemy(FLAME_THROWER);
    Run(1);
    // Hits at 0 and 1 seconds; the checks follow at 2.5 and 3.5. One release in the end shows that
    // the second hit extended the first fire and did not start another.
    DamageOf([&] { HitEnemy(FLAME_THROWER); });
    Run(1.5);  // without the second hit, the fire would have ended by now
    EXPECT_EQ(Count(EEffectType::MakeFlame, RELEASE), 0);
    enemy->protectedUntil = After(now, 10);  // some supply boxes protect like this
    // Burning goes on for part of the next second, so unchanged health shows that protection also
    // stops fire damage.
    const int oldHealth = enemy->hp = enemy->maxHP;
    Run(1);
    EXPECT_EQ(Count(EEffectType::MakeFlame, RELEASE), 1);
    EXPECT_EQ(enemy->hp, oldHealth);
}

// Clients let the harpoon fall off then, so a pull would have no rope.
TEST_F(Effects, AHarpoonDoesNotPullPlayersOnFootOrInAnotherPull) {
    StartMatch(HARPOON);
    Fighter& mate = Teammate();
    Arm(mate, HARPOON);
    Arm(*enemy, HARPOON);
    // Reports whether this one hit started a pull. Clearing the events first keeps earlier pulls
    // out of the count, and removing the protection ensures that a refusal comes from the rule
    // under test.
    const auto pulls = [&](Fighter& attacker, Fighter& victim) {
        events.clear();
        victim.protectedUntil = {};
        victim.hp = victim.maxHP;
        Shoot(attacker, victim, HARPOON, EEquipSlot::Vehicle);
        victim.protectedUntil = After(now, 5);  // from bots
        return Count(EEffectType::InPull, INVOKE) == 1;
    };
    EXPECT_TRUE(pulls(*me, *enemy));
    EXPECT_FALSE(pulls(mate, *enemy)) << "the enemy is already being pulled";
    EXPECT_FALSE(pulls(*enemy, *me)) << "the player pulls the enemy";
    // A pull lasts 2 seconds, so the first one is over here and the roles can be swapped.
    Run(2.1);
    EXPECT_EQ(Count(EEffectType::InPull, RELEASE), 1);
    EXPECT_TRUE(pulls(*enemy, *me));
    Run(2.1);
    enemy->state = EBattlePlayerState::Escape;
    EXPECT_FALSE(pulls(*me, *enemy)) << "the enemy is on foot";
}

TEST_F(Effects, AnUnchargedPhotonCannonDoesLessThanAThirdOfItsDamage) {
    StartMatch(PHOTONCANNON);
    const auto damageAfterCharging = [&](double seconds) {
        return DamageOf([&] {
            battle->Aim(*me, PHOTONCANNON, {0, 0, 1}, FIRST);
            Run(seconds);
            // Bots may have hurt, protected or shielded the enemy while the cannon was charging.
            // Resetting all three right before the shot leaves only the cannon's damage in the
            // result.
            enemy->hp = enemy->maxHP;
            enemy->protectedUntil = {};
            enemy->isShieldUp = false;
            battle->Fire(*me, PHOTONCANNON, {0, 0, 1});
            HitEnemy(PHOTONCANNON);
        });
    };
    const int tapDamage = damageAfterCharging(0.1), fullDamage = damageAfterCharging(2.5);
    EXPECT_GT(tapDamage, 0);
    EXPECT_GT(fullDamage, tapDamage * 3);
}

TEST_F(Effects, ATimeBombSticksWhereItHitAndHurtsOnce) {
    StartMatch(WEAKENGUN);
    Shoot(*me, *enemy, WEAKENGUN, EEquipSlot::Vehicle);
    ASSERT_EQ(Count(EEffectType::EquipBomb, INVOKE), 1);
    // A copy, because later events may make the vector reallocate. Its ID is what the hits below
    // name as their target.
    const CPData_NotifyEffectEvent bomb = events.front();
    EXPECT_EQ(bomb.HitY, 10);
    for (auto& fighter : battle->fighters)  // all fighters hit the bomb
        battle->Hit(
            *fighter,
            {.WeaponID = WEAKENGUN, .HitTarget = EHitTarget::Player, .VictimPID = enemy->PID, .HitEquipID = bomb.ID});
    // Hits on the bomb must not attach further bombs.
    EXPECT_EQ(Count(EEffectType::EquipBomb, INVOKE), 1);
    int explosions = 0;
    Listen<CPData_NotifyDamageInfo>([&](const CPData_NotifyDamageInfo& damage) {
        explosions += damage.WeaponID == WEAKENGUN && damage.VictimPID == enemy->PID;
    });
    for (double seconds = 0; seconds < 4.1; seconds += 0.1) {
        // Keeps the enemy alive and without a shield until the bomb goes off, so that its damage
        // is reported. The short steps leave bots little time to change that.
        enemy->hp = enemy->maxHP;
        enemy->isShieldUp = false;
        Run(0.1);
    }
    EXPECT_EQ(Count(EEffectType::EquipBomb, RELEASE), 1);
    EXPECT_EQ(explosions, 1);
}

TEST_F(Effects, BotsFireworksHaveSparksToo) {
    StartMatch(CROSSBOW);
    Arm(*enemy, FIREWORK);
    enemy->patternID = 0;  // so that the enemy fires no fireworks itself
    int sparkHits = 0;
    Listen<CPData_NotifyDamageInfo>(
        [&](const CPData_NotifyDamageInfo& damage) { sparkHits += damage.WeaponID == FIREWORK; });
    for (int i = 0; i < 10; ++i) {
        // Restores health and state before each hit, so that all ten strike a fighter who is still
        // in the battle.
        me->hp = me->maxHP;
        me->state = EBattlePlayerState::Battle;
        // The position is relative to the attacker, hence the differences of the coordinates.
        battle->Hit(*enemy, {.WeaponID = FIREWORK,
                             .HitTarget = EHitTarget::Player,
                             .VictimPID = me->PID,
                             .HitEquipID = me->EquipIn(EEquipSlot::Vehicle)->ID,
                             .HitPos = {me->x - enemy->x, 10, std::abs(me->z - enemy->z)},
                             .PartsID = 1});
    }
    Run(3);
    EXPECT_EQ(Count(EEffectType::DivideDamage, INVOKE), 10);
    // The ten direct hits can account for ten damage messages; at least two more must come from
    // sparks.
    EXPECT_GT(sparkHits, 11);
}

// -- boosts

TEST_F(Effects, ASecondSupplyBoxExtendsTheEffectOfTheFirst) {
    int repeatedEffects = 0;
    // The content of a box varies, so matches are repeated until three of them gave the same
    // effect twice, or 60 were played.
    for (int match = 0; match < 60 && repeatedEffects < 3; ++match) {
        StartMatch(CROSSBOW);
        std::vector<CPData_NotifySupplyBoxEffectInfo> infos;
        Listen<CPData_NotifySupplyBoxEffectInfo>([&](const CPData_NotifySupplyBoxEffectInfo& effect) {
            const bool isHint = effect.EffectType == ESupplyBoxEffectType::None;
            if (effect.PlayerPID == me->PID && !isHint) infos.push_back(effect);
        });
        for (size_t box = 0; box < 2; ++box) {
            while (!battle->FirstBoxID()) {
                me->protectedUntil = After(now, 1);
                Run(0.5);
            }
            // A box may need several hits. The first round ends with one message in infos, the
            // second with two, or earlier if the box is gone.
            while (infos.size() <= box && battle->FirstBoxID())
                battle->Hit(*me, {.HitTarget = EHitTarget::SupplyBox, .HitEquipID = battle->FirstBoxID()});
            Run(2);
        }
        // Skips matches that can't show an extension: different effects, a missing message, or
        // health, which is given at once and has no end.
        if (infos.size() != 2 || infos[0].ID != infos[1].ID || infos[0].EffectType == ESupplyBoxEffectType::RecoveryHP)
            continue;
        ++repeatedEffects;
        me->protectedUntil = After(infos[1].ExpireTime, 1);
        while (now < infos[1].ExpireTime) Run(0.05);
        Run(0.1);
        // An empty ExpireTime announces the end. Two boxes but a single end mean that the second
        // box prolonged the running effect.
        EXPECT_EQ(std::ranges::count_if(
                      infos, [&](auto& info) { return info.ID == infos[0].ID && info.ExpireTime == DateTime{}; }),
                  1);
    }
    EXPECT_GT(repeatedEffects, 0);
}

TEST_F(Effects, OfSupplyBoxesDoNotEndAfterTheFinish) {
    StartMatch(CROSSBOW);
    size_t startedEffects = 0, endedEffects = 0;
    Listen<CPData_NotifySupplyBoxEffectInfo>([&](const CPData_NotifySupplyBoxEffectInfo& effect) {
        const bool isHint = effect.EffectType == ESupplyBoxEffectType::None;
        if (effect.EffectType != ESupplyBoxEffectType::RecoveryHP && !isHint)  // health is refilled at once
            ++(effect.ExpireTime == DateTime{} ? endedEffects : startedEffects);
    });
    while (!startedEffects) {
        // The enemy is protected as well because it must be alive for the deciding kill.
        me->protectedUntil = enemy->protectedUntil = After(now, 1);
        Run(0.1);
        battle->Hit(*me, {.HitTarget = EHitTarget::SupplyBox, .HitEquipID = battle->FirstBoxID()});
    }
    for (auto& fighter : battle->fighters) fighter->deaths = 0;  // a tie, so that the next kill decides
    // Setting the phase directly saves playing the match up to sudden death, where a kill ends it.
    battle->phase = Battle::EPhase::SuddenDeath;
    Kill(*me, *enemy);
    Run(15);
    EXPECT_EQ(endedEffects, 0u);
}

// Otherwise, winners would take out their own weapon while they cheer.
TEST_F(Effects, ForcedWeaponsAreNotTakenBackAfterTheFinish) {
    for (const bool isMatchOver : {false, true}) {
        StartMatch(REVOLVER);
        // The third hit forces the victim to change weapons.
        for (int hit = 0; hit < 3; ++hit) HitEnemy(REVOLVER);
        ASSERT_EQ(Count(EEffectType::ChangeWeapon, INVOKE), 1);
        me->protectedUntil = After(now, 10);
        if (isMatchOver) {
            battle->phase = Battle::EPhase::SuddenDeath;
            Kill(*me, *enemy);
        }
        // The case without a finish proves that seven seconds are enough for the release, so its
        // absence in the other case is due to the finish.
        Run(7);
        EXPECT_EQ(Count(EEffectType::ChangeWeapon, RELEASE), isMatchOver ? 0 : 1);
    }
}

TEST_F(Effects, SupplyBoxesLeaveBeforeTheFinish) {
    StartMatch(CROSSBOW);
    for (auto& fighter : battle->fighters) fighter->patternID = 0;  // the enemy must be alive until the last kill
    while (!battle->FirstBoxID()) {
        me->protectedUntil = After(now, 1);
        Run(0.5);
    }
    const size_t boxCount = battle->BoxCount();
    size_t departures = 0, departuresBeforeFinish = 0;
    // The second listener stores the number of departures at the moment the finish is announced.
    // With two boxes, two departures before that message give 2; if the finish came first, it
    // would be 0.
    Listen<CPData_NotifySupplyBoxInfo>(
        [&](const CPData_NotifySupplyBoxInfo& box) { departures += box.State == ESupplyBoxState::Disappear; });
    Listen<CPData_NotifyEndingBattleFieldInfo>(
        [&](const CPData_NotifyEndingBattleFieldInfo&) { departuresBeforeFinish = departures; });
    battle->phase = Battle::EPhase::SuddenDeath;
    Kill(*me, *enemy);
    Run(0.1);
    EXPECT_EQ(departuresBeforeFinish, boxCount);
}

// -- limits of bots

TEST_F(Effects, BotsPauseBetweenShotsAndRechargeShields) {
    for (const CRefWeapon& row : DataManager::DicRefWeapon()) {
        if (row.WeaponType != int(EWeaponType::Main)) continue;
        SCOPED_TRACE(row.WeaponAssetID);
        StartMatch(CROSSBOW);
        enemy->equips[0] = BattleEquips(
            {{.ID = row.ID, .Type = EEquipType::Weapon, .Slot = EEquipSlot::Weapon1, .Level = 1, .Count = 1}})[0];
        // Table delays are in milliseconds. Weapons that fire while held are checked against
        // holdDelay, others against shotDelay: with 1 second, the pause must be at least 1 * 0.75
        // - 0.06 = 0.69 seconds.
        const double holdDelay = row.TouchHoldConsecutiveDelay * 0.001, shotDelay = row.ShootingDelay * 0.001;
        // Both times start with an empty DateTime, long before now, so the first shot and the
        // first raised shield pass the checks.
        DateTime lastShotTime;
        DateTime shieldLoweredTime;
        Listen<CPData_NotifyFireInfo4BS>([&](const CPData_NotifyFireInfo4BS& message) {
            if (message.PlayerPID != enemy->PID || message.WeaponID != row.ID) return;
            // A supply box may have shortened the bot's pauses between shots.
            EXPECT_GE((now - lastShotTime).TotalSeconds(),
                      (CommonDefine::FiresWhileHeld(row.ID) ? holdDelay : shotDelay) * 0.75 - 0.06);
            lastShotTime = now;
        });
        Listen<CPData_NotifyActivateShieldInfo>([&](const CPData_NotifyActivateShieldInfo& shield) {
            if (shield.PID != enemy->PID) return;
            // Lowering a shield is allowed at any time. Raising it again must wait more than 4.5
            // seconds, counted from the last lowering.
            EXPECT_TRUE(!shield.IsActivated || (now - shieldLoweredTime).TotalSeconds() > 4.5);
            if (!shield.IsActivated) shieldLoweredTime = now;
        });
        Run(60);
    }
}

TEST_F(Effects, PlayersHelpEachTeammateOncePerLife) {
    StartMatch(CROSSBOW);
    Fighter& teammate = Teammate();
    // Puts the teammate on foot with 50 health each time, so the result depends on whether the
    // help is granted and not on earlier calls.
    const auto helpTeammate = [&] {
        teammate.state = EBattlePlayerState::Escape;
        teammate.hp = 50;
        battle->SetHelpState(*me, teammate.PID, EHelpGaugeState::Complete);
        return teammate.hp > 50;
    };
    EXPECT_TRUE(helpTeammate());
    EXPECT_FALSE(helpTeammate());
    me->helpedPIDs.clear();  // a rebirth clears this list, too
    EXPECT_TRUE(helpTeammate());
    // A teammate who is back in battle needs no help, even though the list of helped players would
    // matter otherwise.
    teammate.state = EBattlePlayerState::Battle;
    EXPECT_FALSE(battle->CanHelp(*me, teammate));
}

TEST_F(Effects, DeadPlayersStopHelping) {
    StartMatch(CROSSBOW);
    Fighter& teammate = Teammate();
    teammate.state = EBattlePlayerState::Escape;
    std::vector<EHelpGaugeState> gaugeStates;
    Listen<CPData_NotifyChargingHelpGauage4BS>([&](const CPData_NotifyChargingHelpGauage4BS& help) {
        if (help.HelperPID == me->PID) gaugeStates.push_back(help.HelpGaugeState);
    });
    battle->SetHelpState(*me, teammate.PID, EHelpGaugeState::Charging);
    Kill(Enemy(), *me);
    // Compares content and order. No time passes after the kill, so the abort must be sent as part
    // of the death itself.
    EXPECT_EQ(gaugeStates, (std::vector{EHelpGaugeState::Charging, EHelpGaugeState::Abort}));
}

// -- returning players, and sudden death

TEST_F(Effects, ReturningPlayersAreSentCrownsBoxesAndSuddenDeath) {
    StartMatch(CROSSBOW, EMatchMode::CrownMode);
    me->crowns = 4;
    Kill(*me, *enemy);
    while (!battle->FirstBoxID()) {
        me->protectedUntil = After(now, 1);
        Run(0.5);
    }
    std::vector<EProtocolID> receivedIDs;
    CPeerServer peers;
    // Set without any message, so the notice of sudden death can only come from Enter. The new
    // local client likewise receives just what is sent to it from its entry on.
    battle->phase = Battle::EPhase::SuddenDeath;
    battle->Enter(*me,
                  peers.AddLocalClient([&](const CMessage& message) { receivedIDs.push_back(message.ProtocolID()); }));
    for (const EProtocolID id :
         {BS2CProtocol::NotifyMoveCrown, BS2CProtocol::NotifySupplyBoxInfo, BS2CProtocol::NotifyStartSuddenDeath})
        EXPECT_TRUE(std::ranges::count(receivedIDs, id));
}

TEST_F(Effects, MoreHealthWinsSuddenDeathAndChanceBreaksTies) {
    const auto winsWithHealth = [&](float healthShare) {
        StartMatch(CROSSBOW);
        std::optional<ETeam> winningTeam;
        Listen<CPData_NotifyEndingBattleFieldInfo>(
            [&](const CPData_NotifyEndingBattleFieldInfo& end) { winningTeam = end.WinningTeam; });
        while (!winningTeam) {
            for (auto& fighter : battle->fighters) {
                fighter->protectedUntil = After(now, 5);
                // The teams get different maximums to show that shares are compared: at 0.6, the
                // player's team has 60 health against 500 and still has to win.
                fighter->maxHP = fighter->team == me->team ? 100 : 1000;
                fighter->hp = int32_t(float(fighter->maxHP) * (fighter->team == me->team ? healthShare : 0.5f));
            }
            Run(1);
        }
        return *winningTeam == me->team;
    };
    EXPECT_TRUE(winsWithHealth(0.6f));
    EXPECT_FALSE(winsWithHealth(0.4f));
    int victories = 0;
    // If ties are decided by an even chance, all twelve matches go the same way once in 2048 runs,
    // so this test can fail by bad luck, but rarely.
    for (int match = 0; match < 12; ++match) victories += winsWithHealth(0.5f);
    EXPECT_GT(victories, 0);
    EXPECT_LT(victories, 12);
}

}  // namespace
