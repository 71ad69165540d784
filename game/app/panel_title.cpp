/*
 * Shows which state PhaseTitle has reached and opens the scene after the title. OnWake starts
 * loading that scene's assets early, while the servers are still being asked. PhaseTitle calls
 * PlayState when its state changes, and CONNECTED starts the routine that opens the scene. Both
 * places load the tutorial flag and choose between lobby and tutorial by it.
 */
#include "game/app/panel_title.h"

#include "core/text.h"
#include "game/app/exception_handler.h"
#include "game/app/next_scene.h"
#include "game/managers/state/account_manager.h"
#include "game/screens/screenshots.h"
#include "platform/assets/bundle.h"
#include "world/world.h"

COMPONENT(PanelTitle, MonoBehaviourObject)

void PanelTitle::OnWake() {
    World::Current().clock.step = 0.02f;  // seconds per physics step
    ExceptionHandler::Instance();
    AccountManager& account = AccountManager::Instance();
    account.LoadTutorial();
    // The next scene, while the player waits for the server.
    if (account.CompletedTutorial())
        LoadAhead({"UI/PanelBattle", "UI/PanelOutgameTop", "UI/PanelOutgameBottom", "main"});
    else
        LoadAhead({"UI/PanelIngame", "UI/PanelIngameIntro", "UI/PanelDeath", "UI/PanelTutorial", "Prefab/Character01",
                   "tutorial"});
}

void PanelTitle::PlayState(PhaseTitle::State state) {
    labelTempState->SetText(NameOf(state));
    Screenshots::OnScreenOpened("PanelTitle_" + NameOf(state));
    if (state != PhaseTitle::State::CONNECTED) return;
    AccountManager& account = AccountManager::Instance();
    account.LoadTutorial();
    Start(CoLoading(account.CompletedTutorial() ? "main" : "tutorial"));
}

Routine PanelTitle::CoLoading(std::string scene) {
    co_await NextFrame();
    co_await OpenScene(this, scene);
}

void PanelTitle::StateProgress(PhaseTitle::State state) {
    // States count from 0, so the current one is included by adding 1. With a totalState of 12,
    // state 2 gives 3/12, shown as 25%.
    const float progress = float(int(state) + 1) / totalState;
    labelProgress->SetText(Format("{0}%", ToInt(progress * 100)));
    sprProgress->SetAmount(progress);
}

void PanelTitle::SetNetworkState(const std::string& text) {
    // A running effect would otherwise change this text at its next step and clear it at its end.
    Stop("EffectNetworkState");
    labelState->SetText(text);
}

RoutineHandle PanelTitle::PlayNetworkState(float duration, const std::string& text, bool isBlinking) {
    StopAll();
    labelState->SetText(text);
    return text.empty() ? RoutineHandle() : Start("EffectNetworkState", EffectNetworkState(duration, isBlinking));
}

// Takes its text from the label, so the caller must set that first. A step lasts 0.25 seconds.
// With dots, "Wait" grows to "Wait...", and the fourth step restores "Wait".
Routine PanelTitle::EffectNetworkState(float duration, bool isBlinking) {
    const std::string origin = labelState->text;
    const double end = WorldClock().now + duration;
    for (int dotCount = 0; WorldClock().now < end;) {
        if (dotCount >= 3) {
            labelState->SetText(origin);
            dotCount = 0;
        } else if (isBlinking) {
            labelState->SetAlpha(1 - labelState->tint.a);
        } else {
            labelState->SetText(labelState->text + ".");
            ++dotCount;
        }
        co_await Seconds(0.25f);
    }
    labelState->SetText("");
}
