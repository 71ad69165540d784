/*
 * Gives rewards for adverts, of two kinds. RewardAd pays a fixed sum of gold as often as the
 * account's limiter allows. The video rewards form a daily series from a table:
 * RefreshVideoRewards restarts it, and RewardVideoAds gives its next step.
 */
#include "practice/lobby/adverts.h"

#include <algorithm>

#include "practice/lobby/due_dates.h"
#include "practice/lobby/goods.h"
#include "practice/lobby/operations.h"

namespace Practice {

static constexpr int32_t ADVERT_GOLD = 50;

CPData_RewardAdAck RewardAd(Player& player) {
    if (!player.account.advertLimit.Allow(DateTime::SteadyNow())) return Refusal{EErrorCode::REWARD_EXCEED_COUNT};
    player.account.gold += ADVERT_GOLD;
    return {};
}

void RefreshVideoRewards(Account& account, DateTime now) {
    // The arena is stored with the count, so a player who reaches a new arena keeps the same
    // series until midnight.
    if (account.videos.nextReset <= now) account.videos = {account.maxArena, 0, NextMidnight(now)};
}

CPData_NotifyVideoAdsInfo VideoAdsInfo(Player& player) {
    const VideoRewards& videos = player.account.videos;
    return {.RewardCnt = uint8_t(videos.count), .ArenaID = videos.arena, .NextResetTime = videos.nextReset};
}

CPData_RewardVideoAdsAck RewardVideoAds(Player& player) {
    VideoRewards& videos = player.account.videos;
    // Steps count from 1: after two rewards, row 3 is next. The series is over when no such row
    // exists.
    const CRefVideoAds* nextReward = DataManager::GetRefVideoAds(videos.arena, videos.count + 1);
    EErrorCode code = EErrorCode::REWARD_EXCEED_COUNT;
    if (nextReward) {
        ++videos.count;
        player.rewards.openedChest =
            GiveItem(player.account, nextReward->ProductType, nextReward->ItemID, nextReward->Amount, videos.arena);
        code = EErrorCode::SUCCESS;
    }
    // This is set after a refusal too.
    player.mustSendVideoInfo = true;
    return {
        .Result = code, .RewardCnt = uint8_t(videos.count), .ArenaID = videos.arena, .NextResetTime = videos.nextReset};
}

}  // namespace Practice
