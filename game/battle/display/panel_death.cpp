#include "game/battle/display/panel_death.h"

#include <algorithm>

#include "world/world.h"

COMPONENT(PanelDeath, UIPopupPanel)

static constexpr float DARK_ALPHA = 0.45f;

// A new fade doesn't stop the previous one, but overwrites its colour.
void PanelDeath::FadeIn() { Start(coFadeChange(0, DARK_ALPHA)); }
void PanelDeath::FadeOut() { Start(coFadeChange(DARK_ALPHA, 0)); }

Routine PanelDeath::coFadeChange(float from, float to) {
    for (float progress = 0; spriteScreen && progress < 1; co_await NextFrame()) {
        progress = std::min(progress + WorldClock().delta, 1.f);
        spriteScreen->SetTint({0, 0, 0, from + (to - from) * progress});
    }
}
