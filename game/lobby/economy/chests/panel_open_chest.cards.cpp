// PanelOpenChest: the card that shows a reward.
#include <algorithm>

#include "core/text.h"
#include "game/kit/items.h"
#include "game/kit/pictures.h"
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/managers/state/equipment_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"

void PanelOpenChest::SetRewardItem(const CRewardItem& reward) {
    // Only an equipment card can set this again, so a money card never inherits it from the card
    // before.
    m_isLevelUp = false;
    Show(objReward);
    Show(objLevelUp, false);
    Show(objNewEquip, false);
    if (reward.ItemType == EItemType::Equip)
        SetEquipCard(reward);
    else
        SetMoneyCard(reward);
}

void PanelOpenChest::SetMoneyCard(const CRewardItem& reward) {
    // SetInfo keeps only money and equipment, so whatever isn't gold is shown as cash here.
    const bool isGold = reward.ItemType == EItemType::Gold;
    Show(objEarn);
    Show(objEquip, false);
    for (const auto& icon : {objIconGold, objTotalIconGold}) Show(icon, isGold);
    for (const auto& icon : {objIconCash, objTotalIconCash}) Show(icon, !isGold);
    Show(labelGetEarn);
    labelGetEarn->SetText(Format("+{0:n0}", reward.ItemValue));
    // Starts from the amount before this reward. With 500 owned, 100 on this card and 50 still in
    // m_rewardItems, the total is 450 and the label reads 350.
    labelTotalEarn->SetText(Format("{0:n0}", GetTotalEarnAmount(reward.ItemType) - reward.ItemValue));
    labelRewardName->SetTerm(isGold ? "Coin" : "Cash");
    // Hides the other currency's burst, which an earlier card may have left visible.
    Show(isGold ? parCash : parGold, false);
    if (const Ref<ParticleSystem>& burst = isGold ? parGold : parCash) {
        Show(burst);
        burst->Play();
    }
    PlaySound(isGold ? audioGetGold : audioGetCash);
}

void PanelOpenChest::SetEquipCard(const CRewardItem& reward) {
    const int32_t id = reward.ItemID;
    const CRefEquipInfo* info = DataManager::GetRefEquipInfo(id);
    if (!info) return;
    using CommonDefine::eIDType;
    const auto idType = eIDType(DataManager::IDToType(id));
    labelRewardName->SetText(EquipmentManager::GetEquipName(id, EEquipType(info->Equiptype)));
    labelDistance->SetText(EquipmentManager::GetEquipDistance(id, EEquipType(info->Equiptype)));
    Show(objEarn, false);
    Show(objEquip);
    PlaySound(idType == eIDType::VEHICLE ? audioGetVehicle : audioGetEquip);

    const auto ownedItem = EquipmentManager::Instance().GetMyEquipment(id);
    // An item that is merely offered may not be owned yet and counts as level 1.
    const int32_t level = ownedItem ? ownedItem->Level : 1;
    const int64_t cardCount = GetTotalEquipAmount(id);
    const bool hasLevel = !ItemLook::Of(id).isStackable;
    m_level = LevelUpCostOf(id, level);
    // Includes this card, and must be set before SetEquipUI, which reads it to show the upgrade
    // effect.
    m_isLevelUp = hasLevel && m_level.AreCardsEnough(cardCount);
    Show(labelConsumableNum, idType == eIDType::CONSUMABLE);
    // The count before this card, but at least 1: a total of 4 with 1 on the card gives x3, and a
    // first card gives x1 instead of x0.
    labelConsumableNum->SetText(Format("x{0:n0}", std::max<int64_t>(cardCount - reward.ItemValue, 1)));
    SetEquipUI(id, level, hasLevel);
    // The gauge also starts without this card, although m_isLevelUp already counts it.
    ShowCardProgress(labelEquipCount, sliderLevelGauge, m_level, cardCount - reward.ItemValue, COMPACT);
}

void PanelOpenChest::SetEquipUI(int32_t itemID, int32_t level, bool hasLevel) {
    // Grades below Normal are raised to it, since the colour, glow and sprites below are all
    // chosen by grade.
    const int32_t grade = std::max(ItemLook::Of(itemID).grade, int32_t(EEquipGrade::Normal));
    ShowItemImage(textureEquipIcon, itemID);
    labelEquipLevel->SetText(std::to_string(level));
    WriteInGradeColor(labelGrade, EquipmentManager::GetGrade(grade), grade);
    CenterPair(labelGrade, labelDistance);
    ShowGlow({objEffectGradeEpic, objEffectGradeLegend, spGradeEpic, {}}, grade);
    Show(objLevelBar, hasLevel);
    // Takes the place of the level bar for stackable items, and stays hidden at Normal grade.
    Show(objGradeBar, !hasLevel && grade > int32_t(EEquipGrade::Normal));
    spGradeBar->SetSprite(GradeSprite("CommonGuage", grade));
    // The foreground may be missing or not a Sprite, in which case it keeps its look.
    if (const Ref<Sprite> gaugeBar = sliderLevelGauge->foreground.As<Sprite>())
        gaugeBar->SetSprite(GradeSprite("CommonGuage", grade));
    sprLevelBack->SetSprite(GradeSprite("IconLevel", grade));
    sprLevelGaugeBack->SetSprite(GradeSprite("CommonGuageBack", grade));
    Show(objUpgradeEffect, m_isLevelUp);
}
