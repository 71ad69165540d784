/*
 * Fills a player's card, whose flag and picture may arrive later than the call that asked for
 * them. A picture that is set switches the card on and is saved in the lobby for the versus
 * screen. SetPID must come before the picture setters, because the ID is the key for saving and
 * decides whether a late social picture still belongs to the card. Clear ends the pending requests
 * and makes the card ready for another player.
 */
#include "game/lobby/match/ui_match_finder_profile.h"

#include "game/content/asset_loading.h"
#include "game/content/asset_manager.h"
#include "game/content/quelto_asset_enum.h"
#include "game/foundation/frame_routines.h"
#include "game/foundation/utility_objects.h"
#include "game/kit/pictures.h"
#include "game/lobby/match/main_manager.h"
#include "game/managers/services/facebook_manager.h"
#include "game/managers/state/player_look.h"
#include "game/screens/screen_assets.h"

COMPONENT(UIMatchFinderProfile, Component)

static constexpr const char* TIMER_CLIP = "MatchFinderTimer";

// Taken before a setter replaces it; SetPhoto goes back to it for an empty address.
void UIMatchFinderProfile::OnWake() { m_defTexture = texPhoto->texture; }

void UIMatchFinderProfile::SetName(const std::string& name) { labelName->SetText(EscapeText(name)); }

void UIMatchFinderProfile::SetFlag(const std::string& countryCode) {
    m_flagName = FetchFlag(countryCode, {this, &UIMatchFinderProfile::SetFlagTexture});
}

void UIMatchFinderProfile::SetFlagTexture(bool isPlaceholder, const std::string&, Ref<Texture> flag) {
    texFlag->SetEnabled(bool(flag));
    texFlag->SetTexture(flag);
    // A placeholder keeps the name, because the real flag is still to come and Clear may have to
    // cancel it.
    if (!isPlaceholder) m_flagName.clear();
}

// -- the picture

void UIMatchFinderProfile::SetPhoto(const std::string& address) {
    if (address.empty()) return SetPhotoTexture(m_defTexture);
    Restart("CoDownloadImage",
            Utility::CoDownloadImage(address, [this](Ref<Texture> picture) { SetPhotoTexture(picture); }));
}

void UIMatchFinderProfile::SetFacebookPhoto(const std::string& socialID) {
    FacebookManager& social = FacebookManager::Instance();
    if (socialID.empty()) return SetPhotoTexture(social.DefaultTexture());
    m_facebookPID = m_PID;
    m_facebookID = socialID;
    social.GetUserProfileTexture(socialID, {this, &UIMatchFinderProfile::GetProfile});
}

void UIMatchFinderProfile::GetProfile(bool, Ref<Texture> picture, std::string) {
    // A picture requested for player 7 is dropped if the card shows player 9 by now.
    if (m_PID == m_facebookPID) SetPhotoTexture(picture);
}

void UIMatchFinderProfile::SetPhotoTexture(Ref<Texture> picture) {
    texPhoto->SetEnabled(bool(picture));
    texPhoto->SetTexture(picture);
    Play();
    const Ref<MainManager> lobby = MainManager::Instance_noneCreate();
    if (picture && lobby) lobby->AddMatchTexture(m_PID, picture);
}

// -- animations

void UIMatchFinderProfile::Play() {
    // m_isOn keeps a second picture from replaying the clip, until ResetTimer or Clear unsets it.
    if (!m_isOn) Utility::Replay(m_anim, "MatchFinderUserOn");
    m_isOn = true;
    PlaySound(audioUser);
}

void UIMatchFinderProfile::PlayTimer(bool isActive) {
    ResetTimer();
    Show(timer, isActive);
    if (isActive) Utility::Replay(timer, TIMER_CLIP);
}

void UIMatchFinderProfile::ResetTimer() {
    m_isOn = false;
    Utility::Reset(timer, TIMER_CLIP);
}

void UIMatchFinderProfile::Clear() {
    Stop("CoDownloadImage");
    // Needed because both player IDs become 0 below, and GetProfile would then take a late picture
    // as matching.
    FacebookManager::Instance().RemoveUserProfileTextureDelegate(m_facebookID,
                                                                 {this, &UIMatchFinderProfile::GetProfile});
    if (!m_flagName.empty())
        AssetManager::Instance().CancelReserve(m_flagName,
                                               delegateImageLoading(this, &UIMatchFinderProfile::SetFlagTexture));
    m_flagName.clear();
    m_facebookID.clear();
    m_PID = m_facebookPID = 0;
    m_isOn = false;
    Utility::Replay(m_anim, "MatchFinderUserOff");
}
