/*
 * Init stores the item and the callback, OnIn draws them when the popup opens, and the confirm
 * button closes it through Out.
 */
#include "game/lobby/progression/missions/panel_mission_trophy_reward_popup.h"

#include "core/text.h"
#include "game/kit/items.h"
#include "game/kit/pictures.h"
#include "game/managers/state/equipment_manager.h"
#include "ui/touch_area.h"

COMPONENT(PanelMissionTrophyRewardPopup, UIPopupPanel)

void PanelMissionTrophyRewardPopup::OnWake() {
    Clicked(btnConfirm).Set(this, [this] { Out(); });
}

void PanelMissionTrophyRewardPopup::Init(int32_t id, int32_t amount, FollowUp onClose) {
    m_ID = id;
    m_amount = amount;
    m_onClose = std::move(onClose);
}

// Hides the name, picture, grade and amount of an item that the player doesn't own.
void PanelMissionTrophyRewardPopup::OnIn(bool) {
    PlaySound(audioEffect);
    // An item missing from the player's equipment gets an empty look of grade 0, which drives all
    // the hiding below.
    const ItemLook item = EquipmentManager::Instance().GetMyEquipment(m_ID) ? ItemLook::Of(m_ID) : ItemLook();
    ShowGlow({objEffectGradeEpic, objEffectGradeLegend, spEffectGrade, aniBG, "EquipPopupGradeEffectLegend"},
             item.grade);
    // Visibility is set before the early return, so a popup opened again for an unowned item
    // doesn't keep showing the earlier item's labels and picture.
    for (const Maybe<Label>& label : {labelName, labelCount, labelGrade}) Show(label, item.grade > 0);
    Show(textureEquip, item.grade > 0);
    if (item.grade == 0) return;
    labelName->SetTerm(item.name);
    labelCount->SetText(Format("{0:n0}", m_amount));
    WriteInGradeColor(labelGrade, EquipmentManager::GetGrade(item.grade), item.grade);
    ShowItemImage(textureEquip, m_ID);
}
