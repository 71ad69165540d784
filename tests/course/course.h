// A match on practice servers in which only the test acts. It records what the player sees and hears after each action,
// and compares that with the text file that is named after the test.
//
//     Record("the enemy's shield breaks", [&] { Hit(*me, *enemy, EEquipSlot::Shield); });
//     Settle();
//
// After an intended change of looks or sounds, run SEEN=write build/test_course and read the difference.
#pragma once
#include <regex>

#include "core/random.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/battle/vehicle/vehicle_move_area.h"
#include "game/kit/highlight.h"
#include "game/presentation/audio_manager.h"
#include "tests/course/scene_recorder.h"
#include "tests/game/game_tables.h"
#include "tests/game/items.h"
#include "tests/journey/served_match.h"

// How long an object stayed visible, read from an event such as "+Arrow@own 3.1 s".
struct Stay {
    std::string key;  // identifies the stay: the event, and the heading above it
    float seconds;
    size_t at, length;  // position of the number in the text
};
inline std::vector<Stay> FindStays(const std::string& text) {
    static const std::regex stayPattern(R"(    (\+.*) ([0-9]+\.[0-9]) s)");
    std::vector<Stay> stays;
    std::string heading;
    std::map<std::string, int> headings;  // how often each has occurred
    for (size_t begin = 0, end; begin < text.size(); begin = end + 1) {
        end = std::min(text.find('\n', begin), text.size());
        const std::string line = text.substr(begin, end - begin);
        if (!line.starts_with("    ")) heading = line + std::to_string(++headings[line]);
        if (std::smatch match; std::regex_match(line, match, stayPattern))
            stays.push_back({heading + match.str(1), std::stof(match.str(2)), begin + size_t(match.position(2)),
                             size_t(match.length(2))});
    }
    return stays;
}
// Replaces durations by the recorded ones if they are nearly equal, so that small differences are not reported.
inline std::string KeepStays(std::string newText, const std::string& oldText) {
    std::map<std::string, float> times;
    for (const Stay& stay : FindStays(oldText)) times[stay.key] = stay.seconds;
    const std::vector<Stay> stays = FindStays(newText);
    for (auto stay = stays.rbegin(); stay != stays.rend(); ++stay) {
        const auto old = times.find(stay->key);
        if (old == times.end() || std::abs(old->second - stay->seconds) > std::max(0.25f, old->second * 0.2f)) continue;
        newText.replace(stay->at, stay->length, Format("{0:0.0}", old->second));
    }
    return newText;
}

// Compares the text with the file in this folder that has the running test's name, or writes that file.
inline void CompareWithText(std::string text) {
    std::string name = Lower(testing::UnitTest::GetInstance()->current_test_info()->name());
    std::ranges::replace(name, '/', '_');
    const Path file = "tests/course/" + name + ".txt";
    const std::string recorded = ToText(Files::Read(file).value_or(Bytes()));
    text = KeepStays(std::move(text), recorded);
    if (std::getenv("SEEN")) return void(Files::Replace(file, AsBytes(text)));
    EXPECT_EQ(text, recorded) << "If this is intended, run SEEN=write build/test_course and read the difference.";
}

// Seeds random numbers with the frame's number, so that they are the same in each run. Frames in which the game's time
// stands still are not counted: while models load, their number varies.
inline void SeedEachFrame(World& world, uint32_t& frame) {
    world.OnInput.Add(nullptr, [&frame](float seconds) {
        if (seconds > 0) Random::Seed(++frame);
    });
}

class Course : public ServedMatch {
protected:
    using Fighter = Practice::Fighter;

    Course() {
        SeedEachFrame(*home.world, m_frame);
        account.freeChests.nextCharge = home.now + Span::OfSeconds(1e6);  // a free chest would hide the start button
        account.firstName = "Robin";
        account.Record(101).WinCnt = 1;  // else the first victory would open a lesson on chests
        Highlight::SetDone("TUTO_SHIELD");
        ChangeRow(DataManager::GetRefArena(101)).PlayingTime = 9000;
        home.Configure("SupplyBoxRegenCount", "0");
        home.servers.lobby.OpenRoom = [this, open = home.servers.lobby.OpenRoom](auto& players, int32_t arena,
                                                                                 auto mode) {
            Random::Seed(2);  // the team must not depend on earlier tests
            const int64_t room = open(players, arena, mode);
            const auto& fighters = home.servers.battles.Find(room)->fighters;
            for (const auto& fighter : fighters) {
                if (fighter->account) continue;
                fighter->account = &m_others;
                fighter->equips = fighters[0]->equips;
                fighter->hp = fighter->maxHP = fighters[0]->maxHP;
                Arm(*fighter);
            }
            return room;
        };
    }
    virtual void Arm(Fighter&) {}  // changes another fighter's equipment; by default, it equals the player's

    void Begin(bool isForCrowns = false) {
        OpenLobby();
        const PanelBattle& screen = *home.screen;
        StartMatch(isForCrowns                       ? screen.BtnStartSelectCrown
                   : screen.BtnStartKill->IsActive() ? screen.BtnStartKill
                                                     : screen.BtnStartSelectKill);
        if (HasFatalFailure()) throw std::runtime_error("No match");
        AudioManager::Instance().Init();
        me = Battle().Find(account.PID);
        for (const auto& fighter : Battle().fighters) {
            Fighter*& chosen = fighter->team == me->team ? mate : enemy;
            if (fighter.get() != me && (!chosen || fighter->slot < chosen->slot)) chosen = fighter.get();
        }
        Run(10);
        recorder.emplace(*home.world);
        Restart();
    }

    // Resets the random seed and the place of the player's vehicle.
    void Restart() {
        Random::Seed(1);
        const NetworkPlayer& player = *GameManager::Instance().Player;
        if (player.IsDeath || player.IsRunning) return;
        player.Vehicle->PlayFixed();
        player.Vehicle->SetPos(LandManager::Instance().GetMoveArea(player.Vehicle->AreaName)->GetFarPosition3D(0.5f));
        player.Vehicle->DriveOn();
    }

    // -- actions
    void Hit(Fighter& from, Fighter& to, EEquipSlot slot = EEquipSlot::Vehicle, int32_t weapon = 0,
             CommonDefine::eDamageParts part = CommonDefine::eDamageParts::CAR_BODY) {
        using enum CommonDefine::eDamageParts;
        if (slot != EEquipSlot::Vehicle) part = slot == EEquipSlot::Helmet ? CHAR_HEAD : CHAR_BODY;
        const Vector3 at = GameManager::Instance().FindPlayer(to.PID)->_position();
        to.protectedUntil = {};
        Battle().Hit(from, {.WeaponID = weapon ? weapon : from.EquipIn(EEquipSlot::Weapon1)->ID,
                            .HitTarget = EHitTarget::Player,
                            .VictimPID = to.PID,
                            .HitEquipID = to.EquipIn(slot)->ID,
                            .HitPos = {at.x, at.y + 10, at.z},
                            .PartsID = int32_t(part)});
    }
    void HitUntil(Fighter& from, Fighter& to, EBattlePlayerState state) {
        for (int hit = 0; hit < 300 && to.state != state; ++hit) Hit(from, to);
        EXPECT_EQ(to.state, state);
    }

    // -- recording
    void Write(const std::string& line) { m_text += line + "\n"; }
    void WriteScreenChanges() {
        if (const std::string changes = recorder->ScreenChanges(); !changes.empty()) Write("  on the screen" + changes);
    }
    void Record(const std::string& name, const std::function<void()>& action, float seconds = 4) {
        Random::Seed(1);
        m_frame = 0;
        recorder->Begin();
        action();
        Watch(seconds);
        Write(name + recorder->TakeEvents());
        WriteScreenChanges();
    }
    void Watch(float seconds) {
        int frame = 0;
        for (float elapsed = 0; elapsed < seconds; elapsed += home.FRAME, ++frame) {
            Run(home.FRAME);
            recorder->Listen();
            if (elapsed < 0.5f || frame % 6 == 0) recorder->Look();  // more often at first: some things flash
        }
    }
    void RecordResult() {
        const auto isShown = [] { return bool(PrefabManager::Shown<PanelIngameResult>()); };
        Record("the end", [&] {
            for (int frame = 0; frame < 9000 && !isShown(); ++frame) Watch(home.FRAME);
        });
    }
    void Settle() {
        for (const Ref<NetworkPlayer>& player : GameManager::Instance().EnemyList)
            if (!player->IsDeath)
                PanelIngameProfile::Instance().EnemyRegen(player->ID);  // hides the enemy's health bar early
        Run(9);
        const std::string changes = recorder->RemainingChanges();
        if (!changes.empty()) Write("  remains" + changes);
        Restart();
    }
    void TearDown() override { CompareWithText(m_text); }

    Fighter *me = nullptr, *mate = nullptr, *enemy = nullptr;  // mate and enemy: the ones with the lowest slots
    std::optional<SceneRecorder> recorder;

private:
    std::string m_text;
    uint32_t m_frame = 0;                                              // frames since the action began
    Practice::Account& m_others = home.servers.accounts.Create("DE");  // the other fighters' account: bots have none
};
