// The hint at the shield's button.
#include "game/battle/player/network_player.h"
#include "game/battle/tutorial/tutorial_shield.h"
#include "game/battle/weapons/weapon.h"
#include "io/preferences.h"
#include "tests/game/battle/tutorial/lesson_world.h"

namespace {

TEST(ShieldHint, ComesWithTheFirstHitAndGoesWhenTheShieldIsRaised) {
    LessonWorld lesson({0, 1});
    ASSERT_TRUE(lesson.Begin());
    const Ref<NetworkPlayer> me = GameManager::Instance().Player;
    lesson.Display().EnableTutorialUI(true, false, false);
    const BtnEquip& shield = lesson.Display().buttons.m_buttons[3];
    ASSERT_EQ(shield.slot, EEquipSlot::Shield);
    EXPECT_FALSE(shield.root->Find("TutorialBox"));
    ASSERT_TRUE(me->actionHitDamageForTutorial);
    me->actionHitDamageForTutorial(me->ID);
    EXPECT_TRUE(shield.root->Find("TutorialBox"));
    EXPECT_FALSE(me->actionHitDamageForTutorial) << "once is enough";
    lesson.Run(1);
    Look(*lesson.world, "hint-shield");
    EXPECT_FALSE(TutorialShield::IsCompleteTutorialShield());

    EXPECT_TRUE(lesson.hand.Hold(shield.button));
    lesson.Run(0.1f);
    EXPECT_TRUE(me->IsShield);
    EXPECT_FALSE(shield.root->Find("TutorialBox"));
    EXPECT_EQ(Preferences::GetText("TUTO_SHIELD"), "yes");
}

TEST(ShieldHint, LeavesThoseAloneWhoKnowIt) {
    LessonWorld lesson({0, 1, 2});
    Preferences::Set("TUTO_SHIELD", "long ago");
    ASSERT_TRUE(lesson.Begin());
    EXPECT_FALSE(GameManager::Instance().Player->Host()->Get<TutorialShield>());
}

}  // namespace
