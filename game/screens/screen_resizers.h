// Components that adapt sizes designed for 640 x 960 to the screen's aspect ratio. Not used yet,
// except for UprightShift.
#pragma once
#include "game/foundation/mono_behaviour_object.h"

class Sprite;

class AutoResizer : public MonoBehaviourObject {  // scales its object when the screen changes
public:
    static constexpr int DEFAULT_SCREEN_WIDTH = 640, DEFAULT_SCREEN_HEIGHT = 960;
    bool isSizeUp = false, isSizeDown = false;  // enlarge on taller screens; shrink on wider ones
    FIELDS(isSizeUp, isSizeDown)

protected:
    void OnFrame() override;

private:
    int m_screenWidth = 0, m_screenHeight = 0;
    Vector3 m_defaultScale{0, 0, 0};  // stored at the first use
};

class ClipPanelResizer : public Component {  // fits a scroll window's height to the screen; its lists stay at the top
protected:
    void OnWake() override;
};

class SpriteResizer : public Component {
public:
    Ref<Sprite> uiSprite;

protected:
    void OnWake() override;
};

// Moves its object while the interface has its upright design size, for example because a row would be too long there.
class UprightShift : public Component {
public:
    Vector3 shift{0, 0, 0};
    FIELDS(shift)

protected:
    void OnEnable() override { Apply(); }
    void OnFrame() override { Apply(); }

private:
    void Apply();
    bool m_isShifted = false;
};
