/*
 * Plays a clip through the audio manager if there is one, and gives the picture, model and bundle
 * helpers empty bodies. Calling those changes nothing on the screen.
 */
#include "game/ui/lobby/home/lobby_effects.h"

#include "game/content/quelto_asset_enum.h"
#include "game/presentation/audio_manager.h"

void PlaySound(const Ref<AudioClip>& clip) {
    if (clip) AudioManager::Instance().PlayAudioClip(clip);
}

// The callback is dropped without a call, so nothing may wait for it.
void LoadImage(const std::string&, const QueltoAssetEnum&, std::function<void(Ref<Texture>)>) {}
void ShowImage(const Ref<Picture>&, const std::string&, const QueltoAssetEnum&) {}
void ShowChestImage(const Ref<Picture>&, const std::string&, EChestPart) {}
void LoadModel(const QueltoAssetEnum&, const std::string&, const Ref<Object>&, ModelLoaded) {}
// The answer is an empty list whatever names are asked for.
std::vector<std::string> MissingBundles(const std::vector<std::string>&) { return {}; }
void FetchBundles(const std::vector<std::string>&) {}
