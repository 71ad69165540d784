// First evenings of beginners, in served matches that nobody draws: ten in a row from a new account. Whoever has lost
// them all, or has felled nobody, does not come back.
//
//     build/bench_game_battle_evenings --each good 5 102    tells each match of five evenings, in a later arena of
//     equals
#include <deque>
#include <optional>
#include <random>

#include "bench/figure.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/weapon.h"
#include "game/managers/network/quelto_network.h"
#include "game/rules/geometry.h"
#include "practice/lobby/bots.h"
#include "tests/journey/match_world.h"

static constexpr int MATCHES = 10;              // of an evening
static constexpr int32_t CROSSBOW = 1000000;    // all play with it
static constexpr float FLIGHT_SECONDS = 0.25f;  // of its bolt

struct Skill {
    std::string_view name;
    float reaction;      // seconds by which his aim trails behind
    float lead;          // how much of that, and of the bolt's flight, he makes up for
    float error;         // degrees beside the mark
    float aiming;        // seconds from the first touch to the shot
    float pause;         // from there to the next touch
    float change;        // seconds before he turns to somebody else
    float dodge;         // seconds between two dodges
    float shield, help;  // how often he blocks once he is hurt, and helps a mate
};
static constexpr Skill SKILLS[] = {
    {"clumsy", 0.5f, 0.5f, 6.5f, 1.2f, 0.8f, 1.5f, 40, 0.05f, 0.1f},  // every fourth shot strikes
    {"beginner", 0.5f, 0.5f, 4, 1.2f, 0.8f, 1.5f, 40, 0.05f, 0.1f},   // more than every third
    {"average", 0.3f, 0.8f, 3, 0.8f, 0.3f, 0.7f, 9, 0.25f, 0.5f},     // every other
    {"good", 0.2f, 1, 2, 0.7f, 0.1f, 0.3f, 4, 0.5f, 0.8f},            // two of three
};

class Human {
public:
    Human(UnseenMatch& match, const Skill& how, unsigned seed) : m_match(match), m_how(how), m_dice(seed) {
        QueltoNetwork::Instance().OnNotifyDamageInfo.Add(
            nullptr, [this, me = match.Account().PID](const CPData_NotifyDamageInfo& data) {
                hits += data.AttackerPID == me;
                m_isHurt |= data.VictimPID == me;
            });
    }
    int shots = 0, hits = 0;

    void Act() {
        GameManager& game = GameManager::Instance();
        if (game.Player->IsDeath || !game.m_weapon) return m_match.Run(0.2f);
        if (Defend(game)) return;
        if (game.m_weapon->state() != Weapon::State::IDLE) return m_match.Run(0.1f);
        if (const Ref<NetworkPlayer> enemy = ChooseEnemy(game)) return Shoot(game, *enemy);
        m_match.Run(0.2f);
    }

private:
    float Luck() { return std::uniform_real_distribution<float>()(m_dice); }
    float Error() { return std::normal_distribution<float>(0, m_how.error)(m_dice); }

    void HoldFor(const Ref<Object>& button, float seconds) {
        m_match.hand.Hold(button);
        m_match.Run(seconds);
        m_match.hand.Release();
    }
    bool Defend(GameManager& game) {
        const auto isOn = [](const Ref<Button>& button) { return button->IsEnabled() && button->Host()->IsActive(); };
        const ActionButtons::Buttons& buttons = game.PanelIngameUI()->buttons;
        if (std::exchange(m_isHurt, false) && isOn(buttons.m_shieldObject) && Luck() < m_how.shield) {
            m_match.Run(m_how.reaction);
            HoldFor(buttons.m_shieldObject->Host(), 1.5f);
            return true;
        }
        for (const PanelIngameProfile::ButtonHelp& help : PanelIngameProfile::Instance().btnHelps)
            if (help.button->IsActive() && Luck() < m_how.help) {
                HoldFor(help.button, 3.4f);
                return true;
            }
        const Ref<Button>& dodge = Luck() < 0.5f ? buttons.m_dodgeObjectL : buttons.m_dodgeObjectR;
        if (m_match.world->clock.now < m_nextDodge || !isOn(dodge)) return false;
        if (m_nextDodge > 0) m_match.hand.Tap(dodge->Host());
        m_nextDodge = m_match.world->clock.now + m_how.dodge * (0.5f + Luck());
        return true;
    }

    Ref<NetworkPlayer> ChooseEnemy(const GameManager& game) {  // the same one until he falls, or hides for long
        std::vector<Ref<NetworkPlayer>> open;
        for (const Ref<NetworkPlayer>& one : game.EnemyList)
            if (!one->IsDeath && !one->IsInvincibility()) open.push_back(one);
        if (open.empty()) return {};
        if (!std::ranges::count(open, m_enemy) || (m_enemy->IsShield && Luck() < 0.5f)) {
            m_enemy = open[size_t(Luck() * 0.999f * float(open.size()))];
            m_match.Run(m_how.change);
        }
        return m_enemy;
    }

    void Shoot(GameManager& game, const NetworkPlayer& enemy) {
        constexpr float STEP = 0.1f;
        const float beside = Error(), above = Error() * 0.6f, aiming = m_how.aiming * (0.8f + 0.4f * Luck());
        const auto trail = size_t(std::lround(m_how.reaction / STEP)) + 1;
        std::deque<Vector3> seen;  // where the enemy was of late
        m_match.hand.Touch({Screen::Width() * 0.5f, Screen::Height() * 0.5f});
        for (float passed = 0; passed < aiming && !enemy.IsDeath && !game.Player->IsDeath; passed += STEP) {
            seen.push_back(enemy._position());
            if (seen.size() > trail) seen.pop_front();
            const Vector3 way = (seen.back() - seen.front()) / (STEP * float(std::max<size_t>(seen.size(), 2) - 1));
            LookBeside(seen.front() + way * (m_how.lead * (m_how.reaction + FLIGHT_SECONDS)), beside, above);
            m_match.Run(STEP);
        }
        shots += game.m_weapon && game.m_weapon->state() == Weapon::State::SHOOTWAIT && !game.Player->IsDeath;
        m_match.hand.Release();
        m_match.Run(m_how.pause * (0.5f + Luck()) + 0.05f);
    }
    static void LookBeside(Vector3 place, float beside, float above) {  // in degrees
        constexpr float CHEST = 18, DEGREE = 0.01745f;
        CameraManager& eyes = CameraManager::Instance();
        const Vector3 way = Utility::Y(place - eyes.CamTrans()->Position(), 0);
        const Vector3 across = Vector3(-way.z, 0, way.x) * (beside * DEGREE);
        eyes.StopInputCoroutine();  // the thumb rests
        eyes.LookAtPos(place + across + Vector3(0, CHEST + length(way) * above * DEGREE, 0));
    }

    UnseenMatch& m_match;
    const Skill m_how;
    std::mt19937 m_dice;
    Ref<NetworkPlayer> m_enemy;
    bool m_isHurt = false;
    double m_nextDodge = 0;
};

struct Tally {
    int played = 0, lost = 0, harmless = 0;  // the last: he has felled nobody
};

class Evening {
public:
    Evening(const Skill& how, int32_t arena, int number) : m_how(how), m_arena(arena), m_number(number) {}

    bool Play(Tally& all, bool isTold) {
        for (int match = 0; match < MATCHES; ++match)
            if (!PlayOne(unsigned(m_number * 100 + match), all, isTold)) return false;
        return true;
    }

private:
    void Begin(Practice::Account& account) {
        m_saved = account;
        m_saved->records.clear();
        if (m_arena == 101) return;
        m_saved->Record(m_arena).Trophy = m_arena == 102 ? 180 + m_number * 7 % 80 : 350 + m_number * 37 % 500;
        const int32_t equal = Practice::GroupPatterns(Practice::BotGroup(*m_saved, m_arena)).front();
        for (CEquipInfo one : Practice::PatternEquips(equal)) {
            if (one.Slot == EEquipSlot::Weapon1) one.ID = CROSSBOW;
            std::erase_if(m_saved->equips,
                          [&](const CEquipInfo& old) { return old.Slot == one.Slot || old.ID == one.ID; });
            m_saved->equips.push_back(one);
        }
    }

    bool PlayOne(unsigned seed, Tally& all, bool isTold) {
        UnseenMatch match(m_arena, 120);
        Practice::Account& account = match.Account();
        if (!m_saved) Begin(account);
        account.equips = m_saved->equips;
        account.freeChests.nextCharge = match.now + Span::OfSeconds(1e6);  // it would hide the start button
        account.Record(101).WinCnt = 1;                                    // the first victory teaches how chests open
        match.servers.lobby.OpenRoom = [&, open = match.servers.lobby.OpenRoom](auto& players, int32_t arena,
                                                                                auto mode) {
            m_saved->PID = account.PID;
            m_saved->keys = account.keys;
            m_saved->newKeys = account.newKeys;
            account = *m_saved;  // he goes on as he was
            Random::Seed(seed);
            return open(players, arena, mode);
        };
        const EMatchMode mode = m_arena > 101 && seed % 2 ? EMatchMode::CrownMode : EMatchMode::KillMode;
        if (!match.GoHome() || !match.Start(mode) || !match.Until(match.IsFighting, 90)) return false;
        Human human(match, m_how, seed);
        Practice::Battle& battle = *match.servers.battles.Find(match.servers.room);
        const Practice::Fighter& me = *battle.Find(account.PID);
        int kills = 0, deaths = 0, points = 0;
        while (!match.Result()) {
            if (match.IsFighting() && !GameManager::Instance().IsFinish())
                human.Act();
            else
                match.Run(0.5f);
            if (!match.servers.battles.Find(match.servers.room)) continue;
            kills = me.kills;
            deaths = me.deaths;
            points = 0;
            for (const auto& one : battle.fighters) points += one->deaths;
        }
        m_saved = account;
        ++all.played;
        all.lost += !account.streak;
        all.harmless += !kills;
        if (isTold)
            std::printf(
                "evening %d, %s, %s: %d points, %d of them his own, fell %d times; %d of %d shots; %d trophies\n",
                m_number, NameOf(mode).data(), account.streak ? "won" : "lost", points, kills, deaths, human.hits,
                human.shots, account.Totals().Trophy);
        return true;
    }

    const Skill& m_how;
    const int32_t m_arena;
    const int m_number;
    std::optional<Practice::Account> m_saved;
};

int main(int count, char** words) {
    const bool isTold = count > 4;
    const Skill* how = std::ranges::find(SKILLS, std::string_view(isTold ? words[2] : "beginner"), &Skill::name);
    if (how == std::end(SKILLS)) return 1;
    Tally all;
    for (int number = 1; number <= (isTold ? std::atoi(words[3]) : 4); ++number)
        if (!Evening(*how, isTold ? std::atoi(words[4]) : 101, number).Play(all, isTold)) {
            std::puts("a match did not begin");
            return 1;
        }
    Bench::Tell("matches out of a hundred that are lost", 100.0 * all.lost / all.played, 50);
    Bench::Tell("matches out of a hundred without a kill of his own", 100.0 * all.harmless / all.played, 25);
    return Bench::s_status;
}
