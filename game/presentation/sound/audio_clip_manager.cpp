#include "game/presentation/sound/audio_clip_manager.h"

#include "game/foundation/mono_singleton.h"

AudioClipManager& AudioClipManager::Instance() {
    static AudioClipManager s_none;
    const Ref<AudioClipManager> one = FindSingle(TypeOf<AudioClipManager>()).As<AudioClipManager>();
    return one ? *one : s_none;
}

Ref<AudioClip> AudioClipManager::Get(std::string_view, int) const { return {}; }
