// The hint at the shield's button, in a whole battle.
#include "game/battle/display/panel_ingame.h"
#include "game/battle/tutorial/tutorial_shield.h"
#include "io/preferences.h"
#include "tests/game/battle/battle_world.h"
#include "tests/game/look.h"

namespace {

// Follows the hint through one battle. A hit on the player's vehicle puts a TutorialBox below the
// shield's button, and neither more hits nor a death and rebirth may use it up. Holding the button
// raises the shield, removes the box and stores the preference TUTO_SHIELD. Server messages drive
// the battle, and running time between them lets the display catch up.
TEST(ShieldHint, IsShownFromTheFirstHitUntilTheShieldIsRaised) {
    BattleWorld battle;
    const auto deliverHit = [&] {
        battle.Deliver(CPData_NotifyDamageInfo{.AttackerPID = battle.enemy->ID,
                                               .VictimPID = battle.me->ID,
                                               .VictimState = EBattlePlayerState::Battle,
                                               .WeaponID = int32_t(CommonDefine::eWeaponType::CROSSBOW),
                                               .HitEquipID = battle.me->EquipInfos[0].ID});
    };
    // The button is picked by its index, so its slot is checked before the rest of the test relies
    // on it.
    const BtnEquip& shieldButton = GameManager::Instance().PanelIngameUI()->buttons.m_buttons[3];
    ASSERT_EQ(shieldButton.slot, EEquipSlot::Shield);
    battle.Run(1);
    EXPECT_FALSE(shieldButton.root->Find("TutorialBox"));
    deliverHit();
    battle.Run(1);
    EXPECT_TRUE(shieldButton.root->Find("TutorialBox"));
    EXPECT_TRUE(shieldButton.root->Find("hold")->IsActive()) << "a tap would only raise the shield for a moment";
    deliverHit();
    Look(*battle.world, "hint-shield");
    battle.Deliver(CPData_NotifyDamageInfo{
        .AttackerPID = battle.enemy->ID, .VictimPID = battle.me->ID, .VictimState = EBattlePlayerState::Dead});
    battle.DeliverHP(*battle.me, 0, EBattlePlayerState::Dead);
    battle.Run(5);
    battle.DeliverHP(*battle.me, 800, EBattlePlayerState::Rebirth);
    // One second more than the invincibility after a rebirth, so that the next hit meets a player
    // who can be hurt again.
    battle.Run(CommonDefine::INVINCIBILITY_TIME + 1);
    deliverHit();
    EXPECT_TRUE(shieldButton.root->Find("TutorialBox")) << "the hint must stay until the player has used the shield";
    EXPECT_FALSE(TutorialShield::IsCompleteTutorialShield());

    // The finger stays down while the battle runs on, because the shield is checked during the
    // touch.
    EXPECT_TRUE(battle.touch.Hold(shieldButton.button));
    battle.Run(0.1f);
    EXPECT_TRUE(battle.me->IsShield);
    EXPECT_FALSE(shieldButton.root->Find("TutorialBox"));
    EXPECT_EQ(Preferences::GetText("TUTO_SHIELD"), "yes");
}

}  // namespace
