/*
 * Waits one frame after the start, then loads the title scene.
 */
#include "game/app/phase_splash.h"

#include "world/world.h"

COMPONENT(PhaseSplash, Component)

void PhaseSplash::OnStart() {
    Start([]() -> Routine {
        co_await NextFrame();
        World::Current().LoadScene("title");
    });
}
