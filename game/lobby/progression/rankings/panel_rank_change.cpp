/*
 * Spreads the ranking records over the player's own row and the rows of the others, then plays the
 * clip that fits the player's position in the list. The lists for league and gold rush are handled
 * alike; rankingType, set by the opener, picks one.
 */
#include "game/lobby/progression/rankings/panel_rank_change.h"

#include "core/text.h"
#include "game/foundation/frame_routines.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/rank_manager.h"
#include "game/screens/screen_assets.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "ui/touch_area.h"

COMPONENT(PanelRankChange, UIPopupPanel)

void PanelRankChange::OnWake() {
    for (const Ref<Object>& button : {btnConfirm, btnClose}) Clicked(button).Set(this, [this] { Out(); });
}

void PanelRankChange::OnIn(bool) {
    UIPopupPanelManager::Instance().CloseTouchDefence();
    PlaySound(clipPlay);
    const RankManager& ranks = RankManager::Instance();
    const bool isLeague = rankingType == ERankingType::League;
    labelTitle->SetTerm(ranks.IsRegistRank ? "RankAdd" : "RankChange");
    labelRankMode->SetTerm(isLeague ? "RankTabLeague" : "RankGoldRushTitle");

    size_t place = 0, otherPlayerCount = 0, ownPlace = 0;  // places count from 1; ownPlace is 0 if not listed
    for (const CRankingRecordInfo& record : isLeague ? ranks.ChangeRanking() : ranks.ChangeRankingGoldRush()) {
        // Records are counted even if they get no row. With the records A, own, B, the others fill
        // rankList[0] and rankList[1], and ownPlace is 2.
        ++place;
        const bool isOwn = record.PID == AccountManager::Instance().PID();
        if (isOwn) ownPlace = place;
        // Skips instead of stopping, because the player's own record may come after the rows have
        // run out.
        if (!isOwn && otherPlayerCount >= rankList.size()) continue;
        if (const Ref<UIRankChangeItem> row = isOwn ? myRank : rankList[otherPlayerCount++]) row->Play(record);
    }
    Show(myRank, ownPlace > 0);
    // Rows beyond the number of other players would show old content, so they are hidden.
    for (size_t i = 0; i < rankList.size(); ++i) Show(rankList[i], i < otherPlayerCount);
    // The place is padded to two digits: 2 plays "ResultRankChangeUp02".
    Utility::Replay(aniEffect, Format("ResultRankChangeUp{0:00}", int32_t(ownPlace)));
}
