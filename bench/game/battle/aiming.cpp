// Measures how long people need to aim at an opponent and to hit it, with the crossbow and the client's touch controls.
// Prints seconds until the first hit: most newcomers drag as far as the opponent is away, and turn too far.
//
//     build/bench_game_battle_aiming          with the game's sensitivity; prints only the final results
//     build/bench_game_battle_aiming 30 15 10 with these values of InputController::controlReception
#include <deque>
#include <random>

#include "bench/figure.h"
#include "device/input.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/game_manager.h"
#include "game/battle/input_controller.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/weapon.h"
#include "game/rules/geometry.h"
#include "game/rules/positions.h"
#include "tests/journey/match_world.h"

namespace {
constexpr float FRAME_SECONDS = 1 / 60.f, REACTION_SECONDS = 0.25f, PLAN_SECONDS = 0.15f, LIMIT_SECONDS = 12;

struct Person {
    const char* name;
    float foresight;        // share of the view's turn while reacting that the person allows for
    float approachSeconds;  // time in which the person wants to reach the target; 0: drags as far as it is away
    float thumbSpeed;       // screen widths per second
    float placeError;       // standard deviation of the thumb's place, screen widths
    float lengthError;      // standard deviation of a drag's length, as a share of it
};
constexpr Person PEOPLE[] = {
    {"newcomer", 0, 0, 0.8f, 0.008f, 0.3f},
    {"learner", 0.5f, 0.6f, 1, 0.006f, 0.2f},
    {"experienced", 0.9f, 0.35f, 1.6f, 0.004f, 0.1f},
    {"expert", 1, 0.25f, 2.5f, 0.003f, 0.05f},
};
struct Target {
    float distance, offset;  // ahead of the player, and to the side
    float speed;             // to the side, units per second
};
struct Tally {
    int targets = 0, hits = 0, shots = 0;
    float seconds = 0, degreesTooFar = 0;
};

// Decides where the thumb moves. Places are relative to the start of the touch, in screen widths.
class Thumb {
public:
    Thumb(const Person& person, std::mt19937& random) : m_person(person), m_random(random) {}

    // `error`: angles from the crosshair to the target. `gaze`: angles of the view. Both to the right and up, degrees.
    void Step(Vector2 error, Vector2 gaze, float targetSize) {
        m_sights.push_back({error, gaze});
        if (m_sights.size() > size_t(REACTION_SECONDS / FRAME_SECONDS)) m_sights.pop_front();
        const Sight& seen = m_sights.front();
        expectedError = seen.error - (gaze - seen.gaze) * m_person.foresight;
        m_planAge += FRAME_SECONDS;
        if (m_planAge >= PLAN_SECONDS) Plan(targetSize);
        const Vector2 way = m_goal - place;
        place += way * std::min(1.f, m_person.thumbSpeed * FRAME_SECONDS / std::max(length(way), 1e-6f));
    }
    Vector2 place{}, expectedError{};

private:
    float Error(float deviation) { return std::normal_distribution<float>(0, deviation)(m_random); }
    void Plan(float targetSize) {
        constexpr float REACH = 0.2f;
        const float widthPerHeight = float(Screen::Width()) / float(Screen::Height());
        m_planAge = 0;
        if (length(m_goal) < 0.02f) m_lengthFactor = std::max(0.3f, 1 + Error(m_person.lengthError));
        if (length(expectedError) < targetSize * 0.6f) {
            m_goal = {};  // back to the start, which ends the turn
        } else if (m_person.approachSeconds > 0) {
            const CameraManager& view = CameraManager::Instance();
            const float degreesPerWidth = view.touchTimeMultiply * view.FramePerSeconds *
                                          InputController::Instance().controlReception * m_person.approachSeconds;
            m_goal = expectedError / degreesPerWidth /
                     Vector2(view.yRotVelocityMultiply, view.xRotVelocityMultiply * widthPerHeight);
        } else {
            m_goal = expectedError / (Camera::Main()->fieldOfView * widthPerHeight);
        }
        m_goal = m_goal * m_lengthFactor + Vector2(Error(m_person.placeError), Error(m_person.placeError));
        m_goal = glm::clamp(m_goal, Vector2(-REACH), Vector2(REACH));
    }

    const Person& m_person;
    std::mt19937& m_random;
    struct Sight {
        Vector2 error, gaze;
    };
    std::deque<Sight> m_sights;  // of the last REACTION_SECONDS
    Vector2 m_goal{};
    float m_planAge = PLAN_SECONDS - REACTION_SECONDS, m_lengthFactor = 1;
};

class ShootingGallery : public UndrawnMatch {
public:
    ShootingGallery() : UndrawnMatch(101, 9000) {
        Account().freeChests.nextCharge = now + TimeSpan::OfSeconds(1e6);  // its button would cover the start button
        Account().Record(101).WinCnt = 1;
        Configure("SupplyBoxRegenCount", "0");
        servers.lobby.OpenRoom = [this, open = servers.lobby.OpenRoom](auto& players, int32_t arena, auto mode) {
            int64_t roomID = open(players, arena, mode);
            if (servers.battles.Find(roomID)->fighters[0]->team != ETeam::A) roomID = open(players, arena, mode);
            for (auto& fighter : servers.battles.Find(roomID)->fighters)
                if (!fighter->account) {  // otherwise a bot would drive it
                    fighter->account = &m_othersAccount;
                    fighter->allowsSubstitute = false;
                }
            return roomID;
        };
    }
    bool Begin() {
        if (!GoHome() || !Start() || !Until(IsFighting, 90)) return false;
        m_battle = servers.battles.Find(servers.roomID);
        for (auto& fighter : m_battle->fighters) {
            if (fighter->account == &m_othersAccount) m_battle->Move(*fighter, 0, 260);  // behind the lanes
            if (fighter->team == ETeam::B) m_enemy = &*fighter;
        }
        Run(3);
        return true;
    }

    void Shoot(const Person& person, const Target& target, unsigned seed, Tally& tally) {
        std::mt19937 random(seed);
        Random::Seed(seed);
        m_enemy->hp = m_enemy->maxHP = FULL_HEALTH;
        m_enemy->protectedUntil = {};
        const Vector3 start = GameManager::Instance().Player->Vehicle->CurrPos();
        const auto moveEnemy = [&](float time) {
            constexpr float TURN_SECONDS = 1.5f;
            const float way = target.speed * TURN_SECONDS * std::sin(time / TURN_SECONDS);
            m_battle->Move(*m_enemy, start.x + target.offset + way, start.z + target.distance);
        };
        moveEnemy(0);
        CameraManager& view = CameraManager::Instance();
        view.StopInputCoroutine();  // the player has just shot at another opponent
        view.LookAtPos({start.x - target.offset * 0.7f, view.CamTrans()->Position().y, start.z + target.distance});
        Run(1.5f);
        float time = 0, degreesTooFar = 0;
        for (; time < LIMIT_SECONDS && !HasHit(); ++tally.shots) {
            Thumb thumb(person, random);
            const Vector2 touchStart(float(Screen::Width()) * 0.6f, float(Screen::Height()) * 0.45f);
            const float targetSize = glm::degrees(std::atan(14 / target.distance));  // half of a vehicle
            touch.Touch(touchStart);
            for (float drawnSeconds = 0; time < LIMIT_SECONDS; time += FRAME_SECONDS) {
                moveEnemy(time);
                thumb.Step(AimError(), Gaze(), targetSize);
                degreesTooFar = std::max(degreesTooFar, target.offset > 0 ? -AimError().x : AimError().x);
                touch.MoveTo(touchStart + thumb.place * float(Screen::Width()));
                const bool isDrawn = GameManager::Instance().m_weapon->state() == Weapon::State::SHOOTWAIT;
                drawnSeconds = isDrawn ? drawnSeconds + FRAME_SECONDS : 0;
                const Vector2 error = glm::abs(thumb.expectedError);
                if (drawnSeconds > REACTION_SECONDS && std::max(error.x, error.y) < targetSize) break;
            }
            touch.Release();
            constexpr float FLIGHT_SECONDS = 0.7f;
            const auto isReady = [] { return GameManager::Instance().m_weapon->state() == Weapon::State::IDLE; };
            for (float wait = 0; !HasHit() && (wait < FLIGHT_SECONDS || !isReady()); wait += FRAME_SECONDS) {
                Run(FRAME_SECONDS);
                time += FRAME_SECONDS;
            }
        }
        ++tally.targets;
        tally.hits += HasHit();
        tally.seconds += std::min(time, LIMIT_SECONDS);
        tally.degreesTooFar += degreesTooFar;
    }

private:
    static constexpr int32_t FULL_HEALTH = 1'000'000;
    bool HasHit() const { return m_enemy->hp < FULL_HEALTH; }
    static Vector2 Gaze() {
        const Vector3 angles = CameraManager::Instance().CamTrans()->Angles();
        return {Utility::HalfAngle(angles.y), -Utility::HalfAngle(angles.x)};
    }
    Vector2 AimError() const {
        const Vector3 chest = GameManager::Instance().FindPlayer(m_enemy->PID)->Character->BodyObject->Position();
        const Vector3 way = chest - CameraManager::Instance().CamTrans()->Position();
        return glm::degrees(Vector2(std::atan2(way.x, way.z), std::atan2(way.y, std::hypot(way.x, way.z)))) - Gaze();
    }

    Practice::Account m_othersAccount;  // of all other fighters
    Practice::Battle* m_battle = nullptr;
    Practice::Fighter* m_enemy = nullptr;
};

Tally ShootAtAll(ShootingGallery& gallery, const Person& person) {
    Tally tally;
    unsigned seed = 1;
    for (int round = 0; round < 4; ++round)
        for (const float distance : {340.f, 260.f, 180.f})  // between the teams, from the beginning to the end
            for (const float offset : {-110.f, -50.f, 30.f, 90.f})
                for (const float speed : {0.f, 15.f}) gallery.Shoot(person, {distance, offset, speed}, seed++, tally);
    return tally;
}
}  // namespace

int main(int count, char** words) {
    ShootingGallery gallery;
    if (!gallery.Begin()) return std::puts("The match did not begin"), 1;
    for (int i = 1; i < count; ++i)
        for (const Person& person : PEOPLE) {
            InputController::Instance().controlReception = float(std::atof(words[i]));
            const Tally tally = ShootAtAll(gallery, person);
            const auto targets = float(tally.targets);
            std::printf("%s %-12s %.2f s until the first hit, %.2f shots, %.1f degrees too far, %d of %d hit\n",
                        words[i], person.name, tally.seconds / targets, float(tally.shots) / targets,
                        tally.degreesTooFar / targets, tally.hits, tally.targets);
            std::fflush(stdout);
        }
    if (count > 1) return 0;
    const auto secondsOf = [&](const Person& person) { return ShootAtAll(gallery, person).seconds / 96; };
    Bench::Report("seconds until a newcomer's first hit", secondsOf(PEOPLE[0]), 7.5);
    Bench::Report("seconds until an expert's first hit", secondsOf(PEOPLE[3]), 3.5);
    return Bench::s_exitCode;
}
