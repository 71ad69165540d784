#include "game/battle/display/panel_death.h"

#include <algorithm>

#include "world/world.h"

COMPONENT(PanelDeath, UIPopupPanel)

static constexpr float DARK = 0.45f;

// A new fade doesn't stop the previous one, but overwrites its colour.
void PanelDeath::FadeIn() { Start(coFadeChange(0, DARK)); }
void PanelDeath::FadeOut() { Start(coFadeChange(DARK, 0)); }

Routine PanelDeath::coFadeChange(float from, float to) {
    for (float share = 0; spriteScreen && share < 1; co_await NextFrame()) {
        share = std::min(share + WorldClock().delta, 1.f);
        spriteScreen->SetTint({0, 0, 0, from + (to - from) * share});
    }
}
