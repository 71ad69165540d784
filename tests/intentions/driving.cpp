// A dodge avoids shots that can be seen coming, and other devices show the vehicle where it is.
#include <cstdio>

#include "game/rules/positions.h"
#include "tests/intentions/duel.h"

namespace {

class Driving : public DuelTest {
protected:
    float m_lagSum = 0;  // distances between the shown and the real vehicle, summed over m_frames frames
    int m_frames = 0;
    static constexpr float FLIGHT_SECONDS = 0.3f, MISS_DISTANCE = 16;  // a shot misses if the vehicle moves this far
    Ref<Object> Button(bool isLeft) {
        return (isLeft ? duel().Buttons().m_dodgeObjectL : duel().Buttons().m_dodgeObjectR)->Host();
    }
    // Dodges. Returns the distance between the vehicle and the aimed point when the shot arrives.
    float Escape(float delay, bool isLeft) {
        const Vector2 aimedPoint(duel().me->x, duel().me->z);
        duel().Run(delay);
        EXPECT_TRUE(duel().home.touch.Tap(Button(isLeft)));
        duel().Run(FLIGHT_SECONDS - delay - 2 / 60.0f);
        return distance(aimedPoint, Vector2(duel().me->x, duel().me->z));
    }
};

TEST_P(Driving, DodgeAvoidsShotSeenComing) {
    Tries tries(0.85);  // some dodges start so late that a few may fail
    for (int attempt = 0; attempt < 24; ++attempt) {
        duel().Refresh();
        duel().PutEnemyAhead(150);
        duel().Run(0.1f * float(Random::Int(0, 10)));
        const bool isAiming = attempt % 3 == 0;
        if (isAiming) duel().Aim(), duel().Touch(), duel().Run(0.5f), duel().Release();
        const float delay = attempt % 2 ? 0.2f : 0.15f;
        tries.Add(Escape(delay, attempt % 4 < 2) > MISS_DISTANCE, Format("after {0:0.00} s", delay));
    }
}

TEST_P(Driving, DodgeGoesToSideOfPressedButton) {
    for (const bool isLeft : {true, false}) {
        duel().Refresh();
        duel().PutEnemyAhead(150);
        duel().AimAt(Duel::Vehicle().CurrPos() + Vector3(0, 20, 100));
        const float startX = Duel::Vehicle().CurrPos().x;
        duel().home.touch.Tap(Button(isLeft));
        duel().Run(0.6f);
        EXPECT_GT((Duel::Vehicle().CurrPos().x - startX) * (isLeft ? -1.0f : 1.0f), 40);
    }
}

// Each hit makes the vehicle step aside.
TEST_P(Driving, OthersSeeVehicleWhereItIsDuringManyHits) {
    duel().PutEnemyAhead(150);
    float greatestLag = 0;
    for (int hit = 0; hit < 40; ++hit) {
        duel().Hit(CROSSBOW);
        duel().Run(0.1f);
        const Vector3 shownAt = Utility::ConvertNetPos({duel().me->x, 0, duel().me->z}, duel().device.team == ETeam::B);
        const Vector3 actualAt = Duel::Vehicle().CurrPos();
        greatestLag = std::max(greatestLag, distance(Vector2(shownAt.x, shownAt.z), Vector2(actualAt.x, actualAt.z)));
    }
    EXPECT_LT(greatestLag, 30);
}

TEST_P(Driving, DustTrailsEnemyWhoDodges) {
    for (const int16_t side : {int16_t(1), int16_t(2)}) {
        duel().Refresh();
        duel().PutEnemyAhead(150);
        const Ref<NetworkPlayer> enemy = duel().PlayerOf(*duel().enemy);
        ASSERT_TRUE(duel().Battle().Dodge(*duel().enemy, side));
        duel().Run(0.1f);
        float offset = 0;  // from the vehicle to the dust
        for (const Ref<ParticleSystem>& dust : enemy->Host()->AllBelow<ParticleSystem>(ONLY_SHOWN))
            if (dust->Host()->ParentPointer()->name.starts_with("Dodge_"))
                offset = dust->Host()->Position().x - enemy->_position().x;
        EXPECT_GT(offset * (side == 1 ? 1.0f : -1.0f), 5) << side;
    }
}

TEST_P(Driving, DriverDoesNotSeeDustOfOwnWheels) {
    duel().KillAndRespawn(*duel().me);
    for (const Ref<ParticleSystem>& dust : Duel::OwnPlayer().Host()->AllBelow<ParticleSystem>(ONLY_SHOWN))
        EXPECT_FALSE(dust->Host()->ParentPointer()->name.starts_with("Dust_"));
}

// There the vehicle has no room, but the dodge is sent and uses the gauge.
TEST_P(Driving, DodgeCountsAtEdgeOfLane) {
    Tries tries;
    for (const bool isLeft : {true, false}) {
        duel().Refresh();
        const Ref<VehicleMoveArea> lane = LandManager::Instance().GetMoveArea(Duel::Vehicle().AreaName);
        Duel::Vehicle().SetPos({lane->GetRangeX(!isLeft), 0, lane->Center().z});
        const float gauge = duel().me->dodgeGauge;
        duel().home.touch.Tap(Button(isLeft));
        tries.Add(duel().Until([&] { return duel().me->dodgeGauge < gauge; }, 0.5f), isLeft ? "left" : "right");
    }
}

TEST_P(Driving, DodgeKeepsWeaponDrawn) {
    TryEachWeapon([isLeft = false, this](Duel& duel) mutable {
        if (duel.IsMelee()) return true;
        duel.PutEnemyAhead(150);
        duel.AimAt(duel.PlayerOf(*duel.enemy)->Character->BodyObject->Position());
        duel.Touch();
        duel.Until([] { return Duel::HeldWeapon().state() == Weapon::State::SHOOTWAIT; }, 3);
        TouchSimulator secondTouch;
        duel.me->dodgeGauge = 100;
        if (!secondTouch.Tap(Button(isLeft = !isLeft))) return false;
        duel.Run(0.6f);
        if (Duel::HeldWeapon().state() != Weapon::State::SHOOTWAIT && !duel.FiresWhileHeld()) return false;
        const int32_t oldHealth = duel.enemy->hp;
        duel.Aim();
        duel.Run(0.3f);
        duel.Release();
        return duel.Until([&] { return duel.enemy->hp < oldHealth; }, 2);
    });
}

// The enemy copies the player's movements, OFFSET units away. So the client shows the enemy's vehicle just as other
// devices show the player's.
TEST_P(Driving, OtherPlayersSeeVehicleWhereItIs) {
    constexpr float OFFSET = 200;
    Tries tries;
    const Duel::Fighter& me = *duel().me;
    Duel::Fighter& enemy = *duel().enemy;
    const float offsetZ = me.team == ETeam::A ? OFFSET : -OFFSET,
                frameSeconds = 1.0f / float(duel().device.framesPerSecond);
    const auto letEnemyCopyPlayer = [&](float seconds, const std::string& name) {
        for (float elapsed = 0; elapsed < seconds; elapsed += frameSeconds) {
            duel().Run(frameSeconds);
            if (enemy.x != me.x || enemy.z != me.z + offsetZ) duel().Battle().Move(enemy, me.x, me.z + offsetZ);
            const Vector3 shownAt = duel().PlayerOf(enemy)->Vehicle->CurrPos(), actualAt = Duel::Vehicle().CurrPos();
            const float lag = distance(Vector2(shownAt.x, shownAt.z - OFFSET), Vector2(actualAt.x, actualAt.z));
            m_lagSum += lag, ++m_frames;
            tries.Add(lag < 9, name);
        }
        if (std::getenv("MEASURE")) std::printf("%s: %.1f units behind\n", name.c_str(), m_lagSum / float(m_frames));
        m_lagSum = m_frames = 0;
    };
    duel().PutEnemyAhead(150);
    letEnemyCopyPlayer(30, "driving");
    for (int attempt = 0; attempt < 8; ++attempt) {
        duel().Aim();
        duel().Touch();
        letEnemyCopyPlayer(2, "aiming");
        duel().Release();
        letEnemyCopyPlayer(3, "driving on");
    }
}

TEST_P(Driving, OtherPlayersSeeWreckWhereItIs) {
    Tries tries;
    for (const float seconds : {0.05f, 0.15f}) {
        duel().Refresh();
        duel().PutEnemyAhead(150);
        duel().home.touch.Tap(Button(Duel::Vehicle().CurrPos().x > 0));
        duel().Run(seconds);
        duel().me->hp = duel().me->maxHP / 5;
        duel().Hit(CROSSBOW);
        duel().Run(1.5f);
        tries.Add(Duel::OwnPlayer().IsRunning && duel().PlaceError(*duel().me) < 12,
                  Format("wrecked after {0:0.00} s", seconds));
        duel().KillMe();
    }
    duel().Refresh();
}

TEST_P(Driving, PlayerCanDodgeAfterOutage) {
    const Ref<::Button> button = duel().Buttons().m_dodgeObjectL;
    const auto canDodge = [&] { return button->IsEnabled(); };
    // The gauge fills up during a long outage. If the session is lost, the client shows it as full at once.
    for (const auto& [seconds, isSessionLost] : {std::pair(10.0f, false), {0.1f, true}}) {
        while (duel().Until(canDodge, 1)) duel().home.touch.Tap(button->Host());
        duel().home.connection->StartOutage();
        duel().Run(seconds);
        duel().home.connection->EndOutage(isSessionLost);
        EXPECT_TRUE(duel().Until(canDodge, 2)) << seconds;
        EXPECT_TRUE(duel().Battle().CanDodge(*duel().me)) << seconds;
    }
}

// The server tells a returning client that all others respawn, which puts their vehicles into their lanes.
TEST_P(Driving, OthersStandWhereTheyAreAfterLostSession) {
    duel().PutEnemyAhead(150);
    duel().home.connection->StartOutage();
    duel().Run(1);
    duel().home.connection->EndOutage(LocalConnection::SESSION_LOST);
    duel().Run(1.5f);
    EXPECT_LT(duel().PlaceError(*duel().enemy), 5);
}

ON_BOTH_TEAMS(Driving);

}  // namespace
