// Finds leaks: plays ten matches, measures the heap after each, and compares the mean size of the last five with that
// of the first five. Single sizes vary by a tenth with the opponents' equipment.
#include <malloc.h>

#include "bench/figure.h"
#include "tests/journey/match_world.h"

static double HeapBytes() {
    const struct mallinfo2 heap = mallinfo2();
    return double(heap.uordblks + heap.hblkhd);
}

static bool Play(MatchWorld& match) {
    match.screen = PrefabManager::Get<PanelBattle>();  // each visit to the lobby creates a new screen
    bool hasMatchStarted = false;
    for (int i = 0; i < 20 && !hasMatchStarted; ++i) {  // retries, because the last match's rewards are shown first
        match.CloseGreetings();
        match.Run(1);
        hasMatchStarted = match.Start();
    }
    if (!hasMatchStarted || !match.UntilScene("game") || !match.Until(match.IsFighting, 90)) return false;
    for (int shots = 0; shots < 60 && !match.Result(); ++shots) match.Shoot();
    match.Run(5);
    if (match.Result()) match.touch.Tap(match.Result()->BtnMenu);
    if (!match.UntilScene("main")) return false;
    match.Run(3);
    return true;
}

int main() {
    MatchWorld match(101, 12);
    MutableRow(DataManager::GetRefArena(102)).UnlockTrophy = 1'000'000;  // all matches take place in the first arena
    if (!match.GoHome() || !match.OpenFreeChest()) return 1;
    double heapBytes[2] = {};  // sums of the first and the last five matches
    for (int number = 0; number < 10; ++number) {
        if (!Play(match)) {
            std::puts("A match did not run to its end");
            return 1;
        }
        match.Run(6);
        heapBytes[number / 5] += HeapBytes();
    }
    Bench::Report("memory after the last five of ten matches / after the first five", heapBytes[1] / heapBytes[0],
                  1.15);
    return Bench::s_exitCode;
}
