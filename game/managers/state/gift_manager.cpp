/*
 * Receives the gifts in m_listGiftInfo one at a time. Request sends a gift's ID to the server,
 * OnRecvGiftAck removes the gift and Show picks a popup, whose close callback calls Play to
 * request the next one. Play follows m_isReceivingPurchase: either the gifts named in
 * m_listAddPurchaseInfo or the whole list. Each step therefore has to end in Play or in one of the
 * closing branches, or the remaining gifts would wait and the top bar would stay paused.
 */
#include "game/managers/state/gift_manager.h"

#include "core/text.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/chest_manager.h"
#include "game/managers/state/shop_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/answers.h"
#include "game/screens/lobby_screens.h"

static LobbyScreens& Lobby() { return LobbyScreens::Get(); }

// -- the list of gifts

void GiftManager::SetInfo(const std::vector<CGiftInfo>& gifts) {
    // An empty list is ignored, so the gifts already held stay.
    if (gifts.empty()) return;
    m_listGiftInfo = gifts;
    // PlayGiftPopUp takes the front, so gifts with lower type values are received first. The
    // stable sort keeps gifts of one type in the order in which they were passed.
    std::ranges::stable_sort(m_listGiftInfo, {}, &CGiftInfo::GiftType);
}

void GiftManager::AddPurchaseInfo(const std::vector<CPurchaseEventInfo>& infos) {
    if (infos.empty()) return;
    m_listAddPurchaseInfo = infos;
    m_isAddPurchase = true;
}

std::optional<CGiftInfo> GiftManager::GetGiftInfo(EGiftType type) const {
    const auto found = std::ranges::find(m_listGiftInfo, type, &CGiftInfo::GiftType);
    return found == m_listGiftInfo.end() ? std::nullopt : std::optional(*found);
}

// Erases the first match at most; an unknown ID changes nothing. The member pointer lets one
// function serve both record types.
template <class List, class ID>
static void RemoveByGiftID(List& list, int64_t giftID, ID idField) {
    const auto found = std::ranges::find(list, giftID, idField);
    if (found != list.end()) list.erase(found);
}

// The ID must leave both lists, because PlayAddPurchasePopUp looks up each purchase entry in the
// gift list.
void GiftManager::Remove(int64_t giftID) {
    RemoveByGiftID(m_listAddPurchaseInfo, giftID, &CPurchaseEventInfo::GiftID);
    RemoveByGiftID(m_listGiftInfo, giftID, &CGiftInfo::GiftID);
}

void GiftManager::RemoveAt(int32_t index) {
    if (index >= 0 && index < GetCount()) m_listGiftInfo.erase(m_listGiftInfo.begin() + index);
}

void GiftManager::Clear() {
    m_listGiftInfo.clear();
    m_listAddPurchaseInfo.clear();
    m_listPackageInfo.clear();
    m_isAddPurchase = m_isReceivingPurchase = IsPanelBattleRecvGiftProcessing = false;
}

// -- receiving gifts one after the other

void GiftManager::Play() {
    if (m_isReceivingPurchase)
        PlayAddPurchasePopUp();
    else
        PlayGiftPopUp();
}

void GiftManager::PlayGiftPopUp() {
    m_isReceivingPurchase = false;
    // The copy stays valid even if the list changes while Request is running.
    if (!m_listGiftInfo.empty()) return Request(CGiftInfo(m_listGiftInfo.front()));
    IsPanelBattleRecvGiftProcessing = false;
    Lobby().ShowMoney();  // including money that arrived meanwhile
    Lobby().OpenNextPopup();
}

// Requests the first purchase entry that still has a gift in the list. With the entries 7 and 9
// and only gift 9 in the list, 7 is dropped and 9 is requested. Once no entry is left, the
// purchase ends.
void GiftManager::PlayAddPurchasePopUp() {
    m_isReceivingPurchase = true;
    while (!m_listAddPurchaseInfo.empty()) {
        const int64_t giftID = m_listAddPurchaseInfo.front().GiftID;
        const auto gift = std::ranges::find(m_listGiftInfo, giftID, &CGiftInfo::GiftID);
        if (gift != m_listGiftInfo.end()) return Request(CGiftInfo(*gift));
        // Without dropping the entry that has no gift, the loop would test the same front forever.
        m_listAddPurchaseInfo.erase(m_listAddPurchaseInfo.begin());
    }
    // Reset before the shop is told, so that a later Play continues with the ordinary gifts.
    IsPanelBattleRecvGiftProcessing = m_isAddPurchase = m_isReceivingPurchase = false;
    Lobby().ShowMoney();
    ShopManager::Instance().OnEndRefresh();
}

// The gift is stored and the subscription made before the request goes out, so OnRecvGiftAck has
// an ID to compare with whenever the answer comes.
void GiftManager::Request(const CGiftInfo& gift) {
    IsPanelBattleRecvGiftProcessing = true;
    m_requestedGift = gift;
    QueltoNetwork& network = QueltoNetwork::Instance();
    m_onGiftAnswer.Listen(network.OnRecvGiftAck, this, &GiftManager::OnRecvGiftAck);
    Waiting::Begin(*this, &network.OnRecvGiftAck, [this] { Cancel(); });
    network.RecvGiftReq(gift.GiftID);
}

// The server may have granted the gift. If not, the next login lists it again.
void GiftManager::Cancel() {
    // Ends the subscription first, so a late answer can't show a popup after the round was given
    // up.
    m_onGiftAnswer.End();
    // Empties m_requestedGift and drops the gift from both lists, so that this ID isn't requested
    // again from the present lists.
    Remove(std::exchange(m_requestedGift, {}).GiftID);
    IsPanelBattleRecvGiftProcessing = m_isAddPurchase = false;
    Lobby().ShowMoney();
    // Unlike a refusal, this doesn't call Play: the other gifts stay in the list and are not
    // requested now.
    if (std::exchange(m_isReceivingPurchase, false))
        ShopManager::Instance().OnEndRefresh();
    else
        Lobby().OpenNextPopup();
}

void GiftManager::OnRecvGiftAck(EErrorCode code, int64_t giftID) {
    if (giftID != 0 && giftID != m_requestedGift.GiftID) return;  // another gift's answer; refusals may contain no ID
    m_onGiftAnswer.End();
    const CGiftInfo gift = std::exchange(m_requestedGift, {});
    // Removed after a refusal too. Otherwise Play would find the same gift at the front and
    // request it again without end.
    Remove(gift.GiftID);
    if (code == EErrorCode::SUCCESS)
        Show(gift);
    else
        Play();
}

// -- showing what was received. When its popup closes, the next gift is received.

void GiftManager::Show(const CGiftInfo& gift) {
    m_curGiftType = gift.GiftType;
    const bool isBonus = gift.GiftType == EGiftType::PurchaseEvent;
    const bool isRestored = gift.GiftType == EGiftType::RestorePurchase;
    const int32_t id = int32_t(gift.ItemID), amount = int32_t(gift.ItemValue);
    // The type of the item chooses the screen, and the type of the gift its variant. Gold from
    // RestorePurchase goes to ShowRestoredPurchase, gold from PurchaseEvent to ShowBonus, and
    // other gold to ShowItem.
    switch (gift.ItemType) {
        case EItemType::Cash:
        case EItemType::Gold:
            if (isRestored) return ShowRestoredPurchase(gift);
            [[fallthrough]];
        case EItemType::Equip:
            if (isBonus) return ShowBonus(gift, id, amount, [this] { Play(); });
            return ShowItem(gift.ItemType, id, amount, 0, [this] { Play(); });
        case EItemType::Chest: return ShowChest(isBonus ? &gift : nullptr);
        case EItemType::Package:
            if (isRestored) return ShowRestoredPurchase(gift);
            [[fallthrough]];
        default: Play();  // no screen shows other types
    }
}

// The gift's comment is the ID of the product or package that was paid for.
void GiftManager::ShowRestoredPurchase(const CGiftInfo& gift) {
    // A comment that isn't a number becomes ID 0.
    const int32_t id = Parse<int32_t>(gift.Comments).value_or(0);
    if (gift.ItemType == EItemType::Package) {
        const CRefShopPackage* package = DataManager::GetRefShopPackage(id);
        // An unknown package gives an empty list, for which PlayPackageItem goes straight on to
        // Play.
        m_listPackageInfo = package ? PackageItems(*package) : std::vector<PackageInfo>();
        return PlayPackageItem();
    }
    if (!DataManager::GetRefShopProduct(id) || !Lobby().ShowGift(id, m_curGiftType, gift.ItemType, [this] { Play(); }))
        Play();
}

void GiftManager::ShowItem(EItemType type, int32_t id, int32_t amount, int64_t offset, std::function<void()> onClose) {
    // If the lobby returns false, onClose is called here, so the chain of gifts doesn't stop.
    // ShowBonus and RevealChest follow the same rule.
    if (!Lobby().ShowGift(type, m_curGiftType, id, amount, offset, onClose)) onClose();
}

void GiftManager::ShowBonus(const CGiftInfo& gift, int32_t id, int32_t amount, std::function<void()> onClose) {
    if (!Lobby().ShowBonus(gift.ItemType, m_curGiftType, id, amount, gift.Comments, onClose)) onClose();
}

// Announces the last opened chest in a popup, and then shows its content.
void GiftManager::ShowChest(const CGiftInfo* bonusGift) {
    const std::optional<CChestRewardInfo> reward = ChestManager::Instance().GetChestInfo();
    if (!reward) return Play();
    // Captures a copy of the reward, because the local one is gone by the time the popup closes.
    const auto openChest = [this, reward = *reward] { RevealChest(reward, [this] { Play(); }); };
    if (bonusGift)
        ShowBonus(*bonusGift, reward->ChestID, 1, openChest);
    else
        ShowItem(EItemType::Chest, reward->ChestID, 0, 0, openChest);
}

void GiftManager::RevealChest(const CChestRewardInfo& reward, const std::function<void()>& onEnd) {
    const CRefChestInfo* chest = DataManager::GetRefChestInfo(reward.ChestID);
    // Holds its own copy of onEnd, since the screen may call it after this function has returned.
    // The money is updated before the next step starts.
    const auto finish = [onEnd] {
        Lobby().ShowMoney();
        onEnd();
    };
    if (!Lobby().ShowChest(reward, EChestType(chest ? chest->ChestType : 0), finish)) finish();
}

// Shows one item per call and passes itself as the close callback, until the list is empty and
// Play takes over. The item's offset is the amount of its currency that later items will still
// bring.
void GiftManager::PlayPackageItem() {
    const std::optional<ShownItem> item = TakeNextItem(m_listPackageInfo, ChestManager::Instance().GetChestInfo());
    if (!item) return Play();
    if (item->Type == EItemType::Chest) return ShowChest(nullptr);
    ShowItem(item->Type, item->ID, item->Amount, item->offset, [this] { PlayPackageItem(); });
}
