// Connects the interface with a world: input, layout and drawing. Call Attach once per world.
#pragma once

class World;

struct DrawStats {  // statistics of the last frame
    int layersRebuilt = 0, widgetsPainted = 0, drawCallsSent = 0;
};

namespace Interface {
void Attach(World& world);
void LoadSharedResources();  // the sprites and fonts of all screens, which are otherwise loaded by the first frame
const DrawStats& Stats();
}  // namespace Interface
