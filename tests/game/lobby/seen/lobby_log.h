// Plays a scenario in the lobby, and records after each step what has changed on the screen and which sounds were
// played. The text file of the scenario's name in this folder is the expected record. After an intended change, write
// it again with SEEN=write, and read the difference.
//
//     == PanelBox BtnOpen          a tap on a field of a visible screen; "back" is the back key
//     + PanelBox.labelTime: 3h     appeared, or now has this text
//     - PanelBox.labelPrice        disappeared
//     ~ PanelBox.objShine          was visible, or had another text, for a moment
//     ^ Panel.effectCoin: objReward to labelCoin      flew from one field to another, and disappeared
//     ! Sounds/UI_Tap              a sound was played
//     + sound Sounds/LOBBY: goes on    it repeats until it is stopped
//     > adverts.Show Reward        a call to the store, the device or another service
#pragma once
#include <set>

#include "flights.h"
#include "tests/game/lobby/home/served_home.h"

class LobbyLog : public ServedHome {
public:
    LobbyLog();
    void LogIn(const std::function<void(Practice::Account&)>& prepare, bool isArrivalRecorded);
    void Do(const std::string& step);
    void Do(const std::string& what, const std::function<void()>& act);
    void Watch(float seconds);                    // records; use it within a step instead of `Run`
    void Compare(const std::string& name) const;  // compares the log with the expected record

private:
    using Lines = std::map<std::string, std::string>;
    Lines Look();
    void Listen();
    std::string OutermostGone(const std::string& name) const;

    Seen m_seen;
    Flights m_flights;
    Lines m_shown;
    // By field: all that it showed during this step, and during the previous one.
    std::map<std::string, std::set<std::string>> m_passing, m_passed;
    std::set<std::string> m_known, m_sounding, m_heard;
    std::string m_text;
    int m_stepCount = 0;
};
