// Automatic layout: anchored edges, grids and tables.
#pragma once
#include "ui/widget.h"

class Anchors : public Component {  // places a widget, the region of a clipping layer, or a plain object
public:
    struct Side {
        Ref<Object> target;  // a widget's box, a layer's window or the root's visible area; null: not anchored
        float at = 0;        // position along the target's box: 0 left or bottom, 1 right or top
        int offset = 0;
        FIELDS(target, at, offset)
    };
    Side left, bottom, right, top;
    FIELDS(left, bottom, right, top)
    void Update();  // places the object at once, even if disabled; targets with enabled Anchors are placed first
    void Changed() override;

protected:
    void OnEnable() override;

private:
    void Place();
};

class Grid : public Component {
public:
    enum class Flow { Right, Down };
    Flow flow = Flow::Right;
    float cellWidth = 0, cellHeight = 0;  // both 0: a table, sized by its contents
    int cellsPerLine = 0;                 // 0: everything in one line
    Pivot pivot = Pivot::TopLeft;
    Vector2 padding;  // space added to each cell of a table
    bool isSortedByName = false;
    FIELDS(flow, cellWidth, cellHeight, cellsPerLine, pivot, padding, isSortedByName)
    SETTER(CellWidth, cellWidth)
    SETTER(CellHeight, cellHeight)
    SETTER(CellsPerLine, cellsPerLine)
    SETTER(Pivot, pivot)
    SETTER(Padding, padding)
    SETTER(SortedByName, isSortedByName)
    void Reposition();  // arranges the children at once; enable the grid to do so at the layout stage

protected:
    void OnEnable() override;

private:
    glm::ivec2 CellOf(int number) const;  // column and row
    void PlaceCells(const std::vector<Object*>& children);
    void PlaceTable(const std::vector<Object*>& children);
};
NAMES(Grid::Flow, Right, Down)
