// Drawing statistics for tests and benchmarks.
#pragma once

struct RenderCounts {
    int drawCalls = 0, triangles = 0;                  // counts for the last frame
    int buffers = 0, textures = 0, renderTargets = 0;  // objects on the card now
};

namespace Render {
RenderCounts& Counts();
extern bool isDrawingOff;  // set by tests: frames aren't drawn, but loaded resources are still uploaded
}  // namespace Render
