/*
 * Reveals the weapons that the highest unlocked arena brings, one cell after another. OnIn fills
 * the cells, which start out transparent, and RevealCells starts each cell's clip with a growing
 * delay. Until that is over, a grey button takes the place of the close button and m_isEffect
 * makes back do nothing. If there are no such weapons, the popup closes at once.
 */
#include "game/lobby/equipment/cards/panel_unlock_bonus_popup.h"

#include "game/foundation/frame_routines.h"
#include "game/kit/items.h"
#include "game/kit/pictures.h"
#include "game/kit/rows.h"
#include "game/managers/state/account_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "ui/touch_area.h"

COMPONENT(UIArenaUnlockRewardContents, MonoBehaviourObject)
COMPONENT(PanelUnlockBonusPopup, UIPopupPanel)

static constexpr float REVEAL_DELAY = 0.45f;

// -- a weapon's cell

void UIArenaUnlockRewardContents::Init(const CRefWeapon* refWeapon) {
    // A null weapon hides the cell and leaves the rest of it untouched.
    Show(Host(), refWeapon);
    if (!refWeapon) return;
    const bool isLegend = refWeapon->Grade == int32_t(EEquipGrade::Legend);
    uiWidget->SetAlpha(0);  // the clip fades it in
    labelName->SetTerm(refWeapon->WeaponName);
    labelName->SetGradient(isLegend);
    // White leaves the colours of the Legend gradient unchanged, while other grades have no
    // gradient and take colorName.
    labelName->SetTint(isLegend ? Color{1, 1, 1, 1} : colorName);
    ShowGlow({.tintedEffect = objEffectGradeEpic, .legendEffect = objLegend, .tintedSprite = spEffectGrade},
             refWeapon->Grade);
    ShowItemImage(icon, refWeapon->ID);
}

void UIArenaUnlockRewardContents::PlaySlotEffect(float delay) {
    // Each cell waits in its own routine, so the popup can start them all in one loop without
    // waiting for any clip.
    Start(After(delay, [this] {
        if (aniEffect) Start(Utility::CoPlayCallback(aniEffect, "ArenaUnlockBonusSlot"));
    }));
}

// -- the popup

std::vector<const CRefWeapon*> PanelUnlockBonusPopup::NewWeapons() {
    std::vector<const CRefWeapon*> weapons;
    // The arena has to match exactly, so weapons from earlier arenas don't appear again.
    for (const CRefWeapon& weapon : DataManager::DicRefWeapon())
        if (!ItemLook::Of(weapon.ID).isStackable && weapon.Grade <= int32_t(EEquipGrade::Rare) &&
            weapon.AppearanceStage == AccountManager::Instance().MaxUnlockArenaID)
            weapons.push_back(&weapon);
    return weapons;
}

void PanelUnlockBonusPopup::OnIn(bool) {
    UIPopupPanelManager::Instance().CloseTouchDefence();
    Clicked(BtnClose).Set(this, [this] { Out(); });
    // Reset for a popup that is opened again, because a true value from last time would let back
    // close it during the reveal.
    m_isEffect = false;
    Show(objGrayClose);
    Show(BtnClose, false);
    const std::vector<const CRefWeapon*> weapons = NewWeapons();
    if (weapons.empty()) return OutNow();
    FillRows(m_listContents, Contents, uiGrid, weapons.size(),
             [&](UIArenaUnlockRewardContents& cell, size_t i) { cell.Init(weapons[i]); });
    if (m_uiScrollview) m_uiScrollview->ResetPosition();
    Restart("Entry", RevealCells());
}

Routine PanelUnlockBonusPopup::RevealCells() {
    co_await Seconds(REVEAL_DELAY);
    float delay = 0;
    for (const Ref<UIArenaUnlockRewardContents>& cell : m_listContents) {
        // Hidden cells are passed over before the delay grows, so they leave no gap in the
        // sequence.
        if (!cell || !cell->Host()->IsActive()) continue;
        cell->PlaySlotEffect(delay);
        delay += m_delayValue;
    }
    // Three visible cells with a step of 0.1 start at 0, 0.1 and 0.2 seconds, and this wait lasts
    // 0.3. The buttons therefore change one step after the last cell has started, whether or not
    // its clip has ended.
    co_await Seconds(delay);
    m_isEffect = true;
    Show(objGrayClose, false);
    Show(BtnClose);
}

void PanelUnlockBonusPopup::OnBackButton() {
    if (m_isEffect) Out();
}
