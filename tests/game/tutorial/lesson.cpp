// The first lesson, from the flight around the own rider to the lobby.
#include "tests/game/tutorial/lesson_world.h"

#include "game/battle/camera/camera_manager.h"
#include "game/battle/rider/character_object.h"
#include "game/net/quelto_network.h"
#include "game/tutorial/tutorial_manager.h"
#include "game/ui/framework/panel_common_popup.h"
#include "game/ui/framework/ui_popup_panel_manager.h"
#include "game/vehicle/vehicle_object.h"
#include "game/weapons/weapon.h"

namespace {

using Steps = std::vector<int>;

// Somebody who knows nothing, and does what the screen says.
class Newcomer {
public:
    explicit Newcomer(LessonWorld& where) : m_lesson(where) {}
    void Step() {
        const Ref<PanelTutorial> overlay = m_lesson.Overlay();
        if (!overlay) return;
        const ActionButtons::Buttons& buttons = m_lesson.Display().buttons;
        // The first dodge box is answered with the right button and the second with the left one.
        if (m_lesson.IsShown(overlay->m_dodge1MsgBox.objBox)) Tap(buttons.m_dodgeObjectR->Host());
        if (m_lesson.IsShown(overlay->m_dodge2MsgBox.objBox)) Tap(buttons.m_dodgeObjectL->Host());
        // The button being visible isn't enough; it is tapped while the lesson has hung its
        // TutorialBox on it.
        if (const Ref<Object> axe = buttons.m_buttons[1].root; m_lesson.IsShown(axe) && axe->Find("TutorialBox"))
            Tap(buttons.m_buttons[1].button);
        // The thumb goes down once when it is wanted. It comes up when it is no longer wanted and
        // the message is either TutorialMsg2 or gone; under any other message it stays down.
        const bool isOnTarget = m_lesson.Message() == Texts::Translate("TutorialMsg2");
        if (!m_isHolding && m_lesson.IsThumbWanted()) {
            m_lesson.Touch();
            m_isHolding = true;
        } else if (m_isHolding && !m_lesson.IsThumbWanted() && (isOnTarget || m_lesson.Message().empty())) {
            m_lesson.hand.Release();
            m_isHolding = false;
        }
    }

private:
    void Tap(const Ref<Object>& button) { m_lesson.hand.Tap(button); }
    LessonWorld& m_lesson;
    // Without it, each Step would touch again while the thumb is wanted.
    bool m_isHolding = false;
};

TEST(Lesson, LeadsWhoeverDoesWhatTheScreenSaysIntoTheLobby) {
    LessonWorld lesson;
    lesson.Run(1);
    Look(*lesson.world, "lesson-00-intro");
    ASSERT_TRUE(lesson.Begin());
    Newcomer newcomer(lesson);
    std::vector<std::string> told;
    std::vector<int> recorded;
    // Until repeats the function until it returns true or the limit of 120 is reached, in which
    // case isHome is false.
    const bool isHome = lesson.Until(
        [&] {
            // A message is noted when it differs from the last one noted, so one that stays for
            // many rounds is listed once, and one that returns after another is listed again.
            if (const std::string now = lesson.Message(); !now.empty() && (told.empty() || told.back() != now)) {
                told.push_back(now);
                // A short wait before the picture, since the message has only just changed.
                lesson.Run(0.3f);
                Look(*lesson.world, Format("lesson-{0:00}", int(told.size())));
            }
            newcomer.Step();
            // Collected in every round. The exact comparison below needs each step to be handed
            // out once and in order.
            for (const int step : lesson.Recorded()) recorded.push_back(step);
            return lesson.world->SceneName() == "main";
        },
        120);
    // A failure prints the last message, which shows where the lesson got stuck.
    EXPECT_TRUE(isHome) << (told.empty() ? "nothing was told" : told.back());
    EXPECT_EQ(recorded, (Steps{0, 1, 2, 3}));
    EXPECT_TRUE(AccountManager::Instance().CompletedTutorial());
    // Checks that each text was shown at some time, not in which order.
    for (const char* term : {"TutorialMsg4", "TutorialMsg8", "TutorialMsg16", "TutorialMsg3", "TutorialMsg17",
                             "TutorialMsg18", "TutorialMsg12", "TutorialMsg13", "TutorialMsg11"})
        EXPECT_TRUE(std::ranges::count(told, Texts::Translate(term))) << term;
}

}  // namespace
