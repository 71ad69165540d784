#include "game/lobby/progression/rankings/ui_outgame_rank_item.h"

#include "core/text.h"
#include "game/kit/pictures.h"
#include "game/lobby/bars/profiles.h"
#include "game/lobby/progression/rankings/rank_rewards.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/rank_manager.h"
#include "game/net/protocol/extension_method.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/touch_area.h"

COMPONENT(UIOutgameRankItem, UIRankPlayer)

static const CRefLeagueDivisionReward* LeagueReward(int32_t rank) {
    return DataManager::GetRefLeagueDivisionReward(RankManager::Instance().DivisionID, rank);
}

void UIOutgameRankItem::OnWake() {
    Clicked(Host()).Set(this, [this] {
        if (const Ref<UIPopupPanel> screen = Host()->Above<UIPopupPanel>(); screen && m_pid > 0)
            OpenProfile(*screen, m_pid);
    });
    Clicked(btnRewardInfo).Set(this, [this] { OnClickReward(); });
}

void UIOutgameRankItem::Play(const CRankingRecordInfo& record, ERankingType kind) {
    m_pid = record.PID;
    m_rank = record.Rank;
    m_type = kind;
    Write(record, Format("{0:N0}", record.Score));
    const bool hasMedal = kind == ERankingType::Global && record.Rank < 4,
               isOwn = m_pid == AccountManager::Instance().PID();
    Show(labelRank, !hasMedal);
    Show(spriteRank, hasMedal);
    if (hasMedal) spriteRank->SetSprite(Format("MedalNum{0}", record.Rank));
    spriteBack->SetSprite(record.Rank % 2 ? "RowOdd" : "RowEven");
    Show(spriteBackMe, isOwn);
    Show(textureFlag, DataManager::GetCountry(record.CountryCode) != nullptr);  // the row may have had another one's
    ShowFlag(textureFlag, record.CountryCode);
    ShowReward(isOwn);
}

// The league's rewards are pictured in every ranking.
void UIOutgameRankItem::ShowReward(bool isOwn) {
    const CRefLeagueDivisionReward* reward = LeagueReward(m_rank);
    Show(btnRewardInfo, reward != nullptr);
    if (!reward) return;
    const auto type = EItemType(reward->RewardItemType);
    const bool isChest = type == EItemType::Chest, isMoney = IsMoney(type);
    if (isChest) ShowRankChest(textureReward, reward->RewardItemID);
    if (isMoney) spriteReward->SetSprite(type == EItemType::Gold ? "IconGameMoney" : "IconCash");
    labelReward->SetText(isMoney ? Format("{0:N0}", reward->RewardItemID) : "");
    Show(textureReward, isChest);
    Show(spriteReward, isMoney);
    Show(objRewardBG, !isOwn);
    Show(objRewardBGMe, isOwn);
}

void UIOutgameRankItem::OnClickReward() {
    if (m_type == ERankingType::GoldRush) {
        if (const auto* reward = DataManager::GetRefGoldRushReward(m_rank))
            OpenRankReward(reward->RewardItemType, reward->RewardItemID);
    } else if (m_type == ERankingType::League) {
        if (const auto* reward = LeagueReward(m_rank)) OpenRankReward(reward->RewardItemType, reward->RewardItemID);
    }
}
