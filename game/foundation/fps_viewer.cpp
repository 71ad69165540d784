/*
 * Shows an average frame rate in a window that can be dragged. OnFrame adds up the rate of each
 * frame, and the Measure routine regularly turns the sum into a text and a color and clears it.
 * Draw repeats the last result in between.
 */
#include "game/foundation/fps_viewer.h"

#include <algorithm>

#include "core/text.h"
#include "game/foundation/time_helper.h"
#include "ui/overlay.h"
#include "world/screen.h"

COMPONENT(FPSViewer, Component)

static constexpr Color GREEN{0, 1, 0, 1}, RED{1, 0, 0, 1}, YELLOW{1, 0.92f, 0.016f, 1};

void FPSViewer::OnStart() { Start(Measure()); }

void FPSViewer::OnFrame() {
    if (TimeHelper::updateDeltaTime() > 0) {  // a paused game has no frame rate
        // Dividing the time scale by the scaled delta gives the real rate: at scale 0.5 and a
        // delta of 1/120, it is 60.
        accum += TimeHelper::timeScale() / TimeHelper::updateDeltaTime();
        ++frames;
    }
    Draw();
}

Routine FPSViewer::Measure() {
    while (true) {
        if (frames > 0) {
            const float value = accum / float(frames);
            const int decimals = std::clamp(nbDecimal, 0, 10);
            sFPS = Format("{0:0" + (decimals > 0 ? "." + std::string(size_t(decimals), '0') : "") + "}", value);
            color = value >= 30 ? GREEN : value > 10 ? RED : YELLOW;  // yellow is worse than red
        }
        accum = 0;
        frames = 0;
        co_await Seconds(frequency);
    }
}

// The overlay's y starts at the bottom.
static Rect FlipVertically(Rect rect) {
    // The same function converts both ways: on a screen 1080 high, y 10 with height 50 becomes
    // 1020, and 1020 becomes 10 again.
    rect.y = float(Screen::Height()) - rect.y - rect.height;
    return rect;
}

void FPSViewer::Draw() {
    startRect = FlipVertically(Overlay::Window(FlipVertically(startRect), allowDrag));
    Overlay::Text(FlipVertically(startRect), sFPS + " FPS", updateColor ? color : Overlay::White);
}
