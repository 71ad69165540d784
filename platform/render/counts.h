// Drawing statistics for tests, benchmarks and developers.
#pragma once

struct RenderCounts {
    int calls = 0, triangles = 0;                // of the last frame
    int buffers = 0, textures = 0, targets = 0;  // on the card now
};

namespace Render {
RenderCounts& Counts();
extern bool isDrawingOff;  // for tests: frames aren't drawn, but loaded resources are still uploaded
}  // namespace Render
