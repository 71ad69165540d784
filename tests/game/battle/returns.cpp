// Who comes back after his death has all that he fights with.
#include "game/battle/weapons/weapon_system.h"
#include "tests/game/battle/battle_world.h"

namespace {

using CommonDefine::eCombatType;

TEST(Rebirth, GivesEachWeaponBack) {
    BattleWorld battle;
    battle.Run(1);
    std::vector<Ref<Weapon>> weapons;
    for (int slot = int(eCombatType::WEAPON_1); slot <= int(eCombatType::SHIELD); ++slot)
        if (const Ref<Weapon> one = battle.Battle().hands.m_weaponSystem->GetWeapon(eCombatType(slot)))
            weapons.push_back(one);
    EXPECT_GE(weapons.size(), 2u);
    for (const Ref<Weapon>& one : weapons) one->NotUse(true);
    battle.TellHP(*battle.me, 0, EBattlePlayerState::Dead);
    battle.Run(4);
    battle.TellHP(*battle.me, 800, EBattlePlayerState::Rebirth);
    battle.Run(3);
    for (const Ref<Weapon>& one : weapons) EXPECT_FALSE(one->NotUse()) << one->Host()->name;
}

}  // namespace
