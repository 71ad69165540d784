// Killing a player takes no more hits to the head than to the car. Head shots do most damage once the helmet is broken.
#include "core/random.h"
#include "io/settings.h"
#include "practice/battle/battle.h"
#include "practice/lobby/account_rules.h"
#include "tests/game/all_weapons.h"
#include "tests/game/game_tables.h"
#include "tests/game/items.h"

namespace {
using namespace Practice;
using CommonDefine::eDamageParts;

// Sends hits straight to a Battle, without touches or a game world, and compares how a victim
// fares when struck on different parts. The constructor sets up a battle in its fighting phase,
// Dress puts a victim into a known state, HitOnce reports a single hit by the account's fighter,
// and Kill repeats it until the victim is dead. Both tests rely on Dress to remove what earlier
// hits have done.
class HeadShot : public testing::Test {
protected:
    HeadShot() {
        // Settings and tables come before the account and the battle that are built on them. The
        // fixed seed makes every run use the same random numbers.
        Settings::Use("settings/practice.json");
        UseTables(GameTables());
        Random::Seed(1);
        FillNewAccount(account);
        account.PID = 1000001;
        battle =
            std::make_unique<Battle>(1, *DataManager::GetRefArena(101), EMatchMode::KillMode, std::vector{&account});
        battle->phase = Battle::EPhase::Fighting;
        me = battle->Find(account.PID);
    }
    Fighter& Enemy() {
        // The iterator is dereferenced at once, so the battle must contain a fighter of another
        // team.
        return **std::ranges::find_if(battle->fighters, [this](auto& fighter) { return fighter->team != me->team; });
    }
    struct Death {
        int hits = 0;
        bool isHelmetBroken = false;
    };
    struct Outfit {
        int32_t helmet, armour, vehicle, level;
    };
    void Dress(Fighter& fighter, const Outfit& outfit) {
        // Replacing all equipment also restores its durability, so a helmet broken in the last
        // kill is whole again.
        fighter.equips = BattleEquips({{outfit.helmet, EEquipType::Helmet, EEquipSlot::Helmet, outfit.level, 1},
                                       {outfit.armour, EEquipType::Armor, EEquipSlot::Armor, outfit.level, 1},
                                       {outfit.vehicle, EEquipType::Vehicle, EEquipSlot::Vehicle, outfit.level, 1}});
        // Health is the sum over the three pieces: 100, 200 and 700 would make 1000.
        fighter.maxHP = 0;
        for (const EEquipSlot slot : {EEquipSlot::Helmet, EEquipSlot::Armor, EEquipSlot::Vehicle})
            fighter.maxHP += fighter.Stat(slot, EEquipStat::HP);
        fighter.hp = fighter.maxHP;
        // The victim may have died in the previous kill, so it is put back into battle and loses
        // any remaining protection, which could swallow hits.
        fighter.state = EBattlePlayerState::Battle;
        fighter.protectedUntil = {};
    }
    void HitOnce(Fighter& victim, int32_t weapon, EEquipSlot slot) {
        // Only the helmet slot counts as the head. A hit to the armour is sent as CAR_BODY too and
        // differs from a vehicle hit by HitEquipID alone.
        const eDamageParts part = slot == EEquipSlot::Helmet ? eDamageParts::CHAR_HEAD : eDamageParts::CAR_BODY;
        battle->Hit(*me, {.WeaponID = weapon,
                          .HitTarget = EHitTarget::Player,
                          .VictimPID = victim.PID,
                          .HitEquipID = victim.EquipIn(slot)->ID,
                          .HitPos = {0, 10, 0},
                          .PartsID = int32_t(part)});
    }
    Death Kill(Fighter& victim, const Outfit& outfit, int32_t weapon, EEquipSlot slot) {
        Dress(victim, outfit);
        // Hits counted during the previous kill must not influence this one.
        me->hitCounts.clear();
        Death death;
        // The limit ends the loop for a weapon that does no damage. The caller treats 300 hits as
        // a failure.
        for (; victim.IsAlive() && death.hits < 300; ++death.hits) {
            me->unusableUntil.clear();  // a broken bat could not hit
            HitOnce(victim, weapon, slot);
        }
        death.isHelmetBroken = victim.Stat(EEquipSlot::Helmet, EEquipStat::Durability) <= 0;
        return death;
    }

    // Declared before the battle, which was given its address, so it is destroyed after the
    // battle. The pointer to the own fighter points into the battle.
    Account account;
    std::unique_ptr<Battle> battle;
    Fighter* me = nullptr;
};

TEST_F(HeadShot, KillsInNoMoreHitsThanVehicleShot) {
    Fighter& victim = Enemy();
    int caseCount = 0, fasterHeadKills = 0, brokenHelmets = 0, slowHeadKills = 0;
    for (const int32_t level : {1, 5, 10})
        for (const int32_t weapon : AllWeapons().HeldAndThrown()) {
            if (weapon == WEAKENGUN) continue;  // its bombs kill, not its hits
            // Leaves the tested weapon as the only one that the fighter carries.
            std::erase_if(me->equips, [](const CBattleEquipInfo& item) { return item.Type == EEquipType::Weapon; });
            me->equips.push_back(BattleEquips({{weapon, EEquipType::Weapon, EEquipSlot::Weapon1, level, 100}})[0]);
            for (const int32_t helmet : {BUCKET_HELMET, VIKING_HELMET, SKULL_HELMET, CROWN_HELMET})
                for (const int32_t vehicle : {BUGGY, CHOPPER, REX_VEHICLE}) {
                    // Pairs each helmet with the armour at the same distance from the first ID: a
                    // helmet at BUCKET_HELMET + 2 is worn with VEST + 2. This needs both ID ranges
                    // to run in parallel.
                    const Outfit outfit{helmet, VEST + helmet - BUCKET_HELMET, vehicle, level};
                    const Death carDeath = Kill(victim, outfit, weapon, EEquipSlot::Vehicle);
                    const Death headDeath = Kill(victim, outfit, weapon, EEquipSlot::Helmet);
                    // Stops the test, because a kill cut off at the limit can't be compared with
                    // another.
                    ASSERT_LT(carDeath.hits, 300) << weapon;
                    EXPECT_LE(headDeath.hits, carDeath.hits)
                        << "weapon " << weapon << " helmet " << helmet << " vehicle " << vehicle << " level " << level;
                    ++caseCount;
                    fasterHeadKills += headDeath.hits < carDeath.hits;
                    // Only kills of more than three hits are asked about the helmet, since a
                    // strong weapon may kill before the helmet can break.
                    slowHeadKills += headDeath.hits > 3;
                    brokenHelmets += headDeath.hits > 3 && headDeath.isHelmetBroken;
                }
        }
    EXPECT_GT(fasterHeadKills, caseCount / 2);
    // Allows one in twenty exceptions: of 40 slow kills, 38 must have broken the helmet.
    EXPECT_GE(brokenHelmets, slowHeadKills * 0.95) << "helmets must break before the player dies";
}

TEST_F(HeadShot, DoesMostDamageWhenHelmetIsBroken) {
    Fighter& victim = Enemy();
    for (const int32_t helmet : {BUCKET_HELMET, VIKING_HELMET, SKULL_HELMET, CROWN_HELMET}) {
        Dress(victim, {helmet, VEST, BUGGY, 1});
        const auto healthLoss = [&](EEquipSlot slot) {
            // Health is reset before each hit, so that every loss is measured from the same value.
            const int32_t oldHealth = victim.hp = 10000;
            HitOnce(victim, CROSSBOW, slot);
            return oldHealth - victim.hp;
        };
        // Breaks the helmet directly, which keeps the test independent of how many hits that would
        // take.
        StatOf(*victim.EquipIn(EEquipSlot::Helmet), EEquipStat::Durability) = 0;
        // If the vehicle loses 100, the head must lose more than 140.
        EXPECT_GT(healthLoss(EEquipSlot::Helmet), healthLoss(EEquipSlot::Vehicle) * 1.4f) << helmet;
        EXPECT_GT(healthLoss(EEquipSlot::Helmet), healthLoss(EEquipSlot::Armor) * 1.4f) << helmet;
    }
}

}  // namespace
