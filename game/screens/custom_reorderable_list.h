// Columns and callbacks for drawing a list. The functions Set, Add, Clear and Draw do nothing.
#pragma once
#include <any>
#include <functional>
#include <vector>

#include "core/maths.h"

class CustomReorderableList {
public:
    using Widths = std::vector<float>;
    using OnElement = std::function<void(const std::any& element)>;
    static constexpr float Interval = 2;
    Widths widths{1, 1};
    bool IsFoldout = false;
    std::function<void(Rect, const Widths&)> onDrawHeader;
    std::function<void(const std::any& element, Rect, int index, const Widths&)> onDrawElement;
    OnElement onSelect, onChanged, onAdd, onRemove;

    void SetWidthRatios(Widths ratios) { widths = std::move(ratios); }
    void Set() {}
    void Add() {}
    void Clear() {}
    void Draw() {}
};
