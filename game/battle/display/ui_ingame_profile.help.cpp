// Shows on a player's badge how far the player has helped a teammate, or has been helped.
#include <algorithm>

#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/player/network_player.h"
#include "game/foundation/for_a_while.h"
#include "game/managers/network/quelto_network.h"
#include "game/rules/battle_times.h"

using CommonDefine::HELP_SECONDS;

void UIIngameProfile::PlayHPAcquire() {
    if (PtcsHelpAcquireEffect && !PtcsHelpAcquireEffect->IsPlaying()) Restart("acquire", CoAcquire());
}

Routine UIIngameProfile::CoAcquire() {
    const ScopeExit hide([this] { Show(HelpAcquireEffect, false); });
    Show(HelpAcquireEffect);
    PtcsHelpAcquireEffect->Play();
    while (PtcsHelpAcquireEffect && PtcsHelpAcquireEffect->IsPlaying()) co_await NextFrame();
}

void UIIngameProfile::PlayHelp(Ref<NetworkPlayer> other, Receiver isReceiver, std::function<void(float)> update,
                               std::function<void()> done) {
    if (!other) return;
    labelHelpTeam->SetTerm(isReceiver ? "IngameProfileHelp" : "IngameProfileHelpTeam", Literal(other->Name));
    if (!isReceiver) {
        Restart("help", CoHelp(other, std::move(update), std::move(done)));
        return;
    }
    Stop("acquire");  // otherwise CoAcquire would hide the effect that CoHelped shows
    Restart("helped", CoHelped());
    if (done) done();
}

void UIIngameProfile::ShowHelpGauge(float share) {
    Show(objHelpTeamGauge, share < 1);
    if (sliderHelpTeamBar) sliderHelpTeamBar->SetValue(share);
}

// Only shows the progress: the server reports when the help is complete.
Routine UIIngameProfile::CoHelped() {
    const ScopeExit hide([this] {
        ShowHelpGauge(1);
        if (PtcsHelpAcquireEffect) PtcsHelpAcquireEffect->Stop();
        Show(HelpAcquireEffect, false);
    });
    Show(HelpAcquireEffect);
    for (float time = 0; time < HELP_SECONDS; time += WorldClock().delta) {
        ShowHelpGauge(time / HELP_SECONDS);
        if (PtcsHelpAcquireEffect && !PtcsHelpAcquireEffect->IsPlaying()) PtcsHelpAcquireEffect->Play();
        co_await NextFrame();
    }
}

Routine UIIngameProfile::CoHelp(Ref<NetworkPlayer> helped, std::function<void(float)> update,
                                std::function<void()> done) {
    const ScopeExit hide([this] { ShowHelpGauge(1); });
    const double start = WorldClock().now;
    for (float share = 0; share < 1;) {
        if (!helped || helped->IsDeath) co_return;  // PanelIngameProfile::CheckHelp notifies the server
        share = std::min(float(WorldClock().now - start) / HELP_SECONDS, 1.f);
        ShowHelpGauge(share);
        if (update) update(share);
        if (share < 1) co_await NextFrame();
    }
    if (done) done();
    QueltoNetwork::Instance().HelpReq(helped->ID, EHelpGaugeState::Complete);
}

void UIIngameProfile::StopHelp(Receiver isReceiver, AtOnce) { Stop(isReceiver ? "helped" : "help"); }
