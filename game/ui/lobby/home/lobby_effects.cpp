#include "game/ui/lobby/home/lobby_effects.h"

#include "game/content/quelto_asset_enum.h"
#include "game/presentation/audio_manager.h"

void PlaySound(const Ref<AudioClip>& clip) {
    if (clip) AudioManager::Instance().PlayAudioClip(clip);
}

void ShowImage(const Ref<Picture>&, const std::string&, const QueltoAssetEnum&) {}
