// Each weapon in somebody else's hand: how he holds it, what flies, and what is heard.
#include "tests/course/course.h"
#include "tests/game/all_weapons.h"

namespace {
constexpr int OTHERS = 5;  // take part beside the player

class Shots : public Course, public testing::WithParamInterface<int> {
protected:
    // Each call hands out the next two held weapons and the next thrown one. With m_next at 3
    // these are held weapons 6 and 7 and thrown weapon 3. An index past the end leaves the slot
    // empty, and the test skips it.
    void Arm(Fighter& one) override {  // three for each of them
        std::erase_if(one.equips, [](const CBattleEquipInfo& item) { return item.Type == EEquipType::Weapon; });
        const auto add = [&](const std::vector<int32_t>& all, size_t index, EEquipSlot slot) {
            if (index >= all.size()) return;  // each once
            one.equips.push_back(Practice::BattleEquips({{all[index], EEquipType::Weapon, slot, 1, 10}})[0]);
        };
        add(m_all.held, m_next * 2, EEquipSlot::Weapon1);
        add(m_all.held, m_next * 2 + 1, EEquipSlot::Weapon2);
        add(m_all.thrown, m_next, EEquipSlot::ThrowWeapon);
        ++m_next;
    }

private:
    const AllWeapons m_all;
    // Parameter 2 starts at 10, so its tests begin with held weapons 20 and 21.
    size_t m_next = size_t(GetParam()) * OTHERS;
};

TEST_P(Shots, Others) {
    Begin();
    for (const auto& one : Battle().fighters) one->hp = one->maxHP = 1'000'000;
    // These two are the only attackers in the Strike below, so they need the grenade.
    for (Fighter* one : {me, enemy})
        one->equips.push_back(
            Practice::BattleEquips({{CHAIN_GRENADE, EEquipType::Weapon, EEquipSlot::Consumable, 1, 1}})[0]);
    for (const auto& one : Battle().fighters) {
        if (one.get() == me) continue;
        Fighter& at = one->team == me->team ? *enemy : *me;
        // The fixed height of 3 aims upward and keeps the vector from being zero. A target 4 away
        // on the ground gives a slope of 3 to 4.
        const Vector3 way = Normalized(Vector3(at.x - one->x, 3, at.z - one->z));
        const CBattleEquipInfo* first = one->EquipIn(EEquipSlot::Weapon1);
        for (const EEquipSlot slot : {EEquipSlot::Weapon1, EEquipSlot::Weapon2, EEquipSlot::ThrowWeapon}) {
            if (!one->EquipIn(slot)) continue;
            const int32_t weapon = one->EquipIn(slot)->ID;
            Expect(DataManager::GetRefWeapon(weapon)->WeaponAssetID, [&] {
                Battle().ChangeWeapon(*one, weapon);
                for (int i = 0; i < 6; ++i) Battle().Aim(*one, weapon, {way.x, way.y, way.z}, i == 0), Watch(0.2f);
                Battle().Fire(*one, weapon, {way.x, way.y, way.z});
            });
            // Returns to the first weapon, so that the recordings for the other slots begin with a
            // real change.
            Battle().ChangeWeapon(*one, first ? first->ID : weapon);
            Settle();
            Expect(std::string("  aims, and is stunned"), [&] {
                Battle().ChangeWeapon(*one, weapon);
                for (int i = 0; i < 3; ++i) Battle().Aim(*one, weapon, {way.x, way.y, way.z}, i == 0), Watch(0.2f);
                Strike(at, *one, EEquipSlot::Vehicle, CHAIN_GRENADE);
            });
            Battle().ChangeWeapon(*one, first ? first->ID : weapon);
            Settle();
        }
    }
}
// Rounds up, so a last incomplete group gets its own test: 12 pairs give (12 + 4) / 5 = 3, which
// are the parameters 0 to 2.
INSTANTIATE_TEST_SUITE_P(All, Shots, testing::Range(0, (AllWeapons().Pairs() + OTHERS - 1) / OTHERS),
                         testing::PrintToStringParamName());

}  // namespace
