// After a respawn, players have their weapons and names again.
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/weapons/weapon_system.h"
#include "game/net/protocol/battle_messages.h"
#include "tests/game/battle/battle_world.h"

namespace {

using CommonDefine::eCombatType;

// NotUse(true) blocks a weapon and NotUse() reads the block. The test blocks each weapon it
// collected, so the last loop passes only if the respawn lifted the blocks.
TEST(Respawn, MakesEachWeaponUsableAgain) {
    BattleWorld battle;
    battle.Run(1);
    std::vector<Ref<Weapon>> weapons;
    // The loop counts through the enum values from WEAPON_1 to SHIELD, so the slots between them
    // are included. A slot without a weapon gives an empty Ref and is skipped.
    for (int slot = int(eCombatType::WEAPON_1); slot <= int(eCombatType::SHIELD); ++slot)
        if (const Ref<Weapon> weapon = battle.Battle().hands.m_weaponSystem->GetWeapon(eCombatType(slot)))
            weapons.push_back(weapon);
    // With an empty list both loops below would do nothing, and the test would pass without
    // checking a weapon.
    EXPECT_GE(weapons.size(), 2u);
    for (const Ref<Weapon>& weapon : weapons) weapon->NotUse(true);
    battle.DeliverHP(*battle.me, 0, EBattlePlayerState::Dead);
    battle.Run(4);
    battle.DeliverHP(*battle.me, 800, EBattlePlayerState::Rebirth);
    battle.Run(3);
    for (const Ref<Weapon>& weapon : weapons) EXPECT_FALSE(weapon->NotUse()) << weapon->Host()->name;
}

TEST(Respawn, FillsTheMagazine) {
    BattleWorld battle({.weapon = REVOLVER});
    ASSERT_TRUE(battle.SelectWeapon(eCombatType::WEAPON_1));
    const Weapon& revolver = *battle.Battle().m_weapon;
    const int fullMagazine = revolver.UsingMagazine();
    battle.ShootAt(battle.enemy->_position());
    battle.Run(0.2f);
    // This proves that the shot was fired. Without it, a magazine that was never used would also
    // be full at the end.
    EXPECT_EQ(revolver.UsingMagazine(), fullMagazine - 1);
    battle.DeliverHP(*battle.me, 0, EBattlePlayerState::Dead);
    battle.Run(4);
    battle.DeliverHP(*battle.me, 800, EBattlePlayerState::Rebirth);
    battle.Run(3);
    EXPECT_EQ(revolver.UsingMagazine(), fullMagazine);
}

TEST(Respawn, PutsATeammatesNameBackOverTheHead) {
    BattleWorld battle;
    NetworkPlayer& mate = battle.AddPlayer(ETeam::A);
    PanelIngameProfile& badges = PanelIngameProfile::Instance();
    badges.CreateTeam();
    badges.EndIntro();
    const Ref<UIIngameProfile> badge = badges.Get(mate.ID);
    EXPECT_EQ(badge->Target(), mate.Character->HeadObject);
    // This message names the attacker and the HP message after it reports the victim's health and
    // state. Both arrive before the next Run, after which the badge must have left the head and
    // show its killer mark.
    battle.Deliver(CPData_NotifyDamageInfo{
        .AttackerPID = battle.enemy->ID, .VictimPID = mate.ID, .VictimState = EBattlePlayerState::Dead});
    battle.DeliverHP(mate, 0, EBattlePlayerState::Dead);
    battle.Run(1);
    EXPECT_FALSE(badge->Target()) << "the badge must be next to the buttons";
    EXPECT_TRUE(badge->m_killer->IsActive());
    battle.DeliverHP(mate, 800, EBattlePlayerState::Rebirth);
    battle.Run(1);
    EXPECT_EQ(badge->Target(), mate.Character->HeadObject);
    EXPECT_FALSE(badge->m_killer->IsActive());
}

}  // namespace
