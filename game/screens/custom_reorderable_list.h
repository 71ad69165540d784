// Columns and callbacks for drawing a list. The functions Set, Add, Clear and Draw do nothing. Not used yet.
#pragma once
#include <any>
#include <functional>
#include <vector>

#include "core/maths.h"

class CustomReorderableList {
public:
    using ColumnWidths = std::vector<float>;
    using ElementCallback = std::function<void(const std::any& element)>;
    static constexpr float Interval = 2;
    ColumnWidths widths{1, 1};
    bool IsFoldout = false;
    std::function<void(Rect, const ColumnWidths&)> onDrawHeader;
    std::function<void(const std::any& element, Rect, int index, const ColumnWidths&)> onDrawElement;
    ElementCallback onSelect, onChanged, onAdd, onRemove;

    void SetWidthRatios(ColumnWidths ratios) { widths = std::move(ratios); }
    void Set() {}
    void Add() {}
    void Clear() {}
    void Draw() {}
};
