// Records each weapon as other players use it.
#include "tests/course/course.h"
#include "tests/game/all_weapons.h"

namespace {
constexpr int OTHER_FIGHTER_COUNT = 5;  // fighters besides the player

// Arm deals the weapons out: each call takes the next two held ones and the next thrown one,
// continuing from where the previous case stopped. The test then lets each armed fighter except
// the player aim and fire every weapon he got, and records each one a second time with a stun in
// the middle of aiming.
class OtherPlayersWeaponsLookAndSoundAsRecorded : public Course, public testing::WithParamInterface<int> {
protected:
    void Arm(Fighter& fighter) override {  // gives the fighter up to three weapons
        std::erase_if(fighter.equips, [](const CBattleEquipInfo& item) { return item.Type == EEquipType::Weapon; });
        const auto addWeapon = [&](const std::vector<int32_t>& weapons, size_t index, EEquipSlot slot) {
            if (index >= weapons.size()) return;  // all weapons have been given to a fighter
            fighter.equips.push_back(Practice::BattleEquips({{weapons[index], EEquipType::Weapon, slot, 1, 10}})[0]);
        };
        addWeapon(m_weapons.heldIDs, m_nextFighterIndex * 2, EEquipSlot::Weapon1);
        addWeapon(m_weapons.heldIDs, m_nextFighterIndex * 2 + 1, EEquipSlot::Weapon2);
        addWeapon(m_weapons.thrownIDs, m_nextFighterIndex, EEquipSlot::ThrowWeapon);
        ++m_nextFighterIndex;
    }

private:
    const AllWeapons m_weapons{RecordedTables::FOLDER};
    // Case 2 starts at index 10, so its first fighter gets held weapons 20 and 21 and thrown
    // weapon 10. Cases do not overlap as long as Arm is called no more than five times in each.
    size_t m_nextFighterIndex = size_t(GetParam()) * OTHER_FIGHTER_COUNT;
};

TEST_P(OtherPlayersWeaponsLookAndSoundAsRecorded, WhenOthersShoot) {
    BeginMatch();
    for (const auto& fighter : Battle().fighters) fighter->hp = fighter->maxHP = 1'000'000;
    // These two do the stunning below. The grenade is added after the match has begun because Arm
    // removes all weapons.
    for (Fighter* fighter : {me, enemy})
        fighter->equips.push_back(
            Practice::BattleEquips({{CHAIN_GRENADE, EEquipType::Weapon, EEquipSlot::Consumable, 1, 1}})[0]);
    for (const auto& fighter : Battle().fighters) {
        if (fighter.get() == me) continue;
        // Teammates aim at the enemy, and enemies aim at the player.
        Fighter& target = fighter->team == me->team ? *enemy : *me;
        // The height is left out, so the direction is level.
        const Vector3 aim = Normalized(Vector3(target.x - fighter->x, 0, target.z - fighter->z));
        // This is null for a fighter who got no held weapon; the weapon under test then stays in
        // hand.
        const CBattleEquipInfo* firstWeapon = fighter->EquipIn(EEquipSlot::Weapon1);
        for (const EEquipSlot slot : {EEquipSlot::Weapon1, EEquipSlot::Weapon2, EEquipSlot::ThrowWeapon}) {
            if (!fighter->EquipIn(slot)) continue;
            const int32_t weapon = fighter->EquipIn(slot)->ID;
            Record(DataManager::GetRefWeapon(weapon)->WeaponAssetID, [&] {
                Battle().ChangeWeapon(*fighter, weapon);
                // The last argument is true for the first call alone, which marks the start of
                // aiming. Six steps of 0.2 make 1.2 seconds before the shot.
                for (int i = 0; i < 6; ++i) Battle().Aim(*fighter, weapon, {aim.x, aim.y, aim.z}, i == 0), Watch(0.2f);
                Battle().Fire(*fighter, weapon, {aim.x, aim.y, aim.z});
            });
            // Going back to the first weapon makes the next record begin with a change again,
            // except for the first weapon itself.
            Battle().ChangeWeapon(*fighter, firstWeapon ? firstWeapon->ID : weapon);
            WriteRemainingChanges();
            Record(std::string("  stunned while aiming"), [&] {
                Battle().ChangeWeapon(*fighter, weapon);
                // The hit comes after 0.6 seconds, half of the full aiming time, and no shot is
                // fired.
                for (int i = 0; i < 3; ++i) Battle().Aim(*fighter, weapon, {aim.x, aim.y, aim.z}, i == 0), Watch(0.2f);
                Hit(target, *fighter, EEquipSlot::Vehicle, CHAIN_GRENADE);
            });
            Battle().ChangeWeapon(*fighter, firstWeapon ? firstWeapon->ID : weapon);
            WriteRemainingChanges();
        }
    }
}
// The division rounds up: 27 pairs give (27 + 4) / 5 = 6 cases, and the last of them leaves some
// fighters without weapons.
INSTANTIATE_TEST_SUITE_P(All, OtherPlayersWeaponsLookAndSoundAsRecorded,
                         testing::Range(0, (AllWeapons(RecordedTables::FOLDER).PairCount() + OTHER_FIGHTER_COUNT - 1) /
                                               OTHER_FIGHTER_COUNT),
                         testing::PrintToStringParamName());

}  // namespace
