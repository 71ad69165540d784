// A participant's badge: help that he gives and gets.
#include <algorithm>

#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/player/network_player.h"
#include "game/foundation/frame_routines.h"
#include "game/managers/network/quelto_network.h"

static constexpr float HELP_SECONDS = 3;

void UIIngameProfile::PlayHPAcquire() {
    if (!PtcsHelpAcquireEffect || PtcsHelpAcquireEffect->IsPlaying()) return;
    Show(HelpAcquireEffect);
    PtcsHelpAcquireEffect->Play();
    Restart("PlayHPAcquire",
            Utility::coParticleSystemPlay(PtcsHelpAcquireEffect, [this] { Show(HelpAcquireEffect, false); }));
}

void UIIngameProfile::PlayHelp(Ref<NetworkPlayer> helper, bool isReceiver, std::function<void(float)> update,
                               std::function<void()> done) {
    if (!helper) return;
    Show(objHelpTeamGauge);
    labelHelpTeam->SetTerm(isReceiver ? "IngameProfileHelp" : "IngameProfileHelpTeam", Literal(helper->Name));
    if (sliderHelpTeamBar) sliderHelpTeamBar->SetValue(0);
    if (!isReceiver) {
        Restart("help", CoHelp(helper, std::move(update), std::move(done)));
        return;
    }
    Stop("PlayHPAcquire");  // it would hide the particles
    Show(HelpAcquireEffect);
    if (PtcsHelpAcquireEffect) Restart("PlayPtcsLooping", PlayPtcsLooping());
    Restart("helpTeamUpdate", CoHelpTeamUpdate());
    if (done) done();
}

Routine UIIngameProfile::PlayPtcsLooping() {
    while (true) {
        PtcsHelpAcquireEffect->Stop();
        PtcsHelpAcquireEffect->Play();
        co_await Seconds(PtcsHelpAcquireEffect->duration);
    }
}

// He only sees how far it is: the server tells when it is done.
Routine UIIngameProfile::CoHelpTeamUpdate() {
    for (float time = 0; time < HELP_SECONDS; time += GameTime().delta) {
        if (sliderHelpTeamBar) sliderHelpTeamBar->SetValue(time / HELP_SECONDS);
        co_await NextFrame();
    }
    Show(objHelpTeamGauge, false);
}

Routine UIIngameProfile::CoHelp(Ref<NetworkPlayer> helped, std::function<void(float)> update,
                                std::function<void()> done) {
    const double start = GameTime().now;
    for (float share = 0; share < 1; co_await NextFrame()) {
        if (!helped || helped->IsDeath) co_return;  // whoever holds the button tells the server
        share = std::min(float(GameTime().now - start) / HELP_SECONDS, 1.f);
        if (sliderHelpTeamBar) sliderHelpTeamBar->SetValue(share);
        if (update) update(share);
        if (share >= 1) break;
    }
    Show(objHelpTeamGauge, false);
    if (done) done();
    QueltoNetwork::Instance().HelpReq(helped->ID, EHelpGaugeState::Complete);
}

void UIIngameProfile::StopHelp(bool isReceiver, bool) {
    Show(objHelpTeamGauge, false);
    if (!isReceiver) return Stop("help");
    Stop("PlayPtcsLooping");
    Stop("helpTeamUpdate");
    if (PtcsHelpAcquireEffect) PtcsHelpAcquireEffect->Stop();
}
