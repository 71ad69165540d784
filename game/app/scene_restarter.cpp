#include "game/app/scene_restarter.h"

#include "ui/overlay.h"
#include "world/screen.h"
#include "world/world.h"

COMPONENT(SceneRestarter, Component)

static constexpr float SIZE = 100;  // width and height of the button, in pixels

void SceneRestarter::OnFrame() {
    World& world = World::Current();
    if (Overlay::Button({0, float(Screen::Height()) - SIZE, SIZE, SIZE}, "Restart")) world.LoadScene(world.SceneName());
}
