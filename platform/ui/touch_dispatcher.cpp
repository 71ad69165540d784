/*
 * Turns touches, keys and the mouse wheel into calls to the touched object, its area's events and
 * its scroll view. HandleTouches runs the stage: Begin stores what HitAt finds in a HeldTouch, and
 * Move and End keep serving that receiver even when the finger has left it. A click also needs the
 * touch to end on the same area. The recent taps and the area history let IsTooNew tell a tap that
 * was meant for an area from one that hit it by chance. Handlers may destroy objects, so stored
 * references are checked again before use.
 */
#include "ui/touch_dispatcher.h"

#include <algorithm>

#include "core/log.h"
#include "ui/inner.h"
#include "ui/scroll_view.h"

COMPONENT(QuickTaps, Component)
COMPONENT(DeliberateTaps, Component)
COMPONENT(NoTaps, Component)

static constexpr float DRAG_DISTANCE = 12;        // design units
static constexpr float DOUBLE_TAP_DISTANCE = 40;  // design units between two taps that are meant for the same place
static constexpr double DOUBLE_TAP_SECONDS = 0.3, SERIES_SECONDS = 0.5;  // longest pauses between two taps
static constexpr double REACTION_SECONDS = 0.2;             // time from the decision to tap until the touch
static constexpr double REPEATED_REACTION_SECONDS = 0.5;    // for quickly repeated taps: players decide on them earlier
static constexpr double DELIBERATE_REACTION_SECONDS = 1.5;  // for a quick series that reaches a DeliberateTaps button
static constexpr int FIRST_KEY_ID = 1000;                   // keys act as touches with IDs of their own

static Touch s_currentTouch;
const Touch& CurrentTouch() { return s_currentTouch; }

static bool HasEnded(const Touch& touch) {
    return touch.State == Touch::Phase::Ended || touch.State == Touch::Phase::Cancelled;
}

// Converts pixels to design units: 720 visible units on 1440 pixels give 0.5, so the drag distance
// of 12 units is 24 pixels there.
static float UnitsPerPixel() {
    Ref<Root> root = Root::Current();
    return root ? root->VisibleSize().y / float(std::max(Screen::Height(), 1)) : 1;
}

// -- finding the touched area
static bool Covers(const Object& object, const Rect& box, Vector3 point) {
    for (const Object* at = &object; at; at = at->ParentPointer()) {
        Vector3 scale = at->LocalScale();
        // A zero scale, its own or a parent's, leaves the object without an extent and without a
        // usable way back from world to local coordinates.
        if (scale.x == 0 || scale.y == 0) return false;
    }
    return box.Contains(Vector2(object.ToLocal(point)));
}

bool IsUnclipped(const Object& object, Vector3 point) {
    // The point must lie in the window of each enabled clipping layer from the object up to the
    // root, so nested windows narrow each other.
    for (const Object* at = &object; at; at = at->ParentPointer())
        for (Component* part : at->Parts())
            if (part->Class()->Is(s_type<DrawLayer>) && part->IsEnabled() && static_cast<DrawLayer*>(part)->clips &&
                !Covers(*at, static_cast<DrawLayer*>(part)->Window(), point))
                return false;
    return true;
}

namespace {
struct Rank {  // decides which area or scroll view is on top; a view is below all areas of its layer
    const Object* object = nullptr;
    const DrawLayer* layer = nullptr;
    bool isScrollView = false;
    int order = 0;
};
// Compares the layers' depth first, then the layers' places in the hierarchy. Within a layer, an
// area beats a scroll view, then the higher widget order wins, then the later object. The empty
// rank loses to any other, so the first candidate in HitAt is accepted.
bool IsInFront(const Rank& a, const Rank& b) {
    if (!b.object) return true;
    if (a.layer != b.layer) {
        int depth = a.layer ? a.layer->depth : 0, otherDepth = b.layer ? b.layer->depth : 0;
        if (depth != otherDepth) return depth > otherDepth;
        // Having no layer counts as depth 0 but lies behind a real layer of depth 0.
        if (!a.layer || !b.layer) return a.layer;
        return b.layer->Host()->IsBefore(*a.layer->Host());
    }
    if (a.isScrollView != b.isScrollView) return b.isScrollView;
    if (a.order != b.order) return a.order > b.order;
    return b.object->IsBefore(*a.object);
}
}  // namespace

static Ref<ScrollView> ViewOf(const TouchArea& area) {
    auto isActive = [](const Ref<ScrollView>& view) { return view && view->IsEnabled() && view->Host()->IsActive(); };
    // A view that was set explicitly but is inactive gives null and doesn't start the search. In
    // the search below, inactive views are passed over for the next one further up.
    if (area.scrollView) return isActive(area.scrollView) ? area.scrollView : Ref<ScrollView>();
    for (const Object* at = area.Host(); at; at = at->ParentPointer())
        if (Ref<ScrollView> view = at->Get<ScrollView>(); isActive(view)) return view;
    return {};
}

TouchDispatcher::Hit TouchDispatcher::HitAt(Vector2 pixel) const {
    // Places reserved during the last frame belong to the overlay, so nothing is hit there.
    for (const Rect& rect : m_oldReservedRects)
        if (rect.Contains(pixel)) return {};
    Vector3 point = PixelToInterface(pixel);
    Hit hit;
    Rank topRank;
    for (TouchArea* area : m_interface.touchAreas) {
        const Object& object = *area->Host();
        if (!Covers(object, area->LocalRect(), point) || !IsUnclipped(object, point)) continue;
        Ref<Widget> widget = object.Get<Widget>();
        Rank rank{&object, LayerOf(&object), false, widget ? widget->order : 0};
        if (IsInFront(rank, topRank)) topRank = rank, hit = {area, {}};
    }
    for (ScrollView* view : m_interface.scrollViews) {
        const Object& object = *view->Host();
        DrawLayer* layer = LayerOf(&object);
        // A view is touched through the window of a layer on its own object. A view that merely
        // lies inside another object's layer is no candidate.
        if (!layer || layer->Host() != &object || !Covers(object, layer->Window(), point) ||
            !IsUnclipped(object, point))
            continue;
        Rank rank{&object, layer, true, 0};
        if (IsInFront(rank, topRank)) topRank = rank, hit = {{}, view};
    }
    // The view is given even if the area's scrolls is false. Begin and HandleWheel check that flag
    // themselves.
    if (hit.area) hit.view = ViewOf(*hit.area);
    return hit;
}

Vector2 CenterOf(const TouchArea& area) {
    Rect box = area.LocalRect();
    return InterfaceToPixel(area.Host()->ToWorld({box.x + box.width / 2, box.y + box.height / 2, 0}));
}

// A touch that has ended stays in the list until the next HandleTouches, so its receiver can still
// be asked for after the release.
Ref<Object> TouchDispatcher::ReceiverOf(int touchID) const {
    for (auto& held : m_heldTouches)
        if (held->touch.ID == touchID) return held->object;
    return {};
}

// -- notifying touched objects
// Calls the object's Touchable components. Checks each one just before its call, because an earlier handler may have
// destroyed or disabled it.
template <class F>
static void Notify(const Ref<Object>& object, F&& call) {
    if (!object) return;
    for (const Ref<Component>& part : object->Components())
        if (auto* listener = dynamic_cast<Touchable*>(part.Target()); listener && part->IsEnabled())
            LogExceptions([&] { call(*listener); });
}

template <class E, class... A>
static void RaiseEvent(const Ref<TouchArea>& area, E TouchArea::*event, const A&... arguments) {
    // The area may be gone by now, because the components were notified before it.
    if (area) LogExceptions([&] { ((*area).*event)(arguments...); });
}

void TouchDispatcher::Begin(const Touch& touch, Key key, const Hit& hit) {
    // Each HeldTouch has its own allocation, so the reference below stays valid when the vector
    // grows.
    m_heldTouches.push_back(std::make_unique<HeldTouch>());
    HeldTouch& held = *m_heldTouches.back();
    held.touch = s_currentTouch = touch;
    held.key = key;
    held.area = hit.area;
    // Kept apart from the area, so the object's components still hear of the release if the area
    // is destroyed meanwhile.
    held.object = hit.area ? hit.area->Host() : nullptr;
    held.view = hit.view;
    held.movesView = hit.view && (!hit.area || hit.area->scrolls);
    for (auto& other : m_heldTouches)  // only one touch at a time moves a view
        if (other.get() != &held && !HasEnded(other->touch) && other->movesView && other->view == held.view)
            held.movesView = false;
    // The view is asked before its Press is called below, while it can still tell that it was
    // coasting. Keys aren't tested for new areas.
    held.ignoresClick =
        (held.movesView && held.view->IsCoasting()) || (key == Key::None && IsTooNew(held.area, touch.Start));
    const Tap* lastTap = LastTapAt(touch.Start);
    // Once a series has touched two areas, this stays null until the series ends: taps on A, A, B,
    // B store A, A, null, null.
    held.onlyArea = lastTap && lastTap->onlyArea != held.area ? nullptr : held.area;
    Notify(held.object, [](Touchable& listener) { listener.Press(true); });
    RaiseEvent(held.area, &TouchArea::OnPress, held.object, true);
    if (held.movesView && held.view) LogExceptions([&] { held.view->Press(true); });
}

// Searches from the newest tap back and passes over taps elsewhere, so two thumbs tapping far
// apart each continue their own series. The pointer leads into m_recentTaps and becomes invalid
// when End changes that list.
const TouchDispatcher::Tap* TouchDispatcher::LastTapAt(Vector2 pixel) const {
    const auto isThere = [&](const Tap& tap) {
        return WorldClock().realNow - tap.end < SERIES_SECONDS &&
               length(pixel - tap.position) * UnitsPerPixel() < DOUBLE_TAP_DISTANCE;
    };
    const auto found = std::ranges::find_if(m_recentTaps.rbegin(), m_recentTaps.rend(), isThere);
    return found == m_recentTaps.rend() ? nullptr : &*found;
}

bool TouchDispatcher::IsTooNew(const Ref<TouchArea>& area, Vector2 pixel) const {
    if (!area || area->Host()->Above<QuickTaps>()) return false;
    const double now = WorldClock().realNow;
    const Tap* lastTap = LastTapAt(pixel);
    const bool isRepeated = lastTap && now - lastTap->end < DOUBLE_TAP_SECONDS;
    // Quick taps on a button that accepted the last one go on clicking, unless it has appeared
    // anew since then.
    if (isRepeated && lastTap->clickedArea == area && !m_areaHistory.HasAppearedSince(*area, lastTap->end))
        return false;
    // A tap 0.25 s after the last one requires the area to have been there for 0.5 s. After 0.4 s
    // it isn't a repeated tap any more, and 0.2 s are enough.
    double reactionSeconds = isRepeated ? REPEATED_REACTION_SECONDS : REACTION_SECONDS;
    // Applies if the series also touched something other than this area. A null onlyArea counts as
    // different too.
    if (lastTap && lastTap->onlyArea != area && area->Host()->Above<DeliberateTaps>())
        reactionSeconds = DELIBERATE_REACTION_SECONDS;
    // With 0.2 s and a clock at 10.0, the area must have been on top at this place since 9.8.
    return !m_areaHistory.HasBeenOnTopSince(*area, now - reactionSeconds, PixelToInterface(pixel));
}

void TouchDispatcher::OnAppear(const TouchArea& area) { m_areaHistory.OnAppear(area.Host(), WorldClock().realNow); }

void TouchDispatcher::Move(HeldTouch& held) {
    Vector2 step = held.touch.Delta;
    // Below a scroll view, movement counts once the finger is more than DRAG_DISTANCE from its
    // start. The first step then covers the whole way, so a drag noticed at 15 units reports 15
    // and later ones report the change. Without a view, each movement is passed on at once and
    // isDrag stays false, so the touch can still click.
    if (held.view && !held.isDrag) {
        step = held.touch.Position - held.touch.Start;
        if (length(step) * UnitsPerPixel() <= DRAG_DISTANCE) return;
        held.isDrag = true;
    }
    s_currentTouch = held.touch;
    step *= UnitsPerPixel();
    Notify(held.object, [&](Touchable& listener) { listener.Drag(step); });
    RaiseEvent(held.area, &TouchArea::OnDrag, held.object, step);
    if (held.movesView && held.view) LogExceptions([&] { held.view->Drag(); });
}

static bool AcceptsTaps(const TouchArea& area) {
    const Ref<NoTaps> noTaps = area.Host()->Above<NoTaps>();
    return !noTaps || !noTaps->IsEnabled();
}

void TouchDispatcher::End(HeldTouch& held) {
    // Decided before the release is announced, because a handler may move, cover or destroy the
    // area and change what HitAt finds.
    bool isClick = held.touch.State == Touch::Phase::Ended && !held.isDrag && !held.ignoresClick && held.area &&
                   HitAt(held.touch.Position).area == held.area && AcceptsTaps(*held.area);
    s_currentTouch = held.touch;
    Notify(held.object, [](Touchable& listener) { listener.Press(false); });
    RaiseEvent(held.area, &TouchArea::OnPress, held.object, false);
    if (held.movesView && held.view) LogExceptions([&] { held.view->Press(false); });
    // Taps that clicked nothing are recorded too, with a null clickedArea, because they also
    // belong to a quick series. Drags and keys are not.
    if (held.key == Key::None && !held.isDrag) {
        const double now = WorldClock().realNow;
        // Uses the same limit as LastTapAt, so no tap that it could still find is lost.
        std::erase_if(m_recentTaps, [=](const Tap& tap) { return now - tap.end >= SERIES_SECONDS; });
        m_recentTaps.push_back({.end = now,
                                .position = held.touch.Position,
                                .clickedArea = isClick ? held.area : Ref<TouchArea>(),
                                .onlyArea = held.onlyArea});
    }
    if (!isClick) return;
    Notify(held.object, [](Touchable& listener) { listener.Click(); });
    RaiseEvent(held.area, &TouchArea::OnClick, held.object);
}

// -- handling touches at the input stage
void TouchDispatcher::HandleTouches() {
    // Comes before the touches, so Begin can judge areas by a history that includes this frame.
    m_areaHistory.Record(m_interface, WorldClock().realNow);
    // Rectangles reserved from now on go to the emptied list and take effect at the next call.
    m_oldReservedRects = std::exchange(m_reservedRects, {});
    std::erase_if(m_heldTouches, [](auto& held) { return HasEnded(held->touch); });
    // A copy, so the loop doesn't depend on the input's own list while handlers run.
    std::vector<Touch> touches(Input::Touches().begin(), Input::Touches().end());
    for (const Touch& touch : touches) {
        if (touch.State == Touch::Phase::Began) {
            Begin(touch, Key::None, HitAt(touch.Position));
            continue;
        }
        auto isSameTouch = [&](auto& held) { return held->touch.ID == touch.ID; };
        auto at = std::find_if(m_heldTouches.begin(), m_heldTouches.end(), isSameTouch);
        if (at == m_heldTouches.end()) continue;  // the touch's beginning was not seen
        HeldTouch& held = **at;
        held.touch = touch;
        // Movement that arrives together with the release is handled first, so a fast swipe can
        // become a drag before End decides about the click.
        if (touch.Delta != Vector2(0) && touch.State != Touch::Phase::Cancelled) Move(held);
        if (HasEnded(touch)) End(held);
    }
    HandleKeys();
    HandleWheel();
}

void TouchDispatcher::HandleKeys() {
    for (size_t i = 0; i < m_heldTouches.size(); ++i) {
        HeldTouch& held = *m_heldTouches[i];
        if (held.key == Key::None || HasEnded(held.touch)) continue;
        held.touch.State = Touch::Phase::Held;
        // Follows an area that moves while its key is held, so the HitAt in End tests the present
        // centre.
        if (held.area) held.touch.Position = CenterOf(*held.area);
        if (Input::KeyHeld(held.key)) continue;
        // A key that is no longer held but reports no release cancels the touch, which then causes
        // no click.
        held.touch.State = Input::KeyUp(held.key) ? Touch::Phase::Ended : Touch::Phase::Cancelled;
        End(held);
    }
    // Collected as references first, because handlers called by Begin may change the list of areas
    // or destroy some of them.
    std::vector<Ref<TouchArea>> areas;
    for (TouchArea* area : m_interface.touchAreas)
        if (area->key != Key::None && Input::KeyDown(area->key)) areas.emplace_back(area);
    for (const Ref<TouchArea>& area : areas) {
        // A key that already has a receiver starts no second touch. If several areas share the
        // key, the first one that can be hit gets it.
        if (!area || ReceiverOf(FIRST_KEY_ID + int(area->key))) continue;
        Touch touch;
        touch.ID = FIRST_KEY_ID + int(area->key);
        touch.Position = touch.Start = CenterOf(*area);
        Hit hit = HitAt(touch.Position);
        // A covered area doesn't use up the key, so a later area with the same key may still
        // receive it.
        if (hit.area != area) continue;  // the area's centre is covered or clipped
        Begin(touch, area->key, hit);
    }
}

void TouchDispatcher::HandleWheel() {
    float notches = 0;
    for (const InputEvent& event : Input::Events())
        if (event.What == InputEvent::Kind::Wheel) notches += event.Position.y;
    // Opposite turns within a frame may add up to zero and then scroll nothing.
    if (notches == 0) return;
    Hit hit = HitAt(Input::PointerPosition());
    // The area's components hear of the wheel even if scrolls is false. That flag just keeps the
    // view still.
    if (hit.area) Notify(hit.area->Host(), [&](Touchable& listener) { listener.ScrollByWheel(notches); });
    if (hit.view && (!hit.area || hit.area->scrolls)) LogExceptions([&] { hit.view->ScrollByWheel(notches); });
}
