/*
 * Gives participants the battle's displays and plays sounds for them without positions in the
 * scene. Both display lookups use the accessor that doesn't create a missing manager or panel, so
 * callers must test the result for null before using it.
 */
#include "game/battle/player/player_scene.h"

#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/game_manager.h"
#include "game/presentation/audio_manager.h"
#include "game/presentation/sound/audio_clip_manager.h"

namespace PlayerScene {

Ref<PanelIngame> BattleDisplay() {
    const Ref<GameManager> battle = GameManager::Instance_noneCreate();
    return battle ? battle->PanelIngameUI() : Ref<PanelIngame>();
}

Ref<PanelIngameProfile> ProfilePanel() { return PanelIngameProfile::Instance_noneCreate(); }

void PlayVoice(std::string_view bank) {
    AudioManager::Instance().PlayAudioClip(AudioClipManager::Get(bank), AudioType::Voice);
}
void PlayEffect(std::string_view bank) {
    AudioManager::Instance().PlayAudioClip(AudioClipManager::Get(bank), AudioType::Effect);
}

}  // namespace PlayerScene
