// The badges over the participants, and the help that a mate on foot gets.
#include "display_world.h"
#include "game/ui/battle/ui_ingame_profile.h"

using CommonDefine::Team;

// A running battle with two mates and one enemy beside the own player. The last digits of their
// IDs, 2 for Tim and 3 for Dora, identify them in Help().
class BadgeWorld : public DisplayWorld {
public:
    BadgeWorld() {
        tim = Join(2002, "Turbo Tim", Team::TEAM);
        dora = Join(2003, "Dent Dora", Team::TEAM);
        ruth = Join(2004, "Ruth [00ff00]", Team::ENEMY);
        // The players have joined by now, so that there is somebody to make badges for.
        badges.CreateTeam();
        badges.CreateEnemy();
        badges.EndIntro();
        badges.Fight();
        Connect(EServerType::Battle);
        Run(0.1f);
    }
    // The state is used as an index into ".CAD", so 1 gives C, 2 gives A and 3 gives D. Tim's ID
    // 2002 leaves 2, so a charge that he gets and that is then aborted reads "C2A2". The messages
    // are taken out, so the next call tells just what came since.
    std::string Help() {  // what the server has heard: C charging, A aborted, D done, with the mate
        std::string told;
        for (const auto& one : Take<CPData_NotifyChargingHelpGauge>())
            told += std::string(1, ".CAD"[int(one.HelpGaugeState)]) + std::to_string(one.RequesterPID % 10);
        return told;
    }
    bool IsOffered(size_t slot) const { return badges.btnHelps[slot].root->IsActive(); }

    PanelIngameProfile& badges = PanelIngameProfile::Instance();
    Ref<NetworkPlayer> tim, dora, ruth;
};

TEST(Badges, BelongToTheirPlayers) {
    BadgeWorld world;
    EXPECT_EQ(world.badges.Get(DisplayWorld::OWN), world.badges.userProfile);
    // An ID that nobody has gives an empty reference.
    EXPECT_FALSE(world.badges.Get(77));
    const Ref<UIIngameProfile> enemy = world.badges.Get(world.ruth->ID);
    ASSERT_TRUE(enemy);
    // The brackets look like colour markup, but they are part of the name and must stay in it.
    EXPECT_EQ(Read(Named(enemy, "m_labelName")), "Ruth [00ff00]");
    enemy->PlayHPBar(40, 0.4f, true, false);
    EXPECT_FLOAT_EQ(enemy->m_hpBar->value, 0.4f);
    enemy->Death();
    EXPECT_FALSE(enemy->Host()->IsActive());

    const Ref<UIIngameProfile> mate = world.badges.Get(world.dora->ID);
    // A dead enemy's badge disappears, while a mate's remains, shows the killer mark and moves to
    // a new place.
    mate->Death();
    world.badges.TeamDeath(world.dora->ID);
    EXPECT_TRUE(mate->m_killer->IsActive());
    EXPECT_EQ(mate->_localPosition(), Vector3(422, -213, 0)) << "not on the thumb's buttons";
}

TEST(Badges, AShieldTakesThePlaceOfTheOwnHealth) {
    BadgeWorld world;
    const Ref<UIIngameProfile> own = world.badges.userProfile;
    own->ShowHPBar(true);
    own->EnableShieldIcon(true);
    EXPECT_FALSE(own->m_hpIcon->IsActive());
    // The bar is hidden by its transparency, so the check reads the tint and not whether the
    // object is active.
    EXPECT_FLOAT_EQ(own->m_hpBar->foreground->tint.a, 0);
    // The shield is emptied first and then broken; the second that follows leaves time for the
    // health to fade in again.
    own->SetShieldHP(0, 0, true);
    own->BreakShieldIcon();
    world.Run(1);
    EXPECT_TRUE(own->m_hpIcon->IsActive());
    EXPECT_GE(own->m_hpBar->foreground->tint.a, 1);
}

TEST(Help, IsGivenByHoldingTheButton) {
    BadgeWorld world;
    world.badges.SetHelper(*world.tim);
    world.badges.SetHelper(*world.dora);
    // Tim asks a second time while his button is already there, which must not give him another.
    world.badges.SetHelper(*world.tim);
    EXPECT_TRUE(world.IsOffered(0) && world.IsOffered(1));
    EXPECT_TRUE(world.hand.Hold(world.badges.btnHelps[0].button));
    EXPECT_FALSE(world.IsOffered(1)) << "one at a time";
    // Too short for a full charge, so the release aborts it: "C2A2".
    world.Run(1);
    world.hand.Release();
    EXPECT_TRUE(world.IsOffered(1));
    EXPECT_EQ(world.Help(), "C2A2");

    EXPECT_TRUE(world.hand.Hold(world.badges.btnHelps[0].button));
    // Long enough to finish. The result arrives while the button is still held, so the release
    // adds no message.
    world.Run(3.2f);
    EXPECT_EQ(world.Help(), "C2D2");
    world.hand.Release();
    EXPECT_EQ(world.Help(), "");
    // Tim has been helped and asks again. Slot 0 is Dora's by now, and slot 1 has to stay empty.
    world.badges.SetHelper(*world.tim);
    EXPECT_TRUE(world.IsOffered(0)) << "the other one has moved there";
    EXPECT_FALSE(world.IsOffered(1)) << "nobody is helped twice";
}

TEST(Help, EndsWithTheMatesDeath) {
    BadgeWorld world;
    world.badges.SetHelper(*world.tim);
    world.badges.SetHelper(*world.dora);
    EXPECT_TRUE(world.hand.Hold(world.badges.btnHelps[0].button));
    world.tim->IsDeath = true;
    // Longer than the 3.2 s that complete a charge elsewhere, so "A2" shows that the death ended
    // it and not a lack of time.
    world.Run(4);
    EXPECT_EQ(world.Help(), "C2A2");
    EXPECT_TRUE(world.IsOffered(0)) << "the other mate's button is back";
    // The finger is still down from the interrupted charge. It has to come up before a new hold
    // can begin.
    world.hand.Release();
    world.Run(0.1f);
    EXPECT_TRUE(world.hand.Hold(world.badges.btnHelps[0].button));
    world.Run(3.2f);
    // The same slot 0 now serves Dora, hence the 3.
    EXPECT_EQ(world.Help(), "C3D3");
}
