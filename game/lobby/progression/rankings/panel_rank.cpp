/*
 * Switches between three rankings and asks the server for one only if its view isn't loaded.
 * SelectRank shows a view whose IsInit is true; otherwise it calls RequestRanking, and
 * OnSearchRankingRecordAck later fills the view or shows a notice. Reload clears IsInit in the
 * views first, which forces a new request. m_currentType says which tab is open, and so which
 * answers still count.
 */
#include "game/lobby/progression/rankings/panel_rank.h"

#include <algorithm>

#include "game/lobby/progression/rankings/panel_rank_rule_popup.h"
#include "game/lobby/progression/rankings/ui_outgame_rank_global.h"
#include "game/lobby/progression/rankings/ui_outgame_rank_gold_rush.h"
#include "game/lobby/progression/rankings/ui_outgame_rank_league.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/rank_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "game/screens/answers.h"
#include "game/screens/open_popup.h"
#include "ui/touch_area.h"
#include "world/world.h"

COMPONENT(PanelRank, UIPopupPanel)

std::vector<PanelRank::Tab> PanelRank::Tabs() {
    // Tab refers to the panel's own button instead of copying it, so the list is built anew for
    // each use and must not outlive the panel.
    return {{ERankingType::GoldRush, btnGoldRush, goldrush},
            {ERankingType::League, btnLeague, league},
            {ERankingType::Global, btnGlobal, global}};
}

void PanelRank::OnWake() {
    // The handler keeps a copy of the ranking type, because the list of tabs is gone by the time
    // of a click.
    for (const Tab& tab : Tabs())
        Clicked(tab.button.ButtonObject).Set(this, [this, rankingType = tab.rankingType] { SelectRank(rankingType); });
    Clicked(btnInfo).Set(this, [] { OpenPopup<PanelRankRulePopup>(); });
}

void PanelRank::OnEnable() {
    Listen(QueltoNetwork::Instance().OnSearchRankingRecordAck, &PanelRank::OnSearchRankingRecordAck);
    Listen(QueltoNetwork::Instance().OnSessionLost, &PanelRank::OnSessionLost);
}

void PanelRank::OnIn(bool) {
    QueltoNetwork::Instance().NotifyClientPosInfo(EClientPos::Ranking);
    // If the panel was left in the middle of a season's result, the callbacks of those popups stop
    // without clearing this flag. Left at true, it would keep OnUpdate from ever showing another
    // result.
    m_isShowingSeasonEnd = false;
    m_currentType = ERankingType::GoldRush;
    Reload();
}

void PanelRank::OnBackButton() { UIPopupPanelManager::Instance().AskToQuit(); }

// -- choosing a ranking

void PanelRank::Reload() {
    for (const Tab& tab : Tabs())
        if (tab.view) tab.view->IsInit = false;
    // No view counts as loaded now, so this hides them all and sends a request.
    SelectRank(m_currentType);
}

void PanelRank::SelectRank(ERankingType rankingType) {
    m_currentType = rankingType;
    // A notice belongs to the previous answer, so all are hidden before the new tab is shown.
    for (const auto& notice : {NoneMaintanaceObject, NoneTotalLeagueObject, NoneTotalGlobalObject, NoneJoinObject})
        Show(notice, false);
    bool isLoaded = false;
    for (const Tab& tab : Tabs()) {
        tab.button.Active(tab.rankingType == rankingType);
        if (!tab.view) continue;
        // A view that isn't loaded is hidden even on its own tab, so its old rows don't show while
        // the request runs.
        const bool isShown = tab.rankingType == rankingType && tab.view->IsInit;
        tab.view->SetActive(isShown);
        if (isShown) tab.view->Play();
        isLoaded |= isShown;
    }
    // This also covers a tab without a view, for which isLoaded stays false.
    if (!isLoaded) RequestRanking();
}

void PanelRank::RequestRanking() {
    const bool isRequested = QueltoNetwork::Instance().SearchRankingRecord(m_currentType);
    Show(loadingObject, isRequested);
    // Without a request there is nothing to wait for, so the loading sign stays hidden and the
    // screen isn't blocked.
    if (!isRequested) return;
    UIPopupPanelManager::Instance().BlockWhileWaiting(this);
    Waiting::Begin(*this, this, [this] { Show(loadingObject, false); }, {.screen = this});  // runs if no answer arrives
}

// The server has forgotten a request that it hasn't answered.
void PanelRank::OnSessionLost() {
    // Only an open tab that is still unloaded needs another request. SelectRank sends it, since
    // IsInit is false.
    for (const Tab& tab : Tabs())
        if (tab.rankingType == m_currentType && tab.view && !tab.view->IsInit) return SelectRank(m_currentType);
}

// -- the answer

void PanelRank::OnSearchRankingRecordAck(const CPData_SearchRankingRecordAck& data) {
    Waiting::End(*this, this);
    Show(loadingObject, false);
    UIPopupPanelManager::Instance().CloseTouchDefence();
    const auto& ranking = data.SearchRankingRecordInfo;
    // An answer that names no ranking can't be compared with the open tab and is taken to be for
    // it. One that names another is dropped: after a change from League to Global, the league's
    // answer leaves the screen alone, and choosing League again requests it anew.
    const bool hasRankingType = ranking && ranking->RankingType != ERankingType::None;
    // The player may have changed the tab meanwhile.
    if (hasRankingType && ranking->RankingType != m_currentType) return;

    const bool isLeague = m_currentType == ERankingType::League, isGoldRush = m_currentType == ERankingType::GoldRush;
    switch (data.ErrorCode) {
        case EErrorCode::SUCCESS:
            if (!ranking) return;
            for (const Tab& tab : Tabs()) {
                if (tab.rankingType != m_currentType || !tab.view) continue;
                tab.view->SetActive(true);
                tab.view->Init(*ranking);
            }
            return;
        case EErrorCode::RANKING_NOT_EXIST_RANKING_SEASON:
        case EErrorCode::RANKING_NOT_EXIST_LEAGUE:
            if (league) league->SetShowInfo(true);
            return Show(NoneMaintanaceObject);
        case EErrorCode::RANKING_SEASON_IS_NOT_RUNNING:
            // The league tab still shows the player's division when no season is running; the
            // other tabs get only the notice.
            if (isLeague) ShowDivisionAlone();
            return Show(isLeague ? NoneTotalLeagueObject : NoneTotalGlobalObject);
        case EErrorCode::RANKING_NOT_REGISTER_PLAYER_LEAGUE_INFO:
            // The notice is for the league and the gold rush only; the global tab shows nothing
            // for this code.
            Show(NoneJoinObject, isLeague || isGoldRush);
            if (isLeague && league) {
                league->SetShowInfo(true);
                ShowDivisionAlone();
            }
            if (isGoldRush && goldrush) {
                // The view becomes visible without new records, so rows from an earlier ranking
                // are removed first.
                goldrush->ListClear();
                goldrush->SetShowInfo(true);
                goldrush->SetActive(true);
                goldrush->NotParticipate();
            }
            return;
        default: UIPopupPanelManager::Instance().SetNoticeError(int(data.ErrorCode));
    }
}

void PanelRank::ShowDivisionAlone() {
    // Ids start at 1, so a DivisionID of 0 shows the lowest division instead of none.
    const auto* division = DataManager::GetRefLeagueDivision(std::max(RankManager::Instance().DivisionID, 1));
    if (!league || !division) return;
    league->ListClear();
    league->ShowParts({.division = true});
    league->InitDivision(*division);
}
