// A row of a current ranking. A tap opens the player's profile; its button shows the reward for this place.
#pragma once
#include <utility>

#include "game/lobby/progression/rankings/ui_rank_player.h"

class UIOutgameRankItem : public UIRankPlayer {
public:
    Ref<Object> btnRewardInfo;
    Maybe<Sprite> spriteBack, spriteRank;
    Ref<Picture> textureFlag;
    Maybe<Sprite> spriteBackMe;
    Ref<Picture> textureReward;
    Maybe<Sprite> spriteReward;
    Maybe<Label> labelReward;
    Ref<Object> objRewardBG, objRewardBGMe;
    FIELDS(btnRewardInfo, spriteBack, spriteRank, textureFlag, spriteBackMe, textureReward, spriteReward, labelReward,
           objRewardBG, objRewardBGMe)

    void Play(const CRankingRecordInfo& record, ERankingType type);

protected:
    void OnWake() override;

private:
    void ShowReward(bool isOwn);
    int64_t m_pid = -1;
    std::pair<int32_t, int32_t> m_reward;  // item type, and its id or amount; type 0 for no reward
};
