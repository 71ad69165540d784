// The first lesson with its scene and models, played by simulated touches.
//
//     LessonWorld lesson({0});  // step 0, shooting, is completed
//     ASSERT_TRUE(lesson.UntilPlayable());
//     lesson.touch.Tap(lesson.Display().buttons...);
#pragma once
#include "core/flag.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/tutorial/panel_tutorial.h"
#include "game/managers/state/account_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/screens/prefab_manager.h"
#include "tests/game/built_content.h"
#include "tests/game/lobby_world.h"
#include "tests/game/look.h"
#include "tests/game/models.h"
#include "ui/interface.h"
#include "ui/testing.h"
#include "ui/texts.h"
#include "world/screen.h"

// Sets up a logged-in account, loads the tutorial scene and lets a test play it by simulated
// touches. The constructor fixes the order: language and interface first, then models, login and
// completed steps, and the scene last. Tests let time pass with Until or Run, read progress from
// the overlay's message boxes and tick marks, and take recorded steps from the sent messages.
// Newcomer reads the same overlay and answers it through the lesson's touch simulator. Its Step
// makes one decision from the current screen, so it has to be called repeatedly while the lesson
// runs.
class LessonWorld : public LastingContent, public LobbyWorld {
public:
    using WithModels = Flag<struct WithModelsTag>;
    static constexpr WithModels NO_MODELS = false;
    // A test without models passes NO_MODELS, which skips the installed bundles. Step numbers in
    // completedSteps start at 0.
    explicit LessonWorld(const std::vector<int>& completedSteps = {}, WithModels hasModels = true) {
        if (const char* language = std::getenv("LOOK_LANGUAGE")) (void)Texts::SetLanguage(language);
        Interface::Attach(*world);
        if (hasModels) AddInstalledBundles(BuiltContent::Folder(), device.folder);
        LogIn();
        for (const int step : completedSteps) AccountManager::Instance().SetTutorial(step, true);
        // Drops what login and the completed steps have sent, so that TakeRecordedSteps reports
        // just the steps of the lesson itself.
        line->sentMessages.clear();
        world->LoadScene("tutorial");
        Step();
    }
    // Runs the lesson until `isDone` returns true or the time is over. Game time stops while models load.
    bool Until(const std::function<bool()>& isDone, float seconds) { return UntilWithModels(*this, isDone, seconds); }
    // The condition is never true, so the lesson runs for the whole time and the result of Until
    // carries no information.
    void Run(float seconds) {
        Until([] { return false; }, seconds);
    }
    bool UntilPlayable() {  // waits until the intro is over
        return Until([this] { return bool(Overlay()); }, 30);
    }

    // Empty until the intro is over, which is what UntilPlayable waits for. Callers have to check
    // it before use.
    Ref<PanelTutorial> Overlay() const { return PrefabManager::Shown<PanelTutorial>(); }
    PanelIngame& Display() const { return *GameManager::Instance().PanelIngameUI(); }
    // Numbers start at 0. A number past the end of the list throws instead of reading invalid
    // memory.
    NetworkPlayer& Enemy(size_t number) const { return *GameManager::Instance().EnemyList.at(number); }

    // A badge under an inactive parent counts as hidden, even if it is active itself.
    static bool HasVisibleBadge(const NetworkPlayer& player) {
        const Ref<UIIngameProfile> badge = PanelIngameProfile::Instance().GetProfile(player.ID);
        return badge && badge->_activeInHierarchy();
    }

    // -- messages and recorded steps
    static bool IsShown(const Ref<Object>& object) { return object && object->IsActive(); }
    std::string Message() const {  // empty if no message is shown
        const Ref<PanelTutorial> overlay = Overlay();
        return overlay && IsShown(overlay->m_MsgBox.objBox) ? Read(overlay->m_MsgBox.labelText->Host()) : "";
    }
    // Compares with the translation of the term, so the test works in whichever language
    // LOOK_LANGUAGE selects.
    bool UntilMessage(const char* term, float seconds = 15) {
        return Until([=, this] { return Message() == Texts::Translate(term); }, seconds);
    }
    bool AsksForTouch() const { return Overlay() && IsShown(Overlay()->m_tuochMsgBox.objBox); }
    // Puts the finger down without lifting it. The touch lasts until touch.Release is called.
    void Touch() { touch.Touch({Screen::Width() * 0.5f, Screen::Height() * 0.4f}); }
    int CountTickMarks() const {
        int ticks = 0;
        if (Overlay())
            for (const auto& mark : Overlay()->m_checkPoint) ticks += IsShown(mark.objOn);
        return ticks;
    }
    std::vector<int> TakeRecordedSteps() {  // steps sent to the server since the last call
        std::vector<int> steps;
        for (const auto& step : Take<CPData_NotifyTutorialStep>()) steps.push_back(step.Step);
        return steps;
    }

    TouchSimulator touch;
};

// A new player who follows the instructions on the screen.
class Newcomer {
public:
    explicit Newcomer(LessonWorld& lesson) : m_lesson(lesson) {}
    // Does nothing before the overlay appears. Dodge and axe hints are answered by a tap each time
    // they are seen, while the aiming touch is held across calls.
    void Step() {
        const Ref<PanelTutorial> overlay = m_lesson.Overlay();
        if (!overlay) return;
        const ActionButtons::ButtonWidgets& buttons = m_lesson.Display().buttons;
        if (m_lesson.IsShown(overlay->m_dodge1MsgBox.objBox)) Tap(buttons.m_dodgeObjectR->Host());
        if (m_lesson.IsShown(overlay->m_dodge2MsgBox.objBox)) Tap(buttons.m_dodgeObjectL->Host());
        if (const Ref<Object> axe = buttons.m_buttons[1].root; m_lesson.IsShown(axe) && axe->Find("TutorialBox"))
            Tap(buttons.m_buttons[1].button);
        const bool isOnTarget = m_lesson.Message() == Texts::Translate("TutorialMsg2");
        if (!m_isTouching && m_lesson.AsksForTouch()) {
            m_lesson.Touch();
            m_isTouching = true;
        } else if (m_isTouching && !m_lesson.AsksForTouch() && (isOnTarget || m_lesson.Message().empty())) {
            m_lesson.touch.Release();
            m_isTouching = false;
        }
    }
    // Without clearing the flag, Step would believe that the finger is still down and would not
    // answer the next request for a touch.
    void LoseTouch() {  // call it after a phone call, which has ended the touch
        m_lesson.touch.Release();
        m_isTouching = false;
    }

private:
    void Tap(const Ref<Object>& button) { m_lesson.touch.Tap(button); }
    // The lesson must outlive the newcomer, which holds just a reference.
    LessonWorld& m_lesson;
    bool m_isTouching = false;
};
