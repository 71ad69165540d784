#include "game/lobby/equipment/tutorial_upgrade_click.h"

#include "game/kit/highlight.h"
#include "game/lobby/equipment/ui_outgame_equip_slot.h"

COMPONENT(TutorialUpgradeClick, MonoBehaviourObject)

static constexpr std::string_view HINT_KEY = "TUTO_UPGRADE";

bool TutorialUpgradeClick::IsCompleteTutorial() { return Highlight::IsDone(HINT_KEY) || std::exchange(IsFirst, true); }

void TutorialUpgradeClick::SetInfo(Ref<UIOutgameEquipSlot> slot, Ref<Object> parent) {
    m_equipSlot = slot;
    m_goHighlightParent = parent;
}

void TutorialUpgradeClick::OnStart() {
    m_goHighlight = Highlight::Add("UI/TutorialFingerEquip", m_goHighlightParent);
    if (m_equipSlot) m_equipSlot->OnClickTutorial = {this, &TutorialUpgradeClick::OnTap};
}

void TutorialUpgradeClick::OnTap() {
    // While the player scrolls, the cell shows other items, too. Those without an upgrade arrow have no pointing hand.
    if (m_goHighlight && !m_goHighlight->IsActive()) return;
    Highlight::Remove(m_goHighlight);
    Highlight::SetDone(HINT_KEY);
}
