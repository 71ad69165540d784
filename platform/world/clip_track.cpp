#include "world/clip_track.h"

#include "core/log.h"
#include "world/notation.h"

// -- reading
namespace {
struct Place {  // what a line of the file speaks of
    int indent = 0;
    std::vector<std::string> path;
    const Type* part = nullptr;
    bool isBroken = true;
};

ClipTrack Target(const Place& place, std::string_view name) {
    ClipTrack track;
    track.path = place.path;
    track.target.part = place.part;
    size_t dot = name.find('.');
    std::string_view rest = dot == name.npos ? std::string_view() : name.substr(dot + 1);
    const Type* type = nullptr;

    struct Own {
        std::string_view name;
        ClipTarget::Kind kind;
        const Type& (*type)();
    };
    static const Own s_own[] = {
        {"active", ClipTarget::Active, TypeOf<bool>},      {"tag", ClipTarget::Tag, TypeOf<std::string>},
        {"layer", ClipTarget::Layer, TypeOf<std::string>}, {"position", ClipTarget::Position, TypeOf<Vector3>},
        {"angles", ClipTarget::Angles, TypeOf<Vector3>},   {"rotation", ClipTarget::Rotation, TypeOf<Quaternion>},
        {"scale", ClipTarget::Scale, TypeOf<Vector3>},     {"enabled", ClipTarget::Enabled, TypeOf<bool>},
    };
    for (const Own& one : s_own)
        if (one.name == name.substr(0, dot) && (one.kind == ClipTarget::Enabled) == bool(place.part)) {
            track.target.kind = one.kind;
            type = &one.type();
        }
    if (!type) {
        if (!place.part) throw Mistake{"objects have no field " + std::string(name)};
        type = &place.part->Ready();
        for (rest = name; !rest.empty() && type->kind == EKind::Record;) {
            dot = rest.find('.');
            auto field = std::find_if(type->fields.begin(), type->fields.end(),
                                      [&](const Field& one) { return one.name == rest.substr(0, dot); });
            if (field == type->fields.end())
                throw Mistake{"there is no field " + std::string(name) + " in " + place.part->name};
            track.target.offset += field->offset;
            type = &field->type->Ready();
            rest = dot == rest.npos ? std::string_view() : rest.substr(dot + 1);
        }
    }
    track.target.type = type;
    if (type->kind == EKind::Vector) {
        track.width = int(type->size / sizeof(float));
        if (!rest.empty()) {  // one of its numbers
            float numbers[4];
            Variable one = Variable{type, numbers}.Find(rest);
            if (!one || track.target.kind == ClipTarget::Rotation) throw Mistake{"there is no " + std::string(name)};
            track.first = int(static_cast<float*>(one.data) - numbers);
            track.width = 1;
        }
    } else if (type->kind == EKind::Float) {
        track.width = 1;
    } else if (type->kind != EKind::Truth && type->kind != EKind::Integer && type->kind != EKind::Enumeration &&
               type->kind != EKind::Text) {
        throw Mistake{"no clip can drive " + std::string(name)};
    }
    return track;
}

void ReadKeys(Notation& text, ClipTrack& track) {
    const Type& type = *track.target.type;
    track.ease = text.Keys([&](float time) {
        if (!track.times.empty() && time < track.times.back()) throw Mistake{"keys stand in the order of their times"};
        track.times.push_back(time);
        if (track.target.kind == ClipTarget::Layer) {
            std::string name = text.Text();
            track.steps.emplace_back(FindLayer(name));
            if (track.steps.back() == Value(-1)) throw Mistake{"there is no layer " + name};
        } else if (type.kind == EKind::Text) {
            track.steps.emplace_back(text.Text());
        } else if (track.width == 0) {
            std::int64_t place = 0;
            text.Read({&type, &place}, {});
            track.steps.push_back(Variable{&type, &place}.Get());
        } else {
            float numbers[4] = {};
            text.Read({track.width == 1 ? &TypeOf<float>() : &type, numbers}, {});
            track.values.insert(track.values.end(), numbers, numbers + track.width);
        }
    });
    if (track.times.empty()) throw Mistake{"a curve needs a key"};
    track.Finish();
}
}  // namespace

std::unique_ptr<Clip> ReadClip(std::string name, std::string_view source) {
    auto clip = std::make_unique<Clip>();
    clip->name = std::move(name);
    auto complain = [&](int line, std::string what) {
        std::string file = clip->name + ".clip";
        Log(ELog::Error, file + ":" + std::to_string(line) + ": " + what);
        clip->findings.push_back({true, std::move(file), line, std::move(what)});
    };
    std::vector<Place> open;
    bool hasLength = false;
    int eventLine = 0;
    for (const NotationLine& line : ReadLines(source)) try {
            while (!open.empty() && open.back().indent >= line.indent) open.pop_back();
            bool isTop = open.empty();
            Place place = isTop ? Place{} : open.back();
            place.indent = line.indent;
            open.push_back(place);
            if (!isTop && place.isBroken) continue;  // what it belongs to is reported
            Notation text(line.text);
            if (line.isObject) {
                text.Need('-');
                for (std::string& one : text.Path())
                    if (one != ".") place.path.push_back(std::move(one));
                place.part = nullptr;
            } else if (!line.isFields) {
                std::string part = text.Name();
                if (isTop) throw Mistake{"this belongs to no object"};
                place.part = Type::Find(part);
                if (!place.part) throw Mistake{"there is no component " + part};
            }
            place.isBroken = false;
            open.back() = place;
            while (text.Peek()) {
                std::string field = text.Name();
                text.Need('=');
                if (isTop && line.isFields) {
                    if (field == "length")
                        hasLength = true, text.Read(VariableOf(clip->length), {});
                    else if (field == "isLooping")
                        text.Read(VariableOf(clip->isLooping), {});
                    else if (field == "events")
                        eventLine = line.number, text.Read(VariableOf(clip->events), {});
                    else
                        throw Mistake{"clips have no field " + field};
                    continue;
                }
                ClipTrack track = Target(place, field);
                ReadKeys(text, track);
                clip->tracks.push_back(std::move(track));
            }
        } catch (const Mistake& mistake) {
            complain(line.number, mistake.text);
        }
    if (!hasLength)
        for (const ClipTrack& track : clip->tracks) clip->length = std::max(clip->length, track.times.back());
    std::stable_sort(clip->events.begin(), clip->events.end(),
                     [](const ClipEvent& a, const ClipEvent& b) { return a.time < b.time; });
    if (!clip->events.empty() && (clip->events.back().time > clip->length || clip->events[0].time < 0))
        complain(eventLine, "an event lies outside the clip's length");
    return clip;
}

[[maybe_unused]] static const bool s_reader = [] {
    AddReader("clip", TypeOf<Clip>(),
              [](ByteView content) { return ReadClip(std::string(LoadingName()), ToText(content)); });
    return true;
}();

Clip::Clip() = default;
Clip::Clip(const Clip&) = default;
Clip::~Clip() = default;

// -- curves
void ClipTrack::Finish() {
    size_t keys = times.size(), n = size_t(width);
    if (target.kind == ClipTarget::Rotation)
        for (size_t i = n; i < values.size(); i += n) {  // q and -q are one rotation: the short way is wanted
            float along = 0;
            for (size_t c = 0; c < n; ++c) along += values[i + c] * values[i + c - n];
            for (size_t c = 0; along < 0 && c < n; ++c) values[i + c] = -values[i + c];
        }
    if (ease != EEase::Smooth) return;
    slopes.assign(values.size(), 0);
    for (size_t key = 1; key + 1 < keys; ++key)
        for (size_t c = 0; c < n; ++c) {
            size_t i = key * n + c;
            float before = (values[i] - values[i - n]) / (times[key] - times[key - 1]);
            float after = (values[i + n] - values[i]) / (times[key + 1] - times[key]);
            if (before * after > 0 && std::isfinite(before) && std::isfinite(after))
                slopes[i] = 2 * before * after / (before + after);
        }
}

size_t ClipTrack::KeyAt(float time) const {
    auto after = std::upper_bound(times.begin(), times.end(), time);
    return after == times.begin() ? 0 : size_t(after - times.begin()) - 1;
}

void ClipTrack::At(float time, float* out) const {
    size_t key = KeyAt(time), n = size_t(width);
    const float* a = &values[key * n];
    if (time <= times[0] || key + 1 == times.size() || ease == EEase::Step) {
        std::copy(a, a + n, out);
        return;
    }
    const float* b = a + n;
    float span = times[key + 1] - times[key], t = (time - times[key]) / span;
    if (ease == EEase::Smooth) {
        const float *from = &slopes[key * n], *to = from + n;
        float t2 = t * t, t3 = t2 * t;
        for (size_t c = 0; c < n; ++c)
            out[c] = (2 * t3 - 3 * t2 + 1) * a[c] + (3 * t2 - 2 * t3) * b[c] +
                     span * ((t3 - 2 * t2 + t) * from[c] + (t3 - t2) * to[c]);
    } else if (target.kind == ClipTarget::Rotation) {
        Quaternion q = Lerp(Quaternion(a[3], a[0], a[1], a[2]), Quaternion(b[3], b[0], b[1], b[2]), t);
        out[0] = q.x, out[1] = q.y, out[2] = q.z, out[3] = q.w;
    } else {
        for (size_t c = 0; c < n; ++c) out[c] = a[c] + (b[c] - a[c]) * t;
    }
}

// -- mixing
std::vector<int> ClipMixer::Bind(Object& host, const Clip& clip, const Ref<Object>& only) {
    std::vector<int> out;
    out.reserve(clip.tracks.size());
    size_t next = 0;  // clips of one player mostly drive the same fields in the same order
    for (const ClipTrack& track : clip.tracks) {
        Ref<Object> object = &host;
        for (const std::string& name : track.path)
            if (object) object = object->Find(name);
        Ref<Component> part = object && track.target.part ? object->First(*track.target.part) : nullptr;
        bool isThere = object && (part || !track.target.part);
        if (isThere && only) {
            const Object* above = &*object;
            while (above && above != &*only) above = above->Owner();
            isThere = above;
        }
        if (!isThere) {
            out.push_back(-1);
            continue;
        }
        size_t at = next, tried = 0;
        for (; tried < m_slots.size(); ++tried, ++at) {
            if (at >= m_slots.size()) at = 0;
            const Slot& slot = m_slots[at];
            if (slot.object == object && slot.part == part && slot.target.kind == track.target.kind &&
                slot.target.offset == track.target.offset)
                break;
        }
        if (tried == m_slots.size()) {
            at = m_slots.size();
            m_slots.emplace_back();
            m_slots[at].object = object;
            m_slots[at].part = part;
            m_slots[at].target = track.target;
            if (track.target.kind == ClipTarget::Angles) m_slots[at].angles = object->LocalAngles();
        }
        out.push_back(int(at));
        next = at + 1;
    }
    return out;
}

void ClipMixer::Add(Slot& slot, const ClipTrack& track, const Voice& voice) {
    float numbers[4];
    if (track.width) track.At(voice.time, numbers);
    for (int i = 0; i < std::max(track.width, 1); ++i) {
        int at = track.first + i;
        float share = std::min(slot.sum[at], 1.f) * slot.rest[at] * voice.weight / slot.sum[at];
        if (!track.width) {
            if (share > slot.largest) slot.largest = share, slot.step = &track.steps[track.KeyAt(voice.time)];
            continue;
        }
        if (i == 0 && slot.target.kind == ClipTarget::Rotation) {
            float along = 0;
            for (int c = 0; c < 4; ++c) along += slot.value[c] * numbers[c];
            for (int c = 0; along < 0 && c < 4; ++c) numbers[c] = -numbers[c];
        }
        slot.value[at] += numbers[i] * share;
        slot.total[at] += share;
    }
}

bool ClipMixer::IsShown(const Slot& slot) {  // the object has the step's value already
    switch (slot.target.kind) {
        case ClipTarget::Active: return slot.object->IsActiveSelf() == *slot.step->If<bool>();
        case ClipTarget::Enabled: return slot.part->IsEnabled() == *slot.step->If<bool>();
        default: return false;
    }
}

void ClipMixer::Write(std::vector<Voice> voices) {
    std::erase_if(voices, [](const Voice& one) { return !(one.weight > 0); });
    std::stable_sort(voices.begin(), voices.end(), [](const Voice& a, const Voice& b) { return a.layer > b.layer; });
    auto each = [&](size_t from, size_t to, auto&& visit) {
        for (size_t v = from; v < to; ++v)
            for (size_t i = 0; i < voices[v].slots->size(); ++i)
                if (int at = (*voices[v].slots)[i]; at >= 0)
                    visit(m_slots[size_t(at)], voices[v].clip->tracks[i], voices[v]);
    };
    for (Slot& slot : m_slots) {
        slot.isUsed = false;
        slot.largest = 0;
        for (int i = 0; i < 4; ++i) slot.rest[i] = 1, slot.sum[i] = slot.total[i] = slot.value[i] = 0;
    }
    // The highest layer takes its weight, the next one the same share of what it leaves.
    for (size_t from = 0, to; from < voices.size(); from = to) {
        for (to = from + 1; to < voices.size() && voices[to].layer == voices[from].layer;) ++to;
        each(from, to, [](Slot& slot, const ClipTrack& track, const Voice& voice) {
            slot.isUsed = true;
            for (int i = 0; i < std::max(track.width, 1); ++i) slot.sum[track.first + i] += voice.weight;
        });
        each(from, to, [&](Slot& slot, const ClipTrack& track, const Voice& voice) { Add(slot, track, voice); });
        each(from, to, [](Slot& slot, const ClipTrack&, const Voice&) {
            for (int i = 0; i < 4; ++i) slot.rest[i] *= 1 - std::min(std::exchange(slot.sum[i], 0.f), 1.f);
        });
    }

    std::vector<Ref<Component>> changed;
    std::vector<std::pair<Slot, Value>> later;  // their hooks may change what plays here
    for (Slot& slot : m_slots) {
        if (!slot.isUsed || !slot.object || (slot.target.part && !slot.part)) continue;
        bool isNew = false;
        if (slot.step && slot.target.kind != ClipTarget::Field) {
            if (!IsShown(slot)) later.emplace_back(slot, *slot.step);
        } else if (slot.step) {
            Variable field{slot.target.type, reinterpret_cast<char*>(&*slot.part) + slot.target.offset};
            isNew = !(field.Get() == *slot.step) && field.Set(*slot.step);
        } else {
            isNew = WriteNumbers(slot);
        }
        slot.step = nullptr;
        if (isNew && std::find(changed.begin(), changed.end(), slot.part) == changed.end())
            changed.push_back(slot.part);
    }
    for (Ref<Component>& one : changed)
        if (one) Guard([&] { one->Changed(); });
    for (auto& [slot, value] : later) {
        if (!slot.object || (slot.target.part && !slot.part)) continue;
        switch (slot.target.kind) {
            case ClipTarget::Active: slot.object->SetActive(*value.If<bool>()); break;
            case ClipTarget::Enabled: slot.part->SetEnabled(*value.If<bool>()); break;
            case ClipTarget::Tag: slot.object->tag = *value.If<std::string>(); break;
            default: slot.object->SetLayer(int(*value.If<std::int64_t>()));
        }
    }
}

bool ClipMixer::WriteNumbers(Slot& slot) {
    float numbers[4];
    for (int i = 0; i < 4; ++i) numbers[i] = slot.total[i] > 0 ? slot.value[i] / slot.total[i] : 0;
    auto mix = [&](Vector3 now) {
        for (int i = 0; i < 3; ++i)
            if (slot.total[i] > 0) now[i] = numbers[i];
        return now;
    };
    Object& object = *slot.object;
    switch (slot.target.kind) {
        case ClipTarget::Position: object.SetLocalPosition(mix(object.LocalPosition())); return false;
        case ClipTarget::Scale: object.SetLocalScale(mix(object.LocalScale())); return false;
        case ClipTarget::Angles: object.SetLocalAngles(slot.angles = mix(slot.angles)); return false;
        case ClipTarget::Rotation:
            object.SetLocalRotation(Quaternion(numbers[3], numbers[0], numbers[1], numbers[2]));
            return false;
        default: break;
    }
    void* field = reinterpret_cast<char*>(&*slot.part) + slot.target.offset;
    if (slot.target.type->size == sizeof(double) && slot.target.type->kind == EKind::Float)
        return std::exchange(*static_cast<double*>(field), double(numbers[0])) != double(numbers[0]);
    bool isNew = false;
    for (size_t i = 0; i < slot.target.type->size / sizeof(float); ++i)
        if (slot.total[i] > 0) isNew |= std::exchange(static_cast<float*>(field)[i], numbers[i]) != numbers[i];
    return isNew;
}
