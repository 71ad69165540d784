// Rules that all lanes share: how they move closer during a battle, how a point moves back and forth in them, and how
// a line is cut to fit into them.
#pragma once
#include <algorithm>
#include <cmath>
#include <vector>

#include "game/refdata/arena_rows.h"
#include "game/rules/geometry.h"

namespace Quelto::Vehicle {

// The table row that applies at a moment of the battle. While its values gradually replace those of the previous row
// `from`, `progress` grows from 0 to 1.
template <class Row>
struct ActiveStep {
    const Row *from = nullptr, *row = nullptr;
    float progress = 0;
    template <class Number>
    float Blend(Number Row::*field) const {
        return std::lerp(float(from->*field), float(row->*field), progress);
    }
};
// Finds the row with EndSeconds() <= `remaining` < BeginSeconds(), or the first row if there is none. `remaining`: the
// battle's remaining time in seconds; below 0 counts as 0. `steps` must be in the order of the battle, and not empty.
template <class Row>
ActiveStep<Row> FindStep(const std::vector<Row>& steps, float remaining) {
    const float time = std::max(remaining, 0.0f);
    size_t index = 0;
    while (index < steps.size() && !(steps[index].EndSeconds() <= time && time < steps[index].BeginSeconds())) ++index;
    if (index == steps.size() || index == 0 || !steps[index].IsGradual()) {
        const Row& fixedRow = steps[index == steps.size() ? 0 : index];
        return {&fixedRow, &fixedRow, 0};
    }
    const Row& row = steps[index];
    return {&steps[index - 1], &row, 1 - (time - row.EndSeconds()) / (row.BeginSeconds() - row.EndSeconds())};
}

// Moves one coordinate (0 to 1) of a point back and forth in a lane. A positive `direction` leads towards 0. `distance`
// is divided by the lane's depth, even if the coordinate is x. In a lane without depth the point doesn't move.
inline void MoveBackAndForth(float& coordinate, float& direction, float distance, float depth) {
    if (depth <= 0) return;
    coordinate = std::clamp(coordinate - direction * distance / depth, 0.0f, 1.0f);
    const bool isAtEnd = direction > 0 ? coordinate <= 0 : coordinate >= 1;
    if (isAtEnd) direction = -direction;
}

// Cuts a line to a lane: moves `a` to the lane's near edge and `b` to its far edge, or keeps the depth of an end if the
// line doesn't cross the edge. Heights don't change, and x is clamped to the lane's sides. `near` and `far` are
// opposite corners of the lane, as (x, depth). Their x must have opposite signs.
inline void CutToLane(Vector3& a, Vector3& b, Vector2 near, Vector2 far) {
    const auto cutAtDepth = [&, sides = std::minmax({near.x, far.x})](Vector3 end, float depth) {
        constexpr float stretch = 100000;  // extends the lane's edge, to find crossings beside the lane, too
        Vector3 at;
        if (!Utility::LineLineIntersection(at, a, b, {near.x * stretch, 0, depth}, {far.x * stretch, 0, depth}))
            at = end;
        return Vector3(std::clamp(at.x, sides.first, sides.second), end.y, at.z);
    };
    const Vector3 nearPoint = cutAtDepth(a, near.y), farPoint = cutAtDepth(b, far.y);
    a = nearPoint;
    b = farPoint;
}

// Returns the distance from the arena's middle to each team's lane. `remaining`: seconds left in the battle.
inline float LaneDistance(const std::vector<NORQ::ReferenceTable::CRefBattleArea>& rows, float remaining) {
    return FindStep(rows, remaining).Blend(&NORQ::ReferenceTable::CRefBattleArea::Distance);
}

}  // namespace Quelto::Vehicle
