// The battle server's rules for hits, deaths, crowns and the end of a match, and its bots.
#include "core/flag.h"
#include "core/text.h"
#include "game/rules/faces.h"
#include "practice/lobby/bots.h"
#include "practice/lobby/gifts.h"
#include "practice/lobby/rankings.h"
#include "tests/game/items.h"
#include "tests/practice/in_battle.h"

namespace {

// Plays whole matches on the battle server and checks what hits, deaths, crowns, absences and the
// end of a match do to the fighters, to the player's account and to the messages that clients
// receive. Most tests call StartMatch first, act through Shoot, Kill or the methods of Battle, let
// time pass with Run, and then compare the state. Handlers passed to Listen collect messages in
// local variables, so the point at which they are registered or reset decides which messages
// count. Many tests set fields such as hp, deaths or protectedUntil directly, because bots fight
// on during Run and could otherwise change the outcome.
TEST_F(InBattle, TwoTeamsOfThreeMeetFullyEquipped) {
    StartMatch();
    EXPECT_EQ(battle->phase, Battle::EPhase::Fighting);
    EXPECT_EQ(battle->fighters.size(), 6u);
    for (auto& fighter : battle->fighters) {
        for (int slot = 1; slot <= int(EEquipSlot::Vehicle); ++slot)
            EXPECT_TRUE(fighter->EquipIn(EEquipSlot(slot))) << slot;
        EXPECT_GE(fighter->maxHP, 500);
        EXPECT_TRUE(fighter.get() == me || (fighter->team == ETeam::A) == (fighter->z < 0)) << fighter->z;
        // Teammates begin on the same side of the player as in the intro, or they would drive through the camera.
        EXPECT_TRUE(fighter.get() == me || fighter->team != me->team || (fighter->slot == 3) == (fighter->x > me->x))
            << fighter->x;
    }
}

TEST_F(InBattle, OpponentsAreFoundForEveryRecord) {
    // Each arena is tried with 8 * 3 * 5 = 120 records. Trophies come partly in neighbouring pairs
    // such as 220 and 221, so that a gap between two ranges of opponents shows up.
    for (const CRefArena& arena : DataManager::DicRefArena())
        for (const int32_t trophies : {0, 9, 10, 220, 221, 1000, 1001, 1320})
            for (const int32_t streak : {-2, 0, 2})
                for (const auto& [kills, deaths] : {std::pair{0, 0}, {0, 50}, {50, 50}, {50, 0}, {300000, 280000}}) {
                    // The signed streak is split into two counts that are never negative: -2
                    // becomes streak 0 and losses 2, while 2 becomes streak 2 and losses 0.
                    Account player{.PID = 1000001, .streak = std::max(streak, 0), .losses = std::max(-streak, 0)};
                    player.Record(arena.ArenaID) = {.Trophy = trophies, .KillCnt = kills, .DeadCnt = deaths};
                    // The constructor gets one account, so six fighters mean that it has found
                    // five bots.
                    EXPECT_EQ(Battle(1, arena, EMatchMode::KillMode, {&player}).fighters.size(), 6u) << Format(
                        "arena {0}, {1} trophies, streak {2}, {3} knock-outs", arena.ArenaID, trophies, streak, kills);
                }
}

TEST_F(InBattle, EachBotAlwaysHasTheSameEquipment) {
    using ItemLevels = std::vector<std::pair<int32_t, int32_t>>;  // IDs and levels of items
    // Sorting makes the comparison independent of the order in which a fighter or a profile lists
    // its items. The parameter is generic because both kinds of list are passed in.
    const auto levelsOf = [](const auto& equips) {
        ItemLevels levels;
        for (const auto& equip : equips) levels.emplace_back(equip.ID, equip.Level);
        std::ranges::sort(levels);
        return levels;
    };
    // This map outlives the single matches, so a bot that appears again is compared with its first
    // appearance.
    std::map<int64_t, ItemLevels> levelsByBot;
    for (int match = 0; match < 30; ++match) {
        StartMatch();
        std::set<ItemLevels> equipments;
        std::set<int32_t> vehicles;
        for (auto& fighter : battle->fighters) {
            if (fighter.get() == me) continue;
            const ItemLevels levels = levelsOf(fighter->equips);
            // try_emplace stores the levels when a bot is met for the first time and otherwise
            // returns the stored ones, so the check has an effect from the second meeting on.
            EXPECT_EQ(levelsByBot.try_emplace(fighter->PID, levels).first->second, levels);
            EXPECT_EQ(levelsOf(BotProfile(fighter->PID, account).EquipInfos), levels);  // also in the bot's profile
            equipments.insert(levels);
            vehicles.insert(fighter->EquipIn(EEquipSlot::Vehicle)->ID);
        }
        // The player is skipped above, so the five bots of a match must all differ in equipment,
        // although they share three vehicles among them.
        EXPECT_EQ(equipments.size(), 5u);
        EXPECT_EQ(vehicles.size(), 3u);
    }
    std::set<ItemLevels> distinctEquipments;
    for (const auto& [bot, levels] : levelsByBot) distinctEquipments.insert(levels);
    // Bots that don't meet in a match may have equal equipment, but not too often: if 20 bots have
    // appeared, at least 11 different sets are needed.
    EXPECT_GT(distinctEquipments.size(), levelsByBot.size() / 2);
}

TEST_F(InBattle, AllSixPlayersHaveDifferentFaces) {
    for (int match = 0; match < 30; ++match) {
        StartMatch();
        std::set<std::string> faces;
        // The set drops duplicates, so its size reaches six only if no two fighters share a face.
        // The player's own face counts, too.
        for (const auto& fighter : battle->fighters) faces.insert(FaceOf(fighter->PID));
        EXPECT_EQ(faces.size(), 6u);
    }
}

TEST_F(InBattle, ProfileOfEachBotIsPlausible) {
    for (int match = 0; match < 10; ++match) {
        StartMatch();
        for (const auto& fighter : battle->fighters) {
            if (fighter.get() == me) continue;
            const CAnotherPlayerProfileInfo profile = BotProfile(fighter->PID, account);
            EXPECT_GT(profile.PlayCnt, 0);
            // Together, these checks form a chain: current streak <= best streak <= wins <=
            // matches. A profile that breaks it would contradict itself on the screen.
            EXPECT_LE(profile.WinCnt, profile.PlayCnt);
            EXPECT_LE(profile.StreakWinCnt, profile.BestStreakWinCnt);
            EXPECT_LE(profile.BestStreakWinCnt, profile.WinCnt);
            EXPECT_LE(profile.HeadShotCnt, profile.KillCnt);
        }
    }
}

TEST_F(InBattle, EachBotReportsReadyWhileThePlayerLoads) {
    StartMatch();
    Account fastAccount = account;
    // Find looks fighters up by PID, so the copied account needs a PID of its own.
    fastAccount.PID = 1000002;
    // The battle is built by hand because it needs two human players, which leaves four places for
    // bots.
    battle = std::make_unique<Battle>(2, *DataManager::GetRefArena(101), EMatchMode::KillMode,
                                      std::vector{&account, &fastAccount});
    Fighter& player = *battle->Find(account.PID);
    battle->Enter(player, peer);
    battle->OnSceneShown(*battle->Find(fastAccount.PID));
    Run(6);
    std::set<int64_t> pids;
    // The handler is registered six seconds after the faster player's scene was shown, so notices
    // from that time don't count. The set ignores repeated notices for the same fighter.
    Listen<CPData_NotifyCompleteReadyToStartBattleField>([&](const auto& notice) { pids.insert(notice.PlayerPID); });
    battle->OnSceneShown(player);
    Run(8);
    EXPECT_EQ(pids.size(), 4u) << "a player who loads more slowly than another must see them, too";
}

TEST_F(InBattle, AHelmetAbsorbsDamageUntilItBreaks) {
    StartMatch();
    Fighter& enemy = Enemy();
    CBattleEquipInfo& helmet = *enemy.EquipIn(EEquipSlot::Helmet);
    // This is a copy, whereas helmet is a reference whose durability falls with the next hit.
    const int fullDurability = StatOf(helmet, EEquipStat::Durability);
    Shoot(*me, enemy, CROSSBOW, EEquipSlot::Helmet);
    const int damageWithHelmet = enemy.maxHP - enemy.hp;
    EXPECT_GT(damageWithHelmet, 0);
    EXPECT_LT(StatOf(helmet, EEquipStat::Durability), fullDurability);
    // Setting the durability to zero breaks the helmet at once, without further hits that could
    // kill the enemy.
    StatOf(helmet, EEquipStat::Durability) = 0;
    const int oldHealth = enemy.hp;
    Shoot(*me, enemy, CROSSBOW, EEquipSlot::Helmet);
    const int weaponDamage = DataManager::GetRefWeaponLVup(CROSSBOW, 1)->Attack;
    // The broken helmet must absorb nothing either, as the damage has to match exactly. The
    // division rounds down: an attack of 101 would give 303 / 2 = 151.
    EXPECT_EQ(oldHealth - enemy.hp, weaponDamage * 3 / 2) << "a broken helmet must add 50 % to the damage";
}

TEST_F(InBattle, AStarterWeaponKillsAnEqualOpponentInSixToEightHits) {
    StartMatch();
    Fighter& enemy = Enemy();
    int hits = 0;
    using enum EEquipSlot;
    // Hits go in turn to vehicle, armor, vehicle and helmet, so half of them strike the vehicle.
    // The limit of 20 ends the loop if hits do no damage, and the upper bound below then fails.
    for (; enemy.IsAlive() && hits < 20; ++hits)
        Shoot(*me, enemy, CROSSBOW, std::array{Vehicle, Armor, Vehicle, Helmet}[size_t(hits % 4)]);
    EXPECT_GE(hits, 6);
    EXPECT_LE(hits, 8);
}

TEST_F(InBattle, AFireworkHitsHarderThanItsSparks) {
    StartMatch();
    constexpr int SPARK = 0;  // sparks that hit a fighter are reported without a weapon
    // The player must own the firework, since hits with weapons that a fighter doesn't have do no
    // damage.
    me->equips = BattleEquips({{.ID = FIREWORK, .Type = EEquipType::Weapon, .Slot = EEquipSlot::Weapon1, .Level = 1}});
    Fighter& enemy = Enemy();
    const auto damageBy = [&](int weapon) {
        // Full health before each hit keeps the enemy alive and makes the difference below the
        // damage of this hit alone.
        enemy.hp = enemy.maxHP;
        // Intact armor could absorb a part, but the damage is compared with the exact values from
        // the tables.
        StatOf(*enemy.EquipIn(EEquipSlot::Armor), EEquipStat::Durability) = 0;
        Shoot(*me, enemy, weapon);
        return enemy.maxHP - enemy.hp;
    };
    const int shellDamage = DataManager::GetRefWeaponLVup(FIREWORK, 1)->Attack;
    // The sparks' damage is the second value of the firework's DivideDamage effect, read for level
    // 1 like the weapon given to the player above.
    const int sparkDamage = CommonDefine::GetWeaponEffectValue(FIREWORK, 1, EEffectType::DivideDamage)->Value2;
    EXPECT_GT(shellDamage, sparkDamage);
    EXPECT_EQ(damageBy(FIREWORK), shellDamage);
    EXPECT_EQ(damageBy(SPARK), sparkDamage);
    EXPECT_EQ(damageBy(FIREWORK), shellDamage);  // also while sparks of the previous firework fly
    // After this time the sparks have burnt out, so a hit reported without a weapon must count for
    // nothing again.
    Run(6.1);
    EXPECT_EQ(damageBy(SPARK), 0);
}

TEST_F(InBattle, AFireworkBurstsWhereItHitsButItsSparksDoNot) {
    StartMatch();
    me->equips = BattleEquips({{.ID = FIREWORK, .Type = EEquipType::Weapon, .Slot = EEquipSlot::Weapon1, .Level = 1}});
    std::vector<float> burstZs;
    // Each burst is announced as a DivideDamage event, so the list of its Z coordinates shows both
    // how many bursts there were and where.
    Listen<CPData_NotifyEffectEvent>([&](const CPData_NotifyEffectEvent& event) {
        if (event.Type == EEffectType::DivideDamage) burstZs.push_back(event.HitZ);
    });
    battle->Hit(*me, {.WeaponID = FIREWORK, .HitTarget = EHitTarget::Ground, .HitPos = {5, -20, 210}});
    // These six reports directly after the burst play the part of its sparks. They name the same
    // weapon, so the server has to tell them from new shells. A burst for one of them would add a
    // 0 to the list.
    for (int spark = 0; spark < 6; ++spark)
        battle->Hit(*me, {.WeaponID = FIREWORK, .HitTarget = EHitTarget::Ground, .HitPos = {0, 0, 0}});
    EXPECT_EQ(burstZs, std::vector<float>{210});
}

TEST_F(InBattle, EndlessShotsAndFireworksAreNotPassedOn) {  // they would freeze the other players' clients
    StartMatch();
    Fighter& cheater = Enemy();
    Arm(cheater, FIREWORK);
    cheater.patternID = 0;  // so that the bot does nothing itself
    battle->ChangeWeapon(cheater, FIREWORK);
    int shots = 0, fireworks = 0;
    // The comparison yields 0 or 1, so shots with other weapons, such as those of the other bots,
    // add nothing.
    Listen<CPData_NotifyFireInfo4BS>([&](const auto& shot) { shots += shot.WeaponID == FIREWORK; });
    Listen<CPData_NotifyEffectEvent>([&](const auto& event) { fireworks += event.Type == EEffectType::DivideDamage; });
    for (int i = 0; i < 100; ++i) {  // 5 s with 200 shots per second
        for (int k = 0; k < 10; ++k) {
            battle->Fire(cheater, FIREWORK, {0, 0, 1});
            battle->Hit(cheater, {.WeaponID = FIREWORK, .HitTarget = EHitTarget::Ground, .HitPos = {0, 1, 50}});
        }
        Run(0.05);
    }
    // The loop reports 1000 shots and 1000 hits, so fewer than 5 % of the shots and 2 % of the
    // bursts may reach the others.
    EXPECT_LT(shots, 50);
    EXPECT_LT(fireworks, 20);
}

TEST_F(InBattle, GrenadesCountAfterAnOutage) {
    StartMatch();
    // The reference shows the count falling while the match goes on.
    const CBattleEquipInfo& grenade = *me->EquipIn(EEquipSlot::ThrowWeapon);
    const int64_t oldCount = grenade.UsableCount;
    for (int i = 0; i < 25; ++i) battle->Fire(*me, CROSSBOW, {0, 0, 1});  // shots of the outage arrive together
    // The throw must count although the burst of shots before it exceeds what a crossbow could
    // fire at once. Limits against endless fire must not swallow it.
    battle->Fire(*me, grenade.ID, {0, 0, 1});
    EXPECT_EQ(grenade.UsableCount, oldCount - 1);
    Run(25);  // another outage delays the hit
    Fighter& enemy = Enemy();
    // The enemy may have been reborn during the long wait, and the protection after a rebirth
    // would hide the damage.
    enemy.protectedUntil = {};
    const int32_t oldHP = enemy.hp;
    Shoot(*me, enemy, grenade.ID);
    EXPECT_LT(enemy.hp, oldHP);
}

TEST_F(InBattle, HitsOnTeammatesOrWithUnownedWeaponsDoNoDamage) {
    StartMatch();
    // The player belongs to this team as well, so the loop also covers a hit on oneself.
    for (auto& fighter : battle->fighters)
        if (fighter->team == me->team) Shoot(*me, *fighter, CROSSBOW);
    Fighter& enemy = Enemy();
    Shoot(*me, enemy, ROCKETLAUNCHER_MID);
    // A hit without a weapon is how sparks are reported. No firework has burst before, so it must
    // do no damage.
    battle->Hit(*me, {.HitTarget = EHitTarget::Player, .VictimPID = enemy.PID});
    for (auto& fighter : battle->fighters) EXPECT_EQ(fighter->hp, fighter->maxHP);
}

TEST_F(InBattle, DodgesThatAVehicleDoesNotMakeDoNotMoveIt) {  // such as those requested just before a wreck
    StartMatch();
    // This is the place that the client reports for its vehicle. The server has to come back to it
    // after the dodges below.
    battle->FollowClient(*me, {-60, me->z});
    Run(1);
    for (int i = 0; i < 3; ++i) {
        // A full gauge before each dodge lets the server carry out all three, whatever a dodge
        // costs.
        me->dodgeGauge = 100;
        battle->DodgeForClient(*me, 2);
    }
    // The server has first moved the vehicle away from -60, which makes the return worth checking.
    EXPECT_GT(me->x, 0);
    Run(2);
    // The client hasn't reported a new place, so its last one must win over the server's own idea
    // of the dodges.
    EXPECT_EQ(me->x, -60);
}

TEST_F(InBattle, ReturningPlayersSeeWhoIsWounded) {
    StartMatch();
    Fighter& enemy = Enemy();
    Shoot(*me, enemy, CROSSBOW, EEquipSlot::Vehicle);
    EXPECT_LT(enemy.hp, enemy.maxHP);
    int32_t shownHP = 0;
    // Entering brings the states of other fighters as well, so the handler picks out the wounded
    // enemy.
    Listen<CPData_NotifyBattlePlayerStateInfo>([&](const auto& notice) {
        if (notice.BattlePlayerStateInfo.PlayerPID == enemy.PID) shownHP = notice.BattlePlayerStateInfo.HP;
    });
    // The player is already in the battle, so a second Enter stands for a return after a lost
    // connection.
    battle->Enter(*me, peer);
    EXPECT_EQ(shownHP, enemy.hp);
}

TEST_F(InBattle, ReturningPlayersSeeWhichWeaponsTheOthersHold) {
    StartMatch();
    Fighter& enemy = Enemy();
    int32_t shownWeapon = 0;
    Listen<CPData_NotifyChangeWeaponInfo4BS>([&](const auto& notice) {
        if (notice.PlayerPID == enemy.PID) shownWeapon = notice.WeaponID;
    });
    // Each state is paired with a different slot, so the weapon of the first round can't pass for
    // that of the second.
    for (const auto& [state, slot] : {std::pair(EBattlePlayerState::Battle, EEquipSlot::Weapon2),
                                      {EBattlePlayerState::Escape, EEquipSlot::Weapon1}}) {
        enemy.state = state;
        me->lastContact = now;  // the player has already seen the enemy in this state
        battle->ChangeWeapon(enemy, enemy.EquipIn(slot)->ID);
        // ChangeWeapon may notify the player itself. The reset makes sure that the ID comes from
        // Enter.
        shownWeapon = 0;
        battle->Enter(*me, peer);
        EXPECT_EQ(shownWeapon, enemy.weaponID);
    }
}

TEST_F(InBattle, ReturningPlayersSeeWhoIsBurning) {
    StartMatch();
    Fighter& enemy = Enemy();
    Arm(*me, FLAME_THROWER);
    Shoot(*me, enemy, FLAME_THROWER);
    int64_t burningPID = 0;
    // The handler is registered after the hit, so it hears of the fire through Enter and not
    // through the hit itself.
    Listen<CPData_NotifyEffectEvent>([&](const auto& event) {
        if (event.Type == EEffectType::MakeFlame && event.Action == EEffectAction::Invoke) burningPID = event.HitPID;
    });
    battle->Enter(*me, peer);
    EXPECT_EQ(burningPID, enemy.PID);
    Run(5);  // the fire goes out
    // Without this reset, the PID from the first return would remain and the last check would
    // fail.
    burningPID = 0;
    battle->Enter(*me, peer);
    EXPECT_EQ(burningPID, 0);
}

TEST_F(InBattle, ReturningPlayersHaveLoweredTheirShield) {
    StartMatch();
    battle->SetClientsShieldUp(*me, true);
    // The client starts afresh when it returns, so a shield that stayed up on the server would no
    // longer match what the player does.
    battle->Enter(*me, peer);
    EXPECT_FALSE(me->isShieldUp);
}

TEST_F(InBattle, AbsentPlayersDriveOnWithoutAttacking) {
    StartMatch();
    battle->Move(*me, 30, 150);
    // Observes the player for 60 * 0.5 = 30 seconds and returns the longest time spent nearly
    // motionless in the vehicle.
    const auto longestHalt = [&] {
        double haltSeconds = 0, longestSeconds = 0;
        for (int i = 0; i < 60; ++i) {
            const float x = me->x, z = me->z;
            Run(0.5);
            // A step below half a unit lengthens the halt, and a longer one resets it: three steps
            // of 0.2 units give 1.5 seconds, and a step of 2 units then gives 0. Time on foot or
            // after death resets it, too, as standing still is allowed there.
            haltSeconds = me->state == EBattlePlayerState::Battle && std::hypot(me->x - x, me->z - z) < 0.5f
                              ? haltSeconds + 0.5
                              : 0;
            longestSeconds = std::max(longestSeconds, haltSeconds);
        }
        return longestSeconds;
    };
    EXPECT_GT(longestHalt(), 5) << "only the player's client must drive the vehicle";
    // From here on the server has to drive, so the same measurement must now give a short halt.
    battle->Leave(peer);
    Run(0.5);
    EXPECT_LT(longestHalt(), 5);
    EXPECT_LT(std::abs(me->z), 250) << "the player must stay near the lane";
    EXPECT_FALSE(me->hasFired);
}

TEST_F(InBattle, AbsentPlayersOnFootStandStillUntilTheRespawn) {
    StartMatch();
    // Without attacks from bots, the player's health and state change only through the hits of
    // this test.
    for (auto& fighter : battle->fighters) fighter->patternID = 0;  // bots don't attack
    battle->FollowClient(*me, {30, 150});
    battle->Leave(peer);
    Run(5);
    // With a fifth of the health left, a single hit destroys the vehicle and puts the player on
    // foot.
    me->hp = me->maxHP / 5;
    Shoot(Enemy(), *me, Enemy().EquipIn(EEquipSlot::Weapon1)->ID);
    // The distances below mean nothing unless the player is on foot, so the test stops here
    // otherwise.
    ASSERT_EQ(me->state, EBattlePlayerState::Escape);
    const auto distanceIn = [&](double seconds) {
        const float x = me->x, z = me->z;
        Run(seconds);
        return std::hypot(me->x - x, me->z - z);
    };
    EXPECT_EQ(distanceIn(10), 0);
    Kill(Enemy(), *me);
    // The wait covers the time until the respawn. After that the server drives the vehicle again.
    Run(8);
    EXPECT_GT(distanceIn(2), 0);
}

TEST_F(InBattle, ShotsThatAreHardlyChargedDoLessDamage) {
    StartMatch();
    Arm(*me, PHOTONCANNON);
    // Health and protection are reset before each shot, so the two calls differ in the charge
    // alone.
    const auto damageWith = [&](float charge) {
        Fighter& enemy = Enemy();
        enemy.hp = enemy.maxHP;
        enemy.protectedUntil = {};
        me->shot.charge = charge;
        Shoot(*me, enemy, PHOTONCANNON, EEquipSlot::Vehicle);
        return float(enemy.maxHP - enemy.hp);
    };
    const float weakDamage = damageWith(0.3f);
    EXPECT_GT(weakDamage, 0);
    // A charge of 0.3 must cost clearly more than rounding: if a full shot does 100 damage, the
    // weak one must stay below 60.
    EXPECT_LT(weakDamage, damageWith(1) * 0.6f);
}

// Clients ignore a stun during another one.
TEST_F(InBattle, SecondStunDoesNotProlongTheFirst) {
    StartMatch();
    Fighter& enemy = Enemy();
    Arm(*me, CHAIN_GRENADE);
    std::map<EEffectAction, int> stunEvents;
    // Registered before the first hit, so that the counts cover the stun's whole course, from
    // Invoke to Release.
    Listen<CPData_NotifyEffectEvent>([&](const auto& event) {
        if (event.Type == EEffectType::MakeStun) ++stunEvents[event.Action];
    });
    for (int hit = 0; hit < 2; ++hit) {
        enemy.hp = enemy.maxHP;
        // A protected enemy would not be hit, and the second stun would then be missing for the
        // wrong reason.
        enemy.protectedUntil = {};
        Shoot(*me, enemy, CHAIN_GRENADE, EEquipSlot::Vehicle);
        Run(0.5);
    }
    // One second has passed since the first hit, and the first stun still lasts.
    EXPECT_TRUE(enemy.status.CantAct(now));
    // The second hit was only 1.2 seconds ago, so a stun that had started anew with it could still
    // be running.
    Run(0.7);  // 1.7 seconds after the first hit
    EXPECT_FALSE(enemy.status.CantAct(now));
    EXPECT_EQ(stunEvents[EEffectAction::Invoke], 1);
    EXPECT_EQ(stunEvents[EEffectAction::Release], 1);
}

TEST_F(InBattle, ARiderFleesFromAWreckAndIsProtectedAfterRebirth) {
    StartMatch();
    Fighter& enemy = Enemy();
    // So little health is left that one crossbow hit wrecks the vehicle. The rider then survives
    // on foot instead of dying.
    enemy.hp = 130;
    Shoot(*me, enemy, CROSSBOW);
    EXPECT_EQ(enemy.state, EBattlePlayerState::Escape);
    Kill(*me, enemy);
    EXPECT_EQ(me->kills, 1);
    // A kill counts in the match and also towards the account's chest for kills.
    EXPECT_EQ(account.killChest.kills, 1);
    Run(7.2);
    EXPECT_EQ(enemy.state, EBattlePlayerState::Battle);
    EXPECT_EQ(enemy.hp, enemy.maxHP);
    // The enemy has just been reborn and is still protected, so this hit must do nothing.
    Shoot(*me, enemy, CROSSBOW);
    EXPECT_EQ(enemy.hp, enemy.maxHP);
}

TEST_F(InBattle, TheTeamWithMoreKillsWinsAndGetsRewards) {
    StartMatch(EMatchMode::KillMode, 102);
    // Five trophies below the limit, so that the reward for the win exceeds it.
    account.Record(102).Trophy = 95;
    for (int i = 0; i < 30; ++i) {
        Kill(*me, Enemy());
        Run(4);
    }
    while (battle->phase != Battle::EPhase::Over) Run(1);
    const CArenaRecordInfo& record = account.Record(102);
    EXPECT_EQ(record.WinCnt, 1);
    EXPECT_EQ(record.Trophy, 100);  // the arena's limit
    // The season's score shows the full 12 trophies, although the record could only grow by 5,
    // from 95 to 100.
    EXPECT_EQ(std::ranges::find(account.seasons, ERankingType::League, &Practice::Season::type)->score, 12);
    EXPECT_GE(record.KillCnt, 30);
    EXPECT_EQ(account.gold, 300 + 100);  // 300 before the match, and twice the entry fee
    EXPECT_EQ(account.winChests[0].ChestID, 5);
    EXPECT_EQ(account.streak, 1);
}

TEST_F(InBattle, AWonChestTakesTheSlotOfAFinishedOne) {
    StartMatch();
    // With a chest in each slot, the new one fits only if an old one makes room.
    for (CWinChestInfo& chest : account.winChests) chest.ChestID = 1;
    // An opening time that has been reached marks this chest as finished, unlike the others.
    account.winChests[2].OpenTime = DateTime::SteadyNow();
    while (battle->phase != Battle::EPhase::Over) {
        // Deaths on the other side decide the match, so the player's team wins however the bots
        // fight.
        Enemy().deaths = 200;
        Run(1);
    }
    EXPECT_EQ(account.winChests[2].ChestID, 5);
    // The new chest must not inherit the old one's time, or it would count as finished at once.
    EXPECT_EQ(account.winChests[2].OpenTime, DateTime());
    ASSERT_EQ(account.gifts.size(), 1u);
    EXPECT_EQ(account.gifts[0].ItemID, 1) << "the finished chest must open at the next visit to the lobby";
    // One second after its expiry an ordinary gift would be removed.
    RemoveExpiredGifts(account, account.gifts[0].ExpireTime + TimeSpan::OfSeconds(1));
    EXPECT_EQ(account.gifts.size(), 1u) << "it must not expire, as it would not in its slot";
}

TEST_F(InBattle, TheTeamWithMoreDeathsLosesTrophies) {
    StartMatch();
    account.Record(101).Trophy = 20;
    for (int i = 0; i < 12; ++i) {
        for (auto& fighter : battle->fighters)
            if (fighter->team == me->team && fighter->IsAlive()) Kill(Enemy(), *fighter);
        // Nine seconds are enough for the victims to be reborn, so the next round finds them alive
        // again.
        Run(9);
    }
    while (battle->phase != Battle::EPhase::Over) Run(1);
    EXPECT_EQ(account.Record(101).LoseCnt, 1);
    // The defeat costs 3 of the 20 trophies, and it brings no chest.
    EXPECT_EQ(account.Record(101).Trophy, 17);
    EXPECT_EQ(account.winChests[0].ChestID, 0);
}

// The others' results are already fixed: if the match changed the ended season, two players could win it.
TEST_F(InBattle, MatchesCountForTheSeasonInWhichTheyEnd) {
    StartMatch();
    Practice::Season& goldRush = SeasonOf(account, ERankingType::GoldRush);
    --goldRush.number;       // as if it had ended during the match
    goldRush.score = 50000;  // the first place: others get no list of the results
    while (battle->phase != Battle::EPhase::Over) {
        Enemy().deaths = 200;
        Run(1);
    }
    ASSERT_EQ(account.seasonResults.size(), 1u);
    const auto& records = account.seasonResults[0].records;
    // The old season closes with the score from before the match, without the coins just won.
    EXPECT_EQ(std::ranges::find(records, account.PID, &CRankingRecordInfo::PID)->Score, 50000);
    // The season is looked up again because a new one has begun. It starts with the prize of this
    // match, twice the entry fee.
    EXPECT_EQ(SeasonOf(account, ERankingType::GoldRush).score, 2 * battle->arena.EntryFee);
}

TEST_F(InBattle, LosersGetAPartOfTheFeeBackForWhatTheyHaveDone) {
    for (const bool hasLeft : {false, true}) {
        StartMatch();
        // Read after the start, so that the difference below contains only what the end of the
        // match pays.
        const int64_t oldGold = account.gold;
        // One kill and one help earn two fifths of the fee, so a fee of 50 would bring back 20.
        me->kills = me->helps = 1;
        if (hasLeft) battle->Leave(peer);
        while (battle->phase != Battle::EPhase::Over) {
            me->deaths = 200;
            Run(1);
        }
        // Players who leave get nothing back, even with the same kills and helps.
        EXPECT_EQ(account.gold - oldGold, hasLeft ? 0 : battle->arena.EntryFee * 2 / 5);
        EXPECT_EQ(SeasonOf(account, ERankingType::GoldRush).score, 0) << "only coins that were won must count";
    }
}

TEST_F(InBattle, PlayersWhoLoseTheirLastCoinsGetTheNextFeeOnce) {
    StartMatch();
    // Four coins don't pay for another match, so the defeat must lead to a gift.
    account.gold = 4;
    while (battle->phase != Battle::EPhase::Over) {
        me->deaths = 200;
        Run(1);
    }
    ASSERT_EQ(account.gifts.size(), 1u);
    EXPECT_EQ(account.gifts[0].GiftType, EGiftType::RefundEntryFee) << "the gift's title says why the player gets it";
    // A refresh normally fills the coins up to the fee. It must not do so while the gift is
    // waiting, or the player would get the fee twice.
    Refresh(account, now);
    EXPECT_EQ(account.gold, 4) << "the gift brings the rest";
    std::optional<CChestRewardInfo> chest;
    EXPECT_EQ(ReceiveGift(account, account.gifts[0].GiftID, chest), EErrorCode::SUCCESS);
    // The gift brings just the difference: with a fee of 50, it would contain 46 coins.
    EXPECT_EQ(account.gold, DataManager::GetRefArena(101)->EntryFee);
    account.gold = 0;
    // No gift is waiting any more, so the refresh itself raises the coins to the fee.
    Refresh(account, now);
    EXPECT_EQ(account.gold, DataManager::GetRefArena(101)->EntryFee) << "spent in the lobby";
}

TEST_F(InBattle, OnlyWinnersWhoReachOneOfTheBestPlacesAreTold) {
    DateTime::SetClock([] { return DateTime::Of(2026, 6, 6, 3); });  // most others have scored in this season
    using enum ERankingType;
    // A good place and a victory are each tried alone and then together, since the notice needs
    // both.
    for (const auto& [isSecond, hasWon] : {std::pair{true, false}, {false, true}, {true, true}}) {
        StartMatch(EMatchMode::KillMode, 102);
        for (const ERankingType type : {League, GoldRush}) {
            const int64_t bestScore = RankingOf(account, type, nullptr).RankingRecordInfos[0].Score;
            // One point below the leader, any gain leads to the top. A score of 1 stays far behind
            // even after a win.
            SeasonOf(account, type).score = isSecond ? bestScore - 1 : 1;
        }
        std::vector<ERankingType> climbedRankings;
        Listen<CPData_NotifyChangeRankingRecordInfo4C>(
            [&](const auto& notice) { climbedRankings.push_back(notice.SearchRankingRecordInfo->RankingType); });
        while (battle->phase != Battle::EPhase::Over) {
            // The intended winner strikes each time, and the nine seconds after it let the victim
            // return.
            Kill(hasWon ? *me : Enemy(), hasWon ? Enemy() : *me);
            Run(9);
        }
        // The notices may follow the end of the match with a short delay.
        Run(2);
        // Confirms that the match went as planned, as the check of the notices would otherwise
        // prove little.
        EXPECT_EQ(account.streak > 0, hasWon);
        // The comparison includes the order: League is announced before GoldRush, and each just
        // once.
        EXPECT_EQ(climbedRankings, isSecond && hasWon ? std::vector({League, GoldRush}) : std::vector<ERankingType>());
    }
}

TEST_F(InBattle, TenCrownsHeldForTenSecondsEndTheMatch) {
    StartMatch(EMatchMode::CrownMode);
    int64_t starPID = 0;
    Listen<CPData_NotifyEndBattleFieldInfo>([&](const auto& end) { starPID = end.ResultInfo->StarPlayerPID; });
    for (auto& fighter : battle->fighters) fighter->kills = 5;  // must count less than crowns in this mode
    me->kills = 0;
    // The kill below brings the tenth crown, which starts the ten seconds.
    me->crowns = 9;
    Kill(*me, Enemy());
    EXPECT_EQ(me->crowns, 10);
    // Twelve seconds exceed the ten for which the crowns must be held.
    for (int i = 0; i < 12; ++i) {
        me->protectedUntil = After(now, 5);  // so that the player keeps the crowns
        Run(1);
    }
    EXPECT_EQ(battle->phase, Battle::EPhase::Over);
    EXPECT_EQ(account.Record(101).WinCnt, 1);
    Run(2);
    // The player has one kill and the others started with five, so the choice must follow the
    // crowns.
    EXPECT_EQ(starPID, me->PID);
}

TEST_F(InBattle, NoTeamWinsEarlyWhileBothHaveEquallyManyCrowns) {
    StartMatch(EMatchMode::CrownMode);
    for (int i = 0; i < 12; ++i) {
        // With both protected, neither can lose crowns through a death while the time runs.
        me->protectedUntil = Enemy().protectedUntil = After(now, 5);
        me->crowns = Enemy().crowns = 10;
        // The loop again lasts longer than ten seconds, so one team alone with these crowns would
        // have won.
        Run(1);
    }
    EXPECT_EQ(battle->phase, Battle::EPhase::Fighting);
}

TEST_F(InBattle, ThrownWeaponsAreTakenFromTheAccount) {
    StartMatch();
    for (int i = 0; i < 5; ++i) battle->Fire(*me, GRENADE, {0, 0, 1});
    // The supply carried in the match and the stock in the account are separate counts, and throws
    // must lower both.
    EXPECT_EQ(me->FindEquip(GRENADE)->UsableCount, 0);
    EXPECT_EQ(account.FindEquip(GRENADE)->Count, 17);
}

TEST_F(InBattle, AShieldBreaksAndIsRepairedWhileItRecharges) {
    StartMatch();
    Fighter& enemy = Enemy();
    battle->SetShieldUp(enemy, true);
    CBattleEquipInfo& shield = *enemy.EquipIn(EEquipSlot::Shield);
    while (StatOf(shield, EEquipStat::Durability) > 0) Shoot(*me, enemy, CROSSBOW, EEquipSlot::Shield);
    // The shield has taken all the damage up to the hit that broke it.
    EXPECT_EQ(enemy.hp, enemy.maxHP);
    EXPECT_FALSE(enemy.isShieldUp);
    battle->SetShieldUp(enemy, true);
    EXPECT_FALSE(enemy.isShieldUp);  // a broken shield can't be raised
    // Keeps hits of other fighters from disturbing the repair.
    enemy.protectedUntil = After(now, 60);
    Run(5.5);
    EXPECT_EQ(StatOf(shield, EEquipStat::Durability), FullDurability(shield));
}

// Otherwise, the others would see winners hold it up instead of cheering.
TEST_F(InBattle, NoShieldIsRaisedAfterTheMatch) {
    StartMatch();
    while (battle->phase != Battle::EPhase::Over) Run(1);
    battle->SetShieldUp(*me, true);
    EXPECT_FALSE(me->isShieldUp);
}

TEST_F(InBattle, AShieldRaisedSlightlyTooEarlyIsRepaired) {
    StartMatch();
    battle->SetShieldUp(*me, true);
    Shoot(Enemy(), *me, CROSSBOW, EEquipSlot::Shield);
    // A reference, so it follows the durability through damage and repair. The full value is 250.
    const int32_t& durability = StatOf(*me->EquipIn(EEquipSlot::Shield), EEquipStat::Durability);
    ASSERT_LT(durability, 250);
    battle->SetShieldUp(*me, false);
    me->protectedUntil = After(now, 60);
    // Lowering the shield starts the recharge. If it took 5 seconds, this would stop after 4.9.
    Run((me->shieldReadyTime - now).TotalSeconds() - 0.1);
    battle->SetShieldUp(*me, true);
    // The moment of readiness passes while the shield is already up. The repair must happen
    // nevertheless, or a slightly early player would keep a damaged shield.
    Run(0.2);
    EXPECT_EQ(durability, 250);
}

TEST_F(InBattle, KillsAfterMidnightCountTowardsTheNewDaysChests) {
    StartMatch();
    account.killChest.chances = 0;  // all of today's chests have been opened
    Kill(*me, Enemy());
    EXPECT_EQ(account.killChest.kills, 0);
    // The time of the daily refresh now lies one second in the past, as it does just after
    // midnight.
    account.killChest.nextRefresh = After(now, -1);
    Kill(*me, Enemy());
    // The refresh must come before the count: it brings new chances, and then this kill is the
    // first of the day.
    EXPECT_EQ(account.killChest.kills, 1);
}

TEST_F(InBattle, LatePlayersJoinTheFight) {
    Account friendAccount;
    FillNewAccount(account);
    FillNewAccount(friendAccount);
    account.PID = 1000001;
    friendAccount.PID = 1000002;
    battle = std::make_unique<Battle>(1, *DataManager::GetRefArena(101), EMatchMode::KillMode,
                                      std::vector{&friendAccount, &account});
    CPeerServer peers;
    // The friend's client ignores its messages, because only those of the late player matter.
    battle->Enter(*battle->Find(friendAccount.PID), peers.AddLocalClient([](const CMessage&) {}));
    Run(6);
    battle->OnReady(*battle->Find(friendAccount.PID));
    Run(8);
    me = battle->Find(account.PID);
    // Taken before the late player has entered, so any movement from here comes from the server.
    const Vector2 oldPosition(me->x, me->z);
    Run(2);
    ASSERT_EQ(battle->phase, Battle::EPhase::Fighting);
    EXPECT_NE(Vector2(me->x, me->z), oldPosition) << "the server must drive until the player arrives";
    EXPECT_GT(std::abs(me->z), 50) << "the vehicle must stay out of the middle, which belongs to neither team";

    std::vector<EProtocolID> receivedIDs;
    battle->Enter(*me,
                  peers.AddLocalClient([&](const CMessage& message) { receivedIDs.push_back(message.ProtocolID()); }));
    EXPECT_TRUE(std::ranges::count(receivedIDs, BS2CProtocol::NotifyReadyToStartBattleField));
    // Calls OnReady and counts the state messages that it causes. It can be called repeatedly
    // because the list is emptied each time.
    const auto countStates = [&] {
        receivedIDs.clear();  // only messages after OnReady count
        battle->OnReady(*me);
        return std::ranges::count(receivedIDs, CPData_NotifyBattlePlayerStateInfo::DeclaredID);
    };
    // Bots may have been wrecked or killed by now. Equal states make the number of messages
    // predictable.
    for (auto& fighter : battle->fighters) fighter->state = EBattlePlayerState::Battle;
    // Six fighters with two states each give 12.
    EXPECT_EQ(countStates(), 12) << "the player must receive two states of each living fighter";
    EXPECT_TRUE(std::ranges::count(receivedIDs, CPData_NotifyStartBattleFieldInfo::DeclaredID));
    Enemy().state = EBattlePlayerState::Escape;
    // The enemy on foot needs one more message than the others, hence 13.
    EXPECT_EQ(countStates(), 13) << "the player must learn who is on foot";
}

TEST_F(InBattle, EitherSideCanWinInEveryArena) {
    struct Case {
        int arena, level;  // arena, and the usual level of equipment there
    };
    for (const auto& [arena, level] : {Case{101, 1}, Case{102, 4}, Case{103, 6}}) {
        int victories = 0;
        for (int i = 0; i < 40; ++i) {
            // With an empty record for each match, WinCnt is 0 or 1 afterwards and can simply be
            // added up.
            account = {};
            constexpr int FIRST_TROPHIES = 20;  // the first matches have weaker enemies
            account.Record(arena) = {.ArenaID = arena,
                                     .Trophy = DataManager::GetRefArena(arena)->UnlockTrophy + FIRST_TROPHIES,
                                     .KillCnt = 20,
                                     .DeadCnt = 20};
            now = DateTime::UtcNow();
            StartMatch(EMatchMode::KillMode, arena, level);
            while (battle->phase != Battle::EPhase::Over) {
                // One crossbow hit every three seconds stands in for a player of moderate skill.
                Run(3);
                if (me->IsAlive()) Shoot(*me, Enemy(), CROSSBOW);
            }
            victories += account.Record(arena).WinCnt;
        }
        // The outcome depends on chance, so the limits are wide: 5 to 38 victories in 40 matches
        // pass.
        EXPECT_GT(victories, 4) << arena;
        EXPECT_LT(victories, 39) << arena;
    }
}

TEST_F(InBattle, BotsHitWhatTheyAimAtAndMissVisibly) {
    StartMatch();
    struct Shot {  // a fighter's latest shot
        DateTime time;
        float x = 0, z = 0;
        CPosition direction;
        // Distance of a fighter from the line of fire on the ground. For a shot along Z, a fighter
        // 10 units to the side and 100 ahead gives |10 * 1 - 100 * 0| / 1 = 10. Dividing by the
        // length allows directions that aren't normalized.
        float MissDistance(const Fighter& fighter) const {
            const float deltaX = fighter.x - x, deltaZ = fighter.z - z;
            return std::abs(deltaX * direction.Z - deltaZ * direction.X) / std::hypot(direction.X, direction.Z);
        }
    };
    std::map<int64_t, Shot> shots;
    int hits = 0, misses = 0;
    Listen<CPData_NotifyFireInfo4BS>([&](const CPData_NotifyFireInfo4BS& message) {
        const Fighter& bot = *battle->Find(message.PlayerPID);
        // The position is stored with the shot because the bot drives on before the damage
        // arrives.
        const Shot& shot = shots[bot.PID] = {now, bot.x, bot.z, message.Pos};
        // If no enemy is alive, this value remains and the shot counts as a miss.
        float missDistance = 1000;
        for (auto& fighter : battle->fighters)
            if (fighter->team != bot.team && fighter->IsAlive())
                missDistance = std::min(missDistance, shot.MissDistance(*fighter));
        misses += missDistance > 22;
    });
    Listen<CPData_NotifyDamageInfo>([&](const CPData_NotifyDamageInfo& damage) {
        const Shot& shot = shots[damage.AttackerPID];
        // Bombs hurt for a while, and a firework's sparks fall later.
        const bool isDelayedDamage =
            EWeaponType(DataManager::GetRefWeapon(damage.WeaponID)->WeaponType) == EWeaponType::Throw ||
            CommonDefine::GetWeaponEffectValue(damage.WeaponID, 1, EEffectType::DivideDamage);
        // Damage that comes later can't be matched reliably with the latest shot.
        if (isDelayedDamage || now - shot.time > TimeSpan::OfSeconds(0.35)) return;
        ++hits;
        // The victim's place is read when the damage arrives, up to 0.35 seconds after the shot,
        // so it may already have left the line of fire.
        EXPECT_LT(shot.MissDistance(*battle->Find(damage.VictimPID)), 36) << damage.WeaponID;
    });
    Run(60);
    EXPECT_GT(hits, 10);
    EXPECT_GT(misses, 10);
}

TEST_F(InBattle, BotsDriveUpToEnemiesForMeleeAttacks) {
    int swings = 0;
    // Melee attacks depend on the bots' equipment and chance, so up to six matches are played
    // until three swings have been seen.
    for (int i = 0; i < 6 && swings < 3; ++i) {
        StartMatch();
        Listen<CPData_NotifyFireInfo4BS>([&](const CPData_NotifyFireInfo4BS& shot) {
            const CRefWeapon* weapon = DataManager::GetRefWeapon(shot.WeaponID);
            if (!weapon || EWeaponType(weapon->WeaponType) != EWeaponType::Melee) return;
            ++swings;
            const Fighter& shooter = *battle->Find(shot.PlayerPID);
            float distance = 1000;
            for (auto& fighter : battle->fighters)
                if (fighter->team != shooter.team)
                    distance = std::min(distance, std::hypot(fighter->x - shooter.x, fighter->z - shooter.z));
            EXPECT_LT(distance, 100);  // more than a swing's reach, because the target may have moved
        });
        Run(60);
    }
    EXPECT_GE(swings, 3);
}

TEST_F(InBattle, BotsShootAtSupplyBoxes) {
    int brokenBoxes = 0;
    for (int i = 0; i < 8; ++i) {
        StartMatch();
        Listen<CPData_NotifyDestroySupplyBox>([&](const CPData_NotifyDestroySupplyBox&) { ++brokenBoxes; });
        // The player doesn't fire in this test, so broken boxes are the work of bots.
        Run(60);
    }
    EXPECT_GT(brokenBoxes, 0);
}

TEST_F(InBattle, AttackingTeammatesStayOutOfThePlayersView) {
    StartMatch();
    for (auto& fighter : battle->fighters) {
        if (fighter->team != me->team || fighter->account) continue;
        // With nothing but a bat, the teammates must drive forward past the player to attack,
        // which is when they could block the view.
        std::erase_if(fighter->equips, [](const CBattleEquipInfo& item) { return item.Type == EEquipType::Weapon; });
        Arm(*fighter, BASEBALL_BAT, EEquipSlot::Weapon1);
    }
    // Team A begins at negative Z, so its way forward is positive. Multiplying by the sign lets
    // the test treat both teams alike.
    const float forwardSign = me->team == ETeam::A ? 1.0f : -1.0f;
    battle->Move(*me, 0, -130 * forwardSign);
    int checkedMoments = 0, blockedViews = 0, teammatesAhead = 0;
    for (double elapsed = 0; elapsed < 60; elapsed += 0.2) {
        // Health is restored in each step so that the player stays in the vehicle.
        me->hp = me->maxHP;
        // The player aims during one second out of three: at 3.0 to 3.8 seconds, but not from 4 to
        // 5.8.
        if (int(elapsed) % 3 == 0) battle->Aim(*me, CROSSBOW, {0, 0, forwardSign}, FIRST);
        Run(0.2);
        ++checkedMoments;
        for (const auto& fighter : battle->fighters) {
            if (fighter->team != me->team || fighter->account || (fighter->z - me->z) * forwardSign < 10) continue;
            ++teammatesAhead;
            // A teammate at least 10 units ahead blocks the view if it is less than 20 units to
            // the side.
            blockedViews += std::abs(fighter->x - me->x) < 20;
        }
    }
    // About 300 moments are checked, so more than 30 sightings of teammates ahead are needed.
    // Otherwise, the next check would pass merely because they stayed behind.
    EXPECT_GT(teammatesAhead, checkedMoments / 10);
    // Fewer than 6 blocked views are tolerated, since a teammate may have to cross the line of
    // sight briefly.
    EXPECT_LT(blockedViews, checkedMoments / 50);
}

}  // namespace
