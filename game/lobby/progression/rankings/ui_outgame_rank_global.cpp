/*
 * Fills the podium from the first records and the scrolling list from all of them, so the best
 * players appear in both.
 */
#include "game/lobby/progression/rankings/ui_outgame_rank_global.h"

#include "game/kit/pictures.h"

COMPONENT(UIOutgameRankGlobal, UIOutgameRankView)

// The records stay in the server's order.
void UIOutgameRankGlobal::ShowRanking(const CSearchRankingRecordInfo& info) {
    const Records& records = info.RankingRecordInfos;
    for (size_t i = 0; i < topDataList.size(); ++i) {
        const TopData& topPlayer = topDataList[i];
        Show(topPlayer.GObject, i < records.size());
        // A podium slot without a record is hidden and its widgets are not filled.
        if (i >= records.size()) continue;
        ShowPortrait(topPlayer.Profile, records[i].FacebookUserID, records[i].PID);
        topPlayer.Name->SetText(EscapedPlayerName(records[i]));
    }
    ShowRows(records, info.RankingType);
    IsInit = true;
    // Comes after ShowRows, since it looks for the own row in m_list.
    PinOwnRow(records, info.RankingType);
}
