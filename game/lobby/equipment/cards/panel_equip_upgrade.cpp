/*
 * Replays a level-up that has already happened, from the old values given to Init. OnIn draws the
 * item at its old level and then starts the routine that animates the change. The close button is
 * hidden at first and handed to that routine, and back works only while the button is active. The
 * caller's callback runs from OnOut, so each way of closing that ends there reports the item.
 */
#include "game/lobby/equipment/cards/panel_equip_upgrade.h"

#include <algorithm>

#include "game/foundation/utility_objects.h"
#include "game/kit/pictures.h"
#include "ui/touch_area.h"

COMPONENT(PanelEquipUpgrade, UIPopupPanel)

void PanelEquipUpgrade::Init(int32_t id, int32_t level, EEquipSlot slot, int64_t ownedCards, int64_t requiredCards,
                             OnClosed callback) {
    m_ID = id;
    m_level = level;
    m_slot = slot;
    m_curAmount = ownedCards;
    m_needAmount = requiredCards;
    // Cleared first, so that a call without a callback doesn't keep the one from an earlier Init.
    m_callback = {};
    if (callback) m_callback = [=] { callback(id); };
}

void PanelEquipUpgrade::OnIn(bool) {
    Clicked(BtnLevelUpOut).Set(this, [this] { OnLevelUpOut(); });
    Show(BtnLevelUpOut, false);
    // Must run before the routine is created, because it fills m_infoList, whose rows the routine
    // receives.
    SetUI();
    Restart("LevelUp", PlayLevelUp(this, {.player = aniEquipUpgradePopup,
                                          .clip = "EquipUpgrade",
                                          .sound = audioLevelUp,
                                          .readyMark = objUpgradeEffect,
                                          .cards = labelLevelCardAmount,
                                          .level = labelEquipLevel,
                                          .rows = m_infoList,
                                          .ownedCards = m_curAmount,
                                          .requiredCards = m_needAmount,
                                          .oldLevel = m_level,
                                          .closeButton = BtnLevelUpOut}));
}

void PanelEquipUpgrade::SetUI() {
    const ItemLook look = ItemLook::Of(m_ID);
    WriteHeader({labelName, labelGrade, labelDistance, labelEquipLevel, m_equipLevelBack, sprGauge, sprGaugeBack}, look,
                m_level);
    ShowItemImage(uiTexture, m_ID);
    ShowCardProgress(labelLevelCardAmount, sliderGauge, LevelUpCostOf(m_ID, m_level), m_curAmount);
    // m_level is still the old level, so the values after the level-up are those of the next one.
    FillStatRows(m_infoList, m_statNormalInfo, uiGrid, StatsOf(m_ID, m_level, WITH_UPGRADE), colorStatBack,
                 colorStatBack);
}

void PanelEquipUpgrade::OnLevelUpOut() {
    // Hiding the button also turns off OnBackButton, so back can't close the popup a second time.
    Show(BtnLevelUpOut, false);
    OutNow();
}
void PanelEquipUpgrade::OnOut() { m_callback(); }

void PanelEquipUpgrade::OnBackButton() {
    if (BtnLevelUpOut && BtnLevelUpOut->IsActive()) OnLevelUpOut();
}
