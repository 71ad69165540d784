// The gold rush: who wins the most coins, and how many more the next reward takes.
#pragma once
#include <optional>

#include "game/lobby/progression/rankings/ui_outgame_rank_view.h"

class UIOutgameRankGoldRush : public UIOutgameRankView {
public:
    Maybe<Label> labelTime;
    Ref<Object> rankObject, infoObject, objRankOn;
    Maybe<Label> labelRank, labelRewardUpgrade;
    Ref<Object> btnReward;
    Ref<Picture> textureUpgradeReward;
    Maybe<Sprite> sprUpgradeReward;
    Ref<Object> objRankOff;
    FIELDS(labelTime, rankObject, infoObject, objRankOn, labelRank, labelRewardUpgrade, btnReward, textureUpgradeReward,
           sprUpgradeReward, objRankOff)

    void Init(const CSearchRankingRecordInfo& info) override;
    void NotParticipate();
    void SetShowInfo(bool on) { Show(infoObject, on); }
    void SetActive(bool state) override;

protected:
    void OnWake() override;
    void OnEnable() override;
    void ShowTime() override;

private:
    void OnLocalize();
    void ShowOwnRank(const Records& records);
    std::optional<CSearchRankingRecordInfo> m_info;
};
