// The scene's displays and sounds, for use by participants. Displays that the scene lacks are null.
#pragma once
#include <string_view>

#include "core/ref.h"

class PanelIngame;
class PanelIngameProfile;

namespace PlayerScene {
Ref<PanelIngame> BattleDisplay();
Ref<PanelIngameProfile> ProfilePanel();
void PlayVoice(std::string_view bank);   // not positional
void PlayEffect(std::string_view bank);  // not positional
}  // namespace PlayerScene
