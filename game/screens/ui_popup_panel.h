// Base of every screen and popup: how it comes in, goes out, and where its layers are drawn.
// A screen never shows itself: UIPopupPanelManager opens it.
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
    int oridepth = -1;  // as laid out
};

class UIPopupPanel : public MonoBehaviourObject {
public:
    // From the layout; each may be left empty.
    Ref<ClipPlayer> animationObject;  // none: the player on the screen's own object
    std::string inAnimationName, outAnimationName;
    bool isAutomaticallyOut = false;  // goes out when its in clip has ended
    bool isLostFocusHide = false;
    Vector3 hidePosition{-100000, 0, 0};
    FIELDS(animationObject, inAnimationName, outAnimationName, isAutomaticallyOut, isLostFocusHide, hidePosition)

    // What screens fill in. `isFirstCall` is true once in a screen's life.
    virtual void OnUpdate() {}  // each frame while it is shown; also while it comes and goes
    virtual void OnIn(bool /*isFirstCall*/) {}
    virtual void OnOut() {}  // on every way out, before the out clip
    virtual void OnFocus() {}
    virtual void OnLostFocus() {}
    virtual void OnBackButton();  // Escape: goes out if it was opened as a popup; full screens stay

    void In();
    void BackIn();  // the out clip backward
    void Out() { Out(false); }
    void Out(bool isFirstOut);  // first out: off the popup stack at once, not when the clip has ended
    void BackOut() { BackOut(false); }
    void BackOut(bool isFirstOut);
    void OutNow();
    void StopPanel();  // without OnOut
    void Focus();
    void LostFocus();
    void Hide();
    void RestoreHide();

    int PanelDepth();           // of the own layer, as laid out
    void PanelDepth(int base);  // lifts every layer to `base` plus its depth as laid out
    int CalculatePanelDepth();  // of the own layer, now

    static Pivot AnchorSide();  // where screens hang: the middle

    void CameraCheck();
    Ref<ClipPlayer> AnimationObject();
    bool IsFocus() const { return m_isFocus; }
    bool IsFirstOut() const { return m_isFirstOut; }
    bool IsIn3DCamera();
    bool IsInOrOutAnimationPlaying() const { return m_currentAnimation && m_currentAnimation->IsPlaying(); }
    bool IsStopAnimation() const { return _activeInHierarchy() && !IsInOrOutAnimationPlaying() && !m_isOut; }
    bool IsActive() const { return Host() && Host()->IsActive(); }

protected:
    void OnFrame() final { StepScreen(); }  // a screen's own work for each frame belongs into OnUpdate
    // Hides the screen when its out clip has ended, and calls OnUpdate. Only one that must never switch itself off
    // replaces this.
    virtual void StepScreen();

private:
    using Forward = Flag<struct ForwardTag>;
    static constexpr Forward FORWARD = true, BACKWARD = false;  // how a clip is played
    void Enter(const std::string& clip, Forward forward);
    void Leave(const std::string& clip, Forward forward, bool isFirstOut);
    Ref<ClipState> PlayClip(const std::string& name, Forward forward);
    void FindOwnLayer();

    bool m_isIn = false, m_isFirstOut = false, m_isOut = false, m_isOpening = false;
    bool m_isAnimationCheck = false, m_isCameraCheck = false, m_isIn3DCamera = false;
    bool m_isFocus = false, m_isHide = false;
    Vector3 m_lastHidePosition;
    Ref<ClipState> m_currentAnimation;
    std::vector<UIPanelChild> m_children;
    Ref<DrawLayer> m_uiPanel;
    bool m_isPanelCheck = false;
    int m_originalDepth = 0;
};
