// The gold rush: ranks players by the coins they win, and shows the player's own place.
#pragma once
#include "game/lobby/progression/rankings/ui_outgame_rank_view.h"

class UIOutgameRankGoldRush : public UIOutgameRankView {
public:
    Maybe<Label> labelTime;
    // objRankOn holds the state for a player with a record; objRankOff replaces it otherwise.
    Ref<Object> rankObject, infoObject, objRankOn;
    Maybe<Label> labelRank, labelRewardUpgrade;
    // Opens the reward of the next higher place, not of the current one.
    Ref<Object> btnReward;
    // Shows a chest, while sprUpgradeReward shows money; only one of them is visible at a time.
    Ref<Picture> textureUpgradeReward;
    Maybe<Sprite> sprUpgradeReward;
    Ref<Object> objRankOff;
    FIELDS(labelTime, rankObject, infoObject, objRankOn, labelRank, labelRewardUpgrade, btnReward, textureUpgradeReward,
           sprUpgradeReward, objRankOff)

    void NotParticipate();
    // Leaves the ranking itself untouched, so the caller decides whether both are visible.
    void SetShowInfo(bool isShown) { Show(infoObject, isShown); }
    void SetActive(bool state) override;

protected:
    void OnWake() override;
    void ShowRanking(const CSearchRankingRecordInfo& info) override;
    void ShowTimer() override;

private:
    void ShowOwnRank(const Records& records);
};
