#include "game/lobby/economy/chests/panel_tutorial_win_chest.h"

#include "game/kit/highlight.h"
#include "game/screens/open_popup.h"
#include "ui/touch_area.h"

COMPONENT(PanelTutorialWinChest, UIPopupPanel)

static constexpr std::string_view KEY = "TUTO_WINCHEST";

static Ref<PanelTutorialWinChest> Hint() { return PrefabManager::Get<PanelTutorialWinChest>(); }

// -- for slot and popup

bool PanelTutorialWinChest::IsCompleted() { return Highlight::IsDone(KEY); }

bool PanelTutorialWinChest::IsTutorial() {
    const Ref<PanelTutorialWinChest> hint = IsCompleted() ? Ref<PanelTutorialWinChest>() : Hint();
    return hint && hint->m_isTutorial && !hint->m_isLeft;
}

void PanelTutorialWinChest::SetInfo(const Ref<Object>& slot) {
    const Ref<PanelTutorialWinChest> hint = Hint();
    if (!hint) return;
    hint->m_slot = slot;
    hint->m_isTutorial = true;
}

void PanelTutorialWinChest::PlayStep2(const Ref<UIPopupPanel>& popup, const Ref<Object>& button) {
    const Ref<PanelTutorialWinChest> hint = IsTutorial() ? Hint() : Ref<PanelTutorialWinChest>();
    if (!hint) return;
    const bool isNew = !hint->m_popup || !hint->IsActive();
    hint->m_popup = popup;
    hint->m_button = button;
    if (isNew) OpenPopup<PanelTutorialWinChest>();  // above it
}

void PanelTutorialWinChest::PlayEnd() {
    Highlight::SetDone(KEY);
    if (const Ref<PanelTutorialWinChest> hint = Hint()) hint->OutNow();
}

Next PanelTutorialWinChest::Finish() {
    PlayEnd();
    const Ref<PanelTutorialWinChest> hint = Hint();
    return hint ? std::exchange(hint->onEndCallback, {}) : Next();
}

// -- the hint itself

void PanelTutorialWinChest::OnIn(bool) { PlayStep1(); }

// Whoever is taught can leave: the chest waits, and nothing points at it before the next visit.
void PanelTutorialWinChest::Leave() {
    m_isLeft = true;
    OutNow();
    onEndCallback();
}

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
    if (m_popup && !m_popup->IsActive()) m_popup = {};
    const Ref<Object> object = m_popup ? m_button : m_slot;
    if (object && m_taken.object == object) return;
    GiveBack();
    if (!object) return Leave();
    m_taken = {object, object->Parent(), object->Index(), object->LocalPosition()};
    object->SetParent(Host());
    m_goHighlight = PutAbove(object);
}

void PanelTutorialWinChest::GiveBack() {
    Highlight::Remove(m_goHighlight);
    const Taken taken = std::exchange(m_taken, {});
    if (!taken.object || !taken.parent) return;
    taken.object->SetParent(taken.parent, Keep::Local);
    taken.object->SetIndex(taken.index);
    taken.object->SetLocalPosition(taken.place);
}
