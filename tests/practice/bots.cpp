// Behaviour of bots that players notice: targets, reactions to a careful aim, and whether they keep driving.
#include "practice/lobby/bots.h"
#include "tests/game/items.h"
#include "tests/practice/in_battle.h"

namespace {

class Bots : public InBattle {
protected:
    static constexpr int MATCHES = 8;
    // Starts a match for a player with average results.
    void StartMatch() {
        account = {};
        account.Record(101) = {.ArenaID = 101, .Trophy = 30, .KillCnt = 20, .DeadCnt = 20};
        InBattle::StartMatch();
        m_goalX = 0;
        DrivePlayer();
    }
    void DrivePlayer() {
        if (std::abs(me->x - m_goalX) < 4) m_goalX = Random::Float(-150, 150);
        battle->Move(*me, me->x + (m_goalX > me->x ? 3.0f : -3.0f), me->team == ETeam::A ? -130.0f : 130.0f);
    }

private:
    float m_goalX = 0;
};

TEST_F(Bots, HardlyEverShootAtTheDead) {
    int shots = 0, shotsAtDead = 0;
    for (int match = 0; match < MATCHES; ++match) {
        StartMatch();
        Listen<CPData_NotifyFireInfo4BS>([&](const CPData_NotifyFireInfo4BS& shot) {
            const Fighter& shooter = *battle->Find(shot.PlayerPID);
            const Fighter* target = nullptr;  // the enemy nearest to the line of fire
            float smallestOffset = 15;
            for (auto& enemy : battle->fighters) {
                const float x = enemy->x - shooter.x, z = enemy->z - shooter.z;
                const float offset = std::abs(x * shot.Pos.Z - z * shot.Pos.X) / std::hypot(shot.Pos.X, shot.Pos.Z);
                if (enemy->team == shooter.team || offset > smallestOffset) continue;
                smallestOffset = offset;
                target = enemy.get();
            }
            ++shots;
            shotsAtDead += target && !target->IsAlive();
        });
        while (battle->IsFighting()) {
            Run(0.2);
            DrivePlayer();
        }
    }
    EXPECT_GT(shots, 500);
    EXPECT_LT(shotsAtDead, shots / 50);
}

TEST_F(Bots, MostlyMissWhileTheirWindscreenIsDirty) {
    const auto countHits = [this](bool isBlind) {
        int hits = 0;
        for (int match = 0; match < MATCHES; ++match) {
            StartMatch();
            Listen<CPData_NotifyDamageInfo>(
                [&](const auto& damage) { hits += battle->Find(damage.AttackerPID)->team != me->team; });
            for (int i = 0; i < 300; ++i) {
                for (auto& fighter : battle->fighters) {
                    fighter->hp = fighter->maxHP;
                    if (isBlind && fighter->team != me->team)
                        fighter->status.Begin(EEffectType::ScreenBlank, After(now, 1));
                }
                Run(0.2);
                DrivePlayer();
            }
        }
        return hits;
    };
    const int usualHits = countHits(false);
    EXPECT_GT(usualHits, 100);
    EXPECT_LT(countHits(true), usualHits / 2);
}

TEST_F(Bots, NeverStandStillForLong) {
    struct Stop {
        DateTime begin;
        float x = 0, z = 0;
    };
    for (int match = 0; match < MATCHES; ++match) {
        StartMatch();
        std::map<int64_t, Stop> stops;
        double longestStopSeconds = 0;
        for (int step = 0; battle->IsFighting(); ++step) {
            Run(0.2);
            if (step / 50 % 2) DrivePlayer();  // bots must not wait for a player who stands still for ten seconds
            for (auto& bot : battle->fighters) {
                Stop& stop = stops[bot->PID];
                if (bot->account) continue;
                if (!bot->IsAlive() || bot->status.CantAct(now) || std::hypot(bot->x - stop.x, bot->z - stop.z) > 4)
                    stop = {now, bot->x, bot->z};
                longestStopSeconds = std::max(longestStopSeconds, (now - stop.begin).TotalSeconds());
            }
        }
        EXPECT_LT(longestStopSeconds, 4);
    }
}

TEST_F(Bots, StayInTheirLanesWhenTheyReplaceTwoPlayersOfATeam) {
    StartMatch();
    std::array<Account, 2> absentPlayers;
    for (Account& player : absentPlayers) {
        FillNewAccount(player);
        player.PID = account.PID + 1 + (&player - &absentPlayers[0]);
    }
    const auto teamOf = [&](const Account& player) { return battle->Find(player.PID)->team; };
    do {
        battle = std::make_unique<Battle>(1, *DataManager::GetRefArena(101), EMatchMode::KillMode,
                                          std::vector{&account, &absentPlayers[0], &absentPlayers[1]});
    } while (teamOf(absentPlayers[0]) != teamOf(absentPlayers[1]));
    me = battle->Find(account.PID);
    battle->Enter(*me, peer);
    battle->OnReady(*me);
    float greatestDistance = 0;
    for (int second = 0; second < 90; ++second) {
        Run(1);
        for (const Account& player : absentPlayers)
            greatestDistance = std::max(greatestDistance, std::abs(battle->Find(player.PID)->z));
    }
    EXPECT_GT(greatestDistance, 100) << "they must drive";
    EXPECT_LT(greatestDistance, 240);
}

// The player aims at a bot for a second. The bot avoids the shot if it raises its shield or changes its course.
TEST_F(Bots, AvoidSomeWellAimedShots) {
    int shots = 0, avoidedShots = 0;
    for (int match = 0; match < MATCHES; ++match) {
        StartMatch();
        Run(4);
        while (battle->IsFighting()) {
            Run(1);
            me->hp = me->maxHP;
            Fighter& enemy = Enemy();
            if (!enemy.IsAlive() || !me->IsAlive() || enemy.isShieldUp) continue;
            Vector2 oldPlace;
            for (int aimReport = 0; aimReport < 4; ++aimReport) {
                oldPlace = {enemy.x, enemy.z};
                battle->Aim(*me, CROSSBOW, {enemy.x - me->x, 0, enemy.z - me->z}, aimReport == 0);
                Run(0.25);
            }
            const Vector2 place(enemy.x, enemy.z), expectedPlace = place + (place - oldPlace);
            Run(0.25);
            ++shots;
            avoidedShots += enemy.isShieldUp || distance(expectedPlace, Vector2(enemy.x, enemy.z)) > 16;
        }
    }
    EXPECT_GT(avoidedShots, shots / 10);
    EXPECT_LT(avoidedShots, shots / 2);
}

// The player aims at one enemy as badly as a beginner, and hits nothing.
TEST_F(Bots, LeaveTheFirstKillToThePlayer) {
    constexpr float AIM_ERROR = 30;
    int sparedMatches = 0;  // matches in which the enemy was badly wounded for at least three seconds
    for (int match = 0; match < MATCHES; ++match) {
        StartMatch();
        Fighter& enemy = Enemy();
        double woundedSeconds = 0;
        while (battle->IsFighting() && woundedSeconds < 3) {
            me->hp = me->maxHP;
            battle->Aim(*me, CROSSBOW, {enemy.x + AIM_ERROR - me->x, 0, enemy.z - me->z}, false);
            Run(0.25);
            woundedSeconds = enemy.IsAlive() && enemy.hp < enemy.maxHP * 0.15f ? woundedSeconds + 0.25 : 0;
        }
        sparedMatches += woundedSeconds >= 3;
    }
    EXPECT_GE(sparedMatches, MATCHES * 3 / 4);
}

// Few matches should be decided early. So the team that is behind catches up, and no bot is much worse than the others.
TEST_F(Bots, KeepMostKillMatchesOpen) {
    constexpr int KILL_MATCHES = 120;
    int oneSidedMatches = 0;  // matches that ended with a difference of at least four kills
    struct Tally {
        int bots = 0, kills = 0;
        double KillsPerMatch() const { return double(kills) / bots; }
    };
    Tally total;
    std::map<int32_t, Tally> tallies;  // by the bots' pattern
    for (int match = 0; match < KILL_MATCHES; ++match) {
        account = {};
        InBattle::StartMatch(EMatchMode::KillMode, 102);
        while (battle->IsFighting()) Run(0.2);
        oneSidedMatches += std::abs(battle->Score(ETeam::A) - battle->Score(ETeam::B)) >= 4;
        for (auto& fighter : battle->fighters) {
            if (fighter->account) continue;
            for (Tally* tally : {&total, &tallies[fighter->patternID]}) {
                ++tally->bots;
                tally->kills += fighter->kills;
            }
        }
    }
    EXPECT_LT(oneSidedMatches, KILL_MATCHES / 5);
    for (const auto& [patternID, tally] : tallies)
        EXPECT_GT(tally.KillsPerMatch(), total.KillsPerMatch() / 2) << "pattern " << patternID;
}

// The lead should change in most matches, and often late. Close results are rarer: one kill can move most crowns.
TEST_F(Bots, LetTheLeadChangeInMostCrownMatches) {
    constexpr int CROWN_MATCHES = 240;
    int turnedMatches = 0;  // matches in which the lead passed from one team to the other
    int lateDecisions = 0;  // matches whose winner took the lead in the last 30 seconds
    int closeScores = 0;    // matches that ended with a difference of at most three crowns
    for (int match = 0; match < CROWN_MATCHES; ++match) {
        account = {};
        InBattle::StartMatch(EMatchMode::CrownMode, 102);
        DateTime leadBegin = now;
        int crownLead = 0, leadSign = 0, leadChanges = 0;
        while (battle->IsFighting()) {
            crownLead = 0;
            for (auto& fighter : battle->fighters)
                crownLead += fighter->team == me->team ? fighter->crowns : -fighter->crowns;
            if (crownLead && crownLead * leadSign <= 0) {
                leadChanges += leadSign != 0;
                leadSign = crownLead > 0 ? 1 : -1;
                leadBegin = now;
            }
            Run(0.2);
        }
        turnedMatches += leadChanges > 0;
        lateDecisions += now - leadBegin < TimeSpan::OfSeconds(30);
        closeScores += std::abs(crownLead) <= 3;
    }
    EXPECT_GT(turnedMatches, CROWN_MATCHES * 2 / 3);
    EXPECT_GT(lateDecisions, CROWN_MATCHES / 3);
    EXPECT_GT(closeScores, CROWN_MATCHES / 5);
}

TEST_F(Bots, LookDifferentInTheLastArena) {
    constexpr int32_t arena = 105;
    account.Record(arena) = {.ArenaID = arena, .Trophy = 2000, .KillCnt = 20, .DeadCnt = 20};
    const int32_t group = EnemyPatternGroup(account, arena);
    std::map<EEquipSlot, std::set<int32_t>> items;
    for (const CRefAIProfile& bot : DataManager::DicRefAIProfile())
        for (const CEquipInfo& equip : EquipsOfBot(bot.ID, arena, PatternOfBot(bot.ID, group)))
            items[equip.Slot].insert(equip.ID);
    for (const EEquipSlot slot : {EEquipSlot::Helmet, EEquipSlot::Shield, EEquipSlot::Vehicle})
        EXPECT_GE(items[slot].size(), 3u) << NameOf(slot);
}

}  // namespace
