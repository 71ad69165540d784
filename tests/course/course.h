// A served match in which nobody drives or fights but by the test. Whatever it has the server do is written down beside
// what a player then sees and hears, in the words of the witness. The same stands in the text of the test's name.
//
//     Expect("the enemy's shield breaks", [&] { Strike(*me, *enemy, EEquipSlot::Shield); });
//     Settle();
//
// Who changes a look or a sound on purpose: SEEN=write build/test_course, and read the difference.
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

// How long each thing stayed, "+Arrow@own 3.1 s", by its line and name.
struct Stay {
    std::string key;
    float seconds;
    size_t at, length;  // of the figure
};
inline std::vector<Stay> FindStays(const std::string& text) {
    static const std::regex stay(R"((\+[^,|\n]*) ([0-9]+\.[0-9]) s)");
    std::vector<Stay> all;
    std::map<std::string, int> heads;
    for (size_t begin = 0, end; begin < text.size(); begin = end + 1) {
        end = std::min(text.find('\n', begin), text.size());
        const std::string line = text.substr(begin, end - begin), head = line.substr(0, line.find(" | "));
        const std::string name = head + std::to_string(++heads[head]);
        for (std::sregex_iterator one(line.begin(), line.end(), stay), none; one != none; ++one)
            all.push_back(
                {name + one->str(1), std::stof(one->str(2)), begin + size_t(one->position(2)), size_t(one->length(2))});
    }
    return all;
}
// A frame more or less is no difference: what was about as long is written as before.
inline std::string KeepStays(std::string now, const std::string& before) {
    std::map<std::string, float> known;
    for (const Stay& one : FindStays(before)) known[one.key] = one.seconds;
    const std::vector<Stay> all = FindStays(now);
    for (auto one = all.rbegin(); one != all.rend(); ++one) {
        const auto was = known.find(one->key);
        if (was == known.end() || std::abs(was->second - one->seconds) > std::max(0.25f, was->second * 0.2f)) continue;
        now.replace(one->at, one->length, Format("{0:0.0}", was->second));
    }
    return now;
}

// With the text beside this file that has the running test's name.
inline void CompareWithText(std::string course) {
    std::string name = Lower(testing::UnitTest::GetInstance()->current_test_info()->name());
    std::ranges::replace(name, '/', '_');
    const Path file = "tests/course/" + name + ".txt";
    const std::string before = ToText(Files::Read(file).value_or(Bytes()));
    course = KeepStays(std::move(course), before);
    if (std::getenv("SEEN")) return void(Files::Replace(file, AsBytes(course)));
    EXPECT_EQ(course, before) << "Where that is meant: SEEN=write build/test_course, and read the difference.";
}

// Models take more frames to come or fewer, in which time stands still, but luck would not.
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
        account.freeChests.nextCharge = home.now + Span::OfSeconds(1e6);  // it would hide the start button
        account.firstName = "Robin";
        account.Record(101).WinCnt = 1;  // the first victory teaches how chests open
        Highlight::SetDone("TUTO_SHIELD");
        ChangeRow(DataManager::GetRefArena(101)).PlayingTime = 9000;
        home.Configure("SupplyBoxRegenCount", "0");
        home.servers.lobby.OpenRoom = [this, open = home.servers.lobby.OpenRoom](auto& players, int32_t arena,
                                                                                 auto mode) {
            Random::Seed(2);  // which side he is on depends on nothing that came before
            const int64_t room = open(players, arena, mode);
            const auto& all = home.servers.battles.Find(room)->fighters;
            for (const auto& one : all) {
                if (one->account) continue;
                one->account = &m_away;
                one->equips = all[0]->equips;
                one->hp = one->maxHP = all[0]->maxHP;
                Arm(*one);
            }
            return room;
        };
    }
    virtual void Arm(Fighter&) {}  // else all have what he has

    void Begin(bool isForCrowns = false) {
        OpenLobby();
        const PanelBattle& start = *home.screen;
        StartMatch(isForCrowns                      ? start.BtnStartSelectCrown
                   : start.BtnStartKill->IsActive() ? start.BtnStartKill
                                                    : start.BtnStartSelectKill);
        if (HasFatalFailure()) throw std::runtime_error("No match");
        AudioManager::Instance().Init();
        me = Battle().Find(account.PID);
        for (const auto& one : Battle().fighters) {
            Fighter*& known = one->team == me->team ? mate : enemy;
            if (one.get() != me && (!known || one->slot < known->slot)) known = one.get();
        }
        Run(10);
        eyes.emplace(*home.world);
        StartAfresh();
    }

    // Each deed begins with the same luck at the same place, whatever came before.
    void StartAfresh() {
        Random::Seed(1);
        const NetworkPlayer& own = *GameManager::Instance().Player;
        if (own.IsDeath || own.IsRunning) return;
        own.Vehicle->PlayFixed();
        own.Vehicle->SetPos(LandManager::Instance().GetMoveArea(own.Vehicle->AreaName)->GetFarPosition3D(0.5f));
        own.Vehicle->DriveOn();
    }

    // -- deeds
    void Strike(Fighter& from, Fighter& to, EEquipSlot slot = EEquipSlot::Vehicle, int32_t weapon = 0,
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
    void StrikeUntil(Fighter& from, Fighter& to, EBattlePlayerState state) {
        for (int blow = 0; blow < 300 && to.state != state; ++blow) Strike(from, to);
        EXPECT_EQ(to.state, state);
    }

    // -- what is seen and heard of them
    void Write(const std::string& line) { m_text += line + "\n"; }
    void WriteReadings() {
        if (const std::string read = eyes->TellReadings(); !read.empty()) Write("  reads | " + read);
    }
    void Expect(const std::string& name, const std::function<void()>& deed, float seconds = 4) {
        Random::Seed(1);
        m_frame = 0;
        eyes->Begin();
        deed();
        Watch(seconds);
        Write(name + " | " + eyes->Tell());
        WriteReadings();
    }
    void Watch(float seconds) {
        int frame = 0;
        for (float passed = 0; passed < seconds; passed += home.FRAME, ++frame) {
            Run(home.FRAME);
            eyes->Listen();
            if (passed < 0.5f || frame % 6 == 0) eyes->Look();  // some things flash
        }
    }
    void ExpectResult() {
        const auto isShown = [] { return bool(PrefabManager::Shown<PanelIngameResult>()); };
        Expect("the end", [&] {
            for (int frame = 0; frame < 9000 && !isShown(); ++frame) Watch(home.FRAME);
        });
    }
    void Settle() {
        for (const Ref<NetworkPlayer>& one : GameManager::Instance().EnemyList)
            if (!one->IsDeath) PanelIngameProfile::Instance().EnemyRegen(one->ID);  // his bar would stay for long
        Run(9);
        const std::string left = eyes->Left();
        if (!left.empty()) Write("  and then | " + left);
        StartAfresh();
    }
    void TearDown() override { CompareWithText(m_text); }

    Fighter *me = nullptr, *mate = nullptr, *enemy = nullptr;  // the others beside the first seat
    std::optional<SceneRecorder> eyes;

private:
    std::string m_text;
    uint32_t m_frame = 0;                                            // of the deed
    Practice::Account& m_away = home.servers.accounts.Create("DE");  // of players who are not here
};
