// Plays 40 matches of both modes against equal opponents, with a hit rate of 50 %. Measures how often a teammate
// covers the centre of the screen, and how many players die. --each prints every match.
#include "bench/figure.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/weapon.h"
#include "game/managers/network/quelto_network.h"
#include "game/rules/geometry.h"
#include "practice/lobby/bots.h"
#include "tests/journey/match_world.h"

// Play runs each match in its own UndrawnMatch: it prepares the account, starts the match and lets
// a Shooter act until there is a result. Meanwhile a layout callback passes sampled frames to
// CountCoveredView, which adds to the one FrameCounts that main shares among all matches. Deaths
// are read from the servers' battle, not from the client. main turns both tallies into
// percentages.
static constexpr int ARENAS = 5, MATCHES = 8;          // matches in each arena
static constexpr int MIN_DEATHS = 8, MAX_DEATHS = 20;  // matches with fewer or more deaths count as outliers
static constexpr int32_t WEAPON = 1000000;             // the player's weapon: the crossbow
static constexpr float FLIGHT_SECONDS = 0.25f;         // flight time of a bolt

struct FrameCounts {
    int frames = 0, coveredFrames = 0;
};

static void CountCoveredView(FrameCounts& counts) {
    if (!MatchWorld::IsFighting()) return;
    GameManager& game = GameManager::Instance();
    if (game.IsFinish() || game.Player->IsDeath) return;
    const Ref<Object> camera = CameraManager::Instance().CamTrans();
    const Vector3 viewDirection = Normalized(Utility::Y(camera->Forward(), 0));
    bool isViewCovered = false;
    for (const Ref<NetworkPlayer>& mate : game.TeamList) {
        if (mate == game.Player || mate->IsDeath) continue;
        const Vector3 offset = Utility::Y(mate->_position() - camera->Position(), 0);
        // Heights are dropped, so this is a test on the ground plane. As viewDirection has length
        // 1, the cross product's length is the mate's distance from the line of sight: at 100
        // ahead and 3 to the side it is 3, which covers the centre if the vehicle is wider than 6.
        // The dot product excludes mates behind the camera.
        isViewCovered |=
            dot(viewDirection, offset) > 0 && length(cross(viewDirection, offset)) < mate->Vehicle->Width() / 2;
    }
    ++counts.frames;
    counts.coveredFrames += isViewCovered;
}

class Shooter {
public:
    explicit Shooter(UndrawnMatch& match) : m_match(match), m_ownPID(match.Account().PID) {
        QueltoNetwork::Instance().OnNotifyDamageInfo.Add(
            nullptr, [this](const CPData_NotifyDamageInfo& data) { hits += data.AttackerPID == m_ownPID; });
    }

    int shots = 0, hits = 0;

    // Takes 0.8 s of match time for a shot, or 0.1 s if none is possible. Time must pass in both
    // cases, or the loop in Play would never reach a result.
    void Shoot() {
        GameManager& game = GameManager::Instance();
        const Ref<NetworkPlayer> enemy = ChooseEnemy(game);
        if (!enemy || game.Player->IsDeath || !game.m_weapon || game.m_weapon->state() != Weapon::State::IDLE)
            return m_match.Run(0.1f);
        m_match.touch.Touch({Screen::Width() * 0.5f, Screen::Height() * 0.5f});
        m_match.Run(0.5f);
        const Vector3 oldPosition = enemy->_position();
        m_match.Run(0.2f);
        if (!enemy->IsDeath) {
            // Steers the hit rate towards a half: with 5 hits in 10 shots, 10 <= 10 aims 8 below
            // the head position; with 6 hits, 12 > 10 aims 30 above it.
            const float aimHeight = hits * 2 <= shots ? -8.f : 30.f;
            // Scales the movement of the last 0.2 s to the flight time: 4 units moved give a lead
            // of 5. The divisor must match the Run between the two positions.
            const Vector3 aimLead = (enemy->_position() - oldPosition) * (FLIGHT_SECONDS / 0.2f);
            CameraManager::Instance().StopInputCoroutine();  // otherwise the last touch would turn the view back
            CameraManager::Instance().LookAtPos(enemy->Character->HeadPosition() + aimLead + Vector3(0, aimHeight, 0));
        }
        // Read while the touch is still held. A touch that hasn't brought the weapon to this state
        // doesn't count in the hit rate.
        shots += game.m_weapon->state() == Weapon::State::SHOOTWAIT;
        m_match.touch.Release();
        m_match.Run(0.1f);
    }

private:
    Ref<NetworkPlayer> ChooseEnemy(const GameManager& game) {  // keeps the same enemy while it can be hurt
        std::vector<Ref<NetworkPlayer>> targets;
        for (const Ref<NetworkPlayer>& player : game.EnemyList)
            if (!player->IsDeath && !player->IsInvincibility() && !player->IsShield) targets.push_back(player);
        if (targets.empty()) return {};
        if (!std::ranges::count(targets, m_enemy)) m_enemy = targets[size_t(Random::Int(0, int(targets.size())))];
        return m_enemy;
    }

    UndrawnMatch& m_match;
    const int64_t m_ownPID;
    Ref<NetworkPlayer> m_enemy;
};

static void Equip(Practice::Account& account, int32_t arena) {
    const std::vector<int32_t> patterns = Practice::PatternsOfGroup(Practice::EnemyPatternGroup(account, arena));
    for (CEquipInfo item : Practice::EquipsOfPattern(patterns.front())) {
        if (item.Slot == EEquipSlot::Weapon1) item.ID = WEAPON;
        // Removes what is in the slot and also the same item in another slot, so that the push
        // creates no duplicate of either.
        std::erase_if(account.equips,
                      [&](const CEquipInfo& owned) { return owned.Slot == item.Slot || owned.ID == item.ID; });
        account.equips.push_back(item);
    }
}

// Returns the number of deaths in both teams, or -1 if the match didn't begin.
static int Play(int32_t arena, EMatchMode mode, int seed, FrameCounts& counts, bool isVerbose) {
    UndrawnMatch match(arena, 120);
    match.Account().Record(arena).Trophy = DataManager::GetRefArena(arena)->UnlockTrophy + 40;
    Equip(match.Account(), arena);
    match.world->OnLayout.Add(nullptr, [&, frame = 0](float) mutable {
        if (++frame % 6 == 0) CountCoveredView(counts);
    });
    if (!match.GoHome() || !match.OpenFreeChest()) return -1;
    // Seeded after the lobby steps, so that random numbers drawn there don't shift those of the
    // match.
    Random::Seed(unsigned(seed));
    if (!match.Start(mode) || !match.Until(match.IsFighting, 90)) return -1;
    int deaths = 0, kills = 0;
    Shooter shooter(match);
    while (!match.Result()) {
        if (match.IsFighting())
            shooter.Shoot();
        else
            match.Run(0.5f);
        if (Practice::Battle* battle = match.servers.battles.Find(match.servers.roomID)) {
            // The fighters hold running totals, so the sum starts anew in each pass. Once the
            // battle is gone, the last totals remain.
            deaths = 0;
            for (const auto& fighter : battle->fighters) deaths += fighter->deaths;
            kills = battle->Find(match.Account().PID)->kills;
        }
    }
    if (isVerbose)
        std::printf("arena %d, %s, %s: %d deaths, %d of them by the player; %d of %d shots\n", arena,
                    NameOf(mode).data(), match.Account().streak > 0 ? "won" : "lost", deaths, kills, shooter.hits,
                    shooter.shots);
    return deaths;
}

int main(int count, char** words) {
    const bool isVerbose = count > 1 && std::string_view(words[1]) == "--each";
    FrameCounts counts;
    int outliers = 0;
    for (int match = 0; match < MATCHES * ARENAS; ++match) {
        // Five matches in a row share a mode: number 7 is in CrownMode, as 7 / 5 is odd, and in
        // arena 103, as 7 % 5 is 2. So each arena gets four matches of each mode.
        const EMatchMode mode = match / ARENAS % 2 ? EMatchMode::CrownMode : EMatchMode::KillMode;
        const int deaths = Play(101 + match % ARENAS, mode, match + 1, counts, isVerbose);
        if (deaths < 0) {
            std::puts("A match did not begin");
            return 1;
        }
        outliers += deaths < MIN_DEATHS || deaths > MAX_DEATHS;
    }
    Bench::Report("frames in which a teammate covers the centre, percent", 100.0 * counts.coveredFrames / counts.frames,
                  2);
    Bench::Report("matches with too few or too many deaths, percent", 100.0 * outliers / (MATCHES * ARENAS), 10);
    return Bench::s_exitCode;
}
