// Records weapons of the player: shots at different targets, and interrupted shots.
#include "game/battle/camera/camera_manager.h"
#include "game/battle/rider/arm.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/supply_box.h"
#include "game/battle/weapons/weapon_system.h"
#include "game/rules/positions.h"
#include "tests/course/course.h"
#include "tests/game/all_weapons.h"

namespace {
using CommonDefine::eCombatType;

// Two held weapons go into each case, so 15 cases are enough for 30.
constexpr int CASE_COUNT = 15;

// The constructor gives the account the weapons of one case before the match begins. The tests
// then go through the slots: SelectWeapon takes a weapon in hand, PlaceEnemy sets the distance,
// and AimFor or Shoot works the touch while Aim holds the view on the target. The member
// m_aimPoint chooses that target and is read anew in every frame.
class OwnWeaponsLookAndSoundAsRecorded : public Course, public testing::WithParamInterface<int> {
protected:
    OwnWeaponsLookAndSoundAsRecorded() {
        AllWeapons weapons(RecordedTables::FOLDER);
        // This happens before the weapons are numbered, so the left out ones take no place in a
        // case.
        std::erase_if(weapons.heldIDs, [](int32_t id) {  // leaves out weapons whose projectile splits into sparks
            return CommonDefine::GetWeaponEffectValue(id, 1, EEffectType::DivideDamage).has_value();
        });
        EXPECT_LE(weapons.PairCount(), CASE_COUNT) << "raise CASE_COUNT: each case records two weapons";
        std::erase_if(account.equips, [](const CEquipInfo& equip) { return equip.Type == EEquipType::Weapon; });
        const auto addWeapon = [&](const std::vector<int32_t>& ids, int index, EEquipSlot slot) {
            // A slot whose index is past the end stays empty; SelectWeapon returns an empty name
            // for it.
            if (size_t(index) < ids.size())
                account.equips.push_back({ids[size_t(index)], EEquipType::Weapon, slot, 1, 10});
        };
        addWeapon(weapons.heldIDs, GetParam() * 2, EEquipSlot::Weapon1);
        const int heldCount = int(weapons.heldIDs.size());  // if it is odd, the last case repeats the first weapon
        // With 29 held weapons, case 14 takes number 28 and then 29 % 29 = 0.
        addWeapon(weapons.heldIDs, (GetParam() * 2 + 1) % heldCount, EEquipSlot::Weapon2);
        addWeapon(weapons.thrownIDs, GetParam(), EEquipSlot::ThrowWeapon);
    }
    // Stays as set until a test changes it; only the first test does, so the others aim at the
    // body.
    enum class AimPoint { Body, Head, Ground, Sky } m_aimPoint = AimPoint::Body;
    // The distance is added in the coordinates of the player's view, where the enemy is always
    // ahead along z. ConvertNetPos then turns the place into the battle's coordinates, with the
    // flag set for team B.
    void PlaceEnemy(float distance) {
        VehicleObject& vehicle = *GameManager::Instance().Player->Vehicle;
        vehicle.PlayFixed();
        const Vector3 place = Utility::ConvertNetPos(vehicle.CurrPos() + Vector3(0, 0, distance), me->team == ETeam::B);
        Battle().Move(*enemy, place.x, place.z);
        // Gives the enemy's figure time to arrive, since Aim reads the position of the figure and
        // not that of the fighter.
        Run(2);
    }
    void Aim() const {
        CameraManager& camera = CameraManager::Instance();
        camera.StopInputCoroutine();  // otherwise the last touch would turn the view back
        const CharacterObject& rider = *GameManager::Instance().FindPlayer(enemy->PID)->Character;
        const Vector3 neck = rider.BipHead->Position(), head = rider.HeadObject->Position();
        // The head shot goes to the middle between neck and head: heights of 100 and 110 give 105.
        const Vector3 targetPosition =
            m_aimPoint == AimPoint::Head ? Lerp(neck, head, 0.5f) : rider.BodyObject->Position();
        // The ground point lies at height 0, 100 short of the target in z, and the sky point 150
        // above the target.
        camera.LookAtPos(m_aimPoint == AimPoint::Ground ? Vector3(targetPosition.x, 0, targetPosition.z - 100)
                         : m_aimPoint == AimPoint::Sky  ? targetPosition + Vector3(0, 150, 0)
                                                        : targetPosition);
    }
    // The touch is still down on return. The caller has to release it, or interrupt the shot first
    // and release it afterwards.
    void AimFor(float seconds) {
        // The view is turned before the touch begins, so the weapon is already drawn towards the
        // target.
        Aim();
        home.touch.Touch({Screen::Width() * 0.5f, Screen::Height() * 0.5f});
        for (float elapsed = 0; elapsed < seconds; elapsed += home.FRAME) Aim(), Watch(home.FRAME);
    }
    void Shoot() {
        AimFor(1.2f);
        home.touch.Release();
    }
    void RefillThrownWeapon() {  // restores the number of throwing weapons
        // The count is kept twice, by the fighter in the battle and by the weapon in the player's
        // hands, and both have to be set to stay in agreement.
        if (CBattleEquipInfo* thrownWeapon = me->EquipIn(EEquipSlot::ThrowWeapon)) thrownWeapon->UsableCount = 9;
        const Ref<Weapon> weapon = GameManager::Instance().hands.m_weaponSystem->GetWeapon(eCombatType::WEAPON_3);
        if (weapon) weapon->UsingLimitCount(9);
    }
    // Returns the weapon's name, or an empty text if the slot is empty.
    std::string SelectWeapon(eCombatType slot) {
        GameManager& game = GameManager::Instance();
        if (!game.hands.m_weaponSystem->GetWeapon(slot)) return "";
        Until([&] { return game.hands.m_arm->_activeInHierarchy(); }, 9);  // hidden until a respawn has finished
        // The change may be refused at first, so it is asked for in each round until it succeeds
        // or the slot is in hand.
        Until([&] { return game.m_weapon->CombatType() == slot || game.ChangeCombat(slot); }, 9);
        Run(2);
        EXPECT_EQ(game.m_weapon->CombatType(), slot);
        RefillThrownWeapon();
        return game.m_weapon->Row()->WeaponAssetID;
    }
};

TEST_P(OwnWeaponsLookAndSoundAsRecorded, WhenPlayerShoots) {
    BeginMatch();
    // With this much health no shot kills, so no respawn falls into a record.
    for (const auto& fighter : Battle().fighters) fighter->hp = fighter->maxHP = 1'000'000;
    *mate->EquipIn(EEquipSlot::Weapon2) =
        Practice::BattleEquips({{WEAKENGUN, EEquipType::Weapon, EEquipSlot::Weapon2, 1, 1}})[0];
    for (const eCombatType slot : {eCombatType::WEAPON_2, eCombatType::WEAPON_1, eCombatType::WEAPON_3}) {
        const std::string name = SelectWeapon(slot);
        if (name.empty()) continue;
        for (const auto& [where, distance, aimPoint] : {std::tuple("near", 60.f, AimPoint::Body),
                                                        {"far", 250.f, AimPoint::Body},
                                                        {"head", 60.f, AimPoint::Head},
                                                        {"shield", 60.f, AimPoint::Body},
                                                        {"marked", 60.f, AimPoint::Body},
                                                        {"ground", 250.f, AimPoint::Ground},
                                                        {"sky", 250.f, AimPoint::Sky}}) {
            // Weapons that return to the player are shot into the sky, since the ground would stop them early.
            const bool returnsToPlayer = name == "mjollnir" || name == "harpoon" || name == "vampire";
            // Each weapon gets six of the seven cases: "ground" is dropped for those that return,
            // and "sky" for the rest.
            if (returnsToPlayer ? aimPoint == AimPoint::Ground : aimPoint == AimPoint::Sky) continue;
            m_aimPoint = aimPoint;
            PlaceEnemy(distance);
            // The name is a plain character pointer, so a direct comparison would compare
            // addresses and not text.
            const bool isShielded = where == std::string_view("shield");
            if (isShielded) {
                // A shield that broke during the shot would show the hit on the body instead.
                Practice::StatOf(*enemy->EquipIn(EEquipSlot::Shield), EEquipStat::Durability) = 1'000'000;
                Battle().SetShieldUp(*enemy, true);
                Run(1);
            }
            // The mate hits with the weapon put into his second slot above, and the half second
            // passes before the player draws.
            if (where == std::string_view("marked")) Hit(*mate, *enemy, EEquipSlot::Vehicle, WEAKENGUN), Run(0.5f);
            Record(
                name + ", " + where, [&] { Shoot(); }, 6);
            if (isShielded) Battle().SetShieldUp(*enemy, false);
            WriteRemainingChanges();
            // Each case starts with the full number again, so the thrown weapon does not run out
            // during the series.
            RefillThrownWeapon();
        }
    }
}

TEST_P(OwnWeaponsLookAndSoundAsRecorded, WhenBoxesAreShot) {
    home.Configure("SupplyBoxRegenCount", "1");
    // Kind and number of boxes are set before the match begins, so that its first box already
    // follows them.
    FillBoxes(ESupplyBoxEffectType::RecoveryHP);
    BeginMatch();
    for (const auto& fighter : Battle().fighters) fighter->hp = fighter->maxHP = 1'000'000;
    for (const eCombatType slot : {eCombatType::WEAPON_2, eCombatType::WEAPON_1, eCombatType::WEAPON_3}) {
        // Each slot waits for the old box to go and a new one to come, since the shot before may
        // have broken the last one. The weapon is selected only after that.
        ASSERT_TRUE(Until([&] { return !Battle().FirstBoxID(); }, 60));
        ASSERT_TRUE(Until([&] { return Battle().FirstBoxID(); }, 60));
        const std::string name = SelectWeapon(slot);
        Run(2);
        // The list also holds boxes that are not active in the scene, so the one to aim at has to
        // be looked for.
        const auto& boxes = GameManager::Instance().GetSupplyBoxes();
        const auto box = std::ranges::find_if(boxes, [](const auto& one) { return one->_activeInHierarchy(); });
        // An empty slot or a missing box leaves nothing to record, and the iterator must not be
        // used when it is at the end.
        if (name.empty() || box == boxes.end()) continue;
        Record(name, [&] {
            CameraManager& camera = CameraManager::Instance();
            camera.StopInputCoroutine();
            camera.LookAtPos((*box)->_position());
            home.touch.Touch({Screen::Width() * 0.5f, Screen::Height() * 0.5f});
            // The position is read in every frame, so the view follows the box if it moves.
            for (float elapsed = 0; elapsed < 2.5f; elapsed += home.FRAME) {
                camera.LookAtPos((*box)->_position());
                Watch(home.FRAME);
            }
            home.touch.Release();
        });
    }
}

// For each weapon the test breaks off a shot in seven ways, before or after the release, and then
// brings the player back to a fighting state before the next one. The stuns and the deaths come
// from the enemy, whose second weapon is replaced by the chain grenade.
TEST_P(OwnWeaponsLookAndSoundAsRecorded, WhenShotIsInterrupted) {
    BeginMatch();
    for (const auto& fighter : Battle().fighters) fighter->hp = fighter->maxHP = 1'000'000;
    *enemy->EquipIn(EEquipSlot::Weapon2) =
        Practice::BattleEquips({{CHAIN_GRENADE, EEquipType::Weapon, EEquipSlot::Weapon2, 1, 1}})[0];
    GameManager& game = GameManager::Instance();
    for (const eCombatType slot : {eCombatType::WEAPON_2, eCombatType::WEAPON_1, eCombatType::WEAPON_3}) {
        const std::string name = SelectWeapon(slot);
        if (name.empty()) continue;
        // The first slot changes to the second, and the two others change to the first, so the
        // change always leads to a different slot.
        const eCombatType otherSlot = slot == eCombatType::WEAPON_1 ? eCombatType::WEAPON_2 : eCombatType::WEAPON_1;
        // The actions hold references to the name of the slot to change to and to the fixture, so
        // they are used within this round of the loop.
        const std::pair<const char*, std::function<void()>> actions[] = {
            {"released too early", [&] { AimFor(0.05f), home.touch.Release(); }},
            {"changed while drawn", [&] { AimFor(1), game.ChangeCombat(otherSlot); }},
            {"changed after the shot", [&] { Shoot(), Watch(0.5f), game.ChangeCombat(otherSlot); }},
            {"stunned while drawn", [&] { AimFor(1), Hit(*enemy, *me, EEquipSlot::Vehicle, CHAIN_GRENADE); }},
            {"stunned after the shot",
             [&] { Shoot(), Watch(0.1f), Hit(*enemy, *me, EEquipSlot::Vehicle, CHAIN_GRENADE); }},
            {"wreck while drawn",
             [&] {
                 // Lowering the health from 1,000,000 to 5000 lets few hits lead to Escape, and
                 // one second of it is shown. With health at 1 the next hits then lead to Dead.
                 AimFor(1);
                 me->hp = 5000;
                 HitUntil(*enemy, *me, EBattlePlayerState::Escape), Watch(1);
                 me->hp = 1;
                 HitUntil(*enemy, *me, EBattlePlayerState::Dead);
             }},
            {"death after the shot",
             [&] {
                 // The shot is already on its way when the player dies, so the record shows what
                 // becomes of it.
                 Shoot(), Watch(0.1f);
                 me->hp = 1;
                 HitUntil(*enemy, *me, EBattlePlayerState::Dead);
             }},
        };
        for (const auto& [interruption, action] : actions) {
            PlaceEnemy(150);
            // Actions that interrupt a drawn weapon leave the touch down. The release at the end
            // lifts it after 0.3 seconds, so the next action starts without a touch.
            Record(name + ", " + interruption, [&, action = action] { action(), Watch(0.3f), home.touch.Release(); });
            // After a death this waits for the respawn; after a stun or a change of weapon the
            // state may already be right.
            Until([&] { return me->state == EBattlePlayerState::Battle; }, 40);
            // Some actions leave the health at 1, and the next hit would then kill where only a
            // stun is wanted.
            me->hp = me->maxHP;
            // The action or the respawn may have put another weapon in hand, and the thrown one
            // has to be refilled too.
            SelectWeapon(slot);
            WriteRemainingChanges();
        }
    }
}
// All 15 cases exist even if there are fewer weapons; a case finds its slots empty and skips them.
INSTANTIATE_TEST_SUITE_P(All, OwnWeaponsLookAndSoundAsRecorded, testing::Range(0, CASE_COUNT),
                         testing::PrintToStringParamName());

}  // namespace
