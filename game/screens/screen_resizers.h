// Components that fit sizes made for 640 x 960 to the screen's shape.
#pragma once
#include "game/foundation/mono_behaviour_object.h"

class Sprite;

class AutoResizer : public MonoBehaviourObject {  // scales its object whenever the screen has changed
public:
    static constexpr int DEFAULT_SCREEN_WIDTH = 640, DEFAULT_SCREEN_HEIGHT = 960;
    bool isSizeUp = false, isSizeDown = false;  // which way it may scale
    FIELDS(isSizeUp, isSizeDown)

protected:
    void OnFrame() override;

private:
    int m_screenWidth = 0, m_screenHeight = 0;
    Vector3 m_defaultScale{0, 0, 0};  // taken when it is first needed
};

class ClipPanelResizer : public Component {  // a window grows with the screen, and its lists move up
protected:
    void OnWake() override;
};

class SpriteResizer : public Component {
public:
    Ref<Sprite> uiSprite;

protected:
    void OnWake() override;
};
