// The first lesson, from the camera's flight around the player to the lobby.
#include "tests/game/battle/tutorial/lesson_world.h"

#include "game/battle/camera/camera_manager.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/tutorial/tutorial_manager.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/weapon.h"
#include "game/managers/network/quelto_network.h"
#include "game/screens/panel_common_popup.h"
#include "game/screens/ui_popup_panel_manager.h"

namespace {

using Steps = std::vector<int>;

// Plays the whole lesson with a newcomer who does what he is told, and notes on the way what is
// shown and sent. The notes are compared after the lobby has opened, because messages, dodges and
// dead enemies can't be seen any more by then.
TEST(Tutorial, LeadsToTheLobbyWhenInstructionsAreFollowed) {
    LessonWorld lesson;
    lesson.Run(1);
    Look(*lesson.world, "lesson-00-intro");
    ASSERT_TRUE(lesson.UntilPlayable());
    Newcomer newcomer(lesson);
    std::vector<std::string> messages;
    std::vector<int> recordedSteps;
    std::string dodges;  // directions in which the lesson asks to dodge: R or L
    std::set<int64_t> deadEnemies, deadEnemiesWithBadge;
    const bool isInLobby = lesson.Until(
        [&] {
            // A message stays for many frames but is noted once, when it differs from the last
            // one. If it returns after another message, it is noted again.
            if (const std::string message = lesson.Message();
                !message.empty() && (messages.empty() || messages.back() != message)) {
                messages.push_back(message);
                lesson.Run(0.3f);
                Look(*lesson.world, Format("lesson-{0:00}", int(messages.size())));
            }
            // Adds a letter when the side changes, so a box that stays visible counts once: R, R,
            // L becomes "RL". A third request would make "RLR" and fail the test.
            if (const Ref<PanelTutorial> overlay = lesson.Overlay())
                for (const auto& [box, side] :
                     {std::pair(overlay->m_dodge1MsgBox.objBox, 'R'), {overlay->m_dodge2MsgBox.objBox, 'L'}})
                    if (lesson.IsShown(box) && !dodges.ends_with(side)) dodges += side;
            // The newcomer acts after the screen was read, so a message that his action removes
            // has already been noted.
            newcomer.Step();
            // Dead enemies can stay in the list for many frames. The sets count them once by their
            // ID.
            for (const Ref<NetworkPlayer>& enemy : GameManager::Instance().EnemyList)
                if (enemy->IsDeath) {
                    deadEnemies.insert(enemy->ID);
                    if (lesson.HasVisibleBadge(*enemy)) deadEnemiesWithBadge.insert(enemy->ID);
                }
            // Steps are appended as they come, so the comparison with 0, 1, 2, 3 also fails if one
            // is sent twice or in another order.
            for (const int step : lesson.TakeRecordedSteps()) recordedSteps.push_back(step);
            return lesson.world->SceneName() == "main";
        },
        120);
    EXPECT_TRUE(isInLobby) << (messages.empty() ? "no message was shown" : messages.back());
    EXPECT_EQ(recordedSteps, (Steps{0, 1, 2, 3}));
    EXPECT_EQ(dodges, "RL") << "the player must dodge as the messages say";
    EXPECT_EQ(deadEnemies.size(), 2u);
    EXPECT_TRUE(deadEnemiesWithBadge.empty());
    // Reports for PanelBattle are left out, and the rest must come in the order of the lesson.
    std::vector<EClientPos> parts;
    for (const auto& position : lesson.Take<CPData_NotifyClientPosInfo4LS>())
        if (position.Pos != EClientPos::PanelBattle) parts.push_back(position.Pos);
    EXPECT_EQ(parts, (std::vector{EClientPos::TutorialTwoShot, EClientPos::TutorialEscape, EClientPos::TutorialDodge,
                                  EClientPos::TutorialAxe, EClientPos::TutorialShield}));
    EXPECT_TRUE(AccountManager::Instance().CompletedTutorial());
    for (const char* term : {"TutorialMsg4", "TutorialMsg8", "TutorialMsg16", "TutorialMsg3", "TutorialMsg17",
                             "TutorialMsg18", "TutorialMsg12", "TutorialMsg13", "TutorialMsg11"})
        EXPECT_TRUE(std::ranges::count(messages, Texts::Translate(term))) << term;
}

TEST(Tutorial, EndsAtOnceWhenItIsSkipped) {
    LessonWorld lesson({0, 2});
    ASSERT_TRUE(lesson.UntilPlayable());
    EXPECT_FALSE(QueltoNetwork::Instance().IsInit()) << "the lesson must not wait for a server";
    // Steps 0 and 2 are already complete, so skipping has to send just 1 and 3.
    ASSERT_TRUE(lesson.touch.Tap(lesson.Overlay()->m_objSkip));
    EXPECT_EQ(lesson.TakeRecordedSteps(), (Steps{1, 3})) << "completed steps must not be sent again";
    lesson.Run(1);
    EXPECT_EQ(lesson.world->SceneName(), "main");
    EXPECT_TRUE(QueltoNetwork::Instance().IsInit());
    lesson.Restart();
    // The progress is loaded again after the restart, so the lesson must still count as completed
    // then.
    AccountManager::Instance().LoadTutorial();
    EXPECT_TRUE(AccountManager::Instance().CompletedTutorial());
}

TEST(Tutorial, ContinuesWithTheFirstUnfinishedStep) {
    // A case starts at the first gap, not after the last completed step. With 0, 1 and 3
    // completed, the lesson begins with step 2 and sends nothing else, since 3 is already known.
    struct {
        Steps completedSteps;
        const char* firstMessage;
        size_t opponentCount;  // number of opponents at the first message
        Steps recordedSteps;   // steps that are sent to the server until the lobby opens
    } const cases[] = {{{0}, "TutorialMsg17", 1, {1, 2, 3}},
                       {{0, 1}, "TutorialMsg12", 1, {2, 3}},
                       {{0, 2}, "TutorialMsg17", 0, {1, 3}},
                       {{0, 1, 2}, "TutorialMsg11", 0, {3}},
                       {{0, 1, 3}, "TutorialMsg12", 1, {2}}};
    for (const auto& test : cases) {
        // The last completed step is added because messages repeat: the two cases with
        // TutorialMsg17 become TutorialMsg170 and TutorialMsg172.
        SCOPED_TRACE(test.firstMessage + std::to_string(test.completedSteps.back()));
        LessonWorld lesson(test.completedSteps);
        ASSERT_TRUE(lesson.UntilPlayable());
        EXPECT_TRUE(lesson.Until([&] { return !lesson.Message().empty(); }, 10));
        EXPECT_EQ(lesson.Message(), Texts::Translate(test.firstMessage));
        size_t opponentCount = 0;
        // The list can hold opponents that are still hidden. Adding the flag counts those that are
        // active.
        for (const Ref<NetworkPlayer>& enemy : GameManager::Instance().EnemyList) opponentCount += enemy->_activeSelf();
        EXPECT_EQ(opponentCount, test.opponentCount);
        Newcomer newcomer(lesson);
        // The comma lets the newcomer act first and then returns whether the lobby is open.
        EXPECT_TRUE(lesson.Until([&] { return newcomer.Step(), lesson.world->SceneName() == "main"; }, 60));
        EXPECT_EQ(lesson.TakeRecordedSteps(), test.recordedSteps);
    }
}

TEST(Tutorial, ExplainsShotsThatAreReleasedTooEarlyOrMiss) {
    LessonWorld lesson;
    ASSERT_TRUE(lesson.UntilPlayable() && lesson.UntilMessage("TutorialMsg4"));
    // A touch of 0.05 seconds is too short for a shot, so the lesson must explain this and ask for
    // a new touch.
    lesson.Touch();
    lesson.Run(0.05f);
    lesson.touch.Release();
    EXPECT_EQ(lesson.Message(), Texts::Translate("TutorialMsg5"));
    EXPECT_TRUE(lesson.AsksForTouch());

    // Moves the aim to the side and back.
    const Vector2 middle(Screen::Width() * 0.5f, Screen::Height() * 0.4f);
    lesson.touch.Touch(middle);
    ASSERT_TRUE(lesson.UntilMessage("TutorialMsg2"));
    // Drags the aim by a hundredth of the screen's width at a time, at most about 0.4 of it, and
    // stops as soon as the message says that the aim is off.
    for (float offset = 0; offset < 0.4f && lesson.Message() != Texts::Translate("TutorialMsg6"); offset += 0.01f) {
        lesson.touch.MoveTo(middle + Vector2(offset * Screen::Width(), 0));
        lesson.Run(0.05f);
    }
    EXPECT_EQ(lesson.Message(), Texts::Translate("TutorialMsg6"));
    lesson.Run(0.3f);  // the view turns on, since a shot could still touch the opponent's vehicle
    Look(*lesson.world, "lesson-off-target");
    lesson.touch.Release();
    ASSERT_TRUE(lesson.UntilMessage("TutorialMsg7"));
    EXPECT_EQ(lesson.CountTickMarks(), 0);
    // The finger is back in the middle but the view is still turned, so the aim is off from the
    // start. The drag below therefore goes the opposite way.
    lesson.touch.Touch(middle);
    ASSERT_TRUE(lesson.UntilMessage("TutorialMsg6"));
    for (float offset = 0; offset < 0.4f && lesson.Message() != Texts::Translate("TutorialMsg2"); offset += 0.01f) {
        lesson.touch.MoveTo(middle - Vector2(offset * Screen::Width(), 0));
        lesson.Run(0.05f);
    }
    lesson.touch.Release();
    EXPECT_TRUE(lesson.UntilMessage("TutorialMsg8"));
    EXPECT_EQ(lesson.CountTickMarks(), 1);
}

// The praise for dodging is replaced at once, but its time of one second still hides the box.
TEST(Tutorial, MessageIsHiddenWhenTheTimeOfTheOneBeforeIsOver) {
    LessonWorld lesson({0});
    ASSERT_TRUE(lesson.UntilPlayable());
    Newcomer newcomer(lesson);
    const std::string message = Texts::Translate("TutorialMsg12");
    // The newcomer acts only until the message appears. After that nobody follows it, so it can
    // disappear only because of time.
    ASSERT_TRUE(lesson.Until([&] { return lesson.Message() == message || (newcomer.Step(), false); }, 30));
    // After 0.8 seconds the time of one second is not over yet; after 0.4 more, at 1.2, it is.
    lesson.Run(0.8f);
    EXPECT_EQ(lesson.Message(), message);
    lesson.Run(0.4f);
    EXPECT_EQ(lesson.Message(), "");
}

// Begins the part of the lesson with the axe.
static bool TakeAxe(LessonWorld& lesson) {
    // Each part is tried only if the one before succeeded, since a tap makes sense only after the
    // message that asks for it.
    const bool hasAxe = lesson.UntilPlayable() && lesson.UntilMessage("TutorialMsg12") &&
                        lesson.touch.Tap(lesson.Display().buttons.m_buttons[1].button) &&
                        lesson.UntilMessage("TutorialMsg13");
    lesson.Run(2);
    return hasAxe;
}

TEST(Tutorial, PlayerRushesOnlyDuringATouch) {
    LessonWorld lesson({0, 1});
    ASSERT_TRUE(TakeAxe(lesson));
    // Releases without letting time pass, which must count as too short and must not start a rush.
    lesson.Touch();
    lesson.touch.Release();
    EXPECT_EQ(lesson.Message(), Texts::Translate("TutorialMsg5"));
    lesson.Run(4);
    EXPECT_EQ(lesson.Message(), "") << "the message must disappear when it is no longer too soon";
    const Ref<NetworkPlayer> me = GameManager::Instance().Player;
    const auto distance = [&] { return length(lesson.Enemy(1)._position() - me->_position()); };
    // Measured before the touch, so that one second of rushing can be compared with it: the player
    // must come more than 40 closer.
    const float oldDistance = distance();
    lesson.Touch();
    lesson.Run(1);
    EXPECT_EQ(me->State(), CommonDefine::eState::RUSH);
    EXPECT_EQ(me->RushTarget, Ref<NetworkPlayer>(&lesson.Enemy(1)));
    EXPECT_LT(distance(), oldDistance - 40);
    Look(*lesson.world, "lesson-charge");
    // The wind effect is steady on the way, and flickers right in front of the enemy.
    const auto isWindy = [] {
        return CameraManager::Instance().LastScreenEffect() != CommonDefine::eScreenEffect::NONE;
    };
    ASSERT_TRUE(lesson.Until([&] { return distance() < 70; }, 5));
    std::string wind;
    // Reads the effect before each of six steps. Both patterns are right, because the first frame
    // can fall on either half of the flicker.
    for (int frame = 0; frame < 6; ++frame, lesson.Step()) wind += isWindy() ? '1' : '0';
    EXPECT_TRUE(wind == "101010" || wind == "010101") << wind;
    lesson.touch.Release();
    lesson.Run(0.1f);
    EXPECT_EQ(me->State(), CommonDefine::eState::IDLE);
    // Measured again after the release. If the rush went on, the distance would change by far more
    // than 5 in a second.
    const float idleDistance = distance();
    lesson.Run(1);
    EXPECT_NEAR(distance(), idleDistance, 5);

    // The third hit kills; a fourth has no effect.
    lesson.Touch();
    ASSERT_TRUE(lesson.Until([&] { return lesson.Enemy(1).IsDeath; }, 20));
    EXPECT_EQ(lesson.CountTickMarks(), 1);
    lesson.Run(1);
    EXPECT_FALSE(lesson.AsksForTouch()) << "the request must disappear when the rush is over";
    Look(*lesson.world, "lesson-wreck");
    EXPECT_FALSE(isWindy() || CameraManager::Instance().radiaBlur->IsEnabled());
    // Reports one more hit on the opponent who is already dead. The lesson must still go on to its
    // next message.
    TutorialManager::Instance().CheckMeleeAttack(0, &lesson.Enemy(1));
    EXPECT_TRUE(lesson.UntilMessage("TutorialMsg11"));
}

// During the pause the vehicle drives along its lane. The view turns by up to 30°.
TEST(Tutorial, PlayerHitsAfterAPauseByDraggingTheViewToTheOpponent) {
    LessonWorld lesson({0, 1});
    ASSERT_TRUE(TakeAxe(lesson));
    lesson.Touch();
    lesson.Run(1);
    lesson.touch.Release();
    float widestAngle = 0;
    // Returns false in every step, so Until runs for the full 300 seconds and the widest angle of
    // the whole pause is found.
    const auto measureAngle = [&] {
        const Vector3 way = lesson.Enemy(1)._position() - CameraManager::Instance().CamTrans()->Position();
        // The height is left out, and the angle is taken from the fixed z axis, so it doesn't
        // depend on where the view points. An opponent 50 to the side and 100 ahead is at about
        // 27°, within reach; 60 to the side gives 31°, which is too far.
        widestAngle = std::max(widestAngle, std::abs(SignedAngle({0, 0, 1}, {way.x, 0, way.z}, {0, 1, 0})));
        return false;
    };
    lesson.Until(measureAngle, 300);
    EXPECT_LT(widestAngle, 30) << "the opponent must stay in reach";
    Look(*lesson.world, "lesson-pause");
    const auto degreesToOpponent = [&] {
        const Ref<Object> camera = CameraManager::Instance().CamTrans();
        return SignedAngle(camera->Forward(), lesson.Enemy(1)._position() - camera->Position(), {0, 1, 0});
    };
    Vector2 finger(Screen::Width() * 0.5f, Screen::Height() * 0.4f);
    lesson.touch.Touch(finger);
    EXPECT_TRUE(lesson.Until(
        [&] {
            // Moves the finger by as much as the angle says, but by at most 2 per step: 10° gives
            // 2, and 0.5° gives 0.5. The drag thus slows down near the opponent instead of
            // swinging past him.
            finger.x += std::clamp(degreesToOpponent(), -2.f, 2.f);
            lesson.touch.MoveTo(finger);
            return lesson.Enemy(1).IsDeath;
        },
        20));
}

TEST(Tutorial, ReturnsToTheLobbyUnfinishedIfModelsAreMissing) {
    LessonWorld lesson({}, LessonWorld::NO_MODELS);
    const auto notice = [] { return PrefabManager::Shown<PanelCommonPopup>(); };
    // Waits for the notice for at most 7200 steps and stops as soon as it is shown.
    for (int i = 0; i < 60 * 120 && !notice(); ++i) lesson.Step();
    ASSERT_TRUE(notice());
    ASSERT_TRUE(lesson.touch.Tap(FindByField(notice(), "m_CenterOkBtn")));
    lesson.Step();
    EXPECT_EQ(lesson.world->SceneName(), "main");
    // Not even the first step may count as completed, so the lesson can be started again from the
    // beginning.
    EXPECT_FALSE(AccountManager::Instance().CompletedTutorial(0));
}

TEST(Tutorial, OverlayShowsMessagesAndCheckMarks) {
    LessonWorld lesson({0, 1});
    ASSERT_TRUE(lesson.UntilPlayable());
    // The overlay is driven directly from here on, without a newcomer who could change its
    // messages.
    PanelTutorial& overlay = *lesson.Overlay();
    overlay.MsgBox(true, "Honk!");
    overlay.MsgBox(false);
    EXPECT_EQ(lesson.Message(), "");
    overlay.MsgBox(true, "");
    EXPECT_EQ(lesson.Message(), "Honk!") << "the old text must stay if there is no new one";
    overlay.SetCheckPoint(3, PanelTutorial::TICKED);
    EXPECT_EQ(lesson.CountTickMarks(), 0) << "there must be only two tick marks";
    // Ticking number 2 shows both marks at once. Taking back number 1 then leaves one, and
    // DisableCheckPoint removes the rest.
    overlay.SetCheckPoint(2, PanelTutorial::TICKED);
    EXPECT_EQ(lesson.CountTickMarks(), 2);
    overlay.SetCheckPoint(1, PanelTutorial::UNTICKED);
    EXPECT_EQ(lesson.CountTickMarks(), 1);
    overlay.DisableCheckPoint();
    EXPECT_EQ(lesson.CountTickMarks(), 0);

    // The message can be shown next to an enemy, or at the screen's edge if the enemy is off the screen.
    lesson.Run(5);  // the enemy has arrived
    const auto x = [&] { return overlay.m_MsgBox.objBox->Position().x; };
    overlay.SetEnemy(&lesson.Enemy(1));
    overlay.SetTargetPosition();
    EXPECT_NEAR(x(), 0, 0.2f);
    // Puts the vehicle far to the side. SetTargetPosition is called again after the move, and the
    // box must leave the middle for the right.
    lesson.Enemy(1).Vehicle->SetPos({900, 0, -200});
    lesson.Run(0.1f);
    overlay.SetTargetPosition();
    EXPECT_GT(x(), 1);
}

// DamageToShield simulates an enemy's attacks.
TEST(Tutorial, ShieldBreaksAfterThreeHits) {
    LessonWorld lesson({0, 1});
    ASSERT_TRUE(lesson.UntilPlayable());
    TutorialManager& manager = TutorialManager::Instance();
    manager.Start(manager.DamageToShield());
    // The buttons are enabled by hand before the shield's button is held, because the test starts
    // the attacks itself instead of playing up to them.
    lesson.Display().EnableTutorialUI(true);
    lesson.Run(1);
    EXPECT_TRUE(lesson.touch.Hold(lesson.Display().buttons.m_buttons[3].button));
    const Ref<NetworkPlayer> me = GameManager::Instance().Player;
    lesson.Run(1.5f);
    // The finger is not lifted, so the end of the shield must come from the hits. It has to last
    // 1.5 seconds and break within the next 4.
    EXPECT_TRUE(me->IsShield);
    EXPECT_TRUE(lesson.Until([&] { return !me->IsShield; }, 4));
}

// The lesson itself needs no server; only the lobby does.
TEST(Tutorial, CanBeFinishedAfterTheConnectionIsLost) {
    // Only the last step is left, so the lesson is short.
    LessonWorld lesson({0, 1, 2});
    ASSERT_TRUE(lesson.UntilPlayable());
    lesson.line->OfflineServerHandler();
    lesson.line->LeaveServerHandler();
    lesson.Run(0.5f);
    ASSERT_TRUE(PrefabManager::Shown<PanelCommonPopup>());
    // Nobody plays or closes the popup here, yet the lesson must end by itself within 30 seconds.
    // It leads to the title, as the lobby can't be used without a connection.
    EXPECT_TRUE(lesson.Until([&] { return lesson.world->SceneName() != "tutorial"; }, 30));
    EXPECT_EQ(lesson.world->SceneName(), "title");
}

}  // namespace
