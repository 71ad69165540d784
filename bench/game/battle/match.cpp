// Six vehicles fight in each arena: how many draw calls and triangles a frame takes, and its processor time beside a
// fixed piece of work. The time is that of the game alone: what drawing costs besides is measured in
// bench/platform/render.
#include "bench/figure.h"
#include "core/text.h"
#include "render/counts.h"
#include "tests/journey/match_world.h"

static constexpr float FIGHT_SECONDS = 10;

// None when the match didn't begin.
static bool Measure(int32_t arena) {
    MatchWorld match(arena, 120);
    if (!match.GoHome() || !match.OpenFreeChest() || !match.Start()) return false;
    if (!match.Until(match.IsFighting, 90)) return false;
    int calls = 0, triangles = 0;
    match.world->OnDraw.Add(nullptr, [&](float) {
        calls = std::max(calls, Render::Counts().calls);
        triangles = std::max(triangles, Render::Counts().triangles);
    });
    match.Run(FIGHT_SECONDS);
    Render::Close();
    std::vector<double> frames;
    for (float passed = 0; passed < FIGHT_SECONDS; passed += MatchWorld::FRAME)
        frames.push_back(Bench::Seconds([&] { match.Run(MatchWorld::FRAME); }, CLOCK_THREAD_CPUTIME_ID));
    std::ranges::sort(frames);
    const double usual = frames[frames.size() / 2];
    const std::string where = Format(" in arena {0}", arena);
    Bench::Deliver(("draw calls of a battle" + where).c_str(), calls, 90);
    Bench::Deliver(("triangles of a battle" + where).c_str(), triangles, 25000);
    Bench::Deliver(("a battle's frame beside sorting 2,000 numbers" + where).c_str(), usual / Bench::Yardstick(), 20);
    return true;
}

int main() {
    for (const int32_t arena : {101, 102, 103})
        if (!Measure(arena)) return 1;
    return Bench::s_status;
}
