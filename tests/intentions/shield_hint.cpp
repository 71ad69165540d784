// A beginner who is hit for the first time is shown the shield's button, until the player raises the shield.
#include "tests/intentions/duel.h"

namespace {

// Checks when the tutorial box at the shield's button can be seen. The test lets others be hit
// first, then the player, and looks for a drawn widget below that box after each step. Then it
// raises the shield by touch, kills and revives the player, and hits again. The steps depend on
// their order, because what the player has learnt carries over from one to the next.
class ShieldHint : public DuelTest {
protected:
    const BtnEquip& Button() { return duel().Buttons().m_buttons.at(3); }
    bool IsHintShown() {
        const Ref<Object> hint = Button().root->Find("TutorialBox");
        // An active widget may still be faded out, so being active does not prove that anything is
        // seen.
        const auto isVisible = [](const Ref<Widget>& widget) { return widget->DrawnAlpha() > 0; };
        return hint && std::ranges::any_of(hint->AllBelow<Widget>(ONLY_SHOWN), isVisible);
    }
    void Hit(Duel::Fighter& attacker, Duel::Fighter& victim) {
        duel().Hit(attacker, victim);
        duel().Run(0.5f);
    }
};

TEST_P(ShieldHint, IsShownFromFirstHitUntilShieldIsRaised) {
    Duel::Fighter &me = *duel().me, &mate = *duel().mate, &enemy = *duel().enemy;
    ASSERT_EQ(Button().slot, EEquipSlot::Shield);
    EXPECT_FALSE(IsHintShown());
    duel().PutEnemyAhead(100);
    EXPECT_GT(duel().Shoot(), 0);
    Hit(mate, enemy);
    Hit(enemy, mate);
    EXPECT_FALSE(IsHintShown()) << "hits on others must not show the hint";
    Hit(enemy, me);
    EXPECT_TRUE(IsHintShown());
    EXPECT_GT(duel().Shoot(), 0);
    duel().Run(10);
    EXPECT_TRUE(IsHintShown()) << "the hint must appear until the player has used the shield";
    EXPECT_TRUE(duel().home.touch.Hold(Button().button));
    duel().Run(0.2f);
    EXPECT_TRUE(me.isShieldUp);
    EXPECT_FALSE(IsHintShown());
    duel().home.touch.Release();
    duel().KillMe();
    duel().Refresh();
    Hit(enemy, me);
    EXPECT_FALSE(IsHintShown()) << "the hint must not appear once the player knows the shield";
}

ON_BOTH_TEAMS(ShieldHint);

}  // namespace
