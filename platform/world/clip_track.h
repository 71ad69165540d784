// The curves of clips.
#pragma once
#include "world/clip.h"

struct ClipTarget {  // a field of an object or component
    enum Kind : std::uint8_t { Active, Tag, Layer, Position, Angles, Rotation, Scale, Enabled, Field };
    const Type* part = nullptr;  // the component's class; none: the object's own field
    Kind kind = Field;
    const Type* type = nullptr;  // of the field
    size_t offset = 0;           // in its component
    bool operator==(const ClipTarget&) const = default;
};

struct ClipTrack {                  // drives one field, or one number of it
    std::vector<std::string> path;  // from the player's object
    ClipTarget target;
    int first = 0, width = 0;  // which of the field's numbers; width 0: it changes in steps
    EEase ease = EEase::Linear;
    std::vector<float> times, values, slopes;  // the latter two: `width` numbers a key
    std::vector<Value> steps;                  // in their place

    size_t KeyAt(float time) const;  // the last one reached, or the first
    void At(float time, float* out) const;
    void Finish();  // after its last key
};
