// Supply boxes and consumables: who has what, and who is told.
#include "tests/course/course.h"

namespace {

// Feeds supply boxes, effect messages and consumables to the running battle and hands each action
// to Expect under a name such as "mate: " plus the icon. The same action is played for the player,
// the teammate and the enemy in turn, so the three results can be told apart by prefix.
class Gifts : public Course {
protected:
    std::vector<std::pair<std::string, Fighter*>> Everybody() {
        return {{"own: ", me}, {"mate: ", mate}, {"enemy: ", enemy}};
    }
};

TEST_F(Gifts, Boxes) {
    home.Configure("SupplyBoxRegenCount", "3");
    Begin();
    for (const CRefSupplyBoxEffect& kind : DataManager::DicRefSupplyBoxEffect())
        for (const auto& [who, fighter] : Everybody()) {
            // The comparison gives 1 for the wanted row and 0 for the others, so all three odds
            // leave a single kind to be drawn, whatever the score is.
            for (const CRefSupplyBoxEffect& row : DataManager::DicRefSupplyBoxEffect()) {
                auto& one = ChangeRow(row);
                one.ScoreHighProb = one.ScoreEqualProb = one.ScoreLowProb = row.ID == kind.ID;
            }
            // Boxes from before the change of odds must be gone first; otherwise the hits below
            // could break one of another kind.
            ASSERT_TRUE(Until([&] { return !Battle().AnyBox(); }, 40));
            Run(10);
            ASSERT_TRUE(Until([&] { return Battle().AnyBox(); }, 40));
            Run(4);
            // At full health a healing effect would have nothing to restore.
            for (const auto& one : Battle().fighters) one->hp = one->maxHP / 2;
            Expect(who + kind.SupplyBoxIcon, [&, fighter = fighter] {
                // The box is looked up again for each hit, because the previous hit may have
                // broken it.
                for (int hit = 0; hit < 3; ++hit)
                    Battle().Hit(*fighter, {.HitTarget = EHitTarget::SupplyBox, .HitEquipID = Battle().AnyBox()});
            });
            if (fighter == me)
                Expect(
                    "  and ends", [] {}, 7);
        }
}

// One runs out while another one lasts.
TEST_F(Gifts, AtOnce) {
    Begin();
    // Zero seconds sends an empty time, which is how the calls below end an effect.
    const auto give = [&](int32_t box, float seconds) {
        Battle().Broadcast(CPData_NotifySupplyBoxEffectInfo{
            .PlayerPID = me->PID,
            .ID = box,
            .EffectType = ESupplyBoxEffectType(DataManager::GetRefSupplyBoxEffect(box)->EffectID),
            .ExpireTime = seconds > 0 ? home.now + Span::OfSeconds(seconds) : DateTime{}});
    };
    // Counted from the first message, the ends are at 12, 0.5 + 6 = 6.5 and 1 + 9 = 10 seconds, so
    // the second is due first.
    Expect("three come", [&] { give(7000001, 12), Watch(0.5f), give(7000004, 6), Watch(0.5f), give(7000005, 9); });
    Expect("the second ends", [&] { give(7000004, 0); });
    Expect("the first comes again", [&] { give(7000001, 12); });
    Expect("the third ends", [&] { give(7000005, 0); });
    Expect("the first ends", [&] { give(7000001, 0); });
}

TEST_F(Gifts, Consumables) {
    Begin();
    // The item is lent for one use. pop_back takes it away again, which holds only while nothing
    // else is appended to equips in between.
    const auto use = [&](Fighter& one, int32_t item) {
        one.equips.push_back(Practice::BattleEquips({{item, EEquipType::Weapon, EEquipSlot::Consumable, 1, 3}})[0]);
        one.equips.back().UsableCount = 3;
        EXPECT_EQ(Battle().UseConsumable(one, item), EErrorCode::SUCCESS);
        one.equips.pop_back();
    };
    use(*me, CAR_WASH);  // from now on his button has a number
    Run(20);
    for (const CRefWeapon& row : DataManager::DicRefWeapon()) {
        if (row.WeaponType != int(EWeaponType::Consumable)) continue;
        for (const auto& [who, fighter] : Everybody()) {
            Expect(who + row.WeaponAssetID, [&, fighter = fighter] { use(*fighter, row.ID); });
            Settle();
        }
    }
}

}  // namespace
