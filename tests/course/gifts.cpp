// Supply boxes and consumables: who has what, and who is told.
#include "tests/course/course.h"

namespace {

class Gifts : public Course {
protected:
    std::vector<std::pair<std::string, Fighter*>> Everybody() {
        return {{"own: ", me}, {"mate: ", mate}, {"enemy: ", enemy}};
    }
};

TEST_F(Gifts, EachBoxIsSeenAndPasses) {
    Score(R"(
own: IconSupplyHP | 'SUPPLYBOX', +SupplyBoxBreak_BlueTeam, +m_itemTimers(IconSupplyHP), +m_objMsgSupplyBox(IconSupplyHP), +mate's HelpAcquireEffect, +mate2's HelpAcquireEffect, +own's HelpAcquireEffect, +row(own>IconKillBullet>IconCrate), -OriginalSupplyBox
mate: IconSupplyHP | 'SUPPLYBOX', +SupplyBoxBreak_BlueTeam, +m_itemTimers(IconSupplyHP), +m_objMsgSupplyBox(IconSupplyHP), +mate's HelpAcquireEffect, +mate2's HelpAcquireEffect, +own's HelpAcquireEffect, +row(mate>IconKillBullet>IconCrate), -OriginalSupplyBox
enemy: IconSupplyHP | +SupplyBoxBreak_RedTeam, +enemy's HelpAcquireEffect, +enemy2's HelpAcquireEffect, +enemy3's HelpAcquireEffect, +row(enemy>IconKillBullet>IconCrate), -OriginalSupplyBox
own: IconSupplyAttack | 'SUPPLYBOX', +SupplyBoxBreak_BlueTeam, +m_itemTimers(IconSupplyAttack), +m_objMsgSupplyBox(IconSupplyAttack), +row(own>IconKillBullet>IconCrate), -OriginalSupplyBox
mate: IconSupplyAttack | +SupplyBoxBreak_BlueTeam, +row(mate>IconKillBullet>IconCrate), -OriginalSupplyBox
enemy: IconSupplyAttack | +SupplyBoxBreak_RedTeam, +row(enemy>IconKillBullet>IconCrate), -OriginalSupplyBox
own: IconSupplyDelay | 'SUPPLYBOX', +SupplyBoxBreak_BlueTeam, +m_itemTimers(IconSupplyDelay), +m_objMsgSupplyBox(IconSupplyDelay), +row(own>IconKillBullet>IconCrate), -OriginalSupplyBox
mate: IconSupplyDelay | +SupplyBoxBreak_BlueTeam, +row(mate>IconKillBullet>IconCrate), -OriginalSupplyBox
enemy: IconSupplyDelay | +SupplyBoxBreak_RedTeam, +row(enemy>IconKillBullet>IconCrate), -OriginalSupplyBox
own: IconSupplyReload | 'SUPPLYBOX', +SupplyBoxBreak_BlueTeam, +m_itemTimers(IconSupplyReload), +m_objMsgSupplyBox(IconSupplyReload), +row(own>IconKillBullet>IconCrate), -OriginalSupplyBox
mate: IconSupplyReload | +SupplyBoxBreak_BlueTeam, +row(mate>IconKillBullet>IconCrate), -OriginalSupplyBox
enemy: IconSupplyReload | +SupplyBoxBreak_RedTeam, +row(enemy>IconKillBullet>IconCrate), -OriginalSupplyBox
own: IconSupplySuperPower | 'SUPPLYBOX', 'Sounds/SuperPower', +SupplyBoxBreak_BlueTeam, +m_itemTimers(IconSupplySuperPower), +m_objEffectSupplyBoxSuperPower, +m_objMsgSupplyBox(IconSupplySuperPower), +row(own>IconKillBullet>IconCrate), -OriginalSupplyBox
mate: IconSupplySuperPower | +SupplyBoxBreak_BlueTeam, +m_superpower@mate, +row(mate>IconKillBullet>IconCrate), -OriginalSupplyBox, ~mate's helmet, ~mate's rider, ~mate's vehicle, ~mate's weapon
enemy: IconSupplySuperPower | +SupplyBoxBreak_RedTeam, +m_superpower@enemy, +row(enemy>IconKillBullet>IconCrate), -OriginalSupplyBox, ~enemy's helmet, ~enemy's rider, ~enemy's vehicle, ~enemy's weapon
own: IconSupplyInvincible | 'SUPPLYBOX', +SupplyBoxBreak_BlueTeam, +m_itemTimers(IconSupplyInvincible), +m_objMsgSupplyBox(IconSupplyInvincible), +row(own>IconKillBullet>IconCrate), +unbeatableEffect@lens, -OriginalSupplyBox
mate: IconSupplyInvincible | +SupplyBoxBreak_BlueTeam, +row(mate>IconKillBullet>IconCrate), +unbeatable_Short@mate, -OriginalSupplyBox
enemy: IconSupplyInvincible | +SupplyBoxBreak_RedTeam, +row(enemy>IconKillBullet>IconCrate), +unbeatable_Short@enemy, -OriginalSupplyBox
own: IconSupplyDefense | 'SUPPLYBOX', +SupplyBoxBreak_BlueTeam, +m_itemTimers(IconSupplyDefense), +m_objMsgSupplyBox(IconSupplyDefense), +row(own>IconKillBullet>IconCrate), -OriginalSupplyBox
mate: IconSupplyDefense | 'SUPPLYBOX', +SupplyBoxBreak_BlueTeam, +m_itemTimers(IconSupplyDefense), +m_objMsgSupplyBox(IconSupplyDefense), +row(mate>IconKillBullet>IconCrate), -OriginalSupplyBox
enemy: IconSupplyDefense | +SupplyBoxBreak_RedTeam, +row(enemy>IconKillBullet>IconCrate), -OriginalSupplyBox
)");
    home.Configure("SupplyBoxRegenCount", "3");
    Begin();
    for (const CRefSupplyBoxEffect& kind : DataManager::DicRefSupplyBoxEffect())
        for (const auto& [who, fighter] : Everybody()) {
            for (const CRefSupplyBoxEffect& row : DataManager::DicRefSupplyBoxEffect()) {
                auto& one = const_cast<CRefSupplyBoxEffect&>(row);
                one.ScoreHighProb = one.ScoreEqualProb = one.ScoreLowProb = row.ID == kind.ID;
            }
            ASSERT_TRUE(Until([&] { return !Battle().AnyBox(); }, 40));
            Run(10);
            ASSERT_TRUE(Until([&] { return Battle().AnyBox(); }, 40));
            Run(4);
            for (const auto& one : Battle().fighters) one->hp = one->maxHP / 2;
            Expect(who + kind.SupplyBoxIcon, [&, fighter = fighter] {
                for (int hit = 0; hit < 3; ++hit)
                    Battle().Hit(*fighter, {.HitTarget = EHitTarget::SupplyBox, .HitEquipID = Battle().AnyBox()});
            });
        }
}

TEST_F(Gifts, EachConsumableIsSeenAndPasses) {
    Score(R"(
own: cleaner | +m_itemEffects(own), +m_itemTimers(IconSupplyHP)
mate: cleaner | +mate's stateSpray(IconBag)
enemy: cleaner | +enemy's stateSpray(IconBag)
own: octane_booster | +m_itemTimers(IconSupplyDelay)
own: highglossy_wax | +m_itemTimers(IconSupplyDefense)
own: steroid | +m_itemTimers(IconSupplyAttack)
)");
    Begin();
    const auto use = [&](Fighter& one, int32_t item) {
        one.equips.push_back(Practice::BattleEquips({{item, EEquipType::Weapon, EEquipSlot::Consumable, 1, 3}})[0]);
        one.equips.back().UsableCount = 3;
        EXPECT_EQ(Battle().UseConsumable(one, item), EErrorCode::SUCCESS);
        one.equips.pop_back();
    };
    use(*me, 6000000);  // from now on his button has a number
    Run(20);
    for (const CRefWeapon& row : DataManager::DicRefWeapon()) {
        if (row.WeaponType != int(EWeaponType::Consumable)) continue;
        for (const auto& [who, fighter] : Everybody()) {
            Expect(who + row.WeaponAssetID, [&, fighter = fighter] { use(*fighter, row.ID); });
            ExpectNothingLeft();
        }
    }
}

}  // namespace
