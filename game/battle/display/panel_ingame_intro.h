// The cinema bars, and the list of players with their loading progress.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "core/flag.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/controls.h"
#include "ui/label.h"
#include "ui/tween.h"

class PanelIngameIntro : public UIPopupPanel {
public:
    std::string IntroCinemaOnClip = "IngameIntroCinemaOn", IntroCinemaClip = "IngameIntroCinema";
    Ref<Object> btnDisconnect;
    Ref<ClipPlayer> animCinema;
    Ref<Label> labelGameTip;
    std::vector<Ref<Object>> BlueTeams, RedTeams;  // 3 rows each, with "LabelName" and "Guage"
    FIELDS(IntroCinemaOnClip, IntroCinemaClip, btnDisconnect, animCinema, labelGameTip, BlueTeams, RedTeams)

    void OnIn(bool isFirstCall) override;
    void OnUpdate() override;
    void OnBackButton() override {}  // the intro can't be closed
    void SetMyTeamIndex(int count);  // `count`: players in the local player's team, who get the last rows of its list
    using MyTeam = Flag<struct MyTeamTag>;
    static constexpr MyTeam MY_TEAM = true;
    void SetPlayer(MyTeam isMyTeam, int64_t pid, const std::string& name);  // fills the next row
    void LoadingComplete(int64_t pid);
    void HideList();

    void ReadyCinema();
    using HidesBars = Flag<struct HidesBarsTag>;
    static constexpr HidesBars HIDE_BARS = true;
    // If `playsCinema` is true, PlayCinema follows. If `hidesBars` is true, too, the cinema bars disappear after that.
    void PlayCinemaOn(bool playsCinema = false, HidesBars hidesBars = false);
    void PlayCinema(HidesBars hidesBars);
    void StopCinema();
    void ActiveDisconnectButton(std::function<void()> onClick);

protected:
    void OnWake() override;

private:
    struct PlayerRow {
        int64_t ID = 0;
        Ref<Object> Gobject;
        Maybe<Label> Name;
        Ref<Slider> Gauge;
        Ref<Tween> Color;  // makes the gauge blink if it isn't full after 20 seconds
        float Speed = 0;
    };
    struct TeamRows {
        std::vector<PlayerRow> players;
        int nextRow = 0;  // the next free row
    };
    static TeamRows ReadTeamRows(const std::vector<Ref<Object>>& rows);
    void ForEachPlayer(const std::function<void(PlayerRow&)>& call);
    TeamRows m_myTeam, m_yourTeam;
    double m_timer = 0;  // when the screen was opened
};
