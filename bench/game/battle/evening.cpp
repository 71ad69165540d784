// What ten matches in a row leave in memory, beside what two leave: the heap, where the card's things lie here, too.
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
    if (match.Result()) match.hand.Tap(match.Result()->BtnMenu);
    if (!match.UntilScene("main")) return false;
    match.Run(3);
    return true;
}

int main() {
    MatchWorld match(101, 12);
    if (!match.GoHome() || !match.OpenFreeChest()) return 1;
    double afterTwo = 0;
    for (int played = 1; played <= 10; ++played) {
        if (!Play(match)) return std::puts("a match did not go its way"), 1;
        if (played == 2) afterTwo = Held();
    }
    Bench::Tell("memory after ten matches beside that after two", Held() / afterTwo, 1.05);
    return Bench::s_status;
}
