// A match on the practice server in which only the test acts. Records what the player sees and hears after each action,
// and compares it with the text file that is named after the test.
//
//     Record("the enemy's shield breaks", [&] { Hit(*me, *enemy, EEquipSlot::Shield); });
//     WriteRemainingChanges();
//
// After an intended change of looks or sounds, run SEEN=write build/test_course and read the difference.
#pragma once

#include "tests/course/scene_recorder.h"
#include "tests/game/game_tables.h"
#include "tests/game/items.h"
#include "tests/game/recorded_tables.h"
#include "tests/journey/served_match.h"

// Compares the text with the file that is named after the running test. If SEEN is set, replaces the file instead.
void CompareWithRecording(std::string text);

// Sets the random seed in each frame. Frames that wait for models don't count, because their number varies.
void SeedEachFrame(World& world, uint32_t& frame);

class Course : protected RecordedTables, public ServedMatch {
protected:
    using Fighter = Practice::Fighter;

    Course();
    virtual void Arm(Fighter&) {}  // changes another fighter's equipment; by default, it equals the player's

    void BeginMatch(bool isCrownMode = false);

    // Resets the random seed and a driving player's place.
    void ResetSeedAndPlace();

    // -- actions
    void Hit(Fighter& attacker, Fighter& victim, EEquipSlot slot = EEquipSlot::Vehicle, int32_t weapon = 0,
             CommonDefine::eDamageParts part = CommonDefine::eDamageParts::CAR_BODY);
    void HitUntil(Fighter& attacker, Fighter& victim, EBattlePlayerState state);

    // -- recording
    void Write(const std::string& line) { m_text += line + "\n"; }
    void WriteScreenChanges();
    void Record(const std::string& name, const std::function<void()>& action, float seconds = 4);
    void WriteScene(const std::string& name) { Write(name + recorder->Describe()); }
    void Watch(float seconds);
    void RecordResult();
    void WriteRemainingChanges();
    void TearDown() override { CompareWithRecording(m_text); }

    Fighter *me = nullptr, *mate = nullptr, *enemy = nullptr;  // mate and enemy: the first other fighter of each team
    std::optional<SceneRecorder> recorder;

private:
    // The server's values: health of all fighters, and durability of their equipment.
    std::map<std::string, int32_t> HealthAndDurability();
    std::string m_text;
    uint32_t m_frame = 0;                                                     // frames since the action began
    Practice::Account& m_othersAccount = home.servers.accounts.Create("DE");  // keeps other fighters from being bots
};
