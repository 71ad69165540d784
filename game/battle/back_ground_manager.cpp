/*
 * Sets up the ground and switches the music of a battle. CreateGround loads the arena's own ground
 * and falls back to a built-in one; PlaceGround then stores its CircleBackground, through which
 * SetSpeed and GetMixerData reach the scenery. A music change fades out what is playing, waits for
 * silence and starts the next clip. The flags b_setThirty and b_setSuperpower decide which music
 * comes next.
 */
#include "game/battle/back_ground_manager.h"

#include <algorithm>

#include "core/flag.h"
#include "core/random.h"
#include "core/text.h"
#include "game/battle/circle_background.h"
#include "game/battle/game_manager.h"
#include "game/connection/network_manager.h"
#include "game/content/asset_loading.h"
#include "game/managers/state/account_manager.h"
#include "game/presentation/audio_manager.h"
#include "game/refdata/data_manager.h"
#include "io/preferences.h"
#include "world/template.h"

COMPONENT(BackGroundManager, Component)

// -- ground

std::string BackGroundManager::NameOfGround(int arena) {
    const CRefArena* const row = DataManager::GetRefArena(arena);
    if (!row) return "";
    const std::vector<std::string> groundNames = Split(row->ArenaAssetID, ",");
    // The first ground in a player's first battle, later a random one with the battle's id as the seed.
    SeededRandom random(int32_t(uint32_t(CNetworkManager::Instance().BattleFieldID())));
    const bool isFirstBattle = AccountManager::Instance().TotalPlayCount == 0;
    // While the battle's id and the play count stay the same, repeated calls name the same ground.
    return groundNames[isFirstBattle ? 0 : size_t(random.NextBelow(int32_t(groundNames.size())))];
}

Routine BackGroundManager::CreateGround(int arena) {
    const std::string name = NameOfGround(arena);
    if (name.empty()) {
        PlaceGround(FindTemplate("Prefab/BG_Western_A_Sample"));
        co_return;
    }
    // Cleared so that the check after the loading sees only a ground placed by this call, not one
    // from before.
    m_circleBackground = {};
    m_usesBuiltInGround = false;
    const Utility::OnAssetLoaded onLoaded(this, [this](bool isDefault, Ref<Object> model, Ref<Object>) {
        // Two results are ignored: a default model in place of the arena's own, and a model that
        // arrives after the built-in ground was chosen.
        if (!isDefault && !m_usesBuiltInGround) PlaceGround(model);
    });
    co_await Utility::CoLoadAssetIngame(name, Host(), ASYNC, onLoaded);
    if (m_circleBackground) co_return;
    m_usesBuiltInGround = true;  // keeps this ground even if the arena's own loads later
    PlaceGround(FindTemplate("Prefab/BG_Western_A_Sample"));
}

void BackGroundManager::PlaceGround(const Ref<Object>& model) {
    // Without a model m_circleBackground stays empty, which makes CreateGround use the built-in
    // ground.
    if (!model) return;
    const Ref<Object> ground = model->Copy(Host());
    ground->SetLocalPosition({0, 0, -700});
    ground->SetLocalAngles({-90, 0, 0});
    ground->SetActive(true);
    m_circleBackground = ground->Get<CircleBackground>();
}

Ref<BackgroundAudioMixerData> BackGroundManager::GetMixerData() const {
    return m_circleBackground ? m_circleBackground->MixerData : Ref<BackgroundAudioMixerData>();
}
void BackGroundManager::SetSpeed(float speed) {
    if (m_circleBackground) m_circleBackground->SetSpeed(speed);
}

// -- music

static bool IsMusicOn() { return Preferences::GetInt("GAME_BGM", 1) == 1; }

void BackGroundManager::CreateBGM() {
    // The choice is kept in m_bgmClip, so that ChangeBGMNormal can return to the same music after
    // super power. An empty list gives an empty clip.
    m_bgmClip = BGMCilps.empty() ? Ref<AudioClip>() : BGMCilps[size_t(Random::Int(0, int(BGMCilps.size())))];
    AudioManager::Instance().PlayBGMClip(m_bgmClip);
    b_setThirty = false;
}

void BackGroundManager::SetThirtySecBGM() {
    // Set even if the music is off or super power is active. SetSuperPowerBGM(false) reads it
    // later and calls this method again, which starts the music that was held back.
    b_setThirty = true;
    if (!IsMusicOn()) return;
    if (!b_setSuperpower) ChangeMusic(ChangeBGMThirty());  // doesn't interrupt the music of super power
    SetSpeed(0.3f);
}

// Each death of the local player calls this with `false`, so the music starts again.
void BackGroundManager::SetSuperPowerBGM(bool on) {
    b_setSuperpower = on;
    if (!IsMusicOn()) return;
    if (on)
        ChangeMusic(ChangeBGMSuperPower());
    else if (!b_setThirty)
        ChangeMusic(ChangeBGMNormal());
    else
        SetThirtySecBGM();
}

// The three changes share one routine name, so a new one replaces the old one and two can't both
// start a clip.
void BackGroundManager::ChangeMusic(Routine musicChange) { Restart("ChangeBGM", std::move(musicChange)); }

Routine BackGroundManager::FadeOut(float seconds) {
    AudioManager& audio = AudioManager::Instance();
    audio.StopFadeBGM(seconds);
    co_await NextFrame();
    // An empty clip counts as not playing, so a clip that isn't set can't hold up the wait. The
    // loop checks all three because a change can start from any of them.
    const auto isPlaying = [&](const Ref<AudioClip>& clip) { return clip && audio.IsPlaying(clip, AudioType::BGM); };
    while (isPlaying(m_bgmClip) || isPlaying(ThirtySecBGMClip) || isPlaying(SuperPowerBGMClip)) co_await NextFrame();
}
Routine BackGroundManager::ChangeBGMThirty() {
    co_await FadeOut(0.5f);
    // Looked up after the fade, so a match that ends during the fade gets neither the warning nor
    // the two-second wait.
    const Ref<GameManager> battle = GameManager::Instance_noneCreate();
    if (!battle || !battle->IsFinish()) {  // the death that restarts the music may have ended the match
        AudioManager::Instance().PlayAudioClip(WarningClip);
        co_await Seconds(2);
    }
    AudioManager::Instance().PlayBGMClip(ThirtySecBGMClip);
}
Routine BackGroundManager::ChangeBGMSuperPower() {
    co_await FadeOut(0.2f);
    AudioManager::Instance().PlayBGMClip(SuperPowerBGMClip);
}
Routine BackGroundManager::ChangeBGMNormal() {
    co_await FadeOut(0.2f);
    AudioManager::Instance().PlayBGMClip(m_bgmClip);
}

void BackGroundManager::OnDisable() {
    // Find may return nothing, and then there is no music to stop.
    if (const Ref<AudioManager> audio = World::Current().Find<AudioManager>()) audio->StopBGM();
}
