// The rankings, a tab of the lobby. Choosing a ranking's tab requests it, unless it is already loaded. If a season ends
// while this tab is open, its result is shown here.
#pragma once
#include "game/lobby/progression/rankings/rank_tab.h"
#include "game/net/protocol/enums.h"
#include "game/screens/ui_popup_panel.h"

class UIOutgameRankGlobal;
class UIOutgameRankGoldRush;
class UIOutgameRankLeague;
class UIOutgameRankView;
namespace Quelto::Protocol {
struct CPData_SearchRankingRecordAck;
}

class PanelRank : public UIPopupPanel {
public:
    using Button = RankTab;
    Button btnGoldRush, btnLeague, btnGlobal;
    Ref<Object> btnInfo;
    Ref<UIOutgameRankGoldRush> goldrush;
    Ref<UIOutgameRankLeague> league;
    Ref<UIOutgameRankGlobal> global;
    Ref<Object> loadingObject;
    // Notices that say why there is no ranking.
    Ref<Object> NoneMaintanaceObject, NoneTotalLeagueObject, NoneTotalGlobalObject, NoneJoinObject;
    FIELDS(btnGoldRush, btnLeague, btnGlobal, btnInfo, goldrush, league, global, loadingObject, NoneMaintanaceObject,
           NoneTotalLeagueObject, NoneTotalGlobalObject, NoneJoinObject)

    void SelectRank(ERankingType rankingType);
    void OnSearchRankingRecordAck(const Quelto::Protocol::CPData_SearchRankingRecordAck& data);
    void OnIn(bool isFirstCall) override;
    void OnUpdate() override;
    void OnBackButton() override;

protected:
    void OnWake() override;
    void OnEnable() override;

private:
    struct Tab {
        ERankingType rankingType;
        Button& button;
        Ref<UIOutgameRankView> view;
    };
    std::vector<Tab> Tabs();
    void Reload();  // discards all rankings and requests the current one
    void RequestRanking();
    void OnSessionLost();
    void ShowDivisionAlone();

    // -- result of an ended season
    void ShowSeasonEnd();
    void OfferReward(ERankingType endedSeason);
    void ShowNewDivision(ERankingType endedSeason);

    ERankingType m_currentType = ERankingType::GoldRush;
    bool m_isShowingSeasonEnd = false;  // true until the result's last popup has closed
};
