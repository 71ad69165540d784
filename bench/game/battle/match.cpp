// Measures a battle of six vehicles in each arena: draw calls and triangles of a frame, and its processor time relative
// to a fixed piece of work. The time doesn't include drawing, which bench/platform/render measures.
#include "bench/figure.h"
#include "core/text.h"
#include "render/counts.h"
#include "tests/journey/match_world.h"

static constexpr float FIGHT_SECONDS = 10;

// Returns false if the match didn't begin.
static bool MeasureBattle(int32_t arena) {
    MatchWorld match(arena, 120);
    if (!match.GoHome() || !match.OpenFreeChest() || !match.Start()) return false;
    if (!match.Until(match.IsFighting, 90)) return false;
    int drawCalls = 0, triangles = 0;
    match.world->OnDraw.Add(nullptr, [&](float) {
        drawCalls = std::max(drawCalls, Render::Counts().drawCalls);
        triangles = std::max(triangles, Render::Counts().triangles);
    });
    match.Run(FIGHT_SECONDS);
    Render::Close();
    std::vector<double> ratios;  // each frame is compared at once, because the machine's speed can change meanwhile
    for (float elapsed = 0; elapsed < FIGHT_SECONDS; elapsed += MatchWorld::FRAME) {
        const double frameSeconds = Bench::Seconds([&] { match.Run(MatchWorld::FRAME); }, CLOCK_THREAD_CPUTIME_ID);
        ratios.push_back(frameSeconds / Bench::ReferenceSeconds(3));
    }
    std::ranges::sort(ratios);
    const std::string label = Format(" in arena {0}", arena);
    Bench::Report(("draw calls of a battle" + label).c_str(), drawCalls, 90);
    Bench::Report(("triangles of a battle" + label).c_str(), triangles, 25000);
    Bench::Report(("a battle's frame / sorting 2,000 numbers" + label).c_str(), ratios[ratios.size() / 2], 20);
    return true;
}

int main() {
    for (const int32_t arena : {101, 102, 103, 104, 105})
        if (!MeasureBattle(arena)) return 1;
    return Bench::s_exitCode;
}
