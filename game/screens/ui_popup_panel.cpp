/*
 * Plays a screen's clips and switches its object on and off around them. In and BackIn activate
 * the object before their clip starts; Out and BackOut only start a clip and set m_isOut, and
 * StepScreen deactivates the object once it finds that clip ended. Without a clip,
 * m_currentAnimation is null, which counts as ended, so the next step closes the screen. OutNow
 * skips the clip.
 */
#include "game/screens/ui_popup_panel.h"

#include <algorithm>

#include "game/screens/screenshots.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "ui/layer.h"
#include "ui/touch_dispatcher.h"
#include "world/camera.h"

COMPONENT(UIPopupPanel, MonoBehaviourObject)

void UIPopupPanel::In() {
    Enter(inAnimationName, FORWARD);
    // With an automatic close, StepScreen ends the screen after the in clip through StopPanel, so
    // OnOut isn't called.
    m_isOut = isAutomaticallyOut;
    // m_isIn must change after this call, which reads it to detect the first opening.
    OnIn(!m_isIn);
    m_isFocus = m_isIn = true;
}

void UIPopupPanel::BackIn() {
    Enter(outAnimationName, BACKWARD);
    OnIn(!m_isIn);
    m_isIn = true;
}

void UIPopupPanel::Enter(const std::string& clip, Forward forward) {
    SetActive(true);
    RestoreHide();
    FindOwnLayer();
    if (m_uiPanel) m_uiPanel->SetAlpha(1);  // the out clip may have faded it out
    m_currentAnimation = PlayClip(clip, forward);
    m_isOpening = true;
    AcceptTaps(true);
}

void UIPopupPanel::Out(bool isFirstOut) {
    if (!IsActive()) return;
    Leave(outAnimationName, FORWARD, isFirstOut);
    OnOut();
}

void UIPopupPanel::BackOut(bool isFirstOut) {
    if (IsActive()) Leave(inAnimationName, BACKWARD, isFirstOut);
}

void UIPopupPanel::Leave(const std::string& clip, Forward forward, bool isFirstOut) {
    m_currentAnimation = PlayClip(clip, forward);
    m_isOut = true;
    m_isFirstOut = isFirstOut;
    AcceptTaps(false);
}

void UIPopupPanel::AcceptTaps(bool isAccepting) {
    Ref<NoTaps> noTaps = Host()->Get<NoTaps>();
    if (!noTaps && !isAccepting) noTaps = Host()->Add<NoTaps>();
    if (noTaps) noTaps->SetEnabled(!isAccepting);
}

void UIPopupPanel::OutNow() {
    if (!IsActive()) return;
    OnOut();
    StopPanel();
}

void UIPopupPanel::OnBackButton() {
    if (UIPopupPanelManager::CurrentMainPopupPanel() == this) Out();
}

void UIPopupPanel::StopPanel() {
    // BackIn doesn't reset m_isOut, so a value left here would close the reopened screen as soon
    // as its clip ends.
    m_isFirstOut = m_isOut = false;
    SetActive(false);
}

void UIPopupPanel::StepScreen() {
    if (m_isOpening && !IsInOrOutAnimationPlaying()) {
        m_isOpening = false;
        Screenshots::OnScreenOpened(TypeOf(*this).name);
    }
    // OnUpdate still runs once after the screen has been deactivated here.
    if (m_isOut && !IsInOrOutAnimationPlaying()) StopPanel();
    OnUpdate();
}

Ref<ClipState> UIPopupPanel::PlayClip(const std::string& name, Forward forward) {
    Ref<ClipPlayer> player = AnimationObject();
    Ref<ClipState> state = player && !name.empty() ? player->State(name) : Ref<ClipState>();
    if (!state) return {};
    state->Stop();  // so that a second Out restarts the clip
    state->speed = forward ? 1.f : -1.f;
    return player->Play(name);
}

void UIPopupPanel::Focus() {
    RestoreHide();
    OnFocus();
    m_isFocus = true;
}

void UIPopupPanel::LostFocus() {
    Hide();
    OnLostFocus();
    m_isFocus = false;
}

void UIPopupPanel::Hide() {
    // A second call must not store hidePosition as the position to return to.
    if (!isLostFocusHide || m_isHide) return;
    m_lastHidePosition = _localPosition();
    _localPosition(hidePosition);
    m_isHide = true;
}

void UIPopupPanel::RestoreHide() {
    if (!isLostFocusHide || !m_isHide) return;
    _localPosition(m_lastHidePosition);
    m_isHide = false;
}

void UIPopupPanel::FindOwnLayer() {
    if (m_isLayerSearched) return;
    m_isLayerSearched = true;
    m_uiPanel = Host()->Get<DrawLayer>();
    m_originalDepth = m_uiPanel ? m_uiPanel->depth : 0;
}

int UIPopupPanel::PanelDepth() {
    FindOwnLayer();
    return m_originalDepth;
}

void UIPopupPanel::PanelDepth(int depthOffset) {
    FindOwnLayer();
    if (depthOffset == m_originalDepth) return;
    if (m_children.empty()) {
        for (const Ref<DrawLayer>& layer : Host()->AllBelow<DrawLayer>()) m_children.push_back({layer, layer->depth});
        std::ranges::stable_sort(m_children, {}, &UIPanelChild::oridepth);
    }
    // Offsets are added to the layout's depths, not to the current ones, so they don't add up: a
    // layer of layout depth 5 gets 7 for offset 2 and then 9 for offset 4.
    for (const UIPanelChild& child : m_children)
        if (child.panel) child.panel->SetDepth(depthOffset + child.oridepth);
}

int UIPopupPanel::CalculatePanelDepth() { return m_uiPanel ? m_uiPanel->depth : PanelDepth(); }

Pivot UIPopupPanel::AnchorSide() { return Pivot::Center; }

void UIPopupPanel::CameraCheck() {
    if (m_isCameraCheck) return;
    m_isCameraCheck = true;
    Ref<Camera> camera = Host()->Above<Camera>();
    // A screen without a camera above it counts as 3D, so UIPopupPanelManager leaves it under its
    // parent.
    m_isIn3DCamera = !camera || !camera->isOrthographic;
}

bool UIPopupPanel::IsIn3DCamera() {
    CameraCheck();
    return m_isIn3DCamera;
}

Ref<ClipPlayer> UIPopupPanel::AnimationObject() {
    if (!animationObject && !m_isAnimationCheck) animationObject = Host()->Get<ClipPlayer>();
    m_isAnimationCheck = true;
    return animationObject;
}
