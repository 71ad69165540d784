/*
 * Draws one player in a current ranking and remembers who it is and which reward the place earns.
 * Play stores both before it draws, and the tap handlers set in OnWake read them later. Rows are
 * reused for other records, so Play and ShowReward set visibility in both directions instead of
 * relying on a fresh row.
 */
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

// Returns the reward's item type, and its id or amount. Type 0 means no reward.
static std::pair<int32_t, int32_t> RewardFor(ERankingType type, int32_t rank) {
    if (type == ERankingType::GoldRush) {
        const CRefGoldRushReward* row = DataManager::GetRefGoldRushReward(rank);
        // Keeps a row from applying past its range: one that ends at rank 100 gives nothing to
        // rank 101.
        if (row && rank <= row->EndRank) return {row->RewardItemType, row->RewardItemID};
    } else if (type == ERankingType::League) {
        // League rewards depend on the division as well as the rank. The division is the one
        // RankManager currently holds, not a part of the record.
        const auto* row = DataManager::GetRefLeagueDivisionReward(RankManager::Instance().DivisionID, rank);
        if (row) return {row->RewardItemType, row->RewardItemID};
    }
    // Both numbers are 0 here, which ShowReward takes as no reward.
    return {};
}

void UIOutgameRankItem::OnWake() {
    Clicked(Host()).Set(this, [this] {
        // m_pid is read when the row is tapped, so a reused row opens its present player. It
        // starts at -1, so a row that hasn't been played yet opens no profile. The profile also
        // needs a popup above the row to open from.
        if (const Ref<UIPopupPanel> screen = Host()->Above<UIPopupPanel>(); screen && m_pid > 0)
            OpenProfile(*screen, m_pid);
    });
    Clicked(btnRewardInfo).Set(this, [this] { ShowRankRewardPopup(m_reward.first, m_reward.second); });
}

void UIOutgameRankItem::Play(const CRankingRecordInfo& record, ERankingType type) {
    m_pid = record.PID;
    m_reward = RewardFor(type, record.Rank);
    Write(record, Format("{0:N0}", record.Score));
    // Only the first three places of the global ranking have a medal, which replaces the number.
    const bool hasMedal = type == ERankingType::Global && record.Rank < 4,
               isOwn = m_pid == AccountManager::Instance().PID();
    Show(labelRank, !hasMedal);
    Show(spriteRank, hasMedal);
    if (hasMedal) spriteRank->SetSprite(Format("MedalNum{0}", record.Rank));
    // Stripes follow the rank and not the row's index, so the pinned copy of a row has the same
    // background as the row in the list.
    spriteBack->SetSprite(record.Rank % 2 ? "RowOdd" : "RowEven");
    Show(spriteBackMe, isOwn);
    Show(textureFlag, DataManager::GetCountry(record.CountryCode) != nullptr);  // rows are reused: hides the old flag
    ShowFlag(textureFlag, record.CountryCode);
    ShowReward(isOwn);
}

void UIOutgameRankItem::ShowReward(bool isOwn) {
    const auto& [itemType, itemID] = m_reward;
    Show(btnRewardInfo, itemType != 0);
    if (!itemType) return;
    const auto type = EItemType(itemType);
    const bool isChest = type == EItemType::Chest, isMoney = IsMoney(type);
    if (isChest) ShowRankChest(textureReward, itemID);
    if (isMoney) spriteReward->SetSprite(type == EItemType::Gold ? "IconGameMoney" : "IconCash");
    // The text is cleared for other rewards, or a reused row would still show an old amount.
    labelReward->SetText(isMoney ? Format("{0:N0}", itemID) : "");
    Show(textureReward, isChest);
    Show(spriteReward, isMoney);
    Show(objRewardBG, !isOwn);
    Show(objRewardBGMe, isOwn);
}
