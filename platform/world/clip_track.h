// The curves of clips, and how those that play together are mixed and written.
#pragma once
#include <span>

#include "world/clip.h"
#include "world/object.h"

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

class ClipMixer {  // one for each player
public:
    struct Voice {  // a state that plays
        const Clip* clip;
        const std::vector<int>* slots;
        float time, weight;
        int layer;
    };
    // Finds the fields that a clip drives: a place for each of its tracks, or -1.
    std::vector<int> Bind(Object& host, const Clip& clip, const Ref<Object>& only);
    void Write(std::vector<Voice> voices);  // last come the hooks and calls of `Changed` that this leads to
    void Forget() { m_slots.clear(); }

private:
    struct Slot {
        Ref<Object> object;
        Ref<Component> part;
        ClipTarget target;
        Vector3 angles;  // turned to when it was found, for the axes that no clip drives
        float sum[4] = {}, rest[4] = {}, total[4] = {}, value[4] = {};
        float largest = 0;
        const Value* step = nullptr;
        bool isUsed = false;
    };
    void Add(Slot& slot, const ClipTrack& track, const Voice& voice);
    static bool IsShown(const Slot& slot);
    static bool WriteNumbers(Slot& slot);  // whether a component's field changed
    std::vector<Slot> m_slots;
};
