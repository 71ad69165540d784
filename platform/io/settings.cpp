/*
 * Keeps the settings of the whole process in one record of sections, guarded by a mutex. The first
 * access loads the shipped file and merges the file of the start option over it; Use replaces the
 * result and Override merges into it. Fill takes one section out under the lock, then walks the
 * fields of the caller's struct and sets each from the value of the same name.
 */
#include "io/settings.h"

#include <algorithm>
#include <mutex>

#include "io/inner.h"
#include "io/json.h"
#include "io/start_option.h"

namespace {
// `isLoaded` and `values` are used only while `mutex` is held.
struct State {
    std::mutex mutex;
    bool isLoaded = false;
    Value values;
};
State& CurrentState() {
    static State& state = *new State;  // never destroyed, because transfers may use it while the program ends
    return state;
}

Value ReadFile(const Path& file) {
    const auto content = Files::Read(file);
    if (!content) throw DataError("There are no settings at " + file.string());
    try {
        return ReadJson(ToText(*content));
    } catch (const DataError& cause) {
        // Puts the path in front of the parser's message, so that the error tells which of the
        // files is ill-formed.
        throw DataError(file.string() + ": " + cause.what());
    }
}

// Sections and the groups in them are merged; everything else is replaced.
void Merge(Value& target, const Value& from) {
    // Merging {"net":{"b":3}} into {"net":{"a":1,"b":2}} gives {"net":{"a":1,"b":3}}. If either
    // side isn't a record, the new value replaces the old one.
    const auto* addedMembers = from.GetIf<Value::Record>();
    auto* targetMembers = std::get_if<Value::Record>(&target.data);
    if (!addedMembers || !targetMembers) {
        target = from;
        return;
    }
    for (const auto& [name, value] : *addedMembers) {
        const auto existingMember = std::find_if(targetMembers->begin(), targetMembers->end(),
                                                 [&, &key = name](auto& member) { return member.first == key; });
        if (existingMember == targetMembers->end())
            targetMembers->emplace_back(name, value);
        else
            Merge(existingMember->second, value);
    }
}

// The caller must hold the mutex. If a file can't be read, the exception leaves the state
// unchanged, and the next access tries again.
void EnsureLoaded(State& state) {
    if (state.isLoaded) return;
    Value values = Value(Value::Record());
    const Path shippedFile = ContentFolder() / "settings.json";
    // The shipped file may be missing, but a file named by the start option must exist, or
    // ReadFile throws.
    if (Files::Exists(shippedFile)) values = ReadFile(shippedFile);
    if (const auto option = StartOption("settings"); option && !option->empty()) Merge(values, ReadFile(*option));
    state.values = std::move(values);
    state.isLoaded = true;
}

Value SectionOf(std::string_view section) {
    std::lock_guard lock(CurrentState().mutex);
    EnsureLoaded(CurrentState());
    return CurrentState().values[section];
}
}  // namespace

void Settings::Use(const Path& file) {
    // Read before the state is touched, so a bad file leaves the current settings in place.
    Value values = ReadFile(file);
    std::lock_guard lock(CurrentState().mutex);
    CurrentState().values = std::move(values);
    CurrentState().isLoaded = true;
}

void Settings::Override(const Value& values) {
    std::lock_guard lock(CurrentState().mutex);
    // Must come before the merge: a later load would replace the values and lose the override.
    EnsureLoaded(CurrentState());
    Merge(CurrentState().values, values);
}

// Returns an empty text if the setting is missing or isn't a text.
std::string SettingText(std::string_view section, std::string_view name) {
    const Value values = SectionOf(section);
    const auto* text = values[name].GetIf<std::string>();
    return text ? *text : "";
}
std::string Settings::TrustFile() { return SettingText("io", "trustFile"); }

// Sets the members of `record` and returns the path of the first value that fails, such as
// ".server.port", or an empty text. Members before that one are already set by then.
static std::string FindInvalidValue(const Variable& record, const Value& values, bool isRequired) {
    for (const Field& field : record.type->fields) {
        const Value& value = values[field.name];
        const Variable member{field.type, static_cast<std::uint8_t*>(record.data) + field.offset};
        if (!value && !isRequired) continue;
        // Inner structs are walked field by field, so that their optional members keep their
        // defaults too and an error names the inner value. A required struct that is missing
        // altogether is reported under its own name.
        if (value && field.type->kind == ETypeKind::Record) {
            if (const std::string innerPath = FindInvalidValue(member, value, isRequired); !innerPath.empty())
                return "." + field.name + innerPath;
        } else if (!value || !member.Set(value)) {
            return "." + field.name;
        }
    }
    return "";
}

void Settings::Fill(std::string_view section, Variable record, Required isRequired) {
    const std::string path = FindInvalidValue(record, SectionOf(section), isRequired);
    if (!path.empty()) throw DataError("The setting " + std::string(section) + path + " is missing or ill-formed");
}
