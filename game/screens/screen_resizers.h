// Components that adapt sizes designed for 640 x 960 to the screen's aspect ratio.
#pragma once
#include "game/foundation/mono_behaviour_object.h"

class Sprite;

class AutoResizer : public MonoBehaviourObject {  // scales its object when the screen changes
public:
    static constexpr int DEFAULT_SCREEN_WIDTH = 640, DEFAULT_SCREEN_HEIGHT = 960;
    bool isSizeUp = false, isSizeDown = false;  // allowed directions
    FIELDS(isSizeUp, isSizeDown)

protected:
    void OnFrame() override;

private:
    int m_screenWidth = 0, m_screenHeight = 0;
    Vector3 m_defaultScale{0, 0, 0};  // stored at the first use
};

class ClipPanelResizer : public Component {  // enlarges a window with the screen, and moves its lists up
protected:
    void OnWake() override;
};

class SpriteResizer : public Component {
public:
    Ref<Sprite> uiSprite;

protected:
    void OnWake() override;
};
