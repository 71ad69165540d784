// Base of screens and popups. Controls how they open and close, and the depth of their layers.
// Open popups through UIPopupPanelManager.
#pragma once
#include <string>
#include <vector>

#include "core/flag.h"
#include "game/foundation/mono_behaviour_object.h"
#include "world/clip.h"

class DrawLayer;
enum class Pivot;

struct UIPanelChild {
    Ref<DrawLayer> panel;
    int oridepth = -1;  // depth in the layout
};

class UIPopupPanel : public MonoBehaviourObject {
public:
    // Set by the layout. All are optional.
    Ref<ClipPlayer> animationObject;  // null for the one on the screen's own object
    std::string inAnimationName, outAnimationName;
    bool isAutomaticallyOut = false;  // closes when the in clip has ended
    bool isLostFocusHide = false;
    Vector3 hidePosition{-100000, 0, 0};
    FIELDS(animationObject, inAnimationName, outAnimationName, isAutomaticallyOut, isLostFocusHide, hidePosition)

    // Screens override these. `isFirstCall` is true only the first time a screen opens.
    virtual void OnUpdate() {}  // each frame while it is visible, including its in and out clips
    virtual void OnIn(bool /*isFirstCall*/) {}
    virtual void OnOut() {}  // called by Out and OutNow, but not by BackOut
    virtual void OnFocus() {}
    virtual void OnLostFocus() {}
    virtual void OnBackButton();  // Escape closes popups, but not full screens

    void In();
    void BackIn();  // plays the out clip backwards
    void Out() { Out(false); }
    void Out(bool isFirstOut);  // isFirstOut: leaves the popup stack at once, not after the clip
    void BackOut() { BackOut(false); }
    void BackOut(bool isFirstOut);
    void OutNow();
    void StopPanel();  // closes the screen without calling OnOut
    void Focus();
    void LostFocus();
    void Hide();
    void RestoreHide();

    int PanelDepth();                  // depth of the screen's own layer in the layout
    void PanelDepth(int depthOffset);  // adds `depthOffset` to the layout's depths, unless it equals PanelDepth()
    int CalculatePanelDepth();         // current depth of the screen's own layer

    static Pivot AnchorSide();  // screens are anchored to the centre

    void CameraCheck();
    Ref<ClipPlayer> AnimationObject();
    bool IsFocus() const { return m_isFocus; }
    bool IsFirstOut() const { return m_isFirstOut; }
    bool IsClosing() const { return m_isOut && !isAutomaticallyOut; }  // the out clip is playing
    bool IsIn3DCamera();
    bool IsInOrOutAnimationPlaying() const { return m_currentAnimation && m_currentAnimation->IsPlaying(); }
    bool IsStopAnimation() const { return _activeInHierarchy() && !IsInOrOutAnimationPlaying() && !m_isOut; }
    bool IsActive() const { return Host() && Host()->IsActive(); }

protected:
    void OnFrame() final { StepScreen(); }  // screens override OnUpdate instead
    // Hides the screen when its out clip has ended, and calls OnUpdate. Override it only in screens that must never
    // hide themselves.
    virtual void StepScreen();

private:
    using Forward = Flag<struct ForwardTag>;
    static constexpr Forward FORWARD = true, BACKWARD = false;  // direction of a clip
    void Enter(const std::string& clip, Forward forward);
    void Leave(const std::string& clip, Forward forward, bool isFirstOut);
    void AcceptTaps(bool isAccepting);  // a closing screen ignores them: the player wouldn't see what they cause
    Ref<ClipState> PlayClip(const std::string& name, Forward forward);
    void FindOwnLayer();

    bool m_isIn = false, m_isFirstOut = false, m_isOut = false, m_isOpening = false;
    bool m_isAnimationCheck = false, m_isCameraCheck = false, m_isIn3DCamera = false;
    bool m_isFocus = false, m_isHide = false;
    Vector3 m_lastHidePosition;
    Ref<ClipState> m_currentAnimation;
    std::vector<UIPanelChild> m_children;
    Ref<DrawLayer> m_uiPanel;
    bool m_isLayerSearched = false;
    int m_originalDepth = 0;
};
