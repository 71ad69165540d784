// What the display shows as ready works at once, and what it shows as recharging doesn't work.
#include "tests/intentions/duel.h"

namespace {

// Compares what the buttons, gauges and the reload ring promise with what really happens. For
// weapons, the fixture listens to the messages that the client sends and counts each shot by
// whether the ring was visible at that moment. Shield and dodge are judged by the server's
// fighter, after a touch on their button. Repeated tries catch the moment when recharging ends.
class Ready : public DuelTest {
protected:
    void SetUp() override {
        DuelTest::SetUp();
        duel().home.connection->OnSent = [this](EProtocolID id) {
            // The ring is looked at while the message is being sent. Asking later could assign the
            // shot to the wrong side.
            if (id == CPData_NotifyFireInfo::DeclaredID) ++(IsReloadShown() ? m_shotsDuringReload : m_shotsAfterReload);
        };
    }
    // The callback refers to this fixture, so it must be gone before the fixture is destroyed.
    void TearDown() override { duel().home.connection->OnSent = {}; }

    // A ring in the middle of the screen shows that the weapon in the hand is being reloaded or taken out.
    bool IsReloadShown() { return duel().Buttons().m_reloadSprite->Host()->IsActive(); }
    // Taps until the ring is gone. Then the next touch must draw the weapon at once and fire.
    bool FiresOnlyAfterReload() {
        // Counts start anew for each weapon, since one test tries them all.
        m_shotsAfterReload = m_shotsDuringReload = 0;
        while (IsReloadShown()) {
            duel().Touch();
            duel().Run(0.1f);
            duel().Release();
            // Pauses of varying length let the taps hit different moments of the reload, also its
            // very end.
            duel().Run(0.05f * float(Random::Int(0, 4)));
        }
        if (m_shotsAfterReload == 0) {  // otherwise the last tap has fired, because the ring disappeared meanwhile
            duel().Touch();
            duel().Until([] { return Duel::HeldWeapon().state() == Weapon::State::SHOOTWAIT; }, 0.6f);
            // Weapons that fire while held need some time under the finger. The others are
            // released soon after being drawn.
            duel().Run(duel().FiresWhileHeld() ? 0.4f : 0.05f);
            duel().Release();
            duel().Run(0.1f);
        }
        return m_shotsAfterReload > 0 && m_shotsDuringReload == 0;
    }

private:
    int m_shotsAfterReload = 0, m_shotsDuringReload = 0;
};

TEST_P(Ready, WeaponFiresOnceReloadIsOver) {
    TryEachWeapon([this](Duel& duel) {
        duel.PutEnemyAhead(100);
        duel.EmptyMagazine();
        // A ring that doesn't appear within 12 seconds is a failure, as nothing would have been
        // tested.
        return duel.Until([&] { return IsReloadShown(); }, 12) && FiresOnlyAfterReload();
    });
}

TEST_P(Ready, WeaponTakenOutDuringReloadFiresOnceThatIsOver) {
    TryEachWeapon([this](Duel& duel) {
        duel.PutEnemyAhead(100);
        duel.EmptyMagazine();
        // Switches to the second weapon and back after a random time, so the reload is interrupted
        // at different stages.
        duel.TapWeapon(1);
        duel.Run(0.1f * float(Random::Int(1, 6)));
        duel.TapWeapon(0);
        duel.Until([] { return Duel::HeldWeapon().state() != Weapon::State::READY; }, 2);
        return FiresOnlyAfterReload();
    });
}

TEST_P(Ready, ShieldRisesOnceItsButtonIsEnabled) {
    const Ref<Button> button = duel().Buttons().m_shieldObject;
    // Reads the server's state before the finger is lifted, because the shield is up only while
    // the button is held.
    const auto holdRaisesShield = [&](float seconds) {
        duel().home.touch.Hold(button->Host());
        duel().Run(seconds);
        const bool isShieldUp = duel().me->isShieldUp;
        duel().home.touch.Release();
        duel().Run(0.2f);
        return isShieldUp;
    };
    ASSERT_TRUE(duel().Until([&] { return button->IsEnabled() && button->Host()->IsActive(); }, 30));
    // Uses the shield once, so that it has to recharge in the loop below.
    ASSERT_TRUE(holdRaisesShield(1));
    int tries = 0;
    // Ends with the first try for which the button was enabled. Until then gauge, server and touch
    // must all refuse; in the last try they must all agree that the shield is ready.
    for (bool wasEnabled = false; !wasEnabled && tries < 100; ++tries) {
        wasEnabled = button->IsEnabled();
        EXPECT_EQ(duel().Buttons().m_shieldGauge->Host()->IsActive(), !wasEnabled);
        EXPECT_EQ(duel().Battle().CanRaiseShield(*duel().me), wasEnabled) << tries;
        EXPECT_EQ(holdRaisesShield(0.1f), wasEnabled) << tries;
    }
    // More than 5 tries prove that there was a time of recharging, fewer than 100 that it ended.
    EXPECT_GT(tries, 5);
    EXPECT_LT(tries, 100);
}

TEST_P(Ready, DodgeWorksOnceItsButtonsAreEnabled) {
    const Ref<Button> buttons[] = {duel().Buttons().m_dodgeObjectL, duel().Buttons().m_dodgeObjectR};
    const auto tapStartsDodge = [&](int side) {
        // A dodge uses up some of the gauge, so a lower value on the server shows that it has
        // started.
        const float oldGauge = duel().me->dodgeGauge;
        duel().home.touch.Tap(buttons[side]->Host());
        duel().Run(0.05f);
        return duel().me->dodgeGauge < oldGauge;
    };
    int dodges = 0, refusals = 0;
    for (int i = 0; i < 100; ++i) {
        const int side = Duel::Vehicle().CurrPos().x > 0 ? 0 : 1;  // where there is room
        // Read before the tap, which itself can disable the button.
        const bool isEnabled = buttons[side]->IsEnabled();
        EXPECT_EQ(tapStartsDodge(side), isEnabled) << i << " gauge " << duel().me->dodgeGauge;
        ++(isEnabled ? dodges : refusals);
        duel().Run(0.1f * float(Random::Int(1, 4)));
    }
    // Both outcomes must have occurred several times, or one half of the rule would be untested.
    EXPECT_GT(dodges, 3);
    EXPECT_GT(refusals, 3);
}

ON_BOTH_TEAMS(Ready);

}  // namespace
