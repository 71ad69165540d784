#include "game/lobby/economy/chests/panel_tutorial_win_chest.h"

#include "game/kit/highlight.h"
#include "game/screens/prefab_manager.h"
#include "ui/touch_area.h"

COMPONENT(PanelTutorialWinChest, UIPopupPanel)

static constexpr std::string_view KEY = "TUTO_WINCHEST";

bool PanelTutorialWinChest::IsCompleted() { return Highlight::IsDone(KEY); }

Next PanelTutorialWinChest::Finish() {
    IsTutorial = false;
    if (const Ref<PanelTutorialWinChest> hint = PrefabManager::Get<PanelTutorialWinChest>()) {
        hint->PlayEnd();
        hint->OutNow();
    }
    return std::exchange(onEndCallback, {});
}

void PanelTutorialWinChest::OnIn(bool) { PlayStep1(); }

// The finger is made for a corner of the wide start button. Here its tip stands over the middle.
static Ref<Object> PutAbove(const Ref<Object>& object) {
    constexpr Vector2 TIP(-138, 64);  // from its origin
    const Ref<TouchArea> area = object->Get<TouchArea>();
    const Rect box = area ? area->LocalRect() : Rect();  // once it points there, the finger belongs to it
    const Ref<Object> finger = Highlight::Put("UI/TutorialFinger", object);
    if (finger) finger->SetLocalPosition({box.x + box.width / 2 - TIP.x, box.y + box.height - TIP.y, 0});
    return finger;
}

void PanelTutorialWinChest::PlayStep1() {
    const Ref<Object> object = m_goHighlightParent;
    if (m_taken.object) return;
    if (!object) return Out();
    m_taken = {object, object->Parent(), object->Index(), object->LocalPosition()};
    object->SetParent(Host());
    m_goHighlight = PutAbove(object);
}

void PanelTutorialWinChest::PlayStep2(Ref<Object> highlighted) {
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
    taken.object->SetIndex(taken.index);
    taken.object->SetLocalPosition(taken.place);
}
