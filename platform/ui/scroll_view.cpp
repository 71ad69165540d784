/*
 * Scrolls content in a clipping layer by touch, mouse wheel, scroll bars and momentum. These
 * movements go through MoveBy, which shifts the object and its layer's offset in opposite
 * directions and then updates the bars. Press and Drag follow a touch and build up momentum, which
 * Coast uses up frame by frame; RestrictWithinBounds brings back content that has gone too far.
 * Since the bars move the view and the view sets the bars, m_isUpdatingBars keeps one from
 * answering the other.
 */
#include "ui/scroll_view.h"

#include <algorithm>

#include "core/flag.h"
#include "ui/controls.h"
#include "ui/inner.h"
#include "ui/tween.h"
#include "world/world.h"

COMPONENT(ScrollView, Component)

static constexpr float REMAINING_PER_MS = 1 - 9 / 1000.f;  // share of the momentum that remains after a millisecond
static constexpr float TRAVEL_PER_MS = 0.06f;              // movement per millisecond as a share of the momentum
static constexpr float STOP_SPEED = 10;                    // slower views stop; design units per second
static constexpr float UNITS_PER_NOTCH = 60;

void ScrollView::OnWake() {
    // Only bars that are already set at this point are subscribed here.
    if (horizontalBar) horizontalBar->OnChange.Add(this, &ScrollView::ScrollToBars);
    if (verticalBar) verticalBar->OnChange.Add(this, &ScrollView::ScrollToBars);
}
void ScrollView::OnEnable() {
    InterfaceState::Get()->scrollViews.push_back(this);
    // Remembers the present size, so that AdaptToContent doesn't take it for a change.
    if (Ref<DrawLayer> layer = Layer()) m_windowSize = {layer->region.width, layer->region.height};
}
void ScrollView::OnDisable() {
    RemoveFrom(InterfaceState::Get()->scrollViews, this);
    // Has to come before isDragging is reset, and moves at once.
    if (isDragging) RestrictWithinBounds(AT_ONCE);  // the touch that would do it may end while the view is hidden
    isTouched = isDragging = false;
    momentum = {};
}

Ref<DrawLayer> ScrollView::Layer() const { return Host() ? Host()->Get<DrawLayer>() : Ref<DrawLayer>(); }

// -- bounds of the content
// Cached: scrolling moves this object in every frame, but usually changes nothing below it.
Rect ScrollView::ContentBounds() const {
    if (!Host()) return {};
    InterfaceState* state = InterfaceState::Get();
    uint64_t changeCount = state->world.ChangeCount();
    // The cached bounds hold while boxVersion is the same and no object below this one has
    // changed. The object's own changes don't count, since the bounds are in its own units.
    bool areBoundsOutdated = !m_hasBounds || m_seenBoxVersion != state->boxVersion;
    if (!areBoundsOutdated && m_seenChangeCount != changeCount)
        for (const Ref<Object>& changedObject : state->world.Changes())
            if (changedObject.Target() != Host() && IsSameOrAbove(*Host(), *changedObject)) areBoundsOutdated = true;
    // Stored even if the cached bounds are kept, so the same changes aren't searched again in the
    // next call.
    m_seenChangeCount = changeCount;
    if (areBoundsOutdated) m_contentBounds = WidgetBounds(Host(), Host());
    m_seenBoxVersion = state->boxVersion;
    m_hasBounds = true;
    return m_contentBounds;
}

Vector2 ScrollView::LimitToAxis(Vector2 step) const {
    return movement == Movement::Horizontal ? Vector2(step.x, 0) : Vector2(0, step.y);
}

bool ScrollView::CanScroll() const {
    Ref<DrawLayer> layer = Layer();
    if (!layer) return false;
    Rect content = ContentBounds(), window = layer->Window();
    // Half a unit of tolerance: content 400.4 wide in a window 400 wide has nothing to scroll.
    return movement == Movement::Horizontal ? content.width > window.width + 0.5f
                                            : content.height > window.height + 0.5f;
}

// Zero if there is no layer or no content, so callers can pass the result on without a test.
Vector2 ScrollView::OffsetIntoBounds() const {
    Ref<DrawLayer> layer = Layer();
    Rect content = ContentBounds();
    bool isEmpty = content.width == 0 && content.height == 0;
    return layer && !isEmpty ? LimitToAxis(layer->OffsetToFit(content, pivot)) : Vector2(0);
}

// -- moving the content
void ScrollView::MoveBy(Vector2 step) {
    // A step of zero raises no OnClipMove and leaves the bars alone.
    if (!Host() || step == Vector2(0)) return;
    uint64_t oldChangeCount = World::Current().ChangeCount();
    Host()->SetLocalPosition(Host()->LocalPosition() + Vector3(step, 0));
    // If the cache knew all changes before this move, it may skip the one made here. Otherwise the
    // old count must stay, or changes by others would be missed.
    if (m_seenChangeCount == oldChangeCount) m_seenChangeCount = World::Current().ChangeCount();
    if (Ref<DrawLayer> layer = Layer()) layer->SetOffset(layer->offset - step);
    UpdateScrollbars(ONLY_MOVED);
}
void ScrollView::MoveTo(Vector2 localPosition) {
    if (Host()) MoveBy(localPosition - Vector2(Host()->LocalPosition()));
}

bool ScrollView::IsSpringing() const {
    Ref<Spring> spring = Host()->Get<Spring>();  // a finished spring stays on the object, but disabled
    return spring && spring->IsEnabled();
}

void ScrollView::Halt() {
    if (Host()) StopSpring(Host());
    momentum = {};
}

void ScrollView::ScrollByWheel(float notches) {
    if (!isScroll || !CanScroll()) return;
    Halt();
    // The signs differ by axis: one positive notch moves a horizontal view by 60 and a vertical
    // one by -60.
    MoveBy(LimitToAxis(Vector2(notches, -notches) * UNITS_PER_NOTCH));
    // Corrects an overshoot in the same call, without a spring and whatever staysInBounds says.
    MoveBy(OffsetIntoBounds());
}

void ScrollView::ResetPosition() {
    Vector2 at = PivotPoint(pivot);
    Ref<DrawLayer> layer = Layer();
    if (!layer) return;
    Halt();
    Rect content = ContentBounds(), window = layer->Window();
    // Brings the pivot's point of the content onto that of the window. With a window starting at
    // 0, content starting at -100 and a pivot on the left, the step is 100.
    MoveBy(LimitToAxis({window.x + window.width * at.x - content.x - content.width * at.x,
                        window.y + window.height * at.y - content.y - content.height * at.y}));
    UpdateScrollbars(NEW_BOUNDS);
}

void ScrollView::ScrollToFraction(float x, float y) {
    if (!CanScroll()) return ResetPosition();
    Halt();
    Rect content = ContentBounds(), window = Layer()->Window();
    x = std::clamp(x, 0.f, 1.f);
    // Fraction 0 means the top, but y grows upwards, so the value is reversed.
    y = 1 - std::clamp(y, 0.f, 1.f);
    // For x = 0.25, a window from 0 to 400 and content from 0 to 1000, the step is 100 - 250 =
    // -150. That hides 150 of the 600 units that don't fit, again a quarter.
    MoveBy(LimitToAxis({window.x + window.width * x - content.x - content.width * x,
                        window.y + window.height * y - content.y - content.height * y}));
}

void ScrollView::RestrictWithinBounds(AtOnce atOnce) {
    Vector2 offset = staysInBounds ? OffsetIntoBounds() : Vector2(0);
    // Ignores tiny remainders, which would otherwise clear the momentum and start a spring again
    // and again.
    if (length(offset) < 0.01f) return;
    // Coasting on would work against the spring or undo the correction.
    momentum = {};
    if (atOnce)
        MoveBy(offset);
    else
        SpringTo(Host(), Host()->LocalPosition() + Vector3(offset, 0), 10);
}

// -- scroll bars
void ScrollView::UpdateScrollbars(NewBounds) {
    if (!horizontalBar && !verticalBar) return;
    Ref<DrawLayer> layer = Layer();
    if (!layer || m_isUpdatingBars) return;
    // Setting a bar may raise its OnChange; ScrollToBars then returns at once instead of scrolling
    // the view.
    m_isUpdatingBars = true;
    Rect content = ContentBounds(), window = layer->Window();
    auto updateBar = [](const Ref<Slider>& bar, float sizeBeforeWindow, float contentSize, float windowSize) {
        if (!bar) return;
        // Content of 1000 in a window of 400 gives a thumb of 0.4. With 150 units hidden before
        // the window the value is 150 / 600 = 0.25, the fraction that ScrollToFraction takes.
        bar->SetThumbSize(contentSize > windowSize ? windowSize / contentSize : 1);
        bar->ShowValue(contentSize > windowSize ? sizeBeforeWindow / (contentSize - windowSize) : 0);
    };
    updateBar(horizontalBar, window.x - content.x, content.width, window.width);
    // Measured between the upper edges, because vertical content starts at the top.
    updateBar(verticalBar, content.y + content.height - window.y - window.height, content.height, window.height);
    m_isUpdatingBars = false;
}

void ScrollView::AdaptToContent() {
    Ref<DrawLayer> layer = Layer();
    if (Vector2 size = layer ? Vector2(layer->region.width, layer->region.height) : Vector2(0); size != m_windowSize) {
        m_windowSize = size;
        // While a touch lasts, the correction is left to the end of the drag, so the content isn't
        // pulled from under the finger.
        if (!isTouched) RestrictWithinBounds(AT_ONCE);  // the new window size may have left a gap beside the content
    }
    if (!horizontalBar && !verticalBar) return;
    Rect content = ContentBounds(), window = layer ? layer->Window() : Rect{};
    // Compares with the values last used, so bars aren't set again in frames without a change.
    if (content == m_boundsForBars && window == m_windowForBars) return;
    m_boundsForBars = content;
    m_windowForBars = window;
    UpdateScrollbars(NEW_BOUNDS);
}

void ScrollView::ScrollToBars() {
    if (m_isUpdatingBars) return;
    // Keeps MoveBy from writing the new position back into the bar that is being moved.
    m_isUpdatingBars = true;
    ScrollToFraction(horizontalBar ? horizontalBar->value : 0, verticalBar ? verticalBar->value : 0);
    m_isUpdatingBars = false;
}

// -- touches
Vector3 ScrollView::TouchPoint() const { return PixelToInterface(CurrentTouch().Position) - startOffset; }

void ScrollView::Press(bool isDown, Resets isReset) {
    if (!isDown) {
        isTouched = false;
        // Taken out in any case: only a touch that never became a drag lets the old spring
        // continue. After a drag its target is out of date.
        Ref<Spring> pausedSpring = std::exchange(m_pausedSpring, {});
        if (!std::exchange(isDragging, false)) {
            if (pausedSpring) pausedSpring->SetEnabled(true);  // the spring continues to its target
            return;
        }
        RestrictWithinBounds();
        OnDragFinished();
        return;
    }
    if (!isScroll || !Host()) return;
    isTouched = true;
    isDragging = false;
    momentum = {};
    startOffset = {};
    m_pausedSpring = IsSpringing() ? Host()->Get<Spring>() : Ref<Spring>();
    if (m_pausedSpring) m_pausedSpring->SetEnabled(false);
    // The first Drag after a press sets startOffset and lastPoint itself, so a reset needs neither
    // a new point nor rounding.
    if (isReset) return;
    lastPoint = TouchPoint();
    MoveTo(round(Vector2(Host()->LocalPosition())));
    if (Ref<DrawLayer> layer = Layer()) layer->SetOffset(round(layer->offset));
}

void ScrollView::Drag() {
    if (!isTouched || !isScroll) return;
    if (!isDragging) {
        isDragging = true;
        // The first call only starts the drag. If the finger went from pixel 100 to 112 before,
        // these 12 pixels are subtracted from all later points, so the content doesn't jump.
        startOffset = PixelToInterface(CurrentTouch().Position) - PixelToInterface(CurrentTouch().Start);
        lastPoint = TouchPoint();
        OnDragStarted();
        return;
    }
    Vector3 point = TouchPoint(), step(LimitToAxis(Vector2(point - lastPoint)), 0);
    // Updated before the return below, so that content which becomes long enough during the drag
    // doesn't jump by the whole distance.
    lastPoint = point;
    if (!CanScroll()) return;
    // With the default momentumAmount of 40, each step adds 0.268 of its length. Coast reduces the
    // sum even during the touch, so a finger that rests before it is lifted leaves little
    // momentum.
    momentum += step * (0.67f * 0.01f * momentumAmount);
    // More than one unit out of bounds, the content follows the finger at half speed.
    if (staysInBounds && length(OffsetIntoBounds()) > 1) {
        step *= 0.5f;
        momentum *= 0.5f;
    }
    // The step is in interface units, but MoveBy expects the units of the object's local position.
    MoveBy(Vector2(step) / LocalUnitSize());
}

// Returns the interface units per unit of the object's local position.
float ScrollView::LocalUnitSize() const {
    const Object* parent = Host()->ParentPointer();
    float size = parent ? std::abs(parent->WorldScale().y) : 1;
    // A parent scaled to 0 would otherwise cause a division by zero in the callers.
    return size > 0 ? size : 1;
}

bool ScrollView::IsCoasting() const {
    constexpr float minSpeed = 60;  // design units per second
    // Momentum times TRAVEL_PER_MS is the distance per millisecond; 1000 makes it a speed per
    // second.
    return Host() && !isTouched && length(momentum) * TRAVEL_PER_MS * 1000 / LocalUnitSize() > minSpeed;
}

void ScrollView::Coast(float dt) {
    if (momentum == Vector3(0)) return;
    float remainingShare = std::pow(REMAINING_PER_MS, dt * 1000);
    // Sums the travel of all milliseconds in dt as a geometric series, so the distance doesn't
    // depend on the frame rate. For 16 ms about 0.865 of the momentum remains and the travel is
    // about 0.9 times the momentum.
    Vector3 travel = momentum * (TRAVEL_PER_MS * (1 - remainingShare) / (1 - REMAINING_PER_MS));
    momentum *= remainingShare;
    // Momentum has already decreased at this point, but a touched view is moved by Drag alone.
    if (isTouched) return;
    float unitSize = LocalUnitSize();
    MoveBy(Vector2(travel) / unitSize);
    bool isSlow = length(momentum) * TRAVEL_PER_MS * 1000 / unitSize < STOP_SPEED;
    if (isSlow) {  // stops at a whole pixel, where texts are sharp
        momentum = {};
        float pixelsPerUnit = unitSize * PixelsPerInterfaceUnit();
        // At 2 pixels per unit, position 10.3 is pixel 20.6, which is rounded to 21 and gives
        // 10.5.
        MoveTo(round(Vector2(Host()->LocalPosition()) * pixelsPerUnit) / pixelsPerUnit);
    }
    // Beyond the bounds this clears the momentum and starts a spring, which takes over from
    // coasting.
    RestrictWithinBounds();
    OnMomentumMove();
    // A view that has just started to spring back is still moving, so the event isn't raised for
    // it here.
    if (isSlow && !IsSpringing()) OnStoppedMoving();
}
