/*
 * Fills one slot of a reward summary. Init looks up the reward's picture and then takes one of two
 * paths: equipment goes to SetEquipInfo, which shows a level and a glow, and other rewards show an
 * amount. Both paths set the visibility of the same widgets, so a slot can be filled again with
 * another kind of reward.
 */
#include "game/kit/ui_reward_total_slot.h"

#include "core/text.h"
#include "game/foundation/frame_routines.h"
#include "game/kit/items.h"
#include "game/kit/money.h"
#include "game/managers/state/equipment_manager.h"
#include "game/screens/screen_assets.h"

COMPONENT(UIRewardTotalSlot, MonoBehaviourObject)

void UIRewardTotalSlot::Init(const CRewardItem& reward) {
    const RewardLook look = LookOf(reward.ItemType, reward.ItemID);
    // A reward without a picture leaves the slot unchanged.
    if (look.image.empty()) return;
    if (reward.ItemType == EItemType::Equip) {
        Show(labelGetNum, false);
        // Only needed if the reward's amount is 0. An item that the player doesn't own then counts
        // as level 1.
        const auto ownedItem = EquipmentManager::Instance().GetMyEquipment(reward.ItemID);
        // The kill camera passes the item's level as its amount. Each card of a chest is one reward.
        const int32_t level = reward.ItemValue != 0 ? reward.ItemValue : ownedItem ? ownedItem->Level : 1;
        return SetEquipInfo(look.grade, level, !ItemLook::Of(reward.ItemID).isStackable, look.image, look.imageKind);
    }
    ShowImage(sprIcon, look.image, look.imageKind);
    Show(labelGetNum);
    labelGetNum->SetText(Format("{0:n0}", reward.ItemValue));
    Show(labelName, false);
    ShowLevel(false);
    // Grade 0 removes the glow that an earlier item may have left.
    ShowGlow({objEffectGradeEpic, objEffectGradeLegend, spGradeEpic, {}}, 0);
}

void UIRewardTotalSlot::SetEquipInfo(int32_t grade, int32_t level, bool hasLevel, const std::string& assetName,
                                     const QueltoAssetEnum& imageKind) {
    ShowImage(sprIcon, assetName, imageKind);
    Show(labelName, false);
    ShowLevel(hasLevel);
    // Written even for stackable items, whose level label is hidden.
    labelEquipLevel->SetText(std::to_string(level));
    sprLevelBack->SetSprite(GradeSprite("IconLevel", grade));
    ShowGlow({objEffectGradeEpic, objEffectGradeLegend, spGradeEpic, {}}, grade);
}

void UIRewardTotalSlot::ShowLevel(bool on) {
    Show(labelEquipLevel, on);
    Show(sprLevelBack, on);
}

void UIRewardTotalSlot::PlaySlotEffect() {
    if (aniSlot) Start(Utility::CoPlayCallback(aniSlot, "RewardPopupTotalSlotIntro"));
}
