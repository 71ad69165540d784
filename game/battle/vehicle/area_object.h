// A vehicle's footprint. The local player's vehicle usually moves aside if its footprint overlaps with a teammate's.
#pragma once
#include "core/maths.h"
#include "world/component.h"

class AreaObject : public Component {
public:
    Color debugColor{0.3215686f, 0.2039216f, 0.8078432f, 0.509804f};
    Vector3 offset, size{60, 0, 50};  // offset: from the object to the footprint's centre, not rotated with the object
    bool isGizmos = false;
    FIELDS(debugColor, offset, size, isGizmos)

    Vector3 Pos() const;
    bool Intersection(const AreaObject& other) const;  // true if they overlap or touch, seen from above
    void SetRange(float range) { size = {range, 0, range}; }
};
