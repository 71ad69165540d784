// Remembers where the touch areas were a moment ago, because a tap may be meant for what was there then.
#pragma once
#include <deque>
#include <vector>

#include "ui/touch_area.h"

class DrawLayer;
class InterfaceState;

class AreaHistory {
public:
    void Record(const InterfaceState& state, double now);  // call it every frame; `now`: real time, seconds
    void OnAppear(const Ref<Object>& object, double now);  // call it when a touch area appears on `object`
    bool HasAppearedSince(const TouchArea& area, double time) const;
    // If the history begins after `time`, its beginning is used instead.
    bool HasBeenOnTopSince(const TouchArea& area, double time, Vector3 point) const;

private:
    struct VisibleBox {
        Ref<Object> object;
        bool isScrollView = false;  // the window of a scroll view, which is behind the touch areas of its layer
        Vector2 low, high;          // interface units
        const DrawLayer* layer = nullptr;
        int depth = 0, order = 0;
    };
    struct Snapshot {
        double time = 0;
        uint64_t changeCount = 0;  // World::ChangeCount()
        size_t areaCount = 0;      // number of enabled areas
        std::vector<VisibleBox> visibleBoxes;
    };
    static void AddVisibleBox(Snapshot& snapshot, Object& object, const Rect& fullBox, VisibleBox visibleBox);
    static bool IsInFront(const VisibleBox& a, const VisibleBox& b);
    std::deque<Snapshot> m_snapshots;
    std::deque<std::pair<double, Ref<Object>>> m_appearances;  // objects that appeared, with the time
};
