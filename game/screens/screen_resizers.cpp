/*
 * Adapts objects to the screen's shape. The first three components compare the screen with the
 * default ratio through AspectFactor; UprightShift looks at the interface's design size instead.
 * AutoResizer and UprightShift follow changes in each frame, while the other two adjust once, on
 * waking.
 */
#include "game/screens/screen_resizers.h"

#include <algorithm>

#include "ui/layer.h"
#include "ui/layout.h"
#include "ui/sprite.h"
#include "world/screen.h"

COMPONENT(AutoResizer, MonoBehaviourObject)
COMPONENT(ClipPanelResizer, Component)
COMPONENT(SpriteResizer, Component)
COMPONENT(UprightShift, Component)

// Ratio of the screen's height to its width, divided by that of the default screen.
static float AspectFactor() {
    constexpr float designRatio = float(AutoResizer::DEFAULT_SCREEN_HEIGHT) / AutoResizer::DEFAULT_SCREEN_WIDTH;
    // Example: 1080 x 2160 has the ratio 2, and 2 / 1.5 gives about 1.33. Wider screens give less
    // than 1.
    return Screen::Width() > 0 ? float(Screen::Height()) / float(Screen::Width()) / designRatio : 1;
}

void AutoResizer::OnFrame() {
    const int width = Screen::Width(), height = Screen::Height();
    if (width <= 0 || height <= 0 || (width == m_screenWidth && height == m_screenHeight)) return;
    m_screenWidth = width;
    m_screenHeight = height;
    // Zero means not stored yet. Scaling starts from this original, so repeated changes of the
    // screen don't add up.
    if (m_defaultScale == Vector3(0)) m_defaultScale = Host()->LocalScale();
    const float factor = AspectFactor();
    const bool isScalingAllowed = factor > 1 ? isSizeUp : isSizeDown;
    Host()->SetLocalScale(m_defaultScale * (isScalingAllowed ? factor : 1.f));
}

void ClipPanelResizer::OnWake() {
    const Ref<DrawLayer> layer = Host()->Get<DrawLayer>();
    if (!layer) return;
    Rect region = layer->region;
    // A factor of 1.25 adds 240. The lower limit keeps the region's height from becoming negative.
    const float extraHeight = std::max((AspectFactor() - 1) * AutoResizer::DEFAULT_SCREEN_HEIGHT, -region.height);
    region.y -= extraHeight / 2;
    region.height += extraHeight;
    layer->SetRegion(region);
    for (const Ref<Grid>& grid : Host()->AllBelow<Grid>())
        grid->Host()->SetLocalPosition(grid->Host()->LocalPosition() + Vector3(0, extraHeight / 2, 0));
}

void SpriteResizer::OnWake() {
    uiSprite = Host()->Get<Sprite>();
    if (uiSprite) uiSprite->SetHeight(int(AspectFactor() * float(uiSprite->height)));
}

void UprightShift::Apply() {
    const Ref<Root> root = Root::Current();
    const bool isUpright = root && root->height > root->width;
    // Moves only when the state changes; otherwise the shift would be added again in each frame.
    if (std::exchange(m_isShifted, isUpright) == isUpright) return;
    Host()->SetLocalPosition(Host()->LocalPosition() + (isUpright ? shift : -shift));
}
