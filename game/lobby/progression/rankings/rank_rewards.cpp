/*
 * Turns a reward from the ranking tables, an item type with one number, into a popup or a picture.
 * For chests the number must first be translated into a chest id, because the chest popup and
 * LookOf work with that id.
 */
#include "game/lobby/progression/rankings/rank_rewards.h"

#include "game/kit/money.h"
#include "game/lobby/economy/chests/panel_box_popup.h"
#include "game/lobby/progression/rankings/panel_reward_view_popup.h"
#include "game/managers/state/account_manager.h"
#include "game/net/protocol/extension_method.h"
#include "game/refdata/data_manager.h"
#include "game/screens/open_popup.h"
#include "game/screens/screen_assets.h"

void ShowRankRewardPopup(int32_t itemType, int32_t itemID) {
    const auto type = EItemType(itemType);
    if (type == EItemType::Chest)
        OpenPopup<PanelBoxPopup>([=](PanelBoxPopup& popup) {
            // The chest can depend on the highest arena the player has unlocked. The first id in
            // the list is shown; an empty list falls back to the lookup by reward id alone.
            const std::vector<int32_t> chestIDs =
                DataManager::GetArenaChestIDList(itemID, AccountManager::Instance().MaxUnlockArenaID);
            popup.SetInfo(chestIDs.empty() ? DataManager::GetRefChestRewardIDToChestID(itemID) : chestIDs[0],
                          PanelBoxPopup::Type::CONFIRM);
        });
    else if (IsMoney(type))
        OpenPopup<PanelRewardViewPopup>([=](PanelRewardViewPopup& popup) { popup.Init(type, itemID); });
}

void ShowRankChest(const Ref<Picture>& picture, int32_t chestRewardID) {
    const RewardLook chest = LookOf(EItemType::Chest, DataManager::GetRefChestRewardIDToChestID(chestRewardID));
    // Without an image name the picture keeps what it showed before.
    if (!chest.image.empty()) ShowImage(picture, chest.image, chest.imageKind);
}
