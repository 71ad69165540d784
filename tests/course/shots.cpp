// Each weapon in somebody else's hand: how he holds it, what flies, and what is heard.
#include "tests/course/course.h"

namespace {
using CommonDefine::eWeaponType;

class Shots : public Course, public testing::WithParamInterface<int> {
protected:
    Shots() {
        for (int32_t id = int32_t(eWeaponType::CROSSBOW); id <= int32_t(eWeaponType::MINDGUN); ++id)
            (DataManager::GetRefWeapon(id)->WeaponType == int(EWeaponType::Throw) ? m_thrown : m_held).push_back(id);
        m_next = size_t(GetParam()) * 5;
    }
    // Three for each of the five others.
    void Arm(Fighter& one) override {
        std::erase_if(one.equips, [](const CBattleEquipInfo& item) { return item.Type == EEquipType::Weapon; });
        const auto add = [&](const std::vector<int32_t>& all, size_t index, EEquipSlot slot) {
            if (index >= all.size()) return;  // each once
            one.equips.push_back(Practice::BattleEquips({{all[index], EEquipType::Weapon, slot, 1, 10}})[0]);
        };
        add(m_held, m_next * 2, EEquipSlot::Weapon1);
        add(m_held, m_next * 2 + 1, EEquipSlot::Weapon2);
        add(m_thrown, m_next, EEquipSlot::ThrowWeapon);
        ++m_next;
    }

private:
    std::vector<int32_t> m_held, m_thrown;
    size_t m_next = 0;
};

TEST_P(Shots, OfOthersAreSeenAndHeard) {
    Score(R"(
crossbow | 'Prefab/Shot/arrowFly', +Arrow@enemy, enemy:shoot
shotgun | 'Prefab/Shot/bulletFly', +flash@enemy, +shards@enemy, +tracer@enemy, enemy:shoot, ~enemy's weapon
grenade | 'Prefab/Shot/heavyFly', +MolotovCocktail@enemy, enemy:shoot, ~enemy's weapon
axe | mate:shoulder aim, mate:swing
rifle | 'Prefab/Shot/bulletFly', +flash@mate, +shards@mate, +tracer@mate, mate:aimming, mate:shoot, ~mate's weapon
chain_grenade | 'Prefab/Shot/heavyFly', +ChainGrenade@mate, mate:aimming, mate:shoot, ~mate's weapon
harpoon | 'Prefab/Shot/ropeFly', +Harpoon@enemy2, enemy2:shoot
flame_thrower | +smoke@enemy2, +stream@enemy2, enemy2:shoot, ~enemy2's weapon
oil_grenade | 'Prefab/Shot/heavyFly', +OilDrop@enemy2, enemy2:shoot, ~enemy2's weapon
spring_punch | +SpringPunch@mate2, mate2:shoot
three_way_bow | 'Prefab/Shot/arrowFly', +sub@mate2, mate2:aimming, mate2:shoot, ~mate2's weapon
tomato_grenade | 'Prefab/Shot/heavyFly', +TomatoGrenade@mate2, mate2:aimming, mate2:shoot, ~mate2's weapon
repeating_crossbow | 'Prefab/Shot/arrowFly', +sub@enemy3, enemy3:shoot
shotgun_gauntlet | enemy3:shoot, ~enemy3's weapon
grenade_mid | 'Prefab/Shot/heavyFly', +MolotovCocktail@enemy3, enemy3:shoot, ~enemy3's weapon
rocket_launcher | 'Prefab/Shot/rocketFly', +Rocket@enemy, enemy:shoot
repeating_crossbow_2 | 'Prefab/Shot/arrowFly', +sub@enemy, enemy:shoot, ~enemy's weapon
grenade_large | 'Prefab/Shot/heavyFly', +MolotovCocktail@enemy, enemy:shoot, ~enemy's weapon
vampire | 'Prefab/Shot/ropeFly', +Vampire@mate, mate:shoot
weakengun | 'Prefab/Shot/heavyFly', +WeakenBullet@mate, mate:shoot, ~mate's weapon
hanzo_bow | 'Prefab/Shot/arrowFly', +Arrow@enemy2, enemy2:shoot
revolver | 'Prefab/Shot/bulletFly', +flash@enemy2, +shards@enemy2, +tracer@enemy2, enemy2:shoot, ~enemy2's weapon
minigun | 'Prefab/Shot/bulletFly', +cartridges@mate2, +fire@mate2, +sparks@mate2, +tracer@mate2, mate2:shoot
firework | 'Prefab/Shot/rocketFly', +FireworkBullet@mate2, mate2:shoot, ~mate2's weapon
twinbow | 'Prefab/Shot/arrowFly', +sub@enemy3, enemy3:shoot
baseball_bat | enemy3:shoulder aim, enemy3:swing, ~enemy3's weapon
flail | 'pull', 'shoot', enemy:swing
mjollnir | 'Prefab/Shot/heavyFly', +MjollnirBullet@enemy, enemy:swing, ~enemy's weapon
photoncannon | 'Prefab/Shot/arrowFly', +Arrow@mate, mate:shoot, ~mate's weapon
firework_mid | 'Prefab/Shot/rocketFly', +FireworkBullet@mate, mate:shoot, ~mate's weapon
firework_large | 'Prefab/Shot/rocketFly', +FireworkBullet@enemy2, enemy2:shoot
rocketlauncher_mid | 'Prefab/Shot/rocketFly', +EffectExplosionFirebomb@own, +Rocket@enemy2, enemy2:shoot, ~enemy2's weapon
rocketlauncher_large | 'Prefab/Shot/rocketFly', +Rocket@mate2, mate2:shoot
golden_crossbow | 'Prefab/Shot/arrowFly', +Arrow@mate2, mate2:shoot, ~mate2's weapon
golden_axe | enemy3:shoulder aim, enemy3:swing
golden_revolver | 'Prefab/Shot/bulletFly', +flash@enemy3, +shards@enemy3, +tracer@enemy3, enemy3:aimming, enemy3:shoot, ~enemy3's weapon
)");
    Begin();
    for (const auto& one : Battle().fighters) {
        if (one.get() == me) continue;
        const Fighter& at = one->team == me->team ? *enemy : *me;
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
            Battle().ChangeWeapon(*one, first ? first->ID : weapon);
            ExpectNothingLeft();
        }
    }
}
INSTANTIATE_TEST_SUITE_P(All, Shots, testing::Range(0, 3), testing::PrintToStringParamName());

}  // namespace
