// What drawing costs and holds, for tests, figures and developers.
#pragma once

struct RenderCounts {
    int calls = 0, triangles = 0;                // of the last frame
    int buffers = 0, textures = 0, targets = 0;  // on the card now
};

namespace Render {
RenderCounts& Counts();
extern bool isUnseen;  // tests: frames pass without a picture, and what is read still comes to the card
}  // namespace Render
