/*
 * Places objects in two ways: Anchors tie edges to the boxes of other objects, and Grid arranges
 * children in cells of fixed size or in a table. Enabling either component only appends it to a
 * queue in InterfaceState; Update() and Reposition() do the work at once. Anchors first update the
 * enabled Anchors of their targets, because they read the targets' boxes, and then move or resize
 * their own object. A grid numbers its children and turns each number into a column and row with
 * CellOf, which both ways of arranging share.
 */
#include "ui/layout.h"

#include <algorithm>

#include "ui/controls.h"
#include "ui/inner.h"

COMPONENT(Anchors, Component)
COMPONENT(Grid, Component)

// -- anchors
static std::vector<const Anchors*> s_placedAnchors;  // anchors placed by the running Update()

// Marks itself before it visits its targets, so that targets which refer back to it end the
// recursion. If A is anchored to B and B to A, A.Update() calls B.Update(), which finds A in the
// list, places B by A's old box and returns; then A is placed.
void Anchors::Update() {
    if (std::ranges::find(s_placedAnchors, this) != s_placedAnchors.end()) return;
    // Must be created before the push_back below: only the outermost call still finds the list
    // empty, and only that call may clear it. The destructor also clears it when an exception ends
    // the update.
    struct Scope {
        const bool isOutermost = s_placedAnchors.empty();
        ~Scope() {
            if (isOutermost) s_placedAnchors.clear();
        }
    } scope;
    s_placedAnchors.push_back(this);
    for (const Side* side : {&left, &bottom, &right, &top})
        if (side->target)
            if (Ref<Anchors> other = side->target->Get<Anchors>(); other && other->IsEnabled()) other->Update();
    if (Host()) Place();
}

// A widget takes precedence over a layer on the same object. With neither, the box is empty and
// lies at the object's origin, so `at` has no effect there.
static Rect BoxOf(const Object& object) {
    if (Ref<Widget> widget = object.Get<Widget>()) return widget->LocalRect();
    if (Ref<DrawLayer> layer = object.Get<DrawLayer>()) return layer->Window();
    return {};
}

// Returns the side's position in the units of the anchored object's parent.
static float SidePosition(const Anchors::Side& side, const Object& object, int axis) {
    Rect box = BoxOf(*side.target);
    Vector3 point(box.x + box.width * side.at, box.y + box.height * side.at, 0);
    const Object* parent = object.ParentPointer();
    // Converts to the parent's units, in which LocalPosition is given too. The offset is added
    // afterwards, so the target's scale doesn't change it.
    Vector3 position = parent ? PoseIn(*side.target, *parent)(point) : side.target->ToWorld(point);
    return position[axis] + float(side.offset);
}

// Computes the new box in the object's own units. With sides at 100 and 300 in the parent, a
// position of 200 and a scale of 2, `from` is -50, `to` is 50 and the size 100.
void Anchors::Place() {
    Object& object = *Host();
    Ref<Widget> widget = object.Get<Widget>();
    Ref<DrawLayer> layer = object.Get<DrawLayer>();
    bool isClippingLayer = !widget && layer && layer->clips;
    Vector3 position = object.LocalPosition(), scale = object.LocalScale();
    Rect box = widget ? widget->LocalRect() : isClippingLayer ? layer->Window() : Rect{};
    float low[2] = {box.x, box.y}, size[2] = {box.width, box.height};
    for (int axis : {0, 1}) {
        const Side& startSide = axis ? bottom : left;
        const Side& endSide = axis ? top : right;
        // An axis without targets keeps its current box, and a scale of 0 would divide by zero.
        if ((!startSide.target && !endSide.target) || scale[axis] == 0) continue;
        float from = startSide.target ? (SidePosition(startSide, object, axis) - position[axis]) / scale[axis] : 0;
        float to = endSide.target ? (SidePosition(endSide, object, axis) - position[axis]) / scale[axis] : 0;
        // Only two anchored sides change the size, which is 0 if they have crossed. With one side
        // the size stays: a right side at 80 and a width of 30 put the left edge at 50.
        if (startSide.target && endSide.target) size[axis] = std::max(std::round(to - from), 0.f);
        low[axis] = startSide.target ? from : to - size[axis];
    }
    if (isClippingLayer) {  // changes only the layer's region, so that its content stays in place
        // Window() adds the offset again: for an edge at 20 and an offset of 5, the region has to
        // start at 15.
        layer->SetRegion({low[0] - layer->offset.x, low[1] - layer->offset.y, size[0], size[1]});
        return;
    }
    if (widget) {
        Vector2 pivot = PivotPoint(widget->pivot);
        // The box extends around the pivot, so a new size also moves its lower left corner. The
        // shift below must start from this new box, not from the old one.
        box = {-pivot.x * size[0], -pivot.y * size[1], size[0], size[1]};
        if (widget->width != int(size[0]) || widget->height != int(size[1])) {
            widget->width = int(size[0]);
            widget->height = int(size[1]);
            widget->Changed();
            if (Ref<Slider> slider = object.Above<Slider>(); slider && slider->background == widget)
                slider->Changed();  // adapts the slider's other parts to the new length
        }
    }
    // Brings the box's corner to the computed edge; the scale converts the object's units back to
    // its parent's.
    position.x += (low[0] - box.x) * scale.x;
    position.y += (low[1] - box.y) * scale.y;
    object.SetLocalPosition(position);
}

void Anchors::Changed() {
    if (Host() && Host()->IsActive()) InterfaceState::Get()->anchors.emplace_back(this);
}
void Anchors::OnEnable() { InterfaceState::Get()->anchors.emplace_back(this); }

// -- grids
void Grid::OnEnable() { InterfaceState::Get()->grids.emplace_back(this); }

// Children that are switched off take no cell, so those after them close up. Sorting affects only
// this local list, and children with equal names keep their order.
void Grid::Reposition() {
    if (!Host()) return;
    std::vector<Object*> children;
    for (Object* child : Host()->Children())
        if (child->IsActiveSelf()) children.push_back(child);
    if (isSortedByName)
        std::stable_sort(children.begin(), children.end(),
                         [](const Object* a, const Object* b) { return a->name < b->name; });
    if (children.empty()) return;
    if (cellWidth == 0 && cellHeight == 0)
        PlaceTable(children);
    else
        PlaceCells(children);
}

glm::ivec2 Grid::CellOf(int number) const {
    int index = cellsPerLine > 0 ? number % cellsPerLine : number, line = cellsPerLine > 0 ? number / cellsPerLine : 0;
    return flow == Flow::Right ? glm::ivec2(index, line) : glm::ivec2(line, index);
}

void Grid::PlaceCells(const std::vector<Object*>& children) {
    glm::ivec2 lastCell(0);
    // The last child need not be in the last column: five children at 3 per line end at (1, 1),
    // while the block reaches (2, 1).
    for (size_t i = 0; i < children.size(); ++i) lastCell = max(lastCell, CellOf(int(i)));
    Vector2 at = PivotPoint(pivot);
    // Aligns the block of the children's origins with the pivot. Three columns of width 100 around
    // a centred pivot start at -100, so the origins are at -100, 0 and 100.
    Vector2 shift(-at.x * float(lastCell.x) * cellWidth, (1 - at.y) * float(lastCell.y) * cellHeight);
    for (size_t i = 0; i < children.size(); ++i) {
        glm::ivec2 cell = CellOf(int(i));
        children[i]->SetLocalPosition({shift.x + float(cell.x) * cellWidth, shift.y - float(cell.y) * cellHeight,
                                       children[i]->LocalPosition().z});
    }
}

// Works in two passes, since a column's width and a row's height are known only after every child
// has been measured.
void Grid::PlaceTable(const std::vector<Object*>& children) {
    std::vector<Rect> boxes;
    std::vector<float> widths, heights;
    for (size_t i = 0; i < children.size(); ++i) {
        Vector3 place = children[i]->LocalPosition();
        Rect box = WidgetBounds(children[i], Host());
        if (box.width > 0 || box.height > 0) box.x -= place.x, box.y -= place.y;  // relative to the child's origin
        boxes.push_back(box);
        glm::ivec2 cell = CellOf(int(i));
        // The maximum keeps the lists from shrinking: when flowing down, the first child of a new
        // column is in row 0 again.
        widths.resize(std::max(widths.size(), size_t(cell.x) + 1));
        heights.resize(std::max(heights.size(), size_t(cell.y) + 1));
        widths[size_t(cell.x)] = std::max(widths[size_t(cell.x)], box.width + padding.x);
        heights[size_t(cell.y)] = std::max(heights[size_t(cell.y)], box.height + padding.y);
    }
    auto sum = [](const std::vector<float>& sizes, int count) {
        float out = 0;
        for (int i = 0; i < count; ++i) out += sizes[size_t(i)];
        return out;
    };
    Vector2 at = PivotPoint(pivot), totalSize(sum(widths, int(widths.size())), sum(heights, int(heights.size())));
    for (size_t i = 0; i < children.size(); ++i) {
        glm::ivec2 cell = CellOf(int(i));
        const Rect& box = boxes[i];
        float freeSpace[2] = {widths[size_t(cell.x)] - box.width, heights[size_t(cell.y)] - box.height};
        // Free space in a cell is shared out by the pivot. In a single column of width 100, a box
        // of width 60 with a centred pivot starts at 0 - 50 + 20 = -30.
        float left = sum(widths, cell.x) - at.x * totalSize.x + freeSpace[0] * at.x;
        float top = -sum(heights, cell.y) + (1 - at.y) * totalSize.y - freeSpace[1] * (1 - at.y);
        // Subtracts the box's place relative to the child's origin, as the origin may be anywhere
        // in or beside the box. `top` is the upper edge, so the height is subtracted as well.
        children[i]->SetLocalPosition({left - box.x, top - box.height - box.y, children[i]->LocalPosition().z});
    }
}
