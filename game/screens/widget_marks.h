// Components for layouts, for example to draw particles above some widgets and below others. Some have no effect.
// Not used yet.
#pragma once
#include <string>
#include <vector>

#include "core/event.h"
#include "game/foundation/mono_behaviour_object.h"
#include "ui/label.h"
#include "ui/scroll_view.h"
#include "ui/sprite.h"
#include "ui/stage.h"

// Renderers on or below an object with one of these components are drawn between widgets, as if they were a widget.
class UIParticle : public RenderSlot {};
class UIImageAnimation : public RenderSlot {};
class UISpriteRenderQ : public Sprite {};  // same as a Sprite

class UITextureSubTexture : public Component {  // sets a second texture for the picture on its object
public:
    std::string propertyName = "_Alpha";
    Ref<Texture> subTexture;
    FIELDS(propertyName, subTexture)

protected:
    void OnStart() override;
};

class FontBugFix : public Component {  // loads a large glyph before a label needs it
public:
    std::vector<Ref<Font>> bigFonts;
    int fontSize = 1200;
    FIELDS(bigFonts, fontSize)

protected:
    void OnStart() override;
};

// -- unused data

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
