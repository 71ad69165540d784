#include "game/lobby/economy/chests/panel_tutorial_win_chest.h"

#include "game/kit/highlight.h"
#include "game/screens/open_popup.h"
#include "ui/touch_area.h"

COMPONENT(PanelTutorialWinChest, UIPopupPanel)

static constexpr std::string_view HINT_KEY = "TUTO_WINCHEST";

static Ref<PanelTutorialWinChest> Hint() { return PrefabManager::Get<PanelTutorialWinChest>(); }

// -- called by the slot and the popup

bool PanelTutorialWinChest::IsCompleted() { return Highlight::IsDone(HINT_KEY); }

bool PanelTutorialWinChest::IsTutorial() {
    const Ref<PanelTutorialWinChest> hint = IsCompleted() ? Ref<PanelTutorialWinChest>() : Hint();
    return hint && hint->m_isTutorial && !hint->m_hasLeftTutorial;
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
    const bool needsOpening = !hint->m_popup || !hint->IsActive();
    hint->m_popup = popup;
    hint->m_button = button;
    if (needsOpening) OpenPopup<PanelTutorialWinChest>();  // opens in front of the chest's popup
}

void PanelTutorialWinChest::PlayEnd() {
    Highlight::SetDone(HINT_KEY);
    if (const Ref<PanelTutorialWinChest> hint = Hint()) hint->OutNow();
}

FollowUp PanelTutorialWinChest::Finish() {
    PlayEnd();
    const Ref<PanelTutorialWinChest> hint = Hint();
    return hint ? std::exchange(hint->onEndCallback, {}) : FollowUp();
}

// -- the hint

void PanelTutorialWinChest::OnIn(bool) { PlayStep1(); }

// Once left, the tutorial can only start again at the next visit to the lobby.
void PanelTutorialWinChest::LeaveTutorial() {
    m_hasLeftTutorial = true;
    OutNow();
    onEndCallback();
}

// Adds the tutorial's pointing hand, with its fingertip at the object's top centre.
static Ref<Object> PutHandAbove(const Ref<Object>& object) {
    constexpr Vector2 FINGERTIP(-138, 64);  // relative to the hand's origin
    const Ref<TouchArea> touchArea = object->Get<TouchArea>();
    const Rect rect = touchArea ? touchArea->LocalRect() : Rect();  // read before the hand becomes a child
    const Ref<Object> hand = Highlight::Add("UI/TutorialFinger", object);
    if (hand) hand->SetLocalPosition({rect.x + rect.width / 2 - FINGERTIP.x, rect.y + rect.height - FINGERTIP.y, 0});
    return hand;
}

void PanelTutorialWinChest::PlayStep1() {
    if (m_popup && !m_popup->IsActive()) m_popup = {};
    const Ref<Object> object = m_popup ? m_button : m_slot;
    if (object && m_movedObject.object == object) {  // keeps the object in place when the window's size changes
        if (m_movedObject.parent) object->SetPosition(m_movedObject.parent->ToWorld(m_movedObject.position));
        return;
    }
    ReturnMovedObject();
    if (!object) return LeaveTutorial();
    m_movedObject = {object, object->Parent(), object->Index(), object->LocalPosition()};
    object->SetParent(Host());
    m_goHighlight = PutHandAbove(object);
}

void PanelTutorialWinChest::ReturnMovedObject() {
    Highlight::Remove(m_goHighlight);
    const MovedObject movedObject = std::exchange(m_movedObject, {});
    if (!movedObject.object || !movedObject.parent) return;
    movedObject.object->SetParent(movedObject.parent, Keep::Local);
    movedObject.object->SetIndex(movedObject.index);
    movedObject.object->SetLocalPosition(movedObject.position);
}
