/*
 * Raises the shield and lights a weapon's glow in a simulated battle, stepping the clock to see
 * when each effect ends.
 */
#include "game/battle/weapons/shield.h"

#include "tests/game/battle/weapons/shooting_range.h"
#include "world/clip.h"

using CommonDefine::eCombatType;

TEST(Shield, IsReplacedByThePreviousWeaponAfterThreeSeconds) {
    ShootingRange range;
    const Ref<Weapon> bow = range.Equip("crossbow");
    const Ref<Shield> shield = range.AddShield();
    range.me->ShieldHP.HP = 100;
    ASSERT_TRUE(range.game->ChangeCombat(eCombatType::SHIELD));
    EXPECT_TRUE(range.me->IsShield);
    range.Run(1);
    Look(*range.world, "shield1");
    shield->Damage();
    EXPECT_EQ(shield->state(), Weapon::State::HIT);
    // So far 2.8 seconds have passed since the shield was raised, and the next run makes it 3.2,
    // so the two checks enclose the limit of three seconds.
    range.Run(1.8f);
    EXPECT_EQ(range.game->m_weapon, shield) << "the shield must stay raised for three seconds";
    range.Run(0.4f);
    EXPECT_EQ(range.game->m_weapon, bow);
    EXPECT_FALSE(range.me->IsShield);
    // This covers the whole test, in which the shield was raised once and put away once.
    EXPECT_EQ(range.Take<CPData_NotifyActivateShield>().size(), 2u);
}

TEST(Shield, CannotBeRaisedWhenBrokenOrOnFoot) {
    ShootingRange range;
    range.Equip("crossbow");
    range.AddShield();
    range.me->ShieldHP.HP = 0;
    EXPECT_FALSE(range.game->ChangeCombat(eCombatType::SHIELD));
    // With health restored, being on foot is the one reason left to refuse.
    range.me->ShieldHP.HP = 100;
    range.me->IsRunning = true;
    EXPECT_FALSE(range.game->ChangeCombat(eCombatType::SHIELD));
}

TEST(Weapon, GlowsWithSuperPower) {
    ShootingRange range;
    const Ref<Weapon> bow = range.Equip("crossbow");
    bow->PlaySuperPower();
    // A cut-off of 1 means no glow, and 0 the full glow.
    EXPECT_EQ(bow->GetCutOffValue(), 1) << "the glow must wait for SetShaderControl";
    bow->SetShaderControl();
    bow->PlaySuperPower();
    range.Run(0.3f);
    EXPECT_EQ(bow->GetCutOffValue(), 0);
    Look(*range.world, "super_power1");
    bow->StopSuperPower();
    EXPECT_EQ(bow->GetCutOffValue(), 1);
}
