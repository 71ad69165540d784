/*
 * Runs the search screen as a set of named routines: the intro, whose end starts the sound, the
 * tip change and the moving dots, and the outro, which stops them all and closes the screen. The
 * number of players found comes either as a total through SetPlayerCount or one by one through Add
 * and Remove, and both ways share one counter. Cancelling only calls onLeave; the screen stays
 * open until Outro is called, and OnOut then runs the follow-up given to it.
 */
#include "game/lobby/match/panel_match_finder.h"

#include <algorithm>

#include "core/text.h"
#include "game/foundation/frame_routines.h"
#include "game/foundation/utility_objects.h"
#include "game/kit/pictures.h"
#include "game/lobby/bars/arena_colors.h"
#include "game/lobby/match/main_manager.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/services/facebook_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/presentation/audio_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "ui/touch_area.h"
#include "world/world.h"

COMPONENT(PanelMatchFinder, UIPopupPanel)

static constexpr const char *INTRO = "MatchFinderIntro", *SEARCH = "MatchFinderPlayer", *OUTRO = "MatchFinderOutro";

static const CRefArena* Arena() { return DataManager::GetRefArena(AccountManager::Instance().SelectedArenaID); }

void PanelMatchFinder::OnWake() {
    m_randomNumber.Settings(0, int32_t(DataManager::DictRefGameTips().size()));
    Utility::Reset(animFinder, SEARCH);
    Clicked(btnLeave).Set(this, [this] { Leave(); });
}

// -- opening and closing

void PanelMatchFinder::OnIn(bool) {
    QueltoNetwork::Instance().NotifyClientPosInfo(EClientPos::MatchSeraching);
    // Both teams count, so a VersusCondition of 3 gives 6 players. Without an arena the former
    // maximum stays.
    if (const CRefArena* arena = Arena()) maxPlayer = 2 * arena->VersusCondition;
    Restart("intro", Utility::CoPlayCallback(AnimationObject(), INTRO, 1, [this] { OnIntroEnd(); }));
    SetColorArenaBG();
    SetGameTip();
    SetCounter();
    PlayFinderDot(0);
    // With a TotalPlayCount of 0 the button is hidden, which also disables the back button.
    ShowBtnLeave(AccountManager::Instance().TotalPlayCount != 0);
    PlaySound(audioApper);
}

void PanelMatchFinder::OnIntroEnd() {
    PlayNetworkAudio(true);
    if (animFinder) animFinder->Play(SEARCH);
    Restart("tip", CoChangeGameTip());
    Restart("dots", CoUpdateDot());
}

void PanelMatchFinder::Outro(std::function<void()> onEnd) {
    PlayNetworkAudio(false);
    // If it ran on, OnIntroEnd would start the sound and the search clip again during the outro.
    Stop("intro");  // the intro still plays if the server refuses the search at once
    m_onClose = std::move(onEnd);
    Restart("outro", After(Utility::Replay(AnimationObject(), OUTRO), [this] {
                StopAll();
                Out();
            }));
}

void PanelMatchFinder::Leave() {
    if (onLeave) onLeave(*this);
}

void PanelMatchFinder::OnBackButton() {
    if (btnLeave && btnLeave->IsActive()) Leave();
}

void PanelMatchFinder::ShowBtnLeave(bool isActive) { Show(btnLeave, isActive); }

// -- the arena's name and colours

void PanelMatchFinder::SetColorArenaBG() {
    const CRefArena* arena = Arena();
    if (!arena) return;
    labelArenaName->SetTerm(arena->ArenaName);
    const ArenaColors colors = ArenaColors::Of(arena->EmblemRGB);
    if (BGSprite.size() < 2) return;
    for (const Maybe<Sprite>& sprite : BGSprite) {
        // Comparing addresses finds the first sprite. An arena without the wanted colour leaves
        // the sprite's tint as it is.
        const std::optional<Color>& color = &sprite == &BGSprite.front() ? colors.upper : colors.middle;
        if (color) sprite->SetTint(*color);
    }
}

// -- players

void PanelMatchFinder::SetCounter() { labelNumber->SetText(Format("{0}/{1}", m_counter, maxPlayer)); }

void PanelMatchFinder::SetPlayerCount(int32_t count) {
    if (count > m_counter) PlaySound(audioUser);
    // Tests the old count: with maxPlayer 6, the message that raises it from 5 to 6 leaves the
    // button, and the next one hides it.
    if (m_counter >= maxPlayer) ShowBtnLeave(false);  // all players had been found before this message
    m_counter = count;
    SetCounter();
}

void PanelMatchFinder::Add(const CMatchPlayerInfo&, const std::string&) {
    m_counter = std::min(m_counter + 1, maxPlayer);
    SetCounter();
    // Here the button goes while one player is still missing, at 5 of 6.
    if (m_counter >= maxPlayer - 1) ShowBtnLeave(false);
    PlaySound(audioUser);
}

void PanelMatchFinder::Remove(int64_t) {
    // Never below 1, because the player himself is counted.
    m_counter = std::max(m_counter - 1, 1);
    SetCounter();
}

void PanelMatchFinder::Retry() {
    m_counter = 1;
    SetCounter();
}

void PanelMatchFinder::SetPlayer(const CMatchPlayerInfo& info, const std::string& socialName) {
    Retry();
    if (!socialName.empty())
        labelName->SetText(EscapeText(socialName));
    else
        CommonDefine::SetFacebookNameORPID(labelName, info.FacebookID, info.PID);
    ShowFlag(texFlag, info.CountryCode);
    FacebookManager& social = FacebookManager::Instance();
    // Without a social ID the default picture is shown at once; otherwise the picture comes
    // through the callback.
    if (info.FacebookID.empty()) return GetProfile(social.DefaultTexture());
    social.GetUserProfileTexture(info.FacebookID,
                                 {this, [this](bool, Ref<Texture> picture, std::string) { GetProfile(picture); }});
}

// Shows the picture, and saves it for the versus screen.
void PanelMatchFinder::GetProfile(Ref<Texture> picture) {
    if (!texUserProfile) return;
    texUserProfile->SetTexture(picture);
    if (Ref<MainManager> lobby = MainManager::Instance_noneCreate())
        lobby->AddMatchTexture(AccountManager::Instance().PID(), picture);
}

// -- tips, dots and sound

void PanelMatchFinder::SetGameTip() { labelTip->SetTerm(DataManager::GetGameTip(m_randomNumber.GetNumber() + 1)); }

Routine PanelMatchFinder::CoChangeGameTip() {
    co_await Seconds(interval);
    SetGameTip();
}

void PanelMatchFinder::PlayFinderDot(int count) {
    labelFinder->SetEnabled(true);
    labelFinder->SetText(Texts::Translate("MatchingText") + std::string(size_t(count), '.'));
}

Routine PanelMatchFinder::CoUpdateDot() {
    // OnIn has shown no dots, so this begins with one: 1, 2, 3, 0, 1 and so on, a round of two
    // seconds.
    for (int count = 1;; count = (count + 1) % 4) {
        co_await Seconds(0.5f);
        PlayFinderDot(count);
    }
}

void PanelMatchFinder::StopFinderDot() {
    if (IsActive()) Stop("dots");
    labelFinder->SetEnabled(false);
}

void PanelMatchFinder::PlayNetworkAudio(bool isPlay) {
    Stop("network");
    // Stopping the routine only prevents repeats; the clip that is already sounding must be
    // stopped here.
    if (audioNetwork) AudioManager::Instance().StopAudioClip(audioNetwork, AudioType::Effect);
    if (isPlay) Start("network", CoLoopAudio());
}

Routine PanelMatchFinder::CoLoopAudio() {
    // Repeats the clip by waiting for its length; without a clip the routine ends at once.
    while (audioNetwork) {
        PlaySound(audioNetwork);
        co_await Seconds(audioNetwork->Length());
    }
}

void PanelMatchFinder::DebugPlayAnim() {
    if (animFinder) animFinder->Play(SEARCH);
}
