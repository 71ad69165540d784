/*
 * Shows a ranking reward and collects it in two steps: a tap sends the gift's id to the server,
 * and a successful answer closes the popup. OnIn finds the reward through rankingType, so the
 * opener has to set that beforehand. m_giftID ties the answer to the request: OnClickEvent sets it
 * and OnRecvGiftAck puts it back to 0. onClose is passed on to the popup that presents the gift;
 * if none opens, it runs when this one closes.
 */
#include "game/lobby/progression/rankings/panel_league_reward_popup.h"

#include <algorithm>

#include "core/text.h"
#include "game/kit/money.h"
#include "game/kit/pictures.h"
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/economy/offers/money_count.h"
#include "game/lobby/economy/offers/panel_buy_popup.h"
#include "game/lobby/progression/rankings/divisions.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/chest_manager.h"
#include "game/managers/state/rank_manager.h"
#include "game/net/protocol/extension_method.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/answers.h"
#include "game/screens/open_popup.h"
#include "ui/touch_area.h"

COMPONENT(PanelLeagueRewardPopup, UIPopupPanel)

static QueltoNetwork& Network() { return QueltoNetwork::Instance(); }

void PanelLeagueRewardPopup::OnWake() {
    for (const Ref<Object>& button : {btnOnlyCash, btnClose})
        Clicked(button).Set(this, &PanelLeagueRewardPopup::OnClickEvent);
}
void PanelLeagueRewardPopup::OnEnable() { Listen(Network().OnRecvGiftAck, &PanelLeagueRewardPopup::OnRecvGiftAck); }

// -- display

void PanelLeagueRewardPopup::OnIn(bool) {
    UIPopupPanelManager::Instance().CloseTouchDefence();
    // Clears what an earlier opening may have left, so that an old refusal or gift id can't affect
    // this one.
    m_isGiftRefused = false;
    m_giftID = 0;
    for (const Ref<Object>& part : {objMyLeague, objGoldRush, objChest, objMoney}) Show(part, false);
    const std::optional<RankGift> reward = RankGift::Of(rankingType);
    // Without a reward all four parts stay hidden, and a tap on either button just closes the
    // popup.
    if (!reward) return;
    ShowRank(*reward);
    ShowGift(reward->gift);
}

void PanelLeagueRewardPopup::ShowRank(const RankGift& reward) {
    const bool isLeague = rankingType == ERankingType::League;
    Show(objMyLeague, isLeague);
    Show(objGoldRush, !isLeague);
    labelGoldRushRank->SetText(Format("#{0}", reward.rank));
    labelDivisionNumber->SetText(std::to_string(reward.rank));
    // The place is already set here, so an unknown division only leaves its emblem and name
    // unchanged.
    const CRefLeagueDivision* division = DataManager::GetRefLeagueDivision(reward.division);
    if (!division) return;
    ShowEmblem(textureDivisionIcon, *division);
    labelDivisionName->SetTerm(division->DivisionName);
}

void PanelLeagueRewardPopup::ShowGift(const CGiftInfo& gift) {
    const bool isChest = gift.ItemType == EItemType::Chest;
    const RewardLook look = LookOf(gift.ItemType, int32_t(gift.ItemID));
    Show(objChest, isChest);
    Show(objMoney, IsMoney(gift.ItemType));
    if (isChest) {
        ShowChest(textureBoxTop, textureBoxBottom, int32_t(gift.ItemID), 2);
        labelBoxName->SetTerm(look.name);
    } else if (!look.image.empty()) {
        ShowImage(TextureMoneyIcon, look.image, look.imageKind);
        labelMoney->SetText(Format("{0:N0}", gift.ItemValue));
    }
}

// -- receiving

void PanelLeagueRewardPopup::OnClickEvent(Ref<Object> button) {
    // Taps are ignored while an answer is awaited, so the gift isn't requested twice.
    if (Waiting::HasWait(*this)) return;
    const std::optional<RankGift> reward = RankGift::Of(rankingType);
    // The reward is looked up again because it may be gone by now. After a refusal btnClose
    // leaves, while btnOnlyCash tries again.
    if (!reward || (m_isGiftRefused && button == btnClose)) return Out();
    m_giftID = reward->gift.GiftID;
    Waiting::Begin(*this, &Network().OnRecvGiftAck, {}, {.screen = this});
    Network().RecvGiftReq(m_giftID);
}

void PanelLeagueRewardPopup::OnRecvGiftAck(EErrorCode code, int64_t giftID) {
    if (m_giftID == 0 || (giftID != 0 && giftID != m_giftID)) return;  // another gift's answer; refusals may have no id
    // Setting the id to 0 makes the check above drop a repeated answer. After a refusal the popup
    // stays open, and the next attempt sets the id again.
    const int64_t receivedGiftID = std::exchange(m_giftID, 0);
    m_isGiftRefused = code != EErrorCode::SUCCESS;
    if (m_isGiftRefused) return;
    const auto& gifts = RankManager::Instance().Reward();
    const auto gift = std::ranges::find(gifts, receivedGiftID, &CGiftInfo::GiftID);
    // The order matters: the gift is read from the list before RemoveReward takes it out, and
    // onClose is cleared only after ShowReceivedGift has passed it on. Without the clearing, Out
    // would run it a second time.
    if (gift != gifts.end() && ShowReceivedGift(*gift)) onClose = {};  // the gift's popup will call onClose
    RankManager::Instance().RemoveReward(receivedGiftID);
    Out();
}

// Returns true only if another popup has opened and taken over onClose. On false the caller keeps
// onClose, and Out runs it.
bool PanelLeagueRewardPopup::ShowReceivedGift(const CGiftInfo& gift) {
    if (gift.ItemType == EItemType::Chest) {
        const std::optional<CChestRewardInfo> content = ChestManager::Instance().GetChestInfo();
        return content && RevealChest(*content, EChestType::Ranking, onClose);
    }
    if (!IsMoney(gift.ItemType)) return false;
    HoldBackMoney(gift.ItemType, gift.ItemValue, 0);
    return OpenPopup<PanelBuyPopup>(
        [&](PanelBuyPopup& popup) { popup.Init(gift.ItemType, 0, int32_t(gift.ItemValue), 0, onClose); });
}
