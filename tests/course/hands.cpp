// Each weapon in the own hand: from the pull to the next shot, at somebody near, far, and behind a shield.
#include "game/battle/rider/character_object.h"
#include "game/battle/weapons/weapon_system.h"
#include "tests/course/course.h"
#include "tests/game/all_weapons.h"

namespace {
using CommonDefine::eCombatType;

// Case n takes held weapons 2n and 2n + 1, so 15 cases have room for 30 of them.
constexpr int CASES = 15;

// The constructor arms the account for one case, and the test then walks through the filled slots.
// For each shot Face places the enemy, and Shoot keeps the view on him through Aim while the thumb
// is down. The flag m_isForGround changes what Aim looks at, so it must be set before Shoot.
class Hands : public Course, public testing::WithParamInterface<int> {
protected:
    Hands() {
        AllWeapons all;
        std::erase_if(all.held, [](int32_t id) {  // sparks fall anywhere
            return CommonDefine::GetWeaponEffectValue(id, 1, EEffectType::DivideDamage).has_value();
        });
        EXPECT_LE(all.Pairs(), CASES) << "a weapon more than there are cases";
        std::erase_if(account.equips, [](const CEquipInfo& one) { return one.Type == EEquipType::Weapon; });
        // An index past the end leaves the slot empty, and the test later skips that slot.
        const auto equip = [&](const std::vector<int32_t>& some, int index, EEquipSlot slot) {
            if (size_t(index) < some.size())
                account.equips.push_back({some[size_t(index)], EEquipType::Weapon, slot, 1, 10});
        };
        // Case 3, for example, gets held weapons 6 and 7 and thrown weapon 3.
        equip(all.held, GetParam() * 2, EEquipSlot::Weapon1);
        equip(all.held, GetParam() * 2 + 1, EEquipSlot::Weapon2);
        equip(all.thrown, GetParam(), EEquipSlot::ThrowWeapon);
    }
    bool m_isForGround = false;
    void Face(float distance) {
        GameManager::Instance().Player->Vehicle->PlayFixed();
        // The two teams face each other along z: a distance of 60 is added for team A and
        // subtracted for the other team.
        Battle().Move(*enemy, me->x, me->z + (me->team == ETeam::A ? distance : -distance));
        Run(2);
    }
    void Aim() const {
        CameraManager& view = CameraManager::Instance();
        view.StopInputCoroutine();  // it would turn the view back to where the thumb has left it
        const Vector3 body = GameManager::Instance().FindPlayer(enemy->PID)->Character->BodyObject->Position();
        // For the ground the view goes to height 0 and 100 short of the body in z: a body at z 250
        // gives a point at z 150.
        view.LookAtPos(m_isForGround ? Vector3(body.x, 0, body.z - 100) : body);
    }
    void Shoot() {
        Aim();
        home.hand.Touch({Screen::Width() * 0.5f, Screen::Height() * 0.5f});
        // Aim comes before each frame, so that the touch cannot pull the view away while the
        // weapon is drawn.
        for (float passed = 0; passed < 1.2f; passed += home.FRAME) Aim(), Watch(home.FRAME);
        home.hand.Release();
    }
};

TEST_P(Hands, Own) {
    Begin();
    // Nobody may die of the shots, since a death would break off the series.
    for (const auto& one : Battle().fighters) one->hp = one->maxHP = 1'000'000;
    GameManager& game = GameManager::Instance();
    for (const eCombatType slot : {eCombatType::WEAPON_2, eCombatType::WEAPON_1, eCombatType::WEAPON_3}) {
        if (!game.hands.m_weaponSystem->GetWeapon(slot)) continue;
        // The change is asked for again until it is accepted; if the slot is already in hand, no
        // change is asked for.
        Until([&] { return game.m_weapon->CombatType() == slot || game.ChangeCombat(slot); }, 9);
        Run(2);
        ASSERT_EQ(game.m_weapon->CombatType(), slot);
        const std::string name = game.m_weapon->Row()->WeaponAssetID;
        for (const auto& [where, distance, isShielded] :
             {std::tuple("near", 60.f, false), {"far", 250.f, false}, {"shield", 60.f, true}}) {
            Face(distance);
            if (isShielded) {
                // The shield has to outlast the shot, or the hit would land on the body as in
                // "near".
                Practice::StatOf(*enemy->EquipIn(EEquipSlot::Shield), EEquipStat::Durability) = 1'000'000;
                Battle().RaiseShield(*enemy, true);
                Run(1);
            }
            Expect(
                name + ", " + where, [&] { Shoot(); }, 6);
            if (isShielded) Battle().RaiseShield(*enemy, false);
            Settle();
        }
        const bool isBackAtOnce = name == "mjollnir" || name == "harpoon" || name == "vampire";  // hardly heard
        // After three shots the weapon may be used up or another one in hand, and the ground shot
        // would then go under the wrong name.
        if (isBackAtOnce || !game.m_weapon->IsPossible() || game.m_weapon->CombatType() != slot) continue;
        m_isForGround = true;
        Face(250);
        Expect(
            name + ", ground", [&] { Shoot(); }, 6);
        Settle();
        // The next slot starts with shots at the body again.
        m_isForGround = false;
    }
}
INSTANTIATE_TEST_SUITE_P(All, Hands, testing::Range(0, CASES), testing::PrintToStringParamName());

}  // namespace
