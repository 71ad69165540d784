// The help buttons: holding one for three seconds helps a teammate who has lost the vehicle.
#include <algorithm>

#include "game/battle/display/battle_view.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/foundation/frame_routines.h"
#include "game/foundation/sound_switch.h"
#include "game/kit/names.h"
#include "game/managers/network/quelto_network.h"
#include "game/presentation/sound/audio_clip_manager.h"
#include "game/presentation/sound/audio_mixer_manager.h"

// -- offering help

bool PanelIngameProfile::IsInHelp(const NetworkPlayer& mate) const {
    // The cast only serves to build a Ref that can be compared with the stored ones. The player is
    // not changed here.
    const Ref<NetworkPlayer> player(const_cast<NetworkPlayer*>(&mate));
    const Ref<NetworkPlayer> localPlayer = BattleView::LocalPlayer();
    // A teammate counts as taken while a slot offers help, and also once CompleteHelp has entered
    // the player in the local HelpList.
    return std::ranges::count(m_helpers, player, &HelpOffer::mate) > 0 ||
           (localPlayer && std::ranges::count(localPlayer->HelpList, player) > 0);
}

void PanelIngameProfile::SetHelper(NetworkPlayer& mate) {
    // While a button is held, the next teammate waits: tapping a second button would end the first help.
    if (IsInHelp(mate) || std::ranges::count(m_helpers, true, &HelpOffer::isPressed) > 0) return;
    const auto freeSlot = std::ranges::find_if(m_helpers, [](const HelpOffer& slot) { return !slot.mate; });
    // If both slots are taken, the request is dropped and not queued. The teammate gets a button
    // only when SetHelper is called again.
    if (freeSlot == m_helpers.end()) return;
    *freeSlot = {&mate, false};
    ShowHelpButton(size_t(freeSlot - m_helpers.begin()));
}

void PanelIngameProfile::ShowHelpButton(size_t slot) {
    if (slot >= btnHelps.size()) return;
    btnHelps[slot].gauge->SetAmount(0);
    ShowShortenedName(btnHelps[slot].labelName, m_helpers[slot].mate->Name);
    ActiveHelpButton(btnHelps[slot], true);
}

void PanelIngameProfile::ActiveHelpButton(ButtonHelp& button, bool on) {
    // Only a button that was hidden starts its idle clip and its call for help. Showing it again
    // changes nothing.
    const bool wasShown = button.root && button.root->IsActiveSelf();
    Show(button.root, on);
    if (!on || wasShown) return;
    Utility::Replay(button.arm, "idle");
    // The offer may end during this second, so the button is checked again before the voice plays.
    // The lambda refers to an element of btnHelps, so that vector must not be resized meanwhile.
    Start(After(1, [this, &button] {
        if (!button.root || !button.root->IsActive()) return;
        if (button.sound) button.sound->Stop();
        PlayHelpVoice(button, "VOX_HELP");
    }));
}

void PanelIngameProfile::PlayHelpVoice(ButtonHelp& button, const char* bank) {
    if (!button.sound || !IsSoundOn()) return;
    AudioMixerManager::Instance().SettingMixer(button.sound, AudioMixerType::Background);
    button.sound->clip = AudioClipManager::Get(bank);
    button.sound->Play();
}

// -- holding a button

void PanelIngameProfile::PressHelp(size_t slot, bool isDown) {
    HelpOffer& offer = m_helpers[slot];
    // Ignores repeated events and events for a free slot. If EndHelp frees the slot while the
    // finger is still down, the later release finds no teammate and sends no second abort.
    if (!offer.mate || offer.isPressed == isDown) return;
    if (isDown)
        BeginHelp(slot);
    else
        AbortHelp(slot);
}

void PanelIngameProfile::BeginHelp(size_t slot) {
    HelpOffer& offer = m_helpers[slot];
    ButtonHelp& button = btnHelps[slot];
    offer.isPressed = true;
    if (const Ref<GameManager> battle = BattleView::Battle()) battle->PlayAudioHeal();
    Utility::Replay(button.arm, "idle_hold");
    Show(button.effect);
    // With two slots, 1 - slot is the other one: 0 gives 1, and 1 gives 0. Only its button is
    // hidden; the offer stays, so ResetHelper can show it again.
    if (btnHelps.size() > 1) Show(btnHelps[1 - slot].root, false);
    // The fixed badge runs the timing. It reports progress to the gauge and calls CompleteHelp at
    // the end, unless StopHelp ends it first.
    if (userProfile)
        userProfile->PlayHelp(
            offer.mate, UIIngameProfile::HELPER, [&button](float progress) { button.gauge->SetAmount(progress); },
            [=, this] { CompleteHelp(slot); });
    QueltoNetwork::Instance().HelpReq(offer.mate->ID, EHelpGaugeState::Charging);
}

void PanelIngameProfile::AbortHelp(size_t slot) {
    ButtonHelp& button = btnHelps[slot];
    // The ID is read first because ResetHelper may move the offer. If slot 1 is held while the
    // teammate in slot 0 dies, the release moves slot 1's teammate to slot 0, and slot 1 is empty
    // by the time the abort is sent.
    const int64_t mateID = m_helpers[slot].mate->ID;
    // Must be cleared before ResetHelper, since SetHelper refuses offers while any slot is
    // pressed.
    m_helpers[slot].isPressed = false;
    button.gauge->SetAmount(0);
    Show(button.effect, false);
    Utility::Replay(button.arm, "idle");
    if (const Ref<GameManager> battle = BattleView::Battle()) battle->StopAudioHeal();
    if (userProfile) userProfile->StopHelp(UIIngameProfile::HELPER);
    ResetHelper();
    QueltoNetwork::Instance().HelpReq(mateID, EHelpGaugeState::Abort);
}

// Called by UIIngameProfile::CoHelp, which then reports the completed help to the server.
void PanelIngameProfile::CompleteHelp(size_t slot) {
    PlayHelpVoice(btnHelps[slot], "VOX_HELP_TEAM");
    if (const Ref<GameManager> battle = BattleView::Battle()) {
        battle->StopAudioHeal();
        battle->PlayAudioRebirth();
        // Has to happen before ClearHelper, which drops the teammate from the slot. The entry
        // keeps SetHelper from offering the same help again.
        if (battle->Player) battle->Player->HelpList.push_back(m_helpers[slot].mate);
    }
    ClearHelper(slot);
    ResetHelper();
}

void PanelIngameProfile::StepHelp(size_t slot) {
    const HelpOffer& offer = m_helpers[slot];
    const Ref<NetworkPlayer> localPlayer = BattleView::LocalPlayer();
    if (!offer.mate || !localPlayer) return;
    // A death on either side ends the offer, held or not. IsRunning ends it only while the button
    // is not held.
    if (offer.mate->IsDeath || localPlayer->IsDeath || (!offer.isPressed && localPlayer->IsRunning)) EndHelp(slot);
}

void PanelIngameProfile::EndHelp(size_t slot) {
    // A copy, because ClearHelper empties the slot while the teammate and the pressed state are
    // still needed below.
    const HelpOffer offer = m_helpers[slot];
    if (btnHelps[slot].sound) btnHelps[slot].sound->Stop();
    ClearHelper(slot);
    // An offer that was not held never started charging, so there is nothing to stop or to report.
    if (!offer.isPressed) return;
    if (const Ref<GameManager> battle = BattleView::Battle()) battle->StopAudioHeal();
    if (userProfile) userProfile->StopHelp(UIIngameProfile::HELPER);
    ResetHelper();  // shows the other teammate's button again
    QueltoNetwork::Instance().HelpReq(offer.mate->ID, EHelpGaugeState::Abort);
}

// -- freeing a button

void PanelIngameProfile::ClearHelper(size_t slot) {
    m_helpers[slot] = {};
    if (slot >= btnHelps.size()) return;
    Show(btnHelps[slot].root, false);
    Show(btnHelps[slot].effect, false);
    btnHelps[slot].gauge->SetAmount(0);
}

// If the first button is free, it takes over the second button's teammate.
void PanelIngameProfile::ResetHelper() {
    if (!m_helpers[0].mate && m_helpers[1].mate) {
        const Ref<NetworkPlayer> mate = m_helpers[1].mate;
        // The slot must be emptied first, or SetHelper would find the teammate in IsInHelp and
        // refuse. The local Ref keeps the teammate available meanwhile.
        ClearHelper(1);
        return SetHelper(*mate);
    }
    // Brings back the button that BeginHelp hid, without repeating its call for help.
    for (size_t i = 0; i < m_helpers.size() && i < btnHelps.size(); ++i)
        if (m_helpers[i].mate) Show(btnHelps[i].root);
}
