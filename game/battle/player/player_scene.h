// What a participant reaches of the scene around him. A display may be missing, and then it isn't told.
#pragma once
#include <string_view>

#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_notify.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/game_manager.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/battle/vehicle/vehicle_move_area.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/presentation/sound/audio_mixer_manager.h"

namespace PlayerScene {
Ref<PanelIngame> Display();
Ref<PanelIngameProfile> Profiles();
void PlayVoice(std::string_view bank);  // heard everywhere, like the next one
void PlayEffect(std::string_view bank);
}  // namespace PlayerScene
