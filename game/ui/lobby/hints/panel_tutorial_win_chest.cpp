/*
 * Lifts a highlighted object into the hint's own host, puts a finger on it and later returns it to
 * its old place. PlayStep1 records parent, index and position in m_taken, and GiveBack undoes the
 * move from that record. PlayStep2 moves on to another object, and PlayEnd also marks the hint as
 * done. Finish ends the run from outside.
 */
#include "game/ui/lobby/hints/panel_tutorial_win_chest.h"

#include "game/tutorial/highlight.h"
#include "game/ui/framework/prefab_manager.h"

COMPONENT(PanelTutorialWinChest, UIPopupPanel)

static constexpr std::string_view KEY = "TUTO_WINCHEST";

bool PanelTutorialWinChest::IsCompleted() { return Highlight::IsDone(KEY); }

Next PanelTutorialWinChest::Finish() {
    IsTutorial = false;
    if (const Ref<PanelTutorialWinChest> hint = PrefabManager::Get<PanelTutorialWinChest>()) {
        hint->PlayEnd();
        hint->OutNow();
    }
    // The exchange empties the static callback, so it is handed out once and running it is up to
    // the caller.
    return std::exchange(onEndCallback, {});
}

void PanelTutorialWinChest::OnIn(bool) { PlayStep1(); }

void PanelTutorialWinChest::PlayStep1() {
    const Ref<Object> object = m_goHighlightParent;
    // An object is already lifted. Going on would record this panel's host as the parent to return
    // it to.
    if (m_taken.object) return;
    if (!object) return Out();
    m_taken = {object, object->Parent(), object->Index(), object->LocalPosition()};
    object->SetParent(Host());
    m_goHighlight = Highlight::Put("UI/TutorialFinger", object);
    Highlight::PutAbove(m_goHighlight, *object, 0.5f);  // chests lie at the screen's left edge
}

void PanelTutorialWinChest::PlayStep2(Ref<Object> highlighted) {
    // The old object goes back first, because m_taken has room for one and PlayStep1 does nothing
    // while it is filled.
    GiveBack();
    SetInfo(std::move(highlighted));
    if (IsActive()) PlayStep1();
}

void PanelTutorialWinChest::PlayEnd() {
    GiveBack();
    Highlight::SetDone(KEY);
}

void PanelTutorialWinChest::GiveBack() {
    Highlight::Remove(m_goHighlight);
    const Taken taken = std::exchange(m_taken, {});
    if (!taken.object || !taken.parent) return;
    taken.object->SetParent(taken.parent, Keep::Local);
    // The index counts among siblings, so it can be restored only after the parent.
    taken.object->SetIndex(taken.index);
    taken.object->SetLocalPosition(taken.place);
}
