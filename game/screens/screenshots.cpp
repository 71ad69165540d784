/*
 * Begin creates a recorder and subscribes it to the world's drawing. OnScreenOpened only queues a
 * name, and the next drawn frame saves a picture under it, so the screen is in the picture. Apart
 * from that, numbered pictures follow the real clock.
 */
#include "game/screens/screenshots.h"

#include <algorithm>

#include "core/log.h"
#include "core/text.h"
#include "io/files.h"
#include "render/render.h"
#include "world/world.h"

namespace {
struct Recorder {
    Path folder;
    double nextPictureTime = 0;
    int pictureCount = 0;
    std::vector<std::string> screens;  // opened since the last frame

    void SavePicture(const std::string& name) const {
        Bytes picture = Render::TakePicture();
        // An empty picture is skipped silently; only a failed write is logged.
        if (!picture.empty() && !Files::Replace(folder / (name + ".png"), picture))
            Log(ELog::Error, "Could not save a picture in " + folder.string());
    }
    void Update(double now) {
        for (const std::string& screen : screens)
            if (Files::IsSafeName(screen)) SavePicture(screen);
        screens.clear();
        if (now < nextPictureTime) return;
        // Adding 1 to the planned time avoids drift. After a stall from 1 to 5.2 the next time is
        // 5.2 instead of 2, so at most one extra picture follows, not a burst.
        nextPictureTime = std::max(nextPictureTime + 1, now);
        SavePicture(Format("{0:D3}", pictureCount++));
    }
};
std::shared_ptr<Recorder>& CurrentRecorder() {
    static std::shared_ptr<Recorder> recorder;
    return recorder;
}
}  // namespace

void Screenshots::Begin(World& world, const Path& folder) {
    CurrentRecorder() = std::make_shared<Recorder>();
    CurrentRecorder()->folder = folder;
    // Subscribes after the renderer, so that the frame is already drawn.
    world.OnDraw.Add(nullptr, [&world, recorder = CurrentRecorder()](float) { recorder->Update(world.clock.realNow); });
}

void Screenshots::OnScreenOpened(std::string_view screen) {
    if (CurrentRecorder()) CurrentRecorder()->screens.emplace_back(screen);
}
