#include "game/lobby/economy/chests/panel_open_chest.h"

#include <algorithm>

#include "core/text.h"
#include "game/content/asset_manager.h"
#include "game/kit/money.h"
#include "game/kit/pictures.h"
#include "game/lobby/economy/chests/ui_reward_popup_reward_total.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/equipment_manager.h"
#include "game/net/protocol/extension_method.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/answers.h"
#include "game/screens/open_popup.h"
#include "ui/touch_area.h"

COMPONENT(PanelOpenChest, UIPopupPanel)

static QueltoNetwork& Network() { return QueltoNetwork::Instance(); }
static bool IsInLobby() { return Network().ServerType() == EServerType::Lobby; }

void PanelOpenChest::CRewardPopUpBox::SetBoxIcon(int32_t chestID) {
    ShowChest(sprBoxTop, sprBoxBottom, chestID);
    const CRefChestInfo* chest = DataManager::GetRefChestInfo(chestID);
    const std::vector<std::string> pictures = Split(chest ? chest->ChestAssetID : "", ",");
    if (pictures.size() >= 3) ShowChestImage(sprEffect, pictures[2], EChestPart::Effect);
}
void PanelOpenChest::CRewardPopUpBox::SetRewardNum(size_t count) { labelRewardNum->SetText(Format("x{0}", count)); }

bool RevealChest(const CChestRewardInfo& reward, EChestType type, FollowUp onEnd, uint8_t slot) {
    return OpenPopupSilently<PanelOpenChest>(
        [&](PanelOpenChest& screen) { screen.SetInfo(reward, slot, type, std::move(onEnd)); });
}

// Each card is a reward of its own.
void PanelOpenChest::SetInfo(const CChestRewardInfo& info, uint8_t slot, EChestType type, FollowUp onEnd) {
    m_rewardInfo = {
        .ChestID = info.ChestID, .RemainRetryCnt = info.RemainRetryCnt, .NextRetryCost = info.NextRetryCost};
    for (CRewardItem item : info.RewardItems) {
        const bool isMoney = IsMoney(item.ItemType);
        if (!isMoney && item.ItemType != EItemType::Equip) continue;
        const int32_t count = isMoney ? 1 : std::max(item.ItemValue, 1);
        if (count > 1) item.ItemValue = 1;
        m_rewardInfo.RewardItems.insert(m_rewardInfo.RewardItems.end(), size_t(count), item);
    }
    m_rewardItems = m_rewardInfo.RewardItems;
    m_uiRewardBox.SetBoxIcon(m_rewardInfo.ChestID);  // requested first, since the chest appears before the cards
    FetchPictures();
    m_slot = slot;
    m_eChestType = type;
    m_endChestEvent = std::move(onEnd);
    m_isSkip = m_isTouchSkip = m_isRewardGeting = m_isNewItem = m_isLevelUp = false;
    m_itemID = m_duplicationEquipCount = 0;
}

// Loads the images while the chest is still closed, so that no card appears blank.
void PanelOpenChest::FetchPictures() {
    const delegateImageLoading onLoaded(this, [](bool, const std::string&, const Ref<Texture>&) {});
    for (const CRewardItem& item : m_rewardItems)
        if (const RewardLook look = LookOf(item.ItemType, item.ItemID); !look.image.empty())
            AssetManager::Instance().GetImage(look.image, onLoaded, SaveFlag::Global, look.imageKind,
                                              AssetManager::FIRST);
}

void PanelOpenChest::OnIn(bool) {
    Clicked(BtnSkip).Set(this, [this] { OnSkip(); });
    Clicked(BtnOK).Set(this, [this] { PlayRewardBoxOpen(); });
    Clicked(BtnTouchSkip).Set(this, [this] { OnTouchSkip(); });
    if (uiRewardPopupRewardTotal) uiRewardPopupRewardTotal->Clear();
    SetUI();
    Restart("Reveal", PlayRewardBoxIntro());
}

void PanelOpenChest::OnBackButton() {
    if (!BtnOK || !BtnOK->IsActive()) return;
    m_isSkip = true;
    PlayRewardBoxOpen();
}

// -- accepting or rolling again

// The lobby server doesn't answer this request. The battle server does.
void PanelOpenChest::AcceptRewards() {
    if (!AreRewardsOffered()) return;
    m_rewardInfo.RemainRetryCnt = 0;  // a second tap while the screen closes sends nothing
    if (IsInLobby())
        Network().OpenChestReq(m_eChestType, m_slot, EOpenChestOptions::None, QueltoNetwork::NO_ANSWER);
    else
        Network().OpenReserveWinChestReq(EOpenChestOptions::None);
}

void PanelOpenChest::Accept() {
    AcceptRewards();
    Out();
}

void PanelOpenChest::Retry() {
    if (!AreRewardsOffered()) return;  // already accepted: the screen is closing
    const bool isInLobby = IsInLobby();
    AwaitAnswer(
        isInLobby ? Network().OnOpenChestAck : Network().OnOpenReserveWinChestAck, this,
        [this](const auto& info, EErrorCode code) { OnOpenChestAck(info, code); },
        [this] { Out(); });  // without an answer, the player may have got other rewards than those shown
    if (isInLobby)
        Network().OpenChestReq(m_eChestType, m_slot, EOpenChestOptions::Retry);
    else
        Network().OpenReserveWinChestReq(EOpenChestOptions::Retry);
}

// Reveals the rewards of another roll. If the server refuses, QueltoNetwork says so, and the previous rewards stay.
void PanelOpenChest::OnOpenChestAck(const std::optional<CChestRewardInfo>& info, EErrorCode code) {
    if (code != EErrorCode::SUCCESS || !info) return;
    if (uiRewardPopupRewardTotal) uiRewardPopupRewardTotal->Clear();
    SetInfo(*info, m_slot, m_eChestType, std::exchange(m_endChestEvent, {}));
    SetUI();
    Restart("Reveal", PlayRewardBoxIntro());
}

// -- new items

bool PanelOpenChest::IsNew(int32_t itemID) const {
    const EquipmentManager& equipment = EquipmentManager::Instance();
    return AreRewardsOffered() ? !equipment.GetMyEquipment(itemID) : equipment.GetNewEquipment(itemID).has_value();
}

bool PanelOpenChest::MarkIfNew(const CRewardItem& reward) {
    if (reward.ItemType != EItemType::Equip) return false;
    // While rewards are only offered, thrown weapons and consumables that have run out count as new, too.
    const bool hasRunOut = AreRewardsOffered() && EquipmentManager::Instance().isThrowOrConsumableCount(reward.ItemID);
    if (!IsNew(reward.ItemID) && !hasRunOut) return false;
    if (std::ranges::find(m_newEquiplist, reward.ItemID) != m_newEquiplist.end()) return false;
    m_newEquiplist.push_back(reward.ItemID);
    return true;
}

// Keeps only one card of each new item. It is marked as new when it is shown.
void PanelOpenChest::SkipItemChek() {
    std::vector<CRewardItem> newItems;
    for (const CRewardItem& item : m_rewardItems) {
        const bool isMarked = std::ranges::find(m_newEquiplist, item.ItemID) != m_newEquiplist.end();
        if (item.ItemType != EItemType::Equip || isMarked || !IsNew(item.ItemID)) continue;
        m_newEquiplist.push_back(item.ItemID);
        newItems.push_back(item);
    }
    if (!newItems.empty()) m_newEquiplist.clear();
    m_rewardItems = std::move(newItems);
}

// -- totals of what has been shown so far. Owned amounts already include credited rewards, but not offered ones.

int64_t PanelOpenChest::TotalOf(int64_t ownedAmount, const std::function<bool(const CRewardItem&)>& isCounted) const {
    const auto sumOf = [&](const std::vector<CRewardItem>& items) {
        int64_t amount = 0;
        for (const CRewardItem& item : items) amount += isCounted(item) ? item.ItemValue : 0;
        return amount;
    };
    return ownedAmount - sumOf(m_rewardItems) + (AreRewardsOffered() ? sumOf(m_rewardInfo.RewardItems) : 0);
}

int64_t PanelOpenChest::GetTotalEarnAmount(EItemType type) const {
    const AccountManager& account = AccountManager::Instance();
    return TotalOf(type == EItemType::Gold ? account.Gold() : account.Cash(),
                   [=](const CRewardItem& item) { return item.ItemType == type; });
}

int64_t PanelOpenChest::GetTotalEquipAmount(int32_t itemID) const {
    const auto item = EquipmentManager::Instance().GetMyEquipment(itemID);
    if (!item && !AreRewardsOffered()) return 0;
    return TotalOf(item ? item->Count : 0,
                   [=](const CRewardItem& one) { return one.ItemType == EItemType::Equip && one.ItemID == itemID; });
}
