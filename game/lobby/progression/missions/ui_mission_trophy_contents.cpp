/*
 * Draws one step of the trophy road from a copy of its data and the cell's state. Init stores both
 * and SetUI redraws the whole cell, so a cell can be given another step at any time. Collecting a
 * reward goes through PlayCheckMark, which changes the copy, plays an animation and then redraws.
 */
#include "game/lobby/progression/missions/ui_mission_trophy_contents.h"

#include <algorithm>

#include "core/text.h"
#include "game/foundation/frame_routines.h"
#include "game/foundation/utility_objects.h"
#include "game/kit/items.h"
#include "game/kit/money.h"
#include "game/kit/pictures.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/equipment_manager.h"
#include "game/net/protocol/extension_method.h"
#include "game/refdata/data_manager.h"

COMPONENT(UIMissionTrophyContents, MonoBehaviourObject)

static int32_t Trophies() { return AccountManager::Instance().TrophyCollectCount(); }

bool TrophyStep::IsReached() const { return Trophies() >= row.Trophycount; }
float TrophyStep::Progress() const {
    if (IsReached()) return 1;  // avoids 0 / 0 if this step needs no more trophies than the previous one
    // With 100 trophies for the previous step, 200 for this one and 150 owned, this gives 0.5.
    // With 80 owned, the negative value is clamped to 0.
    return std::clamp(float(Trophies() - from) / float(row.Trophycount - from), 0.f, 1.f);
}

void UIMissionTrophyContents::Init(const TrophyStep& step, const CellState& cellState) {
    m_step = step;
    m_cellState = cellState;
    // A check mark still playing for the earlier step would end in SetUI and restart the new
    // step's animation.
    Stop("Check");
    SetUI();
}

void UIMissionTrophyContents::SetUI() {
    // Both boxes are visited so that the one used by an earlier step gets hidden.
    for (const BoxType* box : {&uiSmallBoxType, &uiBigBoxType}) {
        Show(box->objReward, box == &Box());
        Show(box->NextMissionEffect, box == &Box() && m_cellState.isCurrentStep && !m_step.IsReached());
    }
    const bool canBeCollected = m_step.CanBeCollected();
    Show(Box().objWaiting, canBeCollected);
    Show(Box().objCheckMark, m_step.isCollected);
    Show(Box().objEffect, m_cellState.isFirstReward);
    // Resetting first clears the pose left by an earlier step, which matters when nothing is
    // played below.
    Utility::Reset(aniReward, "TrophyMissionReward_Default");
    if (aniReward && canBeCollected)
        aniReward->Play(m_cellState.isFirstReward ? "TrophyMissionReward" : "TrophyMissionReward_Default");
    ShowProgress();
    ShowReward();
}

void UIMissionTrophyContents::ShowProgress() {
    const bool isSmall = m_cellState.index == 0;
    Show(smallBar.objBar, isSmall);
    Show(bigBar.objBar, !isSmall);
    const Bar& bar = isSmall ? smallBar : bigBar;
    bar.labelTrophy->SetText(Format("{0:n0}", m_step.row.Trophycount));
    bar.sliderTrophy->SetValue(m_step.Progress());
    Show(bar.objReached, m_step.IsReached());

    Show(objMyTrophy, m_cellState.isCurrentStep);
    if (!m_cellState.isCurrentStep || !objMyTrophy) return;
    // Only x follows the player; the marker keeps its height.
    objMyTrophy->SetLocalPosition({m_cellState.playerOffset, objMyTrophy->LocalPosition().y, 0});
    labelMyTrophy->SetText(Format("{0:n0}", Trophies()));
    if (const auto vehicle = EquipmentManager::Instance().GetMyEquipment(EEquipSlot::Vehicle))
        ShowItemImage(textureMyVehicle, vehicle->ID);
}

void UIMissionTrophyContents::ShowReward() {
    const BoxType& box = Box();
    const auto type = EItemType(m_step.row.Itemtype);
    const bool isMoney = IsMoney(type);
    const RewardLook look =
        LookOf(type, type == EItemType::Chest ? DataManager::GetRefChestRewardIDToChestID(m_step.row.ItemID)
                                              : m_step.row.ItemID);
    const bool hasLook = !look.name.empty();
    Show(box.sprReward, hasLook && isMoney);
    Show(box.textureReward, hasLook && !isMoney);
    Show(box.labelName, hasLook);
    Show(box.labelCount, hasLook);
    box.labelName->SetTerm(look.name);
    // An amount of 3 reads "3" for money and "x3" for anything else.
    box.labelCount->SetText(Format(isMoney ? "{0:n0}" : "x{0:n0}", m_step.row.Amount));
    if (isMoney) box.sprReward->SetSprite(type == EItemType::Cash ? "IconCash01" : "IconMoney01");
    if (hasLook && !isMoney) ShowImage(box.textureReward, look.image, look.imageKind);

    // Equipment above the lowest grade glows until the player reaches this step.
    const bool isUpcoming = !m_step.IsReached() && !m_step.isCollected;
    ShowGlow({box.objEffectGradeEpic, box.objEffectGradeLegend, box.spEffectGrade, box.aniBack},
             isUpcoming ? look.grade : 0);
    // Gradient and tint are set in both cases, so a cell that showed a legendary item before
    // returns to its normal colors.
    const bool isLegend = look.grade == int32_t(EEquipGrade::Legend) && !m_step.isCollected;
    for (const auto& [label, color] : {std::pair(box.labelName, colorName), std::pair(box.labelCount, colorNum)}) {
        label->SetGradient(isLegend);
        label->SetTint(isLegend ? Color{1, 1, 1, 1} : color);
    }
}

void UIMissionTrophyContents::PlayCheckMark() {
    // Changes the cell's own copy, from which SetUI draws when the animation ends.
    m_step.isCollected = true;
    m_cellState.isFirstReward = false;
    // These parts are switched one by one because SetUI would reset the animation that is about to
    // play.
    for (const auto& part : {Box().objWaiting, Box().objEffect}) Show(part, false);
    Show(Box().objCheckMark);
    Restart("Check", ShowCheckMark());
}
Routine UIMissionTrophyContents::ShowCheckMark() {
    // Redraws only after the clip has finished, bringing glow and text colors in line with the
    // collected state.
    co_await Utility::CoPlayCallback(aniReward, "TrophyMissionReward_Check");
    SetUI();
}
