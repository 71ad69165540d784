/*
 * Fills the intro's player rows, advances their loading gauges and plays the cinema bars. The
 * first OnIn reads the widgets of the rows, so it must come before SetMyTeamIndex, which picks the
 * local team's first row, and before SetPlayer, which takes one row per call. OnUpdate then moves
 * the gauges, while LoadingComplete fills a player's gauge at once. The cinema runs as a chain of
 * timed steps, from PlayCinemaOn over PlayCinema to StopCinema.
 */
#include "game/battle/display/panel_ingame_intro.h"

#include <algorithm>
#include <limits>

#include "core/random.h"
#include "core/text.h"
#include "game/foundation/frame_routines.h"
#include "game/foundation/utility_objects.h"
#include "game/kit/names.h"
#include "world/world.h"

COMPONENT(PanelIngameIntro, UIPopupPanel)

static constexpr int ROWS_PER_TEAM = 3, TIP_COUNT = 11;
static constexpr double LATE_AFTER_SECONDS = 20;
static constexpr float LOADING_ALPHA = 0.3f;

void PanelIngameIntro::OnWake() {
    for (const auto* rows : {&BlueTeams, &RedTeams})
        for (const Ref<Object>& row : *rows) Show(row, false);
}

PanelIngameIntro::TeamRows PanelIngameIntro::ReadTeamRows(const std::vector<Ref<Object>>& rows) {
    TeamRows team;
    for (const Ref<Object>& row : rows) {
        if (!row) continue;
        PlayerRow player;
        player.Gobject = row;
        if (const Ref<Object> nameObject = row->Find("LabelName")) player.Name = nameObject->Get<Label>();
        // The gauge is optional: without it, Gauge and Color stay null, which is why later steps
        // test them.
        if (const Ref<Object> gaugeObject = row->Find("Guage")) {
            player.Gauge = gaugeObject->Get<Slider>();
            player.Color = gaugeObject->Get<Tween>();
        }
        team.players.push_back(player);
    }
    return team;
}

void PanelIngameIntro::OnIn(bool isFirstCall) {
    // The time is taken at every opening, so the wait for late players starts anew, while the rows
    // are read only once.
    m_timer = WorldClock().now;
    if (!isFirstCall) return;
    m_myTeam = ReadTeamRows(BlueTeams);
    // Until SetMyTeamIndex is called, only the last row is free: with 3 rows that is index 2,
    // enough for one player. The other team starts at row 0.
    m_myTeam.nextRow = int(BlueTeams.size()) - 1;
    m_yourTeam = ReadTeamRows(RedTeams);
    if (labelGameTip) {
        labelGameTip->SetTerm(Format("GameTipText_{0}", Random::Int(1, TIP_COUNT + 1)));
        labelGameTip->SetEnabled(true);
    }
    ReadyCinema();
}

void PanelIngameIntro::ForEachPlayer(const std::function<void(PlayerRow&)>& call) {
    for (TeamRows* team : {&m_myTeam, &m_yourTeam}) std::ranges::for_each(team->players, call);
}

// -- list of loading players

void PanelIngameIntro::SetMyTeamIndex(int count) { m_myTeam.nextRow = ROWS_PER_TEAM - count; }

void PanelIngameIntro::SetPlayer(MyTeam isMyTeam, int64_t pid, const std::string& name) {
    TeamRows& team = isMyTeam ? m_myTeam : m_yourTeam;
    // A player without a free row is dropped silently.
    if (team.nextRow < 0 || team.nextRow >= int(team.players.size())) return;
    PlayerRow& player = team.players[size_t(team.nextRow++)];
    player.ID = pid;
    ShowShortenedName(player.Name, name);
    player.Name->SetAlpha(LOADING_ALPHA);
    if (player.Gauge) player.Gauge->SetValue(std::numeric_limits<float>::min());  // almost 0: drawn as empty
    if (player.Color) player.Color->SetEnabled(false);
    // The speed is the share of the gauge filled per second: 1/16 fills it in 16 seconds.
    player.Speed = 1 / float(Random::Int(13, 21));
    Show(player.Gobject);
}

void PanelIngameIntro::LoadingComplete(int64_t pid) {
    ForEachPlayer([=](PlayerRow& player) {
        if (player.ID != pid) return;
        if (player.Gauge) player.Gauge->SetValue(1);
        player.Name->SetAlpha(1);
    });
}

void PanelIngameIntro::HideList() {
    ForEachPlayer([](PlayerRow& player) { Show(player.Gobject, false); });
    if (labelGameTip) labelGameTip->SetEnabled(false);
}

// The server only reports when a player has finished loading. Until then the gauges fill at a random speed.
void PanelIngameIntro::OnUpdate() {
    // m_timer is 0 until the screen has been opened; without the first test, the clock's whole
    // running time could count as waiting.
    const bool isLoadingLate = m_timer > 0 && WorldClock().now - m_timer >= LATE_AFTER_SECONDS;
    ForEachPlayer([=](PlayerRow& player) {
        // A full gauge is left alone, so it doesn't start blinking late. The return only skips
        // this player, not the rest.
        if (!player.Gauge || player.Gauge->value >= 1) return;
        if (isLoadingLate && player.Color) player.Color->SetEnabled(true);
        player.Gauge->SetValue(std::min(player.Gauge->value + WorldClock().delta * player.Speed, 1.f));
    });
}

// -- the cinema bars

void PanelIngameIntro::ReadyCinema() {
    if (!animCinema) return;
    Show(animCinema);
    Utility::Reset(animCinema, IntroCinemaOnClip);
}

void PanelIngameIntro::PlayCinemaOn(bool playsCinema, HidesBars hidesBars) {
    if (!animCinema) return;
    // The bars may have been hidden by StopCinema, so they are shown and reset before the clip is
    // replayed.
    if (!animCinema->Host()->IsActive()) ReadyCinema();
    const float seconds = Utility::Replay(animCinema, IntroCinemaOnClip);
    // The slot holds one pending follow-up. If this is called again with playsCinema during the
    // wait, the older follow-up is replaced and PlayCinema doesn't run twice.
    if (playsCinema) Restart("cinema", Utility::coWaitForce(seconds, [=, this] { PlayCinema(hidesBars); }));
}

void PanelIngameIntro::PlayCinema(HidesBars hidesBars) {
    if (!animCinema) return;
    const float seconds = Utility::Replay(animCinema, IntroCinemaClip);
    if (hidesBars) Start(Utility::coWaitForce(seconds, [this] { StopCinema(); }));
}

void PanelIngameIntro::StopCinema() { Show(animCinema, false); }

void PanelIngameIntro::ActiveDisconnectButton(std::function<void()> onClick) {
    Show(btnDisconnect);
    Clicked(btnDisconnect).Set(this, [onClick = std::move(onClick)] {
        if (onClick) onClick();
    });
}
