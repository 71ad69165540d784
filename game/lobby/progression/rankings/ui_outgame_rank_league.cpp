/*
 * Shows the ranking of one league division, with dividers between the rows, and a switchable
 * overview of the divisions. OnWake fills the overview from the reference data; ShowRanking then
 * marks the player's division and builds the list. The rows must exist before PlaceDividers
 * arranges them, and the number of inserted dividers must be known before PinOwnRow, because
 * dividers take up places in the grid too.
 */
#include "game/lobby/progression/rankings/ui_outgame_rank_league.h"

#include "game/kit/money.h"
#include "game/kit/pictures.h"
#include "game/lobby/progression/rankings/divisions.h"
#include "game/managers/services/facebook_manager.h"
#include "game/managers/state/rank_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "ui/touch_area.h"

COMPONENT(UIOutgameRankLeague, UIOutgameRankView)

void UIOutgameRankLeague::OnWake() {
    UIOutgameRankView::OnWake();
    Clicked(btnDivisionInfo).Set(this, [this] { SetShowInfo(false); });
    Clicked(btnDivisionList).Set(this, [this] { SetShowInfo(true); });
    Show(originalUp, false);
    Show(originalDown, false);
    for (size_t i = 0; i < divisionListInfo.size(); ++i) {
        DivisionListInfo& slot = divisionListInfo[i];
        // The portrait stays hidden until InitDivision knows which slot is the player's.
        Show(slot.Profile, false);
        const CRefLeagueDivision* division = DivisionAt(i);
        if (!division) continue;
        ShowEmblem(slot.Icon, *division);
        slot.Name->SetTerm(division->DivisionName);
        slot.Info->SetTerm("RankDivisionPerkTime", PerkPercent(*division));
    }
}

void UIOutgameRankLeague::ShowTimer() { labelTime->SetText(TimeLeft(RankManager::Instance().RankEndTime())); }

void UIOutgameRankLeague::ShowRanking(const CSearchRankingRecordInfo& info) {
    const CRefLeagueDivision* division = DataManager::GetRefLeagueDivision(info.DivisionID);
    // Without the division's data the view stays as it was, and IsInit isn't set.
    if (!division) return;
    InitDivision(*division);
    const Records records = RankManager::SortedByRank(info.RankingRecordInfos);
    ShowRows(records, info.RankingType);
    const size_t dividerCount = PlaceDividers(records, *division);
    PinOwnRow(records, info.RankingType, dividerCount);
    // The view opens on the player's division when a ranking is first loaded. A redraw after a
    // language change finds IsInit already true and keeps the part the player had chosen.
    if (!std::exchange(IsInit, true)) SetShowInfo(true);
}

// Inserts the dividers for promotion and demotion, never below players without points. Returns how many it inserted.
size_t UIOutgameRankLeague::PlaceDividers(const Records& records, const CRefLeagueDivision& division) {
    std::vector<Ref<Object>> rows;
    // A rank of 0 means that the division has no promotion or no demotion, so its divider isn't
    // used.
    bool needsUpDivider = originalUp && division.PromotionRank != 0,
         needsDownDivider = originalDown && division.DemotionRank != 0;
    // Clears the flag on insertion, so a divider enters the grid at most once even if later
    // records also match.
    const auto insertDivider = [&](const Ref<Object>& divider, bool& isNeeded, bool belongsHere) {
        if (!isNeeded || !belongsHere) return;
        isNeeded = false;
        rows.push_back(divider);
    };
    Show(originalUp, needsUpDivider);
    Show(originalDown, needsDownDivider);
    for (size_t i = 0; i < records.size() && i < m_list.size(); ++i) {
        const CRankingRecordInfo& record = records[i];
        // With PromotionRank 10 the divider goes above rank 11. If the third player already has no
        // points, it goes above that player instead.
        insertDivider(originalUp, needsUpDivider, record.Rank == division.PromotionRank + 1 || record.Score <= 0);
        // DemotionRank is the first rank to be demoted: with 40 the divider goes above rank 40. It
        // is checked after the promotion divider, so that one stays on top if both land at the
        // same record.
        insertDivider(originalDown, needsDownDivider, record.Rank == division.DemotionRank || record.Score <= 0);
        rows.push_back(m_list[i]->Host());
    }
    // For rankings that end before the threshold: with 8 records and PromotionRank 10 the divider
    // goes to the end. With exactly 10 records nobody is below the line, so it isn't inserted and
    // is hidden below.
    insertDivider(originalUp, needsUpDivider, int32_t(records.size()) < division.PromotionRank);
    insertDivider(originalDown, needsDownDivider, int32_t(records.size()) < division.DemotionRank);
    if (needsUpDivider) Show(originalUp, false);
    if (needsDownDivider) Show(originalDown, false);
    Arrange(grid, rows);
    // The loop added one entry for each row it visited, so the rest are dividers: 0, 1 or 2.
    return rows.size() - std::min(records.size(), m_list.size());
}

void UIOutgameRankLeague::InitDivision(const CRefLeagueDivision& division) {
    ShowEmblem(textureDivision, division);
    labelDivision->SetTerm(division.DivisionName);
    Show(labelDivisionInfo, division.Benefit != 0);
    labelDivisionInfo->SetTerm("RankDivisionPerkTime", PerkPercent(division));
    for (size_t i = 0; i < divisionListInfo.size(); ++i) {
        ShowPortrait(divisionListInfo[i].Profile, FacebookManager::Instance().FacebookID());
        // Division ids count from 1 and slots from 0, so slot 2 belongs to division 3.
        Show(divisionListInfo[i].Profile, int32_t(i) + 1 == division.DivisionID);
    }
}

void UIOutgameRankLeague::ListClear() {
    // The dividers aren't part of m_list, so the base class doesn't hide them.
    Show(originalUp, false);
    Show(originalDown, false);
    UIOutgameRankView::ListClear();
}

void UIOutgameRankLeague::SetShowInfo(bool showsInfo) {
    // Each button is visible together with the part it leaves: btnDivisionInfo is shown with the
    // division's info and switches to the list.
    for (const Ref<Object>& part : {divisionInfoObject, btnDivisionInfo}) Show(part, showsInfo);
    for (const Ref<Object>& part : {divisionListObject, btnDivisionList}) Show(part, !showsInfo);
    if (!showsInfo && divisionListScroll) divisionListScroll->ResetPosition();
}

void UIOutgameRankLeague::ShowParts(Parts shownParts) {
    Show(divisionObject, shownParts.division);
    Show(rankObject, shownParts.ranking);
    // The host has to stay active as long as one of the two parts is shown.
    Host()->SetActive(shownParts.division || shownParts.ranking);
}
