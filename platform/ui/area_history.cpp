/*
 * Remembers for a short time where touch areas and scroll views were visible, to tell whether an
 * area has been on top at a point ever since a given time. Record takes a snapshot when the world
 * has changed, and OnAppear notes objects that have just appeared. HasBeenOnTopSince checks both
 * histories. Old entries of both are dropped in Record, so it must be called regularly.
 */
#include "ui/area_history.h"

#include <algorithm>

#include "ui/inner.h"
#include "ui/scroll_view.h"
#include "world/world.h"

static constexpr double SAMPLE_SECONDS = 0.05, HISTORY_SECONDS = 1.6;

// Adds the part of the box that clipping layers leave visible. A rotated box counts as the upright box around it.
void AreaHistory::AddVisibleBox(Snapshot& snapshot, Object& object, const Rect& fullBox, VisibleBox visibleBox) {
    const auto findBounds = [](const Rect& rect, const Object& host, Vector2& low, Vector2& high) {
        const auto corners = CornersOf(rect, &host);
        low = high = Vector2(corners[0]);
        for (const Vector3& corner : corners) low = min(low, Vector2(corner)), high = max(high, Vector2(corner));
    };
    findBounds(fullBox, object, visibleBox.low, visibleBox.high);
    // Starts at the object itself and intersects with each clipping layer up to the root. A box
    // from x = 0 to 100 under a window from 20 to 80 keeps 20 to 80.
    for (const Object* at = &object; at; at = at->ParentPointer()) {
        const Ref<DrawLayer> layer = at->Get<DrawLayer>();
        if (!layer || !layer->IsEnabled() || !layer->clips) continue;
        Vector2 low, high;
        findBounds(layer->Window(), *at, low, high);
        visibleBox.low = max(visibleBox.low, low), visibleBox.high = min(visibleBox.high, high);
    }
    // A box with no visible width or height isn't stored, so it can neither cover another area nor
    // count as on top.
    if (visibleBox.low.x >= visibleBox.high.x || visibleBox.low.y >= visibleBox.high.y) return;
    const DrawLayer* layer = LayerOf(&object);
    visibleBox.object = &object;
    visibleBox.layer = layer;
    visibleBox.depth = layer ? layer->depth : 0;
    snapshot.visibleBoxes.push_back(std::move(visibleBox));
}

// The front snapshot may be older than HISTORY_SECONDS, since it describes the scene until the
// second one was taken. With snapshots at 0.0 and 1.0 it stays at time 2.0, but goes at 2.7, when
// the second is 1.7 s old.
void AreaHistory::Record(const InterfaceState& state, double now) {
    const uint64_t changeCount = World::Current().ChangeCount();
    if (!m_snapshots.empty()) {
        const Snapshot& lastSnapshot = m_snapshots.back();
        // An unchanged scene needs no new snapshot, as the last one still describes it. A change
        // within SAMPLE_SECONDS of the last snapshot is picked up by a later call.
        const bool isCurrent =
            lastSnapshot.changeCount == changeCount && lastSnapshot.areaCount == state.touchAreas.size();
        if (isCurrent || now - lastSnapshot.time < SAMPLE_SECONDS) return;
    }
    while (!m_appearances.empty() && now - m_appearances.front().first > HISTORY_SECONDS) m_appearances.pop_front();
    while (m_snapshots.size() > 1 && now - m_snapshots[1].time > HISTORY_SECONDS) m_snapshots.pop_front();
    Snapshot& snapshot = m_snapshots.emplace_back(Snapshot{now, changeCount, state.touchAreas.size(), {}});
    for (TouchArea* area : state.touchAreas) {
        // See-through areas get no box, so they don't cover the areas behind them.
        if (area->isSeeThrough) continue;
        const Ref<Widget> widget = area->Host()->Get<Widget>();
        AddVisibleBox(snapshot, *area->Host(), area->LocalRect(), {.order = widget ? widget->order : 0});
    }
    // The layer must sit on the view's own object, otherwise its window would be that of something
    // else.
    for (ScrollView* view : state.scrollViews)
        if (const DrawLayer* layer = LayerOf(view->Host()); layer && layer->Host() == view->Host())
            AddVisibleBox(snapshot, *view->Host(), layer->Window(), {.isScrollView = true});
}

// Times must not decrease, because Record removes old entries from the front and stops at the
// first recent one.
void AreaHistory::OnAppear(const Ref<Object>& object, double now) { m_appearances.emplace_back(now, object); }

bool AreaHistory::HasAppearedSince(const TouchArea& area, double time) const {
    return std::ranges::any_of(m_appearances,
                               [&](const auto& entry) { return entry.first >= time && entry.second == area.Host(); });
}

// The greater depth wins. Within one layer a scroll view lies behind touch areas, and then the
// higher order wins. What remains, including different layers of equal depth, is decided by the
// object tree, where the later object is in front.
bool AreaHistory::IsInFront(const VisibleBox& a, const VisibleBox& b) {
    if (a.depth != b.depth) return a.depth > b.depth;
    if (a.layer == b.layer && a.isScrollView != b.isScrollView) return b.isScrollView;
    if (a.layer == b.layer && a.order != b.order) return a.order > b.order;
    return !a.object || (b.object && b.object->IsBefore(*a.object));
}

bool AreaHistory::HasBeenOnTopSince(const TouchArea& area, double time, Vector3 point) const {
    if (m_snapshots.empty()) return true;
    // Ensures that the first snapshot isn't later than `time`. Without this, nextSnapshot could be
    // the first one and std::prev would step before the start.
    time = std::max(time, m_snapshots.front().time);
    if (HasAppearedSince(area, time)) return false;
    const auto coversPoint = [&](const VisibleBox& box) {
        return point.x >= box.low.x && point.x <= box.high.x && point.y >= box.low.y && point.y <= box.high.y;
    };
    const auto isOnTop = [&](const Snapshot& snapshot) {
        const VisibleBox* areaBox = nullptr;
        for (const VisibleBox& visibleBox : snapshot.visibleBoxes)
            if (!visibleBox.isScrollView && visibleBox.object == area.Host() && coversPoint(visibleBox))
                areaBox = &visibleBox;
        return areaBox && std::ranges::none_of(snapshot.visibleBoxes, [&](const VisibleBox& one) {
                   return coversPoint(one) && &one != areaBox && IsInFront(one, *areaBox);
               });
    };
    // The check starts with the snapshot in force at `time`: with snapshots at 1.0, 1.1 and 1.2
    // and a time of 1.15, those at 1.1 and 1.2 must both have the area on top.
    const auto nextSnapshot = std::ranges::find_if(m_snapshots, [=](const Snapshot& one) { return one.time > time; });
    return std::all_of(std::prev(nextSnapshot), m_snapshots.end(), isOnTop);
}
