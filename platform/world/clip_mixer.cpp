/*
 * Blends the curves of several playing clips into one value per animated field, then writes these
 * values to objects and components. BindTracks comes first: it turns each track into an index into
 * m_slots, and the caller passes these indices back in each Input. Write then resets the slots,
 * mixes the inputs layer by layer from the highest down, and stores the results. The slots carry
 * the running sums between these steps, so ClearSlots makes the indices handed out before it
 * invalid.
 */
#include "world/clip_mixer.h"

#include <algorithm>

#include "core/log.h"

// -- binding tracks to fields
static bool IsBelow(const Object& object, const Ref<Object>& ancestor) {  // true for the same object, too
    const Object* at = &object;
    while (at && at != &*ancestor) at = at->ParentPointer();
    return at;
}

// The result has one entry for each track, in the tracks' order, because MixLayer reads both lists
// with the same index. An empty path means `host` itself, and a null `animatedRoot` sets no limit.
std::vector<int> ClipMixer::BindTracks(Object& host, const Clip& clip, const Ref<Object>& animatedRoot) {
    std::vector<int> out;
    out.reserve(clip.tracks.size());
    size_t next = 0;  // slot to try first: a ClipPlayer's clips mostly change the same fields in the same order
    for (const ClipTrack& track : clip.tracks) {
        Slot slot;
        slot.object = &host;
        slot.target = track.target;
        for (const std::string& name : track.path)
            if (slot.object) slot.object = slot.object->Find(name);
        if (slot.object && track.target.part) slot.part = slot.object->First(*track.target.part);
        if (!slot.Exists() || (animatedRoot && !IsBelow(*slot.object, animatedRoot))) {
            out.push_back(-1);
            continue;
        }
        const size_t at = FindOrAddSlot(std::move(slot), next);
        out.push_back(int(at));
        // May be one past the last slot, which the modulo in FindOrAddSlot wraps to 0.
        next = at + 1;
    }
    return out;
}

// Two tracks share a slot if object, component, kind and offset match. The range of numbers isn't
// compared, so curves for position.x and position.y fill different numbers of one slot.
size_t ClipMixer::FindOrAddSlot(Slot wantedSlot, size_t next) {
    for (size_t triedCount = 0; triedCount < m_slots.size(); ++triedCount) {
        const size_t at = (next + triedCount) % m_slots.size();
        const Slot& slot = m_slots[at];
        if (slot.object == wantedSlot.object && slot.part == wantedSlot.part &&
            slot.target.kind == wantedSlot.target.kind && slot.target.offset == wantedSlot.target.offset)
            return at;
    }
    // Read once, when the slot is made. WriteNumbers goes on from this copy instead of asking the
    // object again, since one rotation can be expressed by different angles.
    if (wantedSlot.target.kind == ClipTarget::Angles) wantedSlot.angles = wantedSlot.object->LocalAngles();
    m_slots.push_back(std::move(wantedSlot));
    return m_slots.size() - 1;
}

// -- mixing and writing values
void ClipMixer::Add(Slot& slot, const ClipTrack& track, const Input& input) {
    float numbers[4];
    if (track.width) track.ValuesAt(input.time, numbers);
    for (int i = 0; i < std::max(track.width, 1); ++i) {
        int at = track.first + i;
        // The weights of a layer are scaled down only if their sum exceeds 1. In the highest
        // layer, weights 1 and 3 give shares of 0.25 and 0.75, while 0.2 and 0.2 stay as they are.
        // The sum is above 0 here, because Write drops inputs without a positive weight.
        float share = std::min(slot.layerWeight[at], 1.f) * slot.freeShare[at] * input.weight / slot.layerWeight[at];
        if (!track.width) {
            // Steps can't be blended, so the largest share wins. On a tie the earlier input stays,
            // which is the one of the higher layer if the layers differ.
            if (share > slot.maxShare)
                slot.maxShare = share, slot.stepValue = &track.stepValues[track.KeyAt(input.time)];
            continue;
        }
        // Done once, before number 0 is added. q and -q are the same rotation, yet with equal
        // shares they would add up to zero.
        if (i == 0 && slot.target.kind == ClipTarget::Rotation) {
            float dotProduct = 0;
            for (int c = 0; c < 4; ++c) dotProduct += slot.value[c] * numbers[c];
            for (int c = 0; dotProduct < 0 && c < 4; ++c) numbers[c] = -numbers[c];
        }
        slot.value[at] += numbers[i] * share;
        slot.totalWeight[at] += share;
    }
}

bool ClipMixer::HasValue(const Slot& slot, const Value& value) {  // always false for an object's tag and layer
    switch (slot.target.kind) {
        case ClipTarget::Active: return slot.object->IsActiveSelf() == *value.GetIf<bool>();
        case ClipTarget::Enabled: return slot.part->IsEnabled() == *value.GetIf<bool>();
        default: return false;
    }
}

void ClipMixer::Write(std::vector<Input> inputs) {
    std::erase_if(inputs, [](const Input& input) { return !(input.weight > 0); });
    // Stable, so that inputs of one layer keep the caller's order, which decides ties between step
    // values.
    std::ranges::stable_sort(inputs, std::greater(), &Input::layer);
    for (Slot& slot : m_slots) {
        slot.isUsed = false;
        slot.maxShare = 0;
        for (int i = 0; i < 4; ++i)
            slot.freeShare[i] = 1, slot.layerWeight[i] = slot.totalWeight[i] = slot.value[i] = 0;
    }
    // The highest layer comes first. The weight of each lower one is a share of what the higher ones leave.
    for (auto first = inputs.begin(); first != inputs.end();) {
        const auto layerEnd =
            std::find_if(first, inputs.end(), [&](const Input& input) { return input.layer != first->layer; });
        MixLayer({first, layerEnd});
        first = layerEnd;
    }
    WriteSlots();
}

void ClipMixer::MixLayer(std::span<const Input> inputs) {
    const auto visitTracks = [&](auto&& visit) {
        for (const Input& input : inputs)
            for (size_t i = 0; i < input.slotIndices->size(); ++i)
                if (int at = (*input.slotIndices)[i]; at >= 0) visit(m_slots[size_t(at)], input.clip->tracks[i], input);
    };
    // The weights of the whole layer are summed in a pass of their own, because Add divides by the
    // complete sum.
    visitTracks([](Slot& slot, const ClipTrack& track, const Input& input) {
        slot.isUsed = true;
        for (int i = 0; i < std::max(track.width, 1); ++i) slot.layerWeight[track.first + i] += input.weight;
    });
    visitTracks(Add);
    // A layer of weight 0.4 leaves 0.6, so a weight of 0.5 in the next one counts as 0.3. Setting
    // layerWeight to 0 prepares it for the next layer, and lets further visits to the same slot
    // multiply by 1.
    visitTracks([](Slot& slot, const ClipTrack&, const Input&) {
        for (int i = 0; i < 4; ++i) slot.freeShare[i] *= 1 - std::min(std::exchange(slot.layerWeight[i], 0.f), 1.f);
    });
}

void ClipMixer::WriteSlots() {
    // Each component is told once, after its fields are written. These are references because one
    // component's Changed may destroy another.
    std::vector<Ref<Component>> changedParts;
    std::vector<std::pair<Slot, Value>> delayedValues;  // written last: this can run hooks, which may change the slots
    for (Slot& slot : m_slots) {
        // A slot that no input reached is skipped, so its field keeps the value it has now.
        if (!slot.isUsed || !slot.Exists()) continue;
        const Value* stepValue = std::exchange(slot.stepValue, nullptr);
        if (stepValue && slot.target.kind != ClipTarget::Field) {
            if (!HasValue(slot, *stepValue)) delayedValues.emplace_back(slot, *stepValue);
        } else if (stepValue ? WriteStepValue(slot, *stepValue) : WriteNumbers(slot)) {
            if (std::ranges::find(changedParts, slot.part) == changedParts.end()) changedParts.push_back(slot.part);
        }
    }
    for (Ref<Component>& part : changedParts)
        if (part) LogExceptions([&] { part->Changed(); });
    for (auto& [slot, value] : delayedValues)
        if (slot.Exists()) WriteProperty(slot, value);
}

bool ClipMixer::WriteStepValue(Slot& slot, const Value& value) {
    // The offset counts from the component's address, which works because FirstBase requires
    // Component to be the first base.
    const Variable field{slot.target.type, reinterpret_cast<char*>(&*slot.part) + slot.target.offset};
    return !(field.Get() == value) && field.Set(value);
}

// The reader fixes the type of each value: a bool for active and enabled, text for a tag, and for
// a layer its number, not its name.
void ClipMixer::WriteProperty(Slot& slot, const Value& value) {
    switch (slot.target.kind) {
        case ClipTarget::Active: return slot.object->SetActive(*value.GetIf<bool>());
        case ClipTarget::Enabled: return slot.part->SetEnabled(*value.GetIf<bool>());
        case ClipTarget::Tag: slot.object->tag = *value.GetIf<std::string>(); return;
        default: slot.object->SetLayer(int(*value.GetIf<std::int64_t>()));
    }
}

bool ClipMixer::WriteNumbers(Slot& slot) {
    float numbers[4];
    // Dividing by the total lets a lone clip of weight 0.5 write its full value, (v * 0.5) / 0.5.
    // The field's present value isn't mixed in.
    for (int i = 0; i < 4; ++i) numbers[i] = slot.totalWeight[i] > 0 ? slot.value[i] / slot.totalWeight[i] : 0;
    auto replaceNumbers = [&](Vector3 vector) {
        for (int i = 0; i < 3; ++i)
            if (slot.totalWeight[i] > 0) vector[i] = numbers[i];
        return vector;
    };
    Object& object = *slot.object;
    switch (slot.target.kind) {
        case ClipTarget::Position: object.SetLocalPosition(replaceNumbers(object.LocalPosition())); return false;
        case ClipTarget::Scale: object.SetLocalScale(replaceNumbers(object.LocalScale())); return false;
        case ClipTarget::Angles: object.SetLocalAngles(slot.angles = replaceNumbers(slot.angles)); return false;
        case ClipTarget::Rotation:
            // Slots hold x, y, z, w, but the constructor takes w first.
            object.SetLocalRotation(Quaternion(numbers[3], numbers[0], numbers[1], numbers[2]));
            return false;
        default: break;
    }
    void* field = reinterpret_cast<char*>(&*slot.part) + slot.target.offset;
    if (slot.target.type->size == sizeof(double) && slot.target.type->kind == ETypeKind::Float)
        return std::exchange(*static_cast<double*>(field), double(numbers[0])) != double(numbers[0]);
    bool isChanged = false;
    // The |= evaluates its right side each time. With || the numbers after the first changed one
    // would not be written.
    for (size_t i = 0; i < slot.target.type->size / sizeof(float); ++i)
        if (slot.totalWeight[i] > 0)
            isChanged |= std::exchange(static_cast<float*>(field)[i], numbers[i]) != numbers[i];
    return isChanged;
}
