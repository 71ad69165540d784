// Records the effects of supply boxes and consumables on the player, a teammate and an enemy.
#include "tests/course/course.h"

namespace {

// Each test brings an item into the battle and records what the player perceives of it. Boxes are
// broken and consumables are used by each of the three fighters, while the overlapping effects are
// announced directly with broadcast messages, so their order and length do not depend on boxes.
class ItemsLookAndSoundAsRecorded : public Course {
protected:
    std::vector<std::pair<std::string, Fighter*>> Fighters() {
        return {{"own: ", me}, {"mate: ", mate}, {"enemy: ", enemy}};
    }
};

TEST_F(ItemsLookAndSoundAsRecorded, WhenSupplyBoxesBreak) {
    home.Configure("SupplyBoxRegenCount", "3");
    BeginMatch();
    for (const CRefSupplyBoxEffect& effect : DataManager::DicRefSupplyBoxEffect())
        for (const auto& [who, fighter] : Fighters()) {
            // The boxes are chosen by the row's EffectID, not by its own ID, which is what the
            // effect messages further down carry.
            FillBoxes(ESupplyBoxEffectType(effect.EffectID));
            // First no box and then a new one: this way the broken box was made after FillBoxes
            // had set the kind.
            ASSERT_TRUE(Until([&] { return !Battle().FirstBoxID(); }, 40));
            Run(10);
            ASSERT_TRUE(Until([&] { return Battle().FirstBoxID(); }, 40));
            Run(4);
            // Half health leaves room for a recovery effect to show.
            for (const auto& other : Battle().fighters) other->hp = other->maxHP / 2;
            // The fighter is copied into a variable of the lambda, as not every compiler can
            // capture a structured binding by reference.
            Record(who + effect.SupplyBoxIcon, [&, fighter = fighter] { BreakBox(*fighter); });
            // Nothing is done in this extra record; it follows the player's own effect as it runs
            // out.
            if (fighter == me)
                Record(
                    "  ends", [] {}, 7);
        }
}

TEST_F(ItemsLookAndSoundAsRecorded, WhenSupplyBoxEffectsOverlap) {
    BeginMatch();
    // The type is looked up from the row, so ID and type in the message always agree.
    const auto giveEffect = [&](int32_t effectID, float seconds) {
        Battle().Broadcast(CPData_NotifySupplyBoxEffectInfo{
            .PlayerPID = me->PID,
            .ID = effectID,
            .EffectType = ESupplyBoxEffectType(DataManager::GetRefSupplyBoxEffect(effectID)->EffectID),
            .ExpireTime = seconds > 0 ? home.now + TimeSpan::OfSeconds(seconds) : DateTime{}});
    };
    Record("three come",
           [&] { giveEffect(7000001, 12), Watch(0.5f), giveEffect(7000004, 6), Watch(0.5f), giveEffect(7000005, 9); });
    // The other two get no message here, so this shows one effect ending among others.
    Record("the second ends", [&] { giveEffect(7000004, 0); });
    // No end was sent for this ID before, so the message repeats an effect instead of following
    // its removal.
    Record("the first comes again", [&] { giveEffect(7000001, 12); });
    Record("the third ends", [&] { giveEffect(7000005, 0); });
    Record("the first ends", [&] { giveEffect(7000001, 0); });
}

TEST_F(ItemsLookAndSoundAsRecorded, WhenConsumablesAreUsed) {
    BeginMatch();
    // The consumable is appended with a count of 3, used by its ID and removed again, so the
    // fighter's equipment is the same for the next item.
    const auto useConsumable = [&](Fighter& fighter, int32_t id) {
        fighter.equips.push_back(Practice::BattleEquips({{id, EEquipType::Weapon, EEquipSlot::Consumable, 1, 3}})[0]);
        fighter.equips.back().UsableCount = 3;
        EXPECT_EQ(Battle().UseConsumable(fighter, id), EErrorCode::SUCCESS);
        fighter.equips.pop_back();
    };
    useConsumable(*me, CAR_WASH);  // not recorded: the first use activates the background of the button's count
    Run(20);
    for (const CRefWeapon& row : DataManager::DicRefWeapon()) {
        if (row.WeaponType != int(EWeaponType::Consumable)) continue;
        // Own, mate and enemy come one after another for the same item, which keeps their records
        // side by side.
        for (const auto& [who, fighter] : Fighters()) {
            Record(who + row.WeaponAssetID, [&, fighter = fighter] { useConsumable(*fighter, row.ID); });
            WriteRemainingChanges();
        }
    }
}

}  // namespace
