// What layouts put beside widgets: places for particles among them, masks, glyphs prepared early, and plain data.
#pragma once
#include <string>
#include <vector>

#include "core/event.h"
#include "game/foundation/mono_behaviour_object.h"
#include "ui/label.h"
#include "ui/scroll_view.h"
#include "ui/sprite.h"
#include "ui/stage.h"

// Particles or pictures on their objects are drawn at this place among the widgets.
class UIParticle : public RenderSlot {};
class UIImageAnimation : public RenderSlot {};
class UISpriteRenderQ : public Sprite {};  // is drawn at its place as every sprite is

class UITextureSubTexture : public Component {  // a second texture for the picture on its object
public:
    std::string propertyName = "_Alpha";
    Ref<Texture> subTexture;
    FIELDS(propertyName, subTexture)

protected:
    void OnStart() override;
};

class FontBugFix : public Component {  // a huge glyph makes room in the fonts' texture before any text needs it
public:
    std::vector<Ref<Font>> bigFonts;
    int fontSize = 1200;
    FIELDS(bigFonts, fontSize)

protected:
    void OnStart() override;
};

// -- data that nothing reads

struct UiLabelScaleFactor {
    std::string localName;
    int FontSize = 1;
    FIELDS(localName, FontSize)
};
class UILabelScale : public Component {
public:
    inline static float ms_scaleFactor = 1;
    std::vector<UiLabelScaleFactor> arrScaleFactor;
    FIELDS(arrScaleFactor)
};

enum class EScrollDir { Vertical, Horizontal };
NAMES(EScrollDir, Vertical, Horizontal)
class UIScrollViewListener : public MonoBehaviourObject {
public:
    Callback<float> actionDrag;
    void Init() {}
    void Reset() {}

protected:
    Ref<ScrollView> m_scrollView;
    EScrollDir m_scrollDir = EScrollDir::Vertical;
    Vector2 m_scrollViewPanelOffset;
    bool m_isDragging = false;
    float m_absoluteAnchor = 0, m_orgAbsoluteAnchor = 0;
};
