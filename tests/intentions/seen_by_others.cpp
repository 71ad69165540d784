// Players' actions, as other players see them.
#include "game/battle/weapons/melee/melee.h"
#include "tests/intentions/duel.h"

namespace {

// The client of a player with an axe or a bat only reports a shot at the end of the touch, after all of its hits.
TEST(Victim, SeesTheSwingOfEachHit) {
    Duel duel({ETeam::A, 60}, 0, [](Duel::Fighter& fighter) {
        for (const CBattleEquipInfo& item :
             Practice::BattleEquips({{AXE, EEquipType::Weapon, EEquipSlot::Weapon1, 1, 1},
                                     {BASEBALL_BAT, EEquipType::Weapon, EEquipSlot::Weapon2, 1, 1}}))
            *fighter.EquipIn(item.Slot) = item;
    });
    const Ref<CharacterObject> rider = duel.PlayerOf(*duel.enemy)->Character;
    const auto isSwinging = [&] { return rider->Motion->IsPlaying(rider->shoot); };
    for (const int32_t weapon : {AXE, BASEBALL_BAT}) {
        duel.Refresh();
        duel.PutEnemyAhead(75);
        duel.Battle().ChangeWeapon(*duel.enemy, weapon);
        const auto aim = [&](bool isTouchStart) {
            duel.Battle().Aim(*duel.enemy, weapon, {0, 0, -1}, isTouchStart);
            duel.Run(0.2f);
        };
        aim(true);
        EXPECT_FALSE(isSwinging());
        for (int hit = 0; hit < 2; ++hit) {
            duel.Hit(weapon);
            duel.Run(0.1f);
            aim(false);
            EXPECT_TRUE(isSwinging()) << "weapon " << weapon << ", hit " << hit;
            const Ref<Melee> swing = duel.home.world->Find<Melee>();
            EXPECT_TRUE(swing && swing->Host()->Forward().z < -0.9f) << "it must go where the enemy aims";
            duel.Run(0.5f);
            aim(false);
            EXPECT_FALSE(isSwinging());
        }
        duel.Battle().Fire(*duel.enemy, weapon, {0, 0, -1});  // the touch ends
        duel.Run(0.2f);
        EXPECT_FALSE(isSwinging()) << "a swing must not be shown twice";
    }
}

}  // namespace
