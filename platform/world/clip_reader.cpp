// Reads clips from their text.
#include <algorithm>

#include "core/log.h"
#include "world/clip_track.h"
#include "world/notation.h"
#include "world/object.h"

namespace {
struct Subject {  // the object or component that a line belongs to
    int indent = 0;
    std::vector<std::string> path;
    const Type* part = nullptr;
    // Starts as true, so that an entry counts as faulty until ReadLine has read its object or
    // component.
    bool hasError = true;
};

// Chooses which numbers of its field a curve changes: all, or the one that `rest` names, such as "x". Texts, integers
// and the like change in steps.
void ChooseNumbers(ClipTrack& track, std::string_view rest, std::string_view name) {
    // The width stays 0 for kinds that change in steps. For `position.y`, Find returns the second
    // float of `numbers`, so the difference of the pointers gives first = 1, with width 1. A
    // rotation can't be split, because Add and Finish compare its four numbers together.
    const Type& type = *track.target.type;
    if (type.kind == ETypeKind::Vector) {
        track.width = int(type.size / sizeof(float));
        if (!rest.empty()) {  // names one of the vector's numbers
            float numbers[4];
            Variable number = Variable{&type, numbers}.Find(rest);
            if (!number || track.target.kind == ClipTarget::Rotation)
                throw ParseError{"there is no " + std::string(name)};
            track.first = int(static_cast<float*>(number.data) - numbers);
            track.width = 1;
        }
    } else if (type.kind == ETypeKind::Float) {
        track.width = 1;
    } else if (type.kind != ETypeKind::Bool && type.kind != ETypeKind::Integer && type.kind != ETypeKind::Enumeration &&
               type.kind != ETypeKind::Text) {
        throw ParseError{"clips cannot change " + std::string(name)};
    }
}

// Looks for a built-in property first, then for a field of the component. What remains of the name
// after that, such as `x`, goes to ChooseNumbers.
ClipTrack TrackFor(const Subject& subject, std::string_view name) {
    ClipTrack track;
    track.path = subject.path;
    track.target.part = subject.part;
    size_t dot = name.find('.');
    std::string_view rest = dot == name.npos ? std::string_view() : name.substr(dot + 1);
    const Type* type = nullptr;

    struct Property {
        std::string_view name;
        ClipTarget::Kind kind;
        const Type& (*type)();
    };
    // A clip's text gives a layer by name, hence the text type here, but ReadKeys stores its
    // number.
    static const Property s_properties[] = {
        {"active", ClipTarget::Active, TypeOf<bool>},      {"tag", ClipTarget::Tag, TypeOf<std::string>},
        {"layer", ClipTarget::Layer, TypeOf<std::string>}, {"position", ClipTarget::Position, TypeOf<Vector3>},
        {"angles", ClipTarget::Angles, TypeOf<Vector3>},   {"rotation", ClipTarget::Rotation, TypeOf<Quaternion>},
        {"scale", ClipTarget::Scale, TypeOf<Vector3>},     {"enabled", ClipTarget::Enabled, TypeOf<bool>},
    };
    // `enabled` matches only for components and the others only for objects. So a component's own
    // field called `position` isn't taken for the object's position.
    for (const Property& property : s_properties)
        if (property.name == name.substr(0, dot) && (property.kind == ClipTarget::Enabled) == bool(subject.part)) {
            track.target.kind = property.kind;
            type = &property.type();
        }
    if (!type) {
        if (!subject.part) throw ParseError{"objects have no field " + std::string(name)};
        type = &subject.part->Ready();
        // Goes down through nested records and adds up the offsets: a record at offset 64 with the
        // field at 8 inside it gives 72. The loop stops at the first type that isn't a record and
        // leaves the name of a vector's number, if there is one, in `rest`.
        for (rest = name; !rest.empty() && type->kind == ETypeKind::Record;) {
            dot = rest.find('.');
            auto field = std::find_if(type->fields.begin(), type->fields.end(),
                                      [&](const Field& member) { return member.name == rest.substr(0, dot); });
            if (field == type->fields.end())
                throw ParseError{"there is no field " + std::string(name) + " in " + subject.part->name};
            track.target.offset += field->offset;
            type = &field->type->Ready();
            rest = dot == rest.npos ? std::string_view() : rest.substr(dot + 1);
        }
    }
    track.target.type = type;
    ChooseNumbers(track, rest, name);
    return track;
}

void ReadKeys(Notation& text, ClipTrack& track) {
    const Type& type = *track.target.type;
    track.ease = text.ReadKeyList([&](float time) {
        // Equal times are allowed and make a jump: from that time on, KeyAt picks the later key.
        if (!track.times.empty() && time < track.times.back()) throw ParseError{"keys must be sorted by time"};
        track.times.push_back(time);
        // Tested before the text kind, because a layer's type is text as well.
        if (track.target.kind == ClipTarget::Layer) {
            std::string name = text.ReadText();
            track.stepValues.emplace_back(LayerNumber(name));
            if (track.stepValues.back() == Value(-1)) throw ParseError{"there is no layer " + name};
        } else if (type.kind == ETypeKind::Text) {
            track.stepValues.emplace_back(text.ReadText());
        } else if (track.width == 0) {
            // Bools, integers and enumerations share this zeroed storage. It is read through the
            // field's own type, and Get turns it into a Value.
            std::int64_t number = 0;
            text.Read({&type, &number}, {});
            track.stepValues.push_back(Variable{&type, &number}.Get());
        } else {
            // A single number is read as a float even if the field is a double or a vector, as a
            // track keeps its numbers as floats.
            float numbers[4] = {};
            text.Read({track.width == 1 ? &TypeOf<float>() : &type, numbers}, {});
            track.values.insert(track.values.end(), numbers, numbers + track.width);
        }
    });
    // ValuesAt and the computed length of the clip use the first or last key without checking that
    // there is one.
    if (track.times.empty()) throw ParseError{"a curve needs a key"};
    // Comes after the ease is known, since Finish computes slopes only for smooth curves.
    track.Finish();
}

// Serves for one clip: Read hands m_clip over and leaves it null.
class ClipReader {
public:
    explicit ClipReader(std::string name) { m_clip->name = std::move(name); }

    // A ParseError ends its line but not the clip: it is logged, kept in the findings, and reading
    // goes on with the next line.
    std::unique_ptr<Clip> Read(std::string_view source) {
        for (const NotationLine& line : ReadLines(source)) try {
                ReadLine(line);
            } catch (const ParseError& error) {
                AddError(line.number, error.what());
            }
        // Without a length of its own, the clip lasts at least until the latest key of its tracks.
        if (!m_hasLength)
            for (const ClipTrack& track : m_clip->tracks) m_clip->length = std::max(m_clip->length, track.times.back());
        auto& events = m_clip->events;
        // Stable, so that events at the same time stay in the order in which they were written.
        // Once they are sorted, testing the first and the last is enough to check them all.
        std::ranges::stable_sort(events, {}, &ClipEvent::time);
        if (!events.empty() && (events.back().time > m_clip->length || events[0].time < 0))
            AddError(m_eventLine, "an event is outside the clip's length");
        return std::move(m_clip);
    }

private:
    // m_openSubjects works as a stack of indents. After lines indented by 0, 2 and 4, another line
    // at 2 removes the entries of 4 and 2, and the one at 0 becomes its parent.
    void ReadLine(const NotationLine& line) {
        while (!m_openSubjects.empty() && m_openSubjects.back().indent >= line.indent) m_openSubjects.pop_back();
        const bool isTopLevel = m_openSubjects.empty();
        Subject subject = isTopLevel ? Subject{} : m_openSubjects.back();
        const bool hasParentError = !isTopLevel && subject.hasError;
        subject.indent = line.indent;
        subject.hasError = true;
        // Pushed before anything is parsed: if reading the object or component throws, this entry
        // stays marked, and the lines inside it are skipped without further messages.
        m_openSubjects.push_back(subject);
        if (hasParentError) return;  // the line that contains this one has an error, which was logged
        Notation text(line.text);
        if (line.isObject)
            ReadObject(text, subject);
        else if (!line.hasOnlyFields)
            ReadPart(text, subject, isTopLevel);
        subject.hasError = false;
        // Stored before the fields are read, so a bad curve doesn't silence the lines inside this
        // one. It only ends the reading of its own line.
        m_openSubjects.back() = subject;
        while (text.Peek()) {
            const std::string field = text.ReadName();
            text.Expect('=');
            if (isTopLevel && line.hasOnlyFields)
                ReadClipField(text, field, line.number);
            else
                ReadTrack(text, subject, field);
        }
    }

    // Appends to the path copied from the parent line, so nested lines build one path from the
    // ClipPlayer's object down. A `.` adds nothing and stands for the parent's object.
    static void ReadObject(Notation& text, Subject& subject) {
        text.Expect('-');
        for (std::string& name : text.ReadPath())
            if (name != ".") subject.path.push_back(std::move(name));
        // The parent line may have named a component, which doesn't apply to this object.
        subject.part = nullptr;
    }

    static void ReadPart(Notation& text, Subject& subject, bool isTopLevel) {
        const std::string name = text.ReadName();
        if (isTopLevel) throw ParseError{"this line needs an object above it"};
        subject.part = Type::Find(name);
        if (!subject.part) throw ParseError{"there is no component " + name};
    }

    void ReadClipField(Notation& text, const std::string& field, int line) {  // the clip's own fields
        if (field == "length") {
            m_hasLength = true;
            text.Read(VariableOf(m_clip->length), {});
        } else if (field == "isLooping") {
            text.Read(VariableOf(m_clip->isLooping), {});
        } else if (field == "events") {
            // Kept for Read, which can check the events only when the length is known, after the
            // last line.
            m_eventLine = line;
            text.Read(VariableOf(m_clip->events), {});
        } else {
            throw ParseError{"clips have no field " + field};
        }
    }

    // The track joins the clip only when its keys have been read in full, so an error leaves no
    // partial curve behind.
    void ReadTrack(Notation& text, const Subject& subject, const std::string& field) {
        ClipTrack track = TrackFor(subject, field);
        ReadKeys(text, track);
        m_clip->tracks.push_back(std::move(track));
    }

    // Logs a message such as `walk.clip:12: a curve needs a key`, before the file name and text
    // are moved into the findings.
    void AddError(int line, std::string text) {
        std::string file = m_clip->name + ".clip";
        Log(ELog::Error, file + ":" + std::to_string(line) + ": " + text);
        m_clip->findings.push_back({true, std::move(file), line, std::move(text)});
    }

    std::unique_ptr<Clip> m_clip = std::make_unique<Clip>();
    std::vector<Subject> m_openSubjects;  // the current line and those that contain it
    bool m_hasLength = false;
    int m_eventLine = 0;
};
}  // namespace

// Returns a clip even if lines had errors, so callers that care must look at its findings.
std::unique_ptr<Clip> ReadClip(std::string name, std::string_view source) {
    return ClipReader(std::move(name)).Read(source);
}

// The constant exists for its initialiser, which registers the reader when the program starts. The
// clip is named after the asset being loaded.
[[maybe_unused]] static const bool s_isReaderAdded = [] {
    AddReader("clip", TypeOf<Clip>(),
              [](ByteView content) { return ReadClip(std::string(LoadingAssetName()), ToText(content)); });
    return true;
}();
