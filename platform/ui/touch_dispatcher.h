// Hands each touch to the area that it met, and from there to the scroll view.
#pragma once
#include <vector>

#include "ui/area_history.h"
#include "ui/touch_area.h"

class InterfaceState;

// Buttons below it answer to every tap, also when they have just appeared. For a fight: players know their places.
class QuickTaps : public Component {};

class TouchDispatcher {
public:
    explicit TouchDispatcher(InterfaceState& of) : m_interface(of) {}
    void Work();                                          // the input stage
    Ref<Object> Taker(int touch) const;                   // whose area took it; none when it met nothing
    void Keep(Rect pixels) { m_kept.push_back(pixels); }  // of this frame: the overlay's, not the interface's

    struct Met {
        Ref<TouchArea> area;
        Ref<ScrollView> view;  // met between its areas, or around the area
    };
    Met Find(Vector2 pixel) const;
    // True if the player can't have meant this area, because it has just appeared there. A tap then presses nothing.
    bool IsSurprise(const Ref<TouchArea>& area, Vector2 pixel) const;
    void NoteShown(const TouchArea& area);

private:
    struct Held {
        Touch touch;
        Key key = Key::None;
        Ref<TouchArea> area;
        Ref<Object> object;
        Ref<ScrollView> view;  // the area's, whether or not it is moved
        bool hasView = false;  // this finger moves it
        bool isDrag = false;
        bool isStop = false;  // it has stopped the view or met a surprise, and presses nothing
    };
    void Begin(const Touch& touch, Key key, const Met& met);
    void Move(Held& held);
    void End(Held& held);
    void TakeKeys();
    void TakeWheel();
    template <class F>
    void Tell(const Held& held, F&& call) const;  // the object's own listeners

    InterfaceState& m_interface;
    std::vector<std::unique_ptr<Held>> m_held;
    std::vector<Rect> m_kept, m_keptBefore;
    AreaHistory m_history;
    struct {
        double end = -1;  // real time, seconds
        Vector2 place;
        Ref<TouchArea> clicked;  // null if it pressed nothing
    } m_lastTap;
};

Vector2 CenterOf(const TouchArea& area);           // pixels
bool IsSeen(const Object& object, Vector3 point);  // not cut away by the layers' windows
