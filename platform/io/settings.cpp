#include "io/settings.h"

#include <algorithm>
#include <mutex>

#include "io/inner.h"
#include "io/json.h"
#include "io/start_option.h"

namespace {
struct Standing {
    std::mutex mutex;
    bool isRead = false;
    Value values;
};
Standing& Current() {
    static Standing& one = *new Standing;  // transfers may still ask while the program ends
    return one;
}

Value ReadFile(const Path& file) {
    const auto content = Files::Read(file);
    if (!content) throw DataError("There are no settings at " + file.string());
    try {
        return ReadJson(ToText(*content));
    } catch (const DataError& cause) {
        throw DataError(file.string() + ": " + cause.what());
    }
}

// Sections and the groups in them are merged; everything else is replaced.
void Merge(Value& onto, const Value& from) {
    const auto* added = from.If<Value::Record>();
    auto* old = std::get_if<Value::Record>(&onto.data);
    if (!added || !old) {
        onto = from;
        return;
    }
    for (const auto& [name, value] : *added) {
        const auto same =
            std::find_if(old->begin(), old->end(), [&, &key = name](auto& one) { return one.first == key; });
        if (same == old->end())
            old->emplace_back(name, value);
        else
            Merge(same->second, value);
    }
}

void ReadOnce(Standing& current) {
    if (current.isRead) return;
    Value values = Value(Value::Record());
    const Path shipped = ContentFolder() / "settings.json";
    if (Files::Exists(shipped)) values = ReadFile(shipped);
    if (const auto given = StartOption("settings"); given && !given->empty()) Merge(values, ReadFile(*given));
    current.values = std::move(values);
    current.isRead = true;
}

Value SectionOf(std::string_view section) {
    std::lock_guard lock(Current().mutex);
    ReadOnce(Current());
    return Current().values[section];
}
}  // namespace

void Settings::Use(const Path& file) {
    Value values = ReadFile(file);
    std::lock_guard lock(Current().mutex);
    Current().values = std::move(values);
    Current().isRead = true;
}

void Settings::Override(const Value& values) {
    std::lock_guard lock(Current().mutex);
    ReadOnce(Current());
    Merge(Current().values, values);
}

std::string SettingText(std::string_view section, std::string_view name) {
    const Value found = SectionOf(section);
    const auto* text = found[name].If<std::string>();
    return text ? *text : "";
}
std::string Settings::TrustFile() { return SettingText("io", "trustFile"); }

static std::string FirstThatDoesNotFit(const Variable& record, const Value& values, bool isWhole) {
    for (const Field& field : record.type->fields) {
        const Value& value = values[field.name];
        const Variable member{field.type, static_cast<std::uint8_t*>(record.data) + field.offset};
        if (!value && !isWhole) continue;
        if (value && field.type->kind == EKind::Record) {
            if (const std::string inner = FirstThatDoesNotFit(member, value, isWhole); !inner.empty())
                return "." + field.name + inner;
        } else if (!value || !member.Set(value)) {
            return "." + field.name;
        }
    }
    return "";
}

void Settings::Fill(std::string_view section, Variable record, Whole isWhole) {
    const std::string wrong = FirstThatDoesNotFit(record, SectionOf(section), isWhole);
    if (!wrong.empty()) throw DataError("The setting " + std::string(section) + wrong + " is missing or ill-formed");
}
