// Pages that stop in the window's centre, and lists that use few cells for many rows.
#include <limits>

#include "core/flag.h"
#include "core/log.h"
#include "ui/inner.h"
#include "ui/scroll_view.h"
#include "ui/tween.h"

COMPONENT(CenterOnChild, Component)
COMPONENT(RecyclingList, Component)

static constexpr int NO_INDEX = std::numeric_limits<int>::min();  // data index of a hidden cell

// -- pages
Ref<ScrollView> CenterOnChild::View() const { return view ? view : Host()->Above<ScrollView>(); }

// Returns the movement of the view that brings the page to the centre.
static Vector2 OffsetToCenter(const Object& page, const ScrollView& view) {
    Ref<DrawLayer> layer = view.Layer();
    // Without a layer the page is brought to the view's own origin.
    Rect window = layer ? layer->Window() : Rect{};
    // The page's origin counts as its centre, whatever its widgets cover. For a window centred at
    // 0 and a page at -300, the view has to move by 300.
    Vector2 offset =
        Vector2(window.x + window.width / 2, window.y + window.height / 2) - Vector2(PoseIn(page, *view.Host()).origin);
    return view.movement == ScrollView::Movement::Horizontal ? Vector2(offset.x, 0) : Vector2(0, offset.y);
}

void CenterOnChild::CenterOn(Ref<Object> page, AtOnce atOnce) {
    Ref<ScrollView> scroll = Host() ? View() : Ref<ScrollView>();
    if (!page || !scroll) return;
    // Set before the event, so that handlers already see the new page in CenteredObject(). It also
    // reveals a nested CenterOn for another page, which this call must not override.
    m_centeredObject = page;
    OnCenter(page);
    if (!scroll || !page || m_centeredObject != page) return;  // a handler destroyed one of them or chose another page
    Vector2 offset = OffsetToCenter(*page, *scroll);
    // Has to be computed before MoveBy changes the position, or the offset would count twice.
    Vector3 target = scroll->Host()->LocalPosition() + Vector3(offset, 0);
    if (atOnce) scroll->MoveBy(offset);  // the spring below then only has to call Finish
    SpringTo(scroll->Host(), target, strength)->OnFinished.Set(this, &CenterOnChild::Finish);
}

void CenterOnChild::Finish() {
    // Turns scrolling on whatever it was before, and does so before the event, so a handler can
    // still switch it off.
    if (Ref<ScrollView> scroll = View()) scroll->SetIsScroll(true);
    OnFinished();
}

// Compares distances along the view's axis only. With offsets of 340, 40 and -240 the second page
// wins; of two equally near pages, the earlier child does.
void CenterOnChild::Recenter() {
    Ref<ScrollView> scroll = Host() ? View() : Ref<ScrollView>();
    if (!scroll) return;
    Object* nearestPage = nullptr;
    for (Object* page : Host()->Children())
        if (page->IsActive() &&
            (!nearestPage || length(OffsetToCenter(*page, *scroll)) < length(OffsetToCenter(*nearestPage, *scroll))))
            nearestPage = page;
    if (nearestPage) CenterOn(nearestPage, AT_ONCE);
}

void CenterOnChild::OnStart() { Recenter(); }

// -- reused cells
bool RecyclingList::IsHorizontal() const {
    // A list without a scroll view above it counts as vertical.
    Ref<ScrollView> view = Host()->Above<ScrollView>();
    return view && view->movement == ScrollView::Movement::Horizontal;
}

// Uses the first child as the pattern for all cells, even if it is hidden at the moment.
Rect RecyclingList::FullBounds() const {
    if (!Host() || Host()->Children().empty() || maxIndex < minIndex) return {};
    const Object& cell = *Host()->Children()[0];
    Rect box = WidgetBounds(Host()->Child(0), Host()->Child(0), HIDDEN_TOO);
    Vector3 at = cell.LocalPosition();
    float size = float(itemSize), low = float(minIndex) * size, high = float(maxIndex) * size;
    if (IsHorizontal()) return {low + box.x + box.width / 2 - size / 2, at.y + box.y, high - low + size, box.height};
    // Higher indices lie lower, so maxIndex gives the bottom edge. For indices 0 to 9, an itemSize
    // of 100 and a box centred on the cell's origin, the bounds reach from -950 to 50.
    return {at.x + box.x, -high + box.y + box.height / 2 - size / 2, box.width, high - low + size};
}

void RecyclingList::OnStart() { Refill(); }
void RecyclingList::OnEnable() {
    // Scrolling changes the layer's offset, which raises this event, so cells are moved on while
    // the view moves.
    if (DrawLayer* layer = LayerOf(Host())) layer->OnClipMove.Add(this, &RecyclingList::PlaceNewCells);
}
void RecyclingList::OnDisable() {
    if (DrawLayer* layer = LayerOf(Host())) layer->OnClipMove.Remove({this, &RecyclingList::PlaceNewCells});
}
void RecyclingList::PlaceNewCells(Ref<DrawLayer>) { PlaceCells(NEW_CELLS); }

// Fills cells again even if their index is unchanged, as is needed when the data behind them has
// changed.
void RecyclingList::Refill() { PlaceCells(ALL_CELLS); }

// An index belongs to the cell with its remainder modulo the cell count, so scrolling refills few
// cells. Five cells showing 3 to 7 show 4 to 8 after one step, and only cell 3 changes, from index
// 3 to 8.
void RecyclingList::PlaceCells(AllCells allCells) {
    // A handler of OnFill may scroll the view or call Refill(); the flag makes such nested calls
    // return at once.
    if (m_isPlacingCells || !Host() || Host()->Children().empty() || itemSize <= 0) return;
    DrawLayer* layer = LayerOf(Host());
    if (!layer) return;
    m_isPlacingCells = true;
    // Copies the references, because handlers may destroy or add children during the loop.
    std::vector<Ref<Object>> cells(Host()->Children().begin(), Host()->Children().end());
    int count = int(cells.size());
    m_dataIndices.resize(cells.size(), NO_INDEX);
    Rect window = layer->Window();
    Vector2 center(window.x + window.width / 2, window.y + window.height / 2);
    Vector3 localCenter = PoseIn(*Host(), *layer->Host()).ToLocal(Vector3(center, 0));
    bool isHorizontal = IsHorizontal();
    int middleIndex = int(std::lround((isHorizontal ? localCenter.x : -localCenter.y) / float(itemSize)));
    // Five cells around index 10 show 8 to 12; four show 9 to 12, with the additional one after
    // the middle.
    int first = middleIndex - (count - 1) / 2;
    for (int index = first; index < first + count; ++index) {
        // The remainder of a negative index is negative in C++: for -1 and five cells it is -1,
        // which the addition turns into 4.
        int number = ((index % count) + count) % count;
        const Ref<Object>& cell = cells[size_t(number)];
        if (!cell) continue;
        bool isInRange = index >= minIndex && index <= maxIndex;
        // Cells out of range forget their index, so they are filled again when they return.
        bool hasNewIndex = std::exchange(m_dataIndices[size_t(number)], isInRange ? index : NO_INDEX) != index;
        if (isInRange && (hasNewIndex || allCells)) {
            Vector3 place = cell->LocalPosition();
            (isHorizontal ? place.x : place.y) = float(isHorizontal ? index : -index) * float(itemSize);
            cell->SetLocalPosition(place);
            // An exception that left the loop here would leave m_isPlacingCells set and block
            // every later placement.
            LogExceptions([&] { OnFill(cell, number, index); });
        }
        // Activated only after it was placed and filled, and tested again because the handler may
        // have destroyed it.
        if (cell) cell->SetActive(isInRange);
    }
    m_isPlacingCells = false;
}
