// A curve of a clip: the field that it changes, and its values over time.
#pragma once
#include "world/clip.h"

struct ClipTarget {  // a field of an object or component
    enum Kind : std::uint8_t { Active, Tag, Layer, Position, Angles, Rotation, Scale, Enabled, Field };
    const Type* part = nullptr;  // the component's class; null for the object's own fields
    Kind kind = Field;
    const Type* type = nullptr;  // the field's type
    size_t offset = 0;           // offset of the field in the component
    bool operator==(const ClipTarget&) const = default;
};

struct ClipTrack {                  // changes one field, or one number of it
    std::vector<std::string> path;  // names of objects, from the ClipPlayer's object down
    ClipTarget target;
    int first = 0, width = 0;  // range of the field's numbers; width 0: it changes in steps
    EEase ease = EEase::Linear;
    std::vector<float> times, values, slopes;  // per key: a time, `width` values, `width` slopes if smooth
    std::vector<Value> stepValues;             // instead of values, if it changes in steps

    size_t KeyAt(float time) const;  // index of the last key up to this time, or 0
    void ValuesAt(float time, float* out) const;
    void Finish();  // call after the last key
};
