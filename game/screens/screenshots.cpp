#include "game/screens/shots.h"

#include <algorithm>

#include "core/log.h"
#include "core/text.h"
#include "io/files.h"
#include "render/render.h"
#include "world/world.h"

namespace {
struct Photographer {
    Path folder;
    double next = 0;
    int taken = 0;
    std::vector<std::string> screens;  // opened since the last frame

    void Take(const std::string& name) const {
        Bytes picture = Render::TakePicture();
        if (!picture.empty() && !Files::Replace(folder / (name + ".png"), picture))
            Log(ELog::Error, "No picture could be left in " + folder.string());
    }
    void Look(double now) {
        for (const std::string& screen : screens)
            if (Files::IsPlainName(screen)) Take(screen);
        screens.clear();
        if (now < next) return;
        next = std::max(next + 1, now);
        Take(Format("{0:D3}", taken++));
    }
};
std::shared_ptr<Photographer>& Current() {
    static std::shared_ptr<Photographer> one;
    return one;
}
}  // namespace

void Shots::Begin(World& world, const Path& folder) {
    Current() = std::make_shared<Photographer>();
    Current()->folder = folder;
    // Subscribed after the renderer, so the frame is drawn already.
    world.OnDraw.Add(nullptr, [&world, one = Current()](float) { one->Look(world.clock.real); });
}

void Shots::ScreenOpened(std::string_view screen) {
    if (Current()) Current()->screens.emplace_back(screen);
}
