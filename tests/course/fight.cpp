// Records hits, weapon effects, deaths and respawns of the player, a teammate and an enemy.
#include "game/battle/camera/camera_manager.h"
#include "game/battle/vehicle/vehicle_move_area.h"
#include "tests/course/course.h"

namespace {
using CommonDefine::eWeaponType;

// Most hits are handed to the server directly, so that each reaches the chosen part. ShootAt is
// the exception and goes through the camera and the touch screen.
class FightLooksAndSoundsAsRecorded : public Course {
protected:
    struct AttackerAndVictim {
        std::string name;
        Fighter *attacker, *victim;
    };
    void ShootAt(const Fighter& target) {
        CameraManager& camera = CameraManager::Instance();
        camera.StopInputCoroutine();
        camera.LookAtPos(GameManager::Instance().FindPlayer(target.PID)->_position() + Vector3(0, 8, 0));
        home.touch.Touch({Screen::Width() * 0.5f, Screen::Height() * 0.5f});
        Watch(0.7f);
        home.touch.Release();
    }
    // Overwrites the item in Weapon2, so the fighter must have one. Weapon1 stays, and Hit uses
    // that one unless it is given the other weapon's ID.
    static void GiveWeapon(Fighter& fighter, int32_t weapon) {
        *fighter.EquipIn(EEquipSlot::Weapon2) =
            Practice::BattleEquips({{weapon, EEquipType::Weapon, EEquipSlot::Weapon2, 1, 1}})[0];
    }
    // Built at each call, because the pointers are null until BeginMatch has chosen the fighters.
    std::vector<AttackerAndVictim> AttackerVictimPairs() {
        return {{"own > enemy: ", me, enemy},
                {"mate > enemy: ", mate, enemy},
                {"enemy > own: ", enemy, me},
                {"enemy > mate: ", enemy, mate}};
    }
};

TEST_F(FightLooksAndSoundsAsRecorded, AfterHits) {
    BeginMatch();
    const std::pair<const char*, EEquipSlot> parts[] = {
        {"vehicle", EEquipSlot::Vehicle}, {"head", EEquipSlot::Helmet}, {"body", EEquipSlot::Armor}};
    for (const auto& [who, attacker, victim] : AttackerVictimPairs()) {
        const auto from = attacker, to = victim;
        const auto wearOut = [&](EEquipSlot slot) { Practice::StatOf(*to->EquipIn(slot), EEquipStat::Durability) = 1; };
        for (const auto& [part, slot] : parts) {
            // Without full health, the damage of earlier parts would add up and could wreck the
            // vehicle amid the recording of a hit.
            to->hp = to->maxHP;
            Record(who + part, [&, slot = slot] { Hit(*from, *to, slot); });
            WriteRemainingChanges();
        }
        if (to != me) {  // controls.cpp records the player's own shield, which is raised by a button
            Record(who + "shield up", [&] { Battle().SetShieldUp(*to, true); });
            Record(who + "shield", [&] { Hit(*from, *to, EEquipSlot::Shield); });
            wearOut(EEquipSlot::Shield);
            Record(who + "shield breaks", [&] { Hit(*from, *to, EEquipSlot::Shield); });
        }
        // Record restarts the main recorder each time. This second one keeps its start, and so
        // shows what wreck, death and return leave behind in total.
        SceneRecorder leftoverRecorder(*home.world);
        leftoverRecorder.Begin();
        for (const auto& [part, slot] : parts) {
            if (slot == EEquipSlot::Vehicle) continue;
            wearOut(slot);
            to->hp = to->maxHP;
            Record(who + part + " bare", [&, slot = slot] { Hit(*from, *to, slot); });
        }
        Record(who + "wreck", [&] { HitUntil(*from, *to, EBattlePlayerState::Escape); });
        Record(
            who + "death", [&] { HitUntil(*from, *to, EBattlePlayerState::Dead); }, 6.8f);
        // Covers the 4 seconds after the 6.8 that were recorded with the death.
        Record(who + "return", [] {});
        Run(40);
        Write(who + "remains" + leftoverRecorder.RemainingChanges());
        if (from != me) continue;
        // The server's own value and the message to the player are separate, so both are set. Hit
        // would clear the server's value, so the test shoots through the touch screen instead.
        to->protectedUntil = home.now + TimeSpan::OfSeconds(9);
        const auto protect = [&, to = to](bool isProtected) {
            Battle().Broadcast(CPData_NotifySupplyBoxEffectInfo{
                .PlayerPID = to->PID,
                .ID = 7000005,
                .EffectType = ESupplyBoxEffectType::Invincible,
                .ExpireTime = isProtected ? home.now + TimeSpan::OfSeconds(9) : DateTime{}});
        };
        protect(true);
        Record("a shot at a protected enemy", [&] { ShootAt(*to); });
        EXPECT_EQ(to->hp, to->maxHP);
        protect(false);
        // The message doesn't change the server's value, which runs out during these 9 seconds:
        // the recorded shot has already taken 4.7 of its 9, namely 0.7 for the touch and 4 for
        // watching.
        Run(9);
        for (int shot = 0; shot < 3; ++shot) ShootAt(*to), Run(2);  // the protection is over
        EXPECT_LT(to->hp, to->maxHP);
    }
}

TEST_F(FightLooksAndSoundsAsRecorded, WithEachWeaponEffect) {
    BeginMatch();
    // Gives all fighters enough health to survive the test.
    for (const auto state : {EBattlePlayerState::ReadyToStart, EBattlePlayerState::Battle})
        for (const auto& fighter : Battle().fighters) {
            // Changes the server's values; the message then carries the new health to the player.
            fighter->hp = fighter->maxHP = 1'000'000;
            Battle().Broadcast(CPData_NotifyBattlePlayerStateInfo{
                .BattlePlayerStateInfo = {.PlayerPID = fighter->PID, .State = state, .HP = fighter->hp}});
        }
    using enum eWeaponType;
    // The values of this enum are used as the weapons' IDs.
    for (const eWeaponType type : {HARPOON, FLAME_THROWER, SPRING_PUNCH, CHAIN_GRENADE, OIL_GRENADE, TOMATO_GRENADE,
                                   VAMPIRE, WEAKENGUN, FIREWORK, BASEBALL_BAT, MJOLLNIR})
        for (const auto& [who, attacker, victim] : AttackerVictimPairs()) {
            const auto from = attacker, to = victim;
            const auto oldEquips = from->equips;
            GiveWeapon(*from, int32_t(type));
            Record(
                who + DataManager::GetRefWeapon(int32_t(type))->WeaponAssetID,
                [&] {
                    for (int hit = 0; hit < 4; ++hit) Hit(*from, *to, EEquipSlot::Vehicle, int32_t(type)), Watch(0.15f);
                },
                7);
            WriteRemainingChanges();
            from->equips = oldEquips;
            // These belong to the fighter and not to the equipment, so putting the old equipment
            // back doesn't reset them. They would carry over to the next weapon.
            from->hitCounts.clear(), from->unusableUntil.clear();
        }
}

// The vehicle starts at the near edge of its lane, so that it can be pushed back. Afterwards it must drive normally.
TEST_F(FightLooksAndSoundsAsRecorded, AfterKnockbacks) {
    BeginMatch();
    me->hp = me->maxHP = 1'000'000;
    for (const CRefWeapon& row : DataManager::DicRefWeapon()) {
        const auto hasEffect = [&](EEffectType type) {
            return CommonDefine::GetWeaponEffectValue(row.ID, 1, type).has_value();
        };
        // Weapons are chosen by their effect, so a new row with a knockback gets a recording
        // without a change here.
        if (!hasEffect(EEffectType::Knockback) && !hasEffect(EEffectType::KnockbackFromHitPosition)) continue;
        GiveWeapon(*enemy, row.ID);
        VehicleObject& vehicle = *GameManager::Instance().Player->Vehicle;
        // Needed in each pass, since BeginMatch and WriteRemainingChanges both put a driving
        // player's vehicle at the far position.
        vehicle.SetPos(LandManager::Instance().GetMoveArea(vehicle.AreaName)->GetNearPostion3D(0.5f));
        Record(row.WeaponAssetID, [&] {
            for (int hit = 0; hit < 3; ++hit) Hit(*enemy, *me, EEquipSlot::Vehicle, row.ID);
        });
        // Follows without WriteRemainingChanges, which would put the vehicle back by force. This
        // entry covers seconds 4 to 10 after the hits, in which it has to recover by itself.
        Record(
            "  later", [] {}, 6);
        WriteRemainingChanges();
    }
}

}  // namespace
