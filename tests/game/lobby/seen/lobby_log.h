// Plays a scenario in the lobby, and records after each step what has changed on the screen and which sounds were
// played. The text file of the scenario's name in this folder is the expected record. After an intended change, write
// it again with SEEN=write, and read the difference.
//
//     == PanelBox BtnOpen          a tap on a field of a visible screen; "back" is the back key
//     + PanelBox.labelTime: 3h     appeared, or now has this text
//     - PanelBox.labelPrice        disappeared
//     + PanelBox.labelTime: 3h (after 1.4 s)
//     ~ PanelBox.objShine          was visible, or had another text, for a moment
//     ~ PanelBox.aniOpen: plays BoxOpen for 0.6 s
//     ^ Panel.effectCoin: objReward to labelCoin      flew from one field to another, and disappeared
//     ! RewardOpen                 a sound was played
//     ! Count after 0.4, 1.2 s     twice
//     + sound UI_Count: goes on    it repeats until it is stopped
//     > adverts.Show Reward        a call to the store, the device or another service
#pragma once
#include <set>

#include "audio/audio.h"
#include "flights.h"
#include "tests/game/lobby/home/served_home.h"
#include "tests/game/recorded_tables.h"

class LobbyLog : private RecordedTables, public ServedHome {
public:
    LobbyLog();
    void LogIn(const std::function<void(Practice::Account&)>& prepare, bool isArrivalRecorded);
    void Do(const std::string& step);
    void Do(const std::string& title, const std::function<void()>& action);
    void Watch(float seconds);                    // records; use it within a step instead of `Run`
    void CountTimeFromNow();                      // for a step whose recorded part begins late
    void Compare(const std::string& name) const;  // compares the log with the expected record

private:
    using Lines = std::map<std::string, std::string>;
    struct Change {
        std::string reading;
        double time = 0;  // seconds since the step began
    };
    Lines ReadLines();
    Lines Geometry() const;  // positions, sizes and styles found by the latest ReadLines()
    void Glance();
    void RecordSounds();
    void WriteNewLines(const Lines& oldLines, const Lines& lines);
    void WriteBriefTexts(const Lines& lines);
    std::string OutermostGonePart(const std::string& name) const;

    VisibleFields m_fields;
    Flights m_flights;
    Lines m_lines, m_geometry;
    std::map<std::string, Change> m_changes;  // the latest one of each field
    // Counts, by field and text, how often Glance() found the text during the current step.
    std::map<std::string, std::map<std::string, int>> m_glanceCounts;
    std::map<std::string, std::set<std::string>> m_oldBriefTexts;  // by field: texts seen briefly in the previous step
    std::set<std::string> m_knownFields;
    std::map<std::pair<const AudioSource*, std::string>, float> m_soundTimes;  // playback positions, in seconds
    std::map<std::string, std::vector<double>> m_soundStarts;                  // times at which each sound began
    std::map<EProtocolID, int> m_requestCounts;
    double m_beginTime = 0, m_glanceTime = 0;
    std::string m_text;
    int m_stepCount = 0;
};
