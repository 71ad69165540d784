// The cloud above a victim of the hammer shows how close the lightning is.
#include "game/battle/weapons/thrown/shock_cloud.h"
#include "render/effects.h"
#include "tests/intentions/duel.h"

namespace {
using Fighter = Duel::Fighter;

// Measures the width of the drawn cloud to see how the hammer's hits add up. Each further hit must
// widen it until the fourth binds the victim and removes the cloud, whoever of the two teams
// attacks. A second test stops after three hits and checks that the count is forgotten with the
// cloud. MeanWidth lets time pass in the duel while it measures, so it also adds to the time
// between hits.
class ThunderCloud : public DuelTest {
protected:
    float Width() {  // of the cloud as it is drawn; 0 if there is none
        float width = 0;
        for (const Ref<ShockCloud>& cloud : duel().home.world->All<ShockCloud>())
            for (const Ref<ParticleSystem>& puffs : cloud->Host()->AllBelow<ParticleSystem>(ONLY_SHOWN))
                if (puffs->IsPlaying()) width = std::max(width, puffs->WorldBounds().size.x);
        return width;
    }
    float MeanWidth() {  // over two seconds, because the puffs are random
        constexpr int COUNT = 20;
        float sum = 0;
        for (int i = 0; i < COUNT; ++i) {
            duel().Run(0.1f);
            sum += Width();
        }
        return sum / COUNT;
    }
};

TEST_P(ThunderCloud, GrowsWithEachHitUntilLightningStrikes) {
    Fighter &me = *duel().me, &mate = *duel().mate, &enemy = *duel().enemy;
    const std::tuple<const char*, Fighter*, Fighter*> cases[] = {{"I hit", &me, &enemy},
                                                                 {"a teammate hits", &mate, &enemy},
                                                                 {"I am hit", &enemy, &me},
                                                                 {"a teammate is hit", &enemy, &mate}};
    for (const auto& [name, attacker, victim] : cases) {
        SCOPED_TRACE(name);
        duel().Refresh();
        EXPECT_EQ(Width(), 0);
        const Ref<NetworkPlayer> player = duel().PlayerOf(*victim);
        float width = 0;
        for (int hit = 1; hit <= 3; ++hit) {
            duel().HitWith(MJOLLNIR, *attacker, *victim);
            duel().Run(1);
            const float newWidth = MeanWidth();
            // The first hit must give a cloud wider than 5, later ones at least 5 percent more
            // than before. If the first measures 10, the second must exceed 10.5.
            EXPECT_GT(newWidth, std::max(5.0f, width * 1.05f)) << "after hit " << hit;
            EXPECT_FALSE(player->IsFetter());
            width = newWidth;
        }
        duel().HitWith(MJOLLNIR, *attacker, *victim);
        // Both must be true at the same moment: the victim is bound and the cloud is gone.
        EXPECT_TRUE(duel().Until([&] { return player->IsFetter() && Width() == 0; }, 1));
        EXPECT_TRUE(duel().Until([&] { return !player->IsFetter(); }, 4));
    }
}

TEST_P(ThunderCloud, DisappearsWhenNoFurtherHitFollows) {
    Fighter &me = *duel().me, &enemy = *duel().enemy;
    // One hit fewer than the lightning needs.
    for (int hit = 0; hit < 3; ++hit) duel().HitWith(MJOLLNIR, me, enemy);
    duel().Run(1);
    const float fullWidth = MeanWidth();
    EXPECT_TRUE(duel().Until([&] { return Width() == 0; }, 8));
    duel().HitWith(MJOLLNIR, me, enemy);
    duel().Run(1);
    const float newWidth = MeanWidth();
    EXPECT_GT(newWidth, 0);
    // A single new hit must look clearly smaller than three. If the full cloud was 20 wide, the
    // new one must stay below 14.
    EXPECT_LT(newWidth, fullWidth * 0.7f) << "the count must begin again";
    EXPECT_FALSE(duel().PlayerOf(enemy)->IsFetter());
}

ON_BOTH_TEAMS(ThunderCloud);

}  // namespace
