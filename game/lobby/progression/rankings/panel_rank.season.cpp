// A season ends while the rankings are shown: its result, the reward, and the league's new division.
#include "game/lobby/progression/rankings/panel_rank.h"
#include "game/lobby/progression/rankings/panel_league_reward_popup.h"
#include "game/lobby/progression/rankings/panel_result_week_division_popup.h"
#include "game/lobby/progression/rankings/panel_result_week_rank_popup.h"
#include "game/lobby/progression/rankings/rank_rewards.h"
#include "game/managers/state/rank_manager.h"
#include "game/screens/open_popup.h"

static RankManager& Ranks() { return RankManager::Instance(); }

// Another one that ends meanwhile waits for its turn.
void PanelRank::OnUpdate() {
    if (!m_isTellingSeason && (Ranks().IsLeagueFinish() || Ranks().IsGoldRushFinish())) TellSeasonEnd();
}

// Of two that have ended at once, the league's is told.
void PanelRank::TellSeasonEnd() {
    const ERankingType ended = Ranks().IsLeagueFinish() ? ERankingType::League : ERankingType::GoldRush;
    Ranks().PrevClear({.leagueFinish = true, .goldRushFinish = true});
    m_isTellingSeason = OpenPopup<PanelResultWeekRankPopup>([&](PanelResultWeekRankPopup& popup) {
        popup.rankingType = ended;
        popup.onClose = [self = Ref<PanelRank>(this), ended] {
            if (self && self->IsActive()) self->OfferReward(ended);
        };
    });
}

void PanelRank::OfferReward(ERankingType ended) {
    // Either may have been received meanwhile.
    const bool isForLeague = Ranks().IsRankGift() && RankGift::Of(ERankingType::League);
    const bool isForGoldRush = Ranks().IsRankGiftGoldRush() && RankGift::Of(ERankingType::GoldRush);
    Ranks().PrevClear({.rankGift = true, .rankGiftGoldRush = true});
    const auto goOn = [self = Ref<PanelRank>(this), ended] {
        if (self && self->IsActive()) self->ShowDivisions(ended);
    };
    const bool isOffered =
        (isForLeague || isForGoldRush) && OpenPopup<PanelLeagueRewardPopup>([&](PanelLeagueRewardPopup& popup) {
            popup.rankingType = isForLeague ? ERankingType::League : ERankingType::GoldRush;
            popup.onClose = goOn;
        });
    if (!isOffered) goOn();
}

// A gold rush moves nobody up or down. What is listed below belongs to the season that is over.
void PanelRank::ShowDivisions(ERankingType ended) {
    const auto end = [self = Ref<PanelRank>(this)] {
        if (!self) return;
        self->m_isTellingSeason = false;
        if (self->IsActive()) self->AskAnew();
    };
    const bool isShown =
        ended == ERankingType::League &&
        OpenPopup<PanelResultWeekDivisionPopup>([&](PanelResultWeekDivisionPopup& popup) { popup.onClose = end; });
    if (!isShown) end();
}
