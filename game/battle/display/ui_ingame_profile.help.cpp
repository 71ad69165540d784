// Shows on a player's badge the progress of helping a teammate, or of being helped.
#include <algorithm>

#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/player/network_player.h"
#include "game/foundation/for_a_while.h"
#include "game/managers/network/quelto_network.h"
#include "game/rules/battle_times.h"

using CommonDefine::HELP_SECONDS;

void UIIngameProfile::PlayHPAcquire() {
    // Calls during a running effect are ignored, so frequent pickups don't restart it.
    // CoPlayHelpEffect relies on the null check made here.
    if (PtcsHelpAcquireEffect && !PtcsHelpAcquireEffect->IsPlaying()) Restart("acquire", CoPlayHelpEffect());
}

Routine UIIngameProfile::CoPlayHelpEffect() {
    // Runs on a normal end and also when the routine is stopped or replaced, so the effect can't
    // stay visible.
    const ScopeExit hideHelp([this] { Show(HelpAcquireEffect, false); });
    Show(HelpAcquireEffect);
    PtcsHelpAcquireEffect->Play();
    while (PtcsHelpAcquireEffect && PtcsHelpAcquireEffect->IsPlaying()) co_await NextFrame();
}

void UIIngameProfile::PlayHelp(Ref<NetworkPlayer> partner, Receiver isReceiver, std::function<void(float)> onProgress,
                               std::function<void()> onDone) {
    // Without a partner nothing starts, and neither callback is called.
    if (!partner) return;
    labelHelpTeam->SetTerm(isReceiver ? "IngameProfileHelp" : "IngameProfileHelpTeam", EscapeText(partner->Name));
    if (!isReceiver) {
        Restart("help", CoHelp(partner, std::move(onProgress), std::move(onDone)));
        return;
    }
    Stop("acquire");  // otherwise it would hide the effect that CoShowHelpReceived shows
    Restart("helped", CoShowHelpReceived());
    // For the receiver onDone runs at once, not when the help is complete, and onProgress is never
    // called.
    if (onDone) onDone();
}

void UIIngameProfile::ShowHelpGauge(float progress) {
    // A progress of 1 hides the gauge, which is why both routines clean up with ShowHelpGauge(1).
    Show(objHelpTeamGauge, progress < 1);
    if (sliderHelpTeamBar) sliderHelpTeamBar->SetValue(progress);
}

// Only shows the progress: the server reports when the help is complete.
Routine UIIngameProfile::CoShowHelpReceived() {
    const ScopeExit hideHelp([this] {
        ShowHelpGauge(1);
        if (PtcsHelpAcquireEffect) PtcsHelpAcquireEffect->Stop();
        Show(HelpAcquireEffect, false);
    });
    Show(HelpAcquireEffect);
    for (float time = 0; time < HELP_SECONDS; time += WorldClock().delta) {
        ShowHelpGauge(time / HELP_SECONDS);
        if (PtcsHelpAcquireEffect) PtcsHelpAcquireEffect->Play();  // without a pause: only begins again if it has ended
        co_await NextFrame();
    }
}

Routine UIIngameProfile::CoHelp(Ref<NetworkPlayer> helpedPlayer, std::function<void(float)> onProgress,
                                std::function<void()> onDone) {
    const ScopeExit hideHelp([this] { ShowHelpGauge(1); });
    const double start = WorldClock().now;
    for (float progress = 0; progress < 1;) {
        // Checked again after each wait, because the player may die or vanish between frames.
        // Leaving here skips both onDone and the request for completion.
        if (!helpedPlayer || helpedPlayer->IsDeath) co_return;  // PanelIngameProfile::StepHelp notifies the server
        // Measured from the start time and capped, so a long frame still ends at exactly 1, which
        // hides the gauge and ends the loop.
        progress = std::min(float(WorldClock().now - start) / HELP_SECONDS, 1.f);
        ShowHelpGauge(progress);
        if (onProgress) onProgress(progress);
        // There is no wait after the final step, so helpedPlayer is still the one checked above
        // when its ID is read below.
        if (progress < 1) co_await NextFrame();
    }
    if (onDone) onDone();
    QueltoNetwork::Instance().HelpReq(helpedPlayer->ID, EHelpGaugeState::Complete);
}

// The role picks the routine, so a player who helps and is being helped can have one stopped
// without the other. The routine's cleanup hides the gauge.
void UIIngameProfile::StopHelp(Receiver isReceiver, AtOnce) { Stop(isReceiver ? "helped" : "help"); }
