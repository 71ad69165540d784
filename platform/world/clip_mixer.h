// Mixes the clips that a ClipPlayer plays at the same time, and writes the result to the fields that they change.
#pragma once
#include <span>

#include "world/clip_track.h"
#include "world/object.h"

class ClipMixer {  // each ClipPlayer has one
public:
    struct Input {  // a ClipState that is playing
        const Clip* clip;
        const std::vector<int>* slotIndices;
        float time, weight;
        int layer;
    };
    // Finds the fields that a clip's tracks change. Returns the slot of each, -1 if missing or outside `animatedRoot`.
    std::vector<int> BindTracks(Object& host, const Clip& clip, const Ref<Object>& animatedRoot);
    void Write(std::vector<Input> inputs);  // writes the mixed values, and calls `Changed` and hooks
    void ClearSlots() { m_slots.clear(); }

private:
    struct Slot {
        Ref<Object> object;
        Ref<Component> part;
        ClipTarget target;
        Vector3 angles;  // the angles that were written last; axes that no clip changes keep them
        float layerWeight[4] = {}, freeShare[4] = {}, totalWeight[4] = {}, value[4] = {};
        float maxShare = 0;
        const Value* stepValue = nullptr;
        bool isUsed = false;
        bool Exists() const { return object && (part || !target.part); }
    };
    size_t FindOrAddSlot(Slot wantedSlot, size_t next);  // returns the slot's index; `next`: the index to try first
    void MixLayer(std::span<const Input> inputs);
    static void Add(Slot& slot, const ClipTrack& track, const Input& input);
    void WriteSlots();
    static bool HasValue(const Slot& slot, const Value& value);
    static bool WriteStepValue(Slot& slot, const Value& value);  // true if a component's field changed
    static bool WriteNumbers(Slot& slot);                        // true if a component's field changed
    static void WriteProperty(Slot& slot, const Value& value);   // writes active, tag, layer or enabled; runs hooks
    std::vector<Slot> m_slots;
};
