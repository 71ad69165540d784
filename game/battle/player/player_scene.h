// What a participant reaches of the scene around him. A display may be missing, and then it isn't told.
#pragma once
#include <string_view>

#include "core/ref.h"

class PanelIngame;
class PanelIngameProfile;

namespace PlayerScene {
Ref<PanelIngame> Display();
Ref<PanelIngameProfile> Profiles();
void PlayVoice(std::string_view bank);  // heard everywhere, like the next one
void PlayEffect(std::string_view bank);
}  // namespace PlayerScene
