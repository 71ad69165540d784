// Sends each touch to the topmost area at its place, and to the area's scroll view.
#pragma once
#include <vector>

#include "ui/area_history.h"
#include "ui/touch_area.h"

class InterfaceState;

// Buttons below this object react to taps as soon as they appear. Used in battles: players know where the buttons are.
class QuickTaps : public Component {};

// Buttons below this object cost something. If one appears where the player is tapping quickly, even with both thumbs,
// it ignores the taps for longer than other buttons do.
class DeliberateTaps : public Component {};

// Buttons below this object ignore taps while this is enabled. They still cover what is behind them.
class NoTaps : public Component {};

class TouchDispatcher {
public:
    explicit TouchDispatcher(InterfaceState& state) : m_interface(state) {}
    void HandleTouches();                       // also keys and the mouse wheel; called at the input stage
    Ref<Object> ReceiverOf(int touchID) const;  // the object whose area received the touch, or null
    // Keeps the next frame's touches for the overlay.
    void ReserveRect(Rect pixelRect) { m_reservedRects.push_back(pixelRect); }

    struct Hit {
        Ref<TouchArea> area;
        Ref<ScrollView> view;  // the area's scroll view; without an area, the view whose window was touched
    };
    Hit HitAt(Vector2 pixel) const;
    // True if the player can't have meant this area, because it has just appeared there. A tap then causes no click.
    bool IsTooNew(const Ref<TouchArea>& area, Vector2 pixel) const;
    void OnAppear(const TouchArea& area);  // call it when the area appears

private:
    struct HeldTouch {
        Touch touch;
        Key key = Key::None;  // the key that acts as this touch; None for a real touch
        Ref<TouchArea> area;
        Ref<Object> object;
        Ref<ScrollView> view;  // the area's view, even if this touch doesn't move it
        bool movesView = false;
        bool isDrag = false;
        bool ignoresClick = false;  // the touch stopped the view, or the area has just appeared
        Ref<TouchArea> onlyArea;    // becomes Tap::onlyArea
    };
    struct Tap {
        double end = 0;  // real time, seconds
        Vector2 position;
        Ref<TouchArea> clickedArea;  // null if it clicked nothing
        Ref<TouchArea> onlyArea;     // touched by all taps of a quick series at this place; null if there were several
    };
    void Begin(const Touch& touch, Key key, const Hit& hit);
    void Move(HeldTouch& held);
    void End(HeldTouch& held);
    const Tap* LastTapAt(Vector2 pixel) const;  // null if there was none a moment ago
    void HandleKeys();
    void HandleWheel();

    InterfaceState& m_interface;
    std::vector<std::unique_ptr<HeldTouch>> m_heldTouches;
    std::vector<Rect> m_reservedRects, m_oldReservedRects;  // the old ones apply to this frame, the others to the next
    AreaHistory m_areaHistory;
    std::vector<Tap> m_recentTaps;  // of all fingers, the oldest first
};

Vector2 CenterOf(const TouchArea& area);                // pixels
bool IsUnclipped(const Object& object, Vector3 point);  // false if a layer's window clips it; may still be covered
