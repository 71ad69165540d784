// PanelRank: when a season ends while it is open, shows the result, the reward and the league's new division.
#include "game/lobby/progression/rankings/panel_rank.h"
#include "game/lobby/progression/rankings/panel_league_reward_popup.h"
#include "game/lobby/progression/rankings/panel_result_week_division_popup.h"
#include "game/lobby/progression/rankings/panel_result_week_rank_popup.h"
#include "game/managers/state/rank_manager.h"
#include "game/screens/open_popup.h"

static RankManager& Ranks() { return RankManager::Instance(); }

// When a season has ended, shows its result, but not before the popups of an earlier result have closed.
void PanelRank::OnUpdate() {
    if (!m_isShowingSeasonEnd && (Ranks().IsLeagueFinish() || Ranks().IsGoldRushFinish())) ShowSeasonEnd();
}

// If the league and the gold rush have both ended, only the league's result is shown.
void PanelRank::ShowSeasonEnd() {
    const ERankingType endedSeason = Ranks().IsLeagueFinish() ? ERankingType::League : ERankingType::GoldRush;
    Ranks().PrevClear({.leagueResult = true, .goldRushResult = true});
    m_isShowingSeasonEnd = OpenPopup<PanelResultWeekRankPopup>([&](PanelResultWeekRankPopup& popup) {
        popup.rankingType = endedSeason;
        popup.onClose = [self = Ref<PanelRank>(this), endedSeason] {
            if (self && self->IsActive()) self->OfferReward(endedSeason);
        };
    });
}

void PanelRank::OfferReward(ERankingType endedSeason) {
    // Either reward may have been collected meanwhile.
    const bool hasLeagueReward = Ranks().IsRankGift() && RankGift::Of(ERankingType::League);
    const bool hasGoldRushReward = Ranks().IsRankGiftGoldRush() && RankGift::Of(ERankingType::GoldRush);
    Ranks().PrevClear({.leagueGift = true, .goldRushGift = true});
    const auto showNewDivision = [self = Ref<PanelRank>(this), endedSeason] {
        if (self && self->IsActive()) self->ShowNewDivision(endedSeason);
    };
    const bool isRewardOffered =
        (hasLeagueReward || hasGoldRushReward) && OpenPopup<PanelLeagueRewardPopup>([&](PanelLeagueRewardPopup& popup) {
            popup.rankingType = hasLeagueReward ? ERankingType::League : ERankingType::GoldRush;
            popup.onClose = showNewDivision;
        });
    if (!isRewardOffered) showNewDivision();
}

// After a league season, shows the player's new division. Then reloads the rankings, which still show the old season.
void PanelRank::ShowNewDivision(ERankingType endedSeason) {
    const auto onEnd = [self = Ref<PanelRank>(this)] {
        if (!self) return;
        self->m_isShowingSeasonEnd = false;
        if (self->IsActive()) self->Reload();
    };
    const bool isShown =
        endedSeason == ERankingType::League &&
        OpenPopup<PanelResultWeekDivisionPopup>([&](PanelResultWeekDivisionPopup& popup) { popup.onClose = onEnd; });
    if (!isShown) onEnd();
}
