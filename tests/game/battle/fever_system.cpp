/*
 * Checks the gauge that gathers fever points, sorts them into tiers and drains with time. The
 * fixture sets small round tables, indexed by tier, so that expected values can be worked out by
 * hand.
 */
#include "game/battle/fever_system.h"

#include <gtest/gtest.h>

#include "world/world.h"

namespace {

class FeverGauge : public testing::Test {
protected:
    FeverGauge() {
        const Ref<Object> host = Object::Create("fever");
        gauge = host->Add<FeverSystem>();
        gauge->oneAddPoint = {10, 20, 30};
        gauge->feverTerm = {0, 100, 300};
        gauge->decreaseGaugeInSecond = {10, 10, 50};
        gauge->feverBonusScore = {0, 0.5f, 1};
    }
    // FeverGauge() is a fraction of the top threshold of 300.
    float Points() { return gauge->FeverGauge() * 300; }
    World world;
    Ref<FeverSystem> gauge;
};

TEST_F(FeverGauge, TiersBeginAtTheirThresholds) {
    const std::pair<float, int> cases[] = {{50, 0}, {100, 1}, {299, 1}, {1000, 2}};
    for (const auto& [points, tier] : cases) EXPECT_EQ(gauge->PointToFever(points), tier) << points;
}

TEST_F(FeverGauge, DecreasesOverTimeUnlessPaused) {
    gauge->AddFeverPoint(50);
    // UpdateTime takes the clock's time, not a step: from 0 to 2 the lowest tier loses 2 * 10 of
    // its 50 points.
    gauge->UpdateTime(2);
    EXPECT_FLOAT_EQ(Points(), 30);
    gauge->AddFeverPoint(20);
    gauge->SetFeverGageHold(true);
    for (float now = 2; now < 10; now += 0.02f) gauge->UpdateTime(now);
    EXPECT_NEAR(Points(), 50, 0.5f);
    gauge->SetFeverGageHold(false);
    gauge->UpdateTime(11);
    EXPECT_NEAR(Points(), 40, 0.5f);
    gauge->UpdateTime(200);
    EXPECT_FLOAT_EQ(Points(), 0);
    EXPECT_EQ(gauge->CurrentFever(), 0);
}

TEST_F(FeverGauge, BonusSecondsExtendTheTopTier) {
    gauge->AddMaxFeverTimeUp(2);
    // At tier 1 one addition gives 20 points, and 290 + 20 passes 300. The top tier drains 50 a
    // second, so 2 bonus seconds are worth 100: the gauge fills to 400 and lasts 400 / 50 = 8 s.
    gauge->SetFever(1, 290);
    gauge->AddFeverPoint();
    EXPECT_TRUE(gauge->IsMaxFever());
    EXPECT_FLOAT_EQ(Points(), 400);
    EXPECT_FLOAT_EQ(gauge->FeverRemainTime(), 8);
    gauge->AddFeverPoint(1000);
    EXPECT_FLOAT_EQ(Points(), 400);
}

}  // namespace
