// How clips that play together are mixed and written.
#pragma once
#include <span>

#include "world/clip_track.h"
#include "world/object.h"

class ClipMixer {  // one for each player
public:
    struct Voice {  // a state that plays
        const Clip* clip;
        const std::vector<int>* slots;
        float time, weight;
        int layer;
    };
    // Finds the fields that a clip drives: a slot's index for each of its tracks, or -1.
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
        bool IsThere() const { return object && (part || !target.part); }
    };
    size_t SlotOf(Slot wanted, size_t next);  // that of the same field, or a new one; `next`: where to look first
    void MixLayer(std::span<const Voice> voices);
    static void Add(Slot& slot, const ClipTrack& track, const Voice& voice);
    void WriteSlots();
    static bool IsShown(const Slot& slot, const Value& value);
    static bool WriteStep(Slot& slot, const Value& value);  // whether a component's field changed
    static bool WriteNumbers(Slot& slot);                   // the same
    static void Switch(Slot& slot, const Value& value);     // what an object has itself, with its hooks
    std::vector<Slot> m_slots;
};
