/*
 * Shows the gold rush ranking and, beside it, the player's own place with what is missing for a
 * better reward. The list comes from the search result passed to ShowRanking, while the own place
 * comes from RankManager, so the two are separate sources. Without an own record the view switches
 * to its state for players who don't take part.
 */
#include "game/lobby/progression/rankings/ui_outgame_rank_gold_rush.h"

#include <algorithm>

#include "core/text.h"
#include "game/kit/money.h"
#include "game/lobby/progression/rankings/rank_rewards.h"
#include "game/managers/state/rank_manager.h"
#include "game/net/protocol/extension_method.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "ui/touch_area.h"

COMPONENT(UIOutgameRankGoldRush, UIOutgameRankView)

static constexpr int64_t EXTRA_POINTS = 100;  // added to the displayed number of missing points

static const std::optional<CRankingRecordInfo>& OwnRecord() { return RankManager::Instance().MyGoldRushRankingInfo(); }
// The reward one place higher: rank 5 looks up rank 4. Rank 1 has no place above it and looks up
// its own.
static const CRefGoldRushReward* NextReward(int32_t rank) {
    return DataManager::GetRefGoldRushReward(std::max(rank - 1, 1));
}

void UIOutgameRankGoldRush::OnWake() {
    UIOutgameRankView::OnWake();
    Clicked(btnReward).Set(this, [] {
        // The record is read at the time of the tap, so the popup fits the current rank. Without a
        // record or a reward row, nothing opens.
        if (const CRefGoldRushReward* nextReward = OwnRecord() ? NextReward(OwnRecord()->Rank) : nullptr)
            ShowRankRewardPopup(nextReward->RewardItemType, nextReward->RewardItemID);
    });
}

void UIOutgameRankGoldRush::ShowTimer() { labelTime->SetText(TimeLeft(RankManager::Instance().GoldRushRankEndTime())); }

void UIOutgameRankGoldRush::SetActive(bool state) {
    Show(rankObject, state);
    Host()->SetActive(state);
}

void UIOutgameRankGoldRush::ShowRanking(const CSearchRankingRecordInfo& info) {
    const Records records = RankManager::SortedByRank(info.RankingRecordInfos);
    ShowRows(records, info.RankingType);
    IsInit = true;
    PinOwnRow(records, info.RankingType);
    ShowOwnRank(records);
}

void UIOutgameRankGoldRush::NotParticipate() {
    Show(objRankOn, false);
    Show(objRankOff);
}

// Returns EXTRA_POINTS plus the points missing for the next place or, if that has no reward, the last rewarded one.
static int64_t PointsToNextReward(const std::vector<CRankingRecordInfo>& records, const CRankingRecordInfo& player) {
    // The highest EndRank is searched for, so the order of the table's rows doesn't matter.
    int32_t lastRewardedRank = 0;
    for (const CRefGoldRushReward& row : DataManager::DicRefGoldRushReward())
        lastRewardedRank = std::max(lastRewardedRank, row.EndRank);
    // If rewards end at rank 100, a player at 101 aims for rank 100 as the next place. A player at
    // 250 also aims for 100, because rank 249 would earn nothing.
    const bool isNextRankRewarded = player.Rank <= lastRewardedRank + 1;
    const auto playerToReach =
        std::ranges::find(records, isNextRankRewarded ? player.Rank - 1 : lastRewardedRank, &CRankingRecordInfo::Rank);
    // The list may not contain the rank to reach. For first place the search is for rank 0.
    if (playerToReach == records.end()) return 0;
    // With 900 points against 1,000 for the place above, this gives 1,000 + 100 - 900 = 200.
    const int64_t missingPoints = playerToReach->Score + EXTRA_POINTS - player.Score;
    // The own score may already be ahead of the listed one: 1,050 against 1,000 gives 50, which is
    // raised to 100.
    return isNextRankRewarded ? std::max(missingPoints, EXTRA_POINTS) : missingPoints;
}

void UIOutgameRankGoldRush::ShowOwnRank(const Records& records) {
    if (!OwnRecord()) return NotParticipate();
    const CRankingRecordInfo player = *OwnRecord();
    Show(objRankOn);
    Show(objRankOff, false);
    labelRank->SetText(Format("#{0}", player.Rank));
    const CRefGoldRushReward *row = DataManager::GetRefGoldRushReward(player.Rank), *nextRow = NextReward(player.Rank);
    // Without both rows only the rank is updated; the upgrade text and icons stay as they were.
    if (!row || !nextRow) return;
    const int64_t missingPoints = PointsToNextReward(records, player);
    const auto type = EItemType(nextRow->RewardItemType);
    const bool isMoney = IsMoney(type);
    // The text's key belongs to the current rank's row, but the reward it announces comes from the
    // next row. First place has nobody to overtake, so its text gets no numbers.
    if (player.Rank <= 1)
        labelRewardUpgrade->SetTerm(row->NextRewardLocalKey);
    else if (isMoney)
        labelRewardUpgrade->SetTerm(row->NextRewardLocalKey, missingPoints, nextRow->RewardItemID);
    else
        labelRewardUpgrade->SetTerm(row->NextRewardLocalKey, missingPoints);
    Show(textureUpgradeReward, !isMoney);
    Show(sprUpgradeReward, isMoney);
    if (isMoney)
        sprUpgradeReward->SetSprite(type == EItemType::Cash ? "IconCash01" : "IconMoney01");
    else
        ShowRankChest(textureUpgradeReward, nextRow->RewardItemID);
}
