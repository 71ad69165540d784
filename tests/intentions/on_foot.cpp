// After losing the vehicle, the player fights on with the weapons that can be used on foot.
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/weapons/shield.h"
#include "tests/intentions/duel.h"

namespace {

// Takes the player's vehicle away in various situations and checks weapons, stun, time bombs, and
// places on the map. The fixture lowers the health on the server and deals one hit, after which
// the player must be running. Most tests then kill the player, so that the next round starts with
// a new vehicle. The derived fixture at the end adds a connection outage before or after the loss,
// and compares where server and client see a fighter.
class OnFoot : public DuelTest {
protected:
    static constexpr CommonDefine::eCombatType SLOTS[] = {Duel::WEAPON_1, Duel::WEAPON_2, Duel::WEAPON_3};
    static int32_t WeaponIn(CommonDefine::eCombatType slot) {
        return Duel::Game().hands.m_weaponSystem->GetWeapon(slot)->ID();
    }
    // The gauntlet can always be used, whatever its table row says.
    static bool CanBeUsed(int32_t weapon) {
        return DataManager::GetRefWeapon(weapon)->EscapeEnableWeapon || weapon == SHOTGUN_GAUNTLET;
    }
    // Server and client each keep their own count of thrown weapons, so both are filled up.
    void RefillThrownWeapon() {
        duel().me->EquipIn(EEquipSlot::ThrowWeapon)->UsableCount = 3;
        Duel::Game().hands.m_weaponSystem->GetWeapon(Duel::WEAPON_3)->UsingLimitCount(3);
    }
    // A fifth of the full health is little enough for the hit to destroy the vehicle, yet the
    // rider survives. The ASSERT leaves only this helper: it records a failure, but the calling
    // test goes on.
    void LoseVehicle(float secondsOnFoot = 2) {
        duel().me->hp = Duel::FULL_HEALTH / 5;
        duel().Hit(CROSSBOW);
        duel().Run(secondsOnFoot);
        ASSERT_TRUE(Duel::OwnPlayer().IsRunning);
    }
};

TEST_P(OnFoot, PlayerIsOfferedOnlyUsableWeaponsAndHurtsEnemies) {
    duel().Equip(GRENADE);
    TryEachWeapon(AllWeapons().HeldAndThrown(), [this](Duel& duel) {
        // Remembered now, because losing the vehicle may put another weapon into the hand.
        const int32_t weapon = Duel::HeldWeapon().ID();
        RefillThrownWeapon();
        // Thrown weapons, and those that will be replaced on foot, get a greater distance than the
        // rest.
        duel.PutEnemyAhead(duel.IsThrown() || !CanBeUsed(weapon) ? 220 : 100);
        LoseVehicle();
        if (duel.IsMelee()) {  // on foot, a punch only reaches an enemy nearby
            // The teams face each other, so ahead is +z for team A and -z for team B. From z = 200
            // the enemy is put at 240 or 160.
            duel.Battle().Move(*duel.enemy, duel.me->x, duel.me->z + (duel.device.team == ETeam::A ? 40.0f : -40.0f));
            duel.Run(1);
        }
        std::vector<int32_t> usableWeapons;
        for (const CommonDefine::eCombatType slot : SLOTS) {
            const bool isOffered = duel.Buttons().m_buttons[size_t(slot)].root->IsActive();
            EXPECT_EQ(isOffered, CanBeUsed(WeaponIn(slot))) << DataManager::GetRefWeapon(WeaponIn(slot))->WeaponAssetID;
            if (CanBeUsed(WeaponIn(slot))) usableWeapons.push_back(WeaponIn(slot));
        }
        // A weapon that can't be used must give way to the first usable one in the order of the
        // slots. If there were none, at(0) would throw.
        const int32_t expectedWeapon = CanBeUsed(weapon) ? weapon : usableWeapons.at(0);
        // Shoots only if the expected weapon is held, so a hit with a wrong one can't pass.
        const bool hasWorked = Duel::HeldWeapon().ID() == expectedWeapon && duel.Shoot() > 0;
        // The result is kept first, then the player dies and everything is refreshed, also after a
        // failure. The next weapon thus starts with a vehicle.
        duel.KillMe();
        duel.Refresh();
        return hasWorked;
    });
}

TEST_P(OnFoot, PlayerPutsDownWeaponThatCannotBeUsed) {
    duel().Equip(GRENADE);
    for (const bool hasShot : {false, true})
        TryEachWeapon([&](Duel& duel) {
            // Weapons that may be kept are no case for this test and count as passed.
            if (CanBeUsed(Duel::HeldWeapon().ID())) return true;
            RefillThrownWeapon();
            duel.PutEnemyAhead(220);
            duel.DrawWeapon();
            // In the first round the vehicle is lost while the touch still holds the drawn weapon,
            // in the second just after the shot.
            if (hasShot) duel.Release();
            LoseVehicle(0.5f);
            const bool hasWorked = CanBeUsed(Duel::HeldWeapon().ID());
            // The touch ends only after the check, since the weapon must be changed even while the
            // finger is down.
            duel.Release();
            duel.KillMe();
            duel.Refresh();
            return hasWorked;
        });
}

TEST_P(OnFoot, PlayerIsNoLongerStunned) {
    duel().Hit(CHAIN_GRENADE);
    // The stun must have reached the client before the vehicle is lost, or there would be nothing
    // to end.
    ASSERT_TRUE(duel().Until([] { return Duel::OwnPlayer().IsStun(); }, 1));
    duel().me->hp = Duel::FULL_HEALTH / 5;
    duel().Hit(CROSSBOW);
    // Goes on as soon as the player runs. A stun that merely runs out later would be noticed.
    ASSERT_TRUE(duel().Until([] { return Duel::OwnPlayer().IsRunning; }, 1));
    EXPECT_FALSE(Duel::OwnPlayer().IsStun());
    duel().KillMe();
}

TEST_P(OnFoot, PlayerDrivesNormallyAfterDeathWhileAiming) {
    TryEachWeapon([this](Duel& duel) {
        LoseVehicle();
        duel.DrawWeapon();
        // The player dies with the weapon drawn, and the finger is lifted only 0.3 seconds later,
        // while dead. Neither may leave the new vehicle in the state of aiming.
        duel.KillMe();
        duel.Run(0.3f);
        duel.Release();
        duel.Until([] { return !Duel::OwnPlayer().IsDeath; }, 20);
        duel.WaitForIdle();
        return Duel::Vehicle().MoveLevel == VehicleObject::eLevel::Move;
    });
}

// Teammates fade when the player looks at them. Those on foot have lost their shield with the vehicle.
TEST_P(OnFoot, TeammateReturnsWithItsShield) {
    Duel::Fighter& mate = *duel().mate;
    const Ref<NetworkPlayer> player = duel().PlayerOf(mate);
    // Beside the player, where the view can be turned to it.
    duel().Battle().Move(mate, duel().me->x + 90, duel().me->z);
    mate.hp = Duel::FULL_HEALTH / 5;
    duel().Hit(*duel().enemy, mate);
    duel().Run(3);
    ASSERT_TRUE(player->IsRunning);
    // Looks at the teammate first, who must fade, then at the enemy, whereupon the teammate must
    // become opaque again.
    for (const auto& [target, isFaded] : {std::pair(player, true), {duel().PlayerOf(*duel().enemy), false}}) {
        duel().AimAt(target->_position());
        EXPECT_TRUE(duel().Until([&] { return (player->Alpha < 1) == isFaded; }, 1));
    }
    duel().Kill(*duel().enemy, mate);
    // Death has to be seen first. Otherwise the next wait would be over at once, with the teammate
    // still on foot.
    ASSERT_TRUE(duel().Until([&] { return player->IsDeath; }, 1));
    ASSERT_TRUE(duel().Until([&] { return !player->IsDeath; }, 20));
    EXPECT_TRUE(player->m_weaponShield->Host()->Below<MeshRenderer>()->IsEnabled());
}

// A time bomb on the vehicle disappears with it. It must not hurt the player later, when it is invisible.
TEST_P(OnFoot, PlayerKeepsOnlyTheTimeBombOnTheHelmet) {
    const Ref<Object> gauge = Duel::OwnPlayer().UiProfile()->TimeBombObject;
    for (const EEquipSlot slot : {EEquipSlot::Vehicle, EEquipSlot::Helmet}) {
        const bool isOnHelmet = slot == EEquipSlot::Helmet;
        duel().HitWith(WEAKENGUN, *duel().enemy, *duel().me, slot);
        duel().Run(0.5f);
        EXPECT_TRUE(gauge->IsActive());
        LoseVehicle();
        EXPECT_EQ(gauge->IsActive(), isOnHelmet);
        // Read after the loss of the vehicle, so that only damage from the bomb's explosion is
        // counted.
        const int32_t health = duel().me->hp;
        duel().Run(4);
        EXPECT_EQ(duel().me->hp < health, isOnHelmet);
        duel().KillMe();
        duel().Refresh();
    }
}

INSTANTIATE_TEST_SUITE_P(SlowDevice, OnFoot, testing::Values(Device{ETeam::B, 20}), Name);

// -- positions after an outage

class OnFootAfterOutage : public OnFoot {
protected:
    // Calls `run` for a vehicle that is lost before or during an outage, and for a session that is resumed or lost.
    void TryEachOutage(const std::function<void(bool isVehicleLostBefore, LocalConnection::SessionLost)>& run) {
        // Four rounds, each with refreshed fighters and a trace that names the combination.
        for (const bool isVehicleLostBefore : {true, false})
            for (const bool isSessionLost : {false, true}) {
                SCOPED_TRACE(Format("vehicle lost {0} the outage, session {1}", isVehicleLostBefore ? "before" : "in",
                                    isSessionLost ? "lost" : "resumed"));
                duel().Refresh();
                run(isVehicleLostBefore, isSessionLost);
            }
    }
    void StartOutage() {
        // Stops the client's connection first, then cuts it on the server's side, which would
        // otherwise go on waiting for reports.
        duel().home.connection->StartOutage();
        duel().home.servers.battles.peers.CutConnections();  // the server notices it and drives for the player
    }
    static constexpr float MAX_ERROR = 12;  // a vehicle covers this distance between two reports
};

TEST_P(OnFootAfterOutage, OthersSeePlayerInTheRightPlace) {
    TryEachOutage([&](bool isVehicleLostBefore, LocalConnection::SessionLost isSessionLost) {
        Duel::Fighter& me = *duel().me;
        // Unlike LoseVehicle, this doesn't check the client, which can't learn of a hit during the
        // outage.
        const auto loseVehicle = [&] {
            me.hp = Duel::FULL_HEALTH / 5;
            duel().Hit(CROSSBOW);
            duel().Run(1);
        };
        if (isVehicleLostBefore) loseVehicle();
        StartOutage();
        duel().Run(3);
        if (!isVehicleLostBefore) loseVehicle();
        // Taken from the server once the player is on foot. After 5 more seconds it must be
        // exactly the same, as no report can arrive to change it.
        const Vector2 place(me.x, me.z);
        duel().Run(5);
        EXPECT_EQ(Vector2(me.x, me.z), place) << "the server must not drive for players on foot";
        duel().home.connection->EndOutage(isSessionLost);
        duel().Run(3);
        EXPECT_TRUE(Duel::OwnPlayer().IsRunning);
        EXPECT_LT(duel().PlaceError(me), MAX_ERROR);
        duel().KillMe();
    });
}

// The second hit comes before the client has reported where it respawns the vehicle.
TEST_P(OnFootAfterOutage, OthersSeePlayerInTheRightPlaceWhoIsHitAtOnce) {
    duel().Refresh();
    StartOutage();
    duel().Run(5);
    duel().me->hp = Duel::FULL_HEALTH / 5;
    duel().Hit(CROSSBOW);
    duel().home.connection->EndOutage(LocalConnection::SESSION_LOST);
    // Just long enough for the connection to return. A longer run would let the client report its
    // place before the second hit.
    duel().Run(0.01f);
    // The health is set again, so that this hit also takes only the vehicle.
    duel().me->hp = Duel::FULL_HEALTH / 5;
    duel().Hit(CROSSBOW);
    duel().Run(3);
    EXPECT_TRUE(Duel::OwnPlayer().IsRunning);
    EXPECT_LT(duel().PlaceError(*duel().me), MAX_ERROR);
    duel().KillMe();
}

// The client waits for the end of the pull, and reports no position meanwhile.
TEST_P(OnFootAfterOutage, OthersSeePlayerInTheRightPlaceWhoHasPulledAnEnemy) {
    duel().Refresh();
    duel().PutEnemyAhead(150);
    duel().HitWith(HARPOON, *duel().me, *duel().enemy);
    // The outage begins half a second after the harpoon has hit, so that the client is still busy
    // with the pull.
    duel().Run(0.5f);
    StartOutage();
    duel().Run(8);
    duel().me->hp = Duel::FULL_HEALTH / 5;
    duel().Hit(CROSSBOW);
    duel().home.connection->EndOutage();
    duel().Run(3);
    EXPECT_TRUE(Duel::OwnPlayer().IsRunning);
    EXPECT_LT(duel().PlaceError(*duel().me), MAX_ERROR);
    duel().KillMe();
}

TEST_P(OnFootAfterOutage, PlayerSeesOthersInTheRightPlace) {
    TryEachOutage([&](bool isVehicleLostBefore, LocalConnection::SessionLost isSessionLost) {
        Duel::Fighter& enemy = *duel().enemy;
        const auto loseVehicle = [&] {
            enemy.hp = Duel::FULL_HEALTH / 5;
            duel().Hit(*duel().me, enemy);
        };
        duel().PutEnemyAhead(150);
        if (isVehicleLostBefore) loseVehicle();
        duel().Run(0.2f);
        StartOutage();
        duel().Run(0.2f);
        // Moves the enemy by 40 on the server while the client is cut off. The client can learn of
        // this place only after the outage.
        duel().Battle().FollowClient(enemy, {enemy.x + 40, enemy.z});  // the last report of its client
        if (!isVehicleLostBefore) loseVehicle();
        duel().Run(1);
        duel().home.connection->EndOutage(isSessionLost);
        duel().Run(3);
        EXPECT_TRUE(duel().PlayerOf(enemy)->IsRunning);
        // Stricter than MAX_ERROR, because the enemy's place doesn't depend on reports from this
        // client.
        EXPECT_LT(duel().PlaceError(enemy), 1);
        duel().Kill(*duel().me, enemy);
    });
}

ON_BOTH_TEAMS(OnFootAfterOutage);

}  // namespace
