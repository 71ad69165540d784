// What all lanes have in common: how they come nearer while a battle's time runs out, how a point wanders in them, and
// how they bound a line.
#pragma once
#include <algorithm>
#include <cmath>
#include <vector>

#include "game/refdata/arena_rows.h"
#include "game/rules/geometry.h"

namespace Quelto::Vehicle {

// The row of a step table that applies at a time, and how far it has come from the one before it.
template <class Row>
struct ActiveStep {
    const Row *from = nullptr, *row = nullptr;
    float share = 0;
    float Blend(float Row::*field) const { return std::lerp(from->*field, row->*field, share); }
};
// A row has Begin() and End(), in remaining seconds, and IsSliding(). Where none applies, the first one does.
template <class Row>
ActiveStep<Row> FindStep(const std::vector<Row>& steps, float remaining) {
    const float time = std::max(remaining, 0.0f);
    size_t at = 0;
    while (at < steps.size() && !(steps[at].End() <= time && time < steps[at].Begin())) ++at;
    if (at == steps.size() || at == 0 || !steps[at].IsSliding()) {
        const Row& still = steps[at == steps.size() ? 0 : at];
        return {&still, &still, 0};
    }
    const Row& row = steps[at];
    return {&steps[at - 1], &row, 1 - (time - row.End()) / (row.Begin() - row.End())};
}

// One coordinate (0 to 1) of the point that wanders in a lane: it turns round at both ends. The depth sets the pace
// both ways; in a lane without any, the point stays.
inline void Wander(float& rate, float& direction, float way, float depth) {
    if (depth <= 0) return;
    rate = std::clamp(rate - direction * way / depth, 0.0f, 1.0f);
    const bool isAtEnd = direction > 0 ? rate <= 0 : rate >= 1;
    if (isAtEnd) direction = -direction;
}

// Moves the ends of a line to where it crosses a lane's edges: a to the near one, b to the far one. An end whose edge
// it doesn't cross keeps its depth; neither leaves the sides. Heights stay. `near` and `far` hold a side and an edge's
// depth.
inline void CutToLane(Vector3& a, Vector3& b, Vector2 near, Vector2 far) {
    const auto cut = [&, sides = std::minmax({near.x, far.x})](Vector3 end, float depth) {
        constexpr float farAway = 100000;  // the edges go on beside the lane
        Vector3 at;
        if (!Utility::LineLineIntersection(at, a, b, {near.x * farAway, 0, depth}, {far.x * farAway, 0, depth}))
            at = end;
        return Vector3(std::clamp(at.x, sides.first, sides.second), end.y, at.z);
    };
    const Vector3 onNear = cut(a, near.y), onFar = cut(b, far.y);
    a = onNear;
    b = onFar;
}

// From the middle to each side's lane.
inline float LaneDistance(const std::vector<NORQ::ReferenceTable::CRefBattleArea>& rows, float remaining) {
    struct Step {
        float begin, end, distance;
        bool isMove;
        float Begin() const { return begin; }
        float End() const { return end; }
        bool IsSliding() const { return isMove; }
    };
    std::vector<Step> steps;
    for (const auto& row : rows)
        steps.push_back({float(row.BeginTime), float(row.EndTime), float(row.Distance), row.IsMove != 0});
    return FindStep(steps, remaining).Blend(&Step::distance);
}

}  // namespace Quelto::Vehicle
