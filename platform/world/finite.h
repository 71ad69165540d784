// Replaces field values that are not finite by the last finite one, and logs this once per component.
#pragma once
#include <cmath>

#include "core/maths.h"

inline bool IsFinite(Vector3 v) { return std::isfinite(v.x + v.y + v.z); }

class Component;
void ReportNotFinite(const Component& component, bool& isReported);

template <class T>
void EnsureFinite(const Component& component, T& field, T& lastFiniteValue, bool& isReported) {
    if (std::isfinite(glm::dot(field, T(1)))) {
        lastFiniteValue = field;
        return;
    }
    field = lastFiniteValue;
    ReportNotFinite(component, isReported);
}
