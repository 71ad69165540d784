// An evening in the lobby, tap by tap, and after each tap all that has changed for whoever watches and listens. The
// same stands in the file of that name, beside this one. Where it differs on purpose, SEEN=write writes it anew: read
// what has changed before you keep it.
//
//     == PanelBox BtnOpen          he taps the field of a shown screen; "back" is the key
//     + PanelBox.labelTime: 3h     has come, or reads so now
//     - PanelBox.labelPrice        has gone
//     ~ PanelBox.objShine          was there for a moment, or read otherwise
//     ^ Panel.effectCoin: objReward to labelCoin      flew from there to there, and is gone
//     ! RewardOpen                 was heard
//     > adverts.Show Reward        was asked of the store, the handset and others outside
#pragma once
#include <set>

#include "flights.h"
#include "tests/game/lobby/home/served_home.h"

class LobbyLog : public ServedHome {
public:
    LobbyLog();
    void LogIn(const std::function<void(Practice::Account&)>& prepare, bool isTold);  // what he sees then
    void Do(const std::string& step);
    void Do(const std::string& what, const std::function<void()>& act);
    void Watch(float seconds);                    // within a step; `Run` looks away
    void Compare(const std::string& name) const;  // with what is expected

private:
    using Lines = std::map<std::string, std::string>;
    Lines Look();
    void Listen();
    std::string WhatIsGone(const std::string& name) const;

    Seen m_seen;
    Flights m_flights;
    Lines m_shown;
    // All readings during this step, and what was told of the last one.
    std::map<std::string, std::set<std::string>> m_passing, m_passed;
    std::set<std::string> m_known, m_sounding, m_heard;
    std::string m_text;
    int m_stepCount = 0;
};
