// Twenty-one served matches of somebody who hits about half: how often a mate stands between him and what he looks at,
// and how many fall.
#include "bench/figure.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/rules/geometry.h"
#include "tests/journey/match_world.h"

static constexpr int MATCHES = 7;  // in each arena
static constexpr float AIM = 0.55f;

struct Seen {
    int frames = 0, covered = 0;
};

static void Look(Seen& seen) {
    if (!MatchWorld::IsFighting()) return;
    GameManager& game = GameManager::Instance();
    if (game.IsFinish() || game.Player->IsDeath) return;
    const Ref<Object> lens = CameraManager::Instance().CamTrans();
    const Vector3 gaze = Normalized(Utility::Y(lens->Forward(), 0));
    bool isCovered = false;
    for (const Ref<NetworkPlayer>& mate : game.TeamList) {
        if (mate == game.Player || mate->IsDeath) continue;
        const Vector3 way = Utility::Y(mate->_position() - lens->Position(), 0);
        isCovered |= dot(gaze, way) > 0 && length(cross(gaze, way)) < mate->Vehicle->Width() / 2;
    }
    ++seen.frames, seen.covered += isCovered;
}

static void Shoot(UnseenMatch& match) {
    GameManager& game = GameManager::Instance();
    std::vector<Ref<NetworkPlayer>> enemies;
    for (const Ref<NetworkPlayer>& one : game.EnemyList)
        if (!one->IsDeath && !one->IsInvincibility() && !one->IsShield) enemies.push_back(one);
    if (game.Player->IsDeath || enemies.empty()) return match.Run(0.3f);
    const Ref<NetworkPlayer> enemy = enemies[size_t(Random::Int(0, int(enemies.size())))];
    const bool isGood = Random::Float(0, 1) < AIM;
    match.hand.Touch({Screen::Width() * 0.5f, Screen::Height() * 0.5f});
    match.Run(0.6f);
    if (!enemy->IsDeath)
        CameraManager::Instance().LookAtPos(enemy->Character->HeadPosition() + Vector3(0, isGood ? -5.f : 30.f, 0));
    match.Run(0.1f);
    match.hand.Release();
    match.Run(0.3f);
}

// What both teams have lost, or none when the match didn't begin.
static int Play(int32_t arena, int seed, Seen& seen) {
    UnseenMatch match(arena, 120);
    match.Account().Record(arena).Trophy = arena == 101 ? 60 : arena == 102 ? 200 : 500;
    match.world->OnLayout.Add(nullptr, [&, frame = 0](float) mutable {
        if (++frame % 6 == 0) Look(seen);
    });
    if (!match.GoHome() || !match.OpenFreeChest()) return -1;
    Random::Seed(unsigned(seed));
    if (!match.Start() || !match.Until(match.IsFighting, 90)) return -1;
    int points = 0;
    while (!match.Result()) {
        if (match.IsFighting())
            Shoot(match);
        else
            match.Run(0.5f);
        if (const Practice::Battle* battle = match.servers.battles.Find(match.servers.room)) {
            points = 0;
            for (const auto& one : battle->fighters) points += one->deaths;
        }
    }
    return points;
}

int main() {
    Seen seen;
    int points = 0;
    for (int played = 0; played < MATCHES * 3; ++played) {
        const int fallen = Play(101 + played % 3, played + 1, seen);
        if (fallen < 0) return std::puts("a match did not begin"), 1;
        points += fallen;
    }
    const double usual = double(points) / (MATCHES * 3);
    Bench::Tell("looks out of a hundred in which a mate covers the centre", 100.0 * seen.covered / seen.frames, 2);
    Bench::Tell("points of a match beside the fewest that make it lively", 8 / usual, 1);
    Bench::Tell("points of a match beside the most that one can follow", usual / 20, 1);
    return Bench::s_status;
}
