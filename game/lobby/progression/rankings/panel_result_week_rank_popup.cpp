/*
 * Fills a popup with the outcome of a ranking that has ended, either a league season or a gold
 * rush. OnIn picks one of two headers by rankingType and then builds the list, both from the
 * previous results that RankManager holds. The player's own record is drawn by a separate row
 * object, which ShowRanking puts back among the other rows at its old position. rankingType has to
 * be set before the popup opens, since OnIn and ShowRanking choose by it.
 */
#include "game/lobby/progression/rankings/panel_result_week_rank_popup.h"

#include <algorithm>

#include "core/text.h"
#include "game/kit/money.h"
#include "game/kit/rows.h"
#include "game/lobby/progression/rankings/divisions.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/rank_manager.h"
#include "game/net/protocol/extension_method.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/screen_assets.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "ui/touch_area.h"

COMPONENT(PanelResultWeekRankPopup, UIPopupPanel)

static RankManager& Ranks() { return RankManager::Instance(); }
static bool IsOwn(const CRankingRecordInfo& record) { return record.PID == AccountManager::Instance().PID(); }

void PanelResultWeekRankPopup::OnWake() {
    for (const Ref<Object>& button : {btnConfirm, btnClose}) Clicked(button).Set(this, [this] { Out(); });
}

void PanelResultWeekRankPopup::OnIn(bool) {
    UIPopupPanelManager::Instance().CloseTouchDefence();
    PlaySound(clipPlay);
    const bool isLeague = rankingType == ERankingType::League;
    Show(objLeague, isLeague);
    Show(objGoldRush, !isLeague);
    if (isLeague)
        ShowLeague();
    else
        ShowGoldRush();
    ShowRanking();
}

void PanelResultWeekRankPopup::ShowGoldRush() {
    const auto& records = Ranks().PrevRankingGoldRush();
    const auto ownRecord = std::ranges::find_if(records, IsOwn);
    Show(labelRank, ownRecord != records.end());
    if (ownRecord != records.end()) labelRank->SetText(Format("#{0}", ownRecord->Rank));

    const bool hasRewards = !Ranks().Reward().empty();
    Show(objReward, hasRewards);
    Show(objRewardNone, !hasRewards);
    // Without a gift, type stays None and the method returns before it reads the gift. A chest
    // type therefore implies that reward holds a value.
    const std::optional<RankGift> reward = RankGift::Of(ERankingType::GoldRush);
    const EItemType type = reward ? reward->gift.ItemType : EItemType::None;
    const bool isMoney = IsMoney(type);
    Show(textureReward, type == EItemType::Chest);
    Show(sprReward, isMoney);
    if (isMoney) sprReward->SetSprite(type == EItemType::Gold ? "IconMoney01" : "IconCash01");
    if (type != EItemType::Chest) return;
    const RewardLook chest = LookOf(type, int32_t(reward->gift.ItemID));
    if (!chest.image.empty()) ShowImage(textureReward, chest.image, chest.imageKind);
}

void PanelResultWeekRankPopup::ShowLeague() {
    const CRefLeagueDivision* division = DataManager::GetRefLeagueDivision(Ranks().PrevStartDivisionID);
    // An unknown division leaves the header as it was; OnIn still goes on to the ranking.
    if (!division) return;
    ShowEmblem(textureDivisionIcon, *division);
    labelDivisionName->SetTerm(division->DivisionName);
    Show(labelDivisionInfo, division->Benefit != 0);
    labelDivisionInfo->SetTerm("RankDivisionPerkTimeLast", PerkPercent(*division));
}

void PanelResultWeekRankPopup::ShowRanking() {
    if (!table || !originaleItem || !originaleMyItem) return;
    const bool isLeague = rankingType == ERankingType::League;
    // A local copy, so the erase below leaves the manager's ranking whole.
    RankManager::Records records = isLeague ? Ranks().PrevRanking() : Ranks().PrevRankingGoldRush();
    const auto ownRecord = std::ranges::find_if(records, IsOwn);
    // Taken before the erase, which invalidates ownRecord. The index is used further down to put
    // the player's row back.
    const auto index = size_t(ownRecord - records.begin());
    const bool isListed = ownRecord != records.end();
    Show(originaleMyItem, isListed);
    if (isListed) {
        originaleMyItem->Play(*ownRecord);
        records.erase(ownRecord);
    }
    FillRows(m_list, originaleItem, table, records.size(),
             [&](UIResultWeekRankItem& row, size_t i) { row.Play(records[i]); });
    std::vector<Ref<Object>> order;
    // Relies on FillRows having left at least one row in m_list for each remaining record.
    for (size_t i = 0; i < records.size(); ++i) order.push_back(m_list[i]->Host());
    // With records A, B, player, C the index is 2. The other rows are A, B, C, and inserting at 2
    // restores the order. A player in last place has an index equal to the row count, so the row
    // is appended.
    if (isListed) order.insert(order.begin() + std::ptrdiff_t(index), originaleMyItem->Host());
    Arrange(table, order);
    if (scrollView) scrollView->ResetPosition();
}
