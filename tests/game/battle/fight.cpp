// One shot at the enemy and the server's answer; the dodge buttons.
#include "core/text.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/net/protocol/battle_messages.h"
#include "tests/game/battle/battle_world.h"
#include "tests/game/look.h"

namespace {

// The display has a dodge button on the left and one on the right.
TEST(DodgeButtons, LeftAndRightAlwaysLookTheSame) {
    BattleWorld battle;
    PanelIngameProfile& badges = PanelIngameProfile::Instance();
    badges.CreateTeam(), badges.EndIntro(), badges.Fight();  // without a badge, the gauges would stay full
    const auto& buttons = battle.Battle().PanelIngameUI()->buttons;
    // Puts a button's whole state into one text, with the gauges rounded to two decimals, so that
    // both sides can be compared at once and different looks counted.
    const auto describe = [&](const Ref<Button>& button, const Ref<Sprite>& cooldownGauge, const Ref<Sprite>& gauge) {
        return Format("{0} {1} {2} {3:0.00} {4:0.00}", button->Host()->IsActive(), button->IsEnabled(),
                      cooldownGauge->Host()->IsActive(), cooldownGauge->amount, gauge->amount);
    };
    std::set<std::string> looks;
    // The 70 rounds of 0.1 s cover a tap on the right button after 0.5 s, a death after 1.1 s and
    // the return after 5.1 s. The left button must follow at each stage though it is never tapped.
    for (int i = 0; i < 70; ++i) {
        if (i == 5) {
            EXPECT_TRUE(battle.touch.Tap(buttons.m_dodgeObjectR->Host()));
        }
        const std::string look = describe(buttons.m_dodgeObjectL, buttons.m_dodgeCooltimeGaugeL, buttons.m_dodgeGaugeL);
        EXPECT_EQ(describe(buttons.m_dodgeObjectR, buttons.m_dodgeCooltimeGaugeR, buttons.m_dodgeGaugeR), look) << i;
        looks.insert(look);
        battle.Run(0.1f);
        if (i == 10) battle.DeliverHP(*battle.me, 0, EBattlePlayerState::Dead);
        if (i == 50) battle.DeliverHP(*battle.me, 800, EBattlePlayerState::Rebirth);
    }
    EXPECT_GT(looks.size(), 3u) << "the button must rest and fill again";
}

TEST(DodgeButtons, HideTheirCooldownDuringAStun) {
    BattleWorld battle;
    const auto& buttons = battle.Battle().PanelIngameUI()->buttons;
    EXPECT_TRUE(battle.touch.Tap(buttons.m_dodgeObjectL->Host()));
    battle.Run(0.1f);
    EXPECT_TRUE(buttons.m_dodgeCooltimeGaugeL->Host()->IsActive());
    // The stun starts while the cooldown is still shown, so the gauge has to give way to the stun
    // within 0.1 s.
    battle.me->StartStun(NetworkPlayer::KEEPS_MOVING, battle.enemy->ID, 2000);
    battle.Run(0.1f);
    EXPECT_FALSE(buttons.m_dodgeCooltimeGaugeL->Host()->IsActive());
    battle.Run(3);
    EXPECT_TRUE(buttons.m_dodgeObjectL->IsEnabled());
}

TEST(Fight, HitIsReportedAndOnlyTheServerReducesHealth) {
    BattleWorld battle;
    Look(*battle.world, "fight");
    const int32_t oldHealth = battle.enemy->CharHP.HP;
    battle.ShootAt(battle.enemy->Character->BodyObject->Position());
    battle.Run(0.2f);
    Look(*battle.world, "shot");
    // One second in all gives the shot time to arrive and be reported.
    battle.Run(0.8f);
    const auto hits = battle.Take<CPData_NotifyHitInfo>();
    ASSERT_EQ(hits.size(), 1u);
    EXPECT_EQ(hits[0].VictimPID, battle.enemy->ID);
    // The hit is reported but the health waits for the server; the message below is what lowers it
    // by 100.
    EXPECT_EQ(battle.enemy->CharHP.HP, oldHealth);
    battle.DeliverHP(*battle.enemy, oldHealth - 100);
    EXPECT_EQ(battle.enemy->CharHP.HP, oldHealth - 100);
}

}  // namespace
