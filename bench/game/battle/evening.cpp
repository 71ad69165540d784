// What the later of ten matches leave in memory beside the first ones: the heap, where the card's things lie here, too.
// It swings by a tenth with what each opponent wore, so the least of five matches counts.
#include <malloc.h>

#include "bench/figure.h"
#include "tests/journey/match_world.h"

static double Held() {
    const struct mallinfo2 heap = mallinfo2();
    return double(heap.uordblks + heap.hblkhd);
}

static bool Play(MatchWorld& match) {
    match.screen = PrefabManager::Get<PanelBattle>();  // each lobby has its own
    bool isOn = false;
    for (int i = 0; i < 20 && !isOn; ++i) {  // what the last match has brought is shown first
        match.Greet();
        match.Run(1);
        isOn = match.Start();
    }
    if (!isOn || !match.UntilScene("game") || !match.Until(match.IsFighting, 90)) return false;
    for (int shots = 0; shots < 60 && !match.Result(); ++shots) match.Shoot();
    match.Run(5);
    if (match.Result()) match.touch.Tap(match.Result()->BtnMenu);
    if (!match.UntilScene("main")) return false;
    match.Run(3);
    return true;
}

int main() {
    MatchWorld match(101, 12);
    if (!match.GoHome() || !match.OpenFreeChest()) return 1;
    double least[2] = {1e18, 1e18};
    for (int played = 0; played < 10; ++played) {
        if (!Play(match)) {
            std::puts("a match did not go its way");
            return 1;
        }
        match.Run(6);  // pictures of the way here leave the card
        least[played / 5] = std::min(least[played / 5], Held());
    }
    Bench::Deliver("memory after an evening's second five matches beside its first five", least[1] / least[0], 1.1);
    return Bench::s_status;
}
