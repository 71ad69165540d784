/*
 * Stores run-time typed values in a variant and looks up their entries; a lookup that finds
 * nothing returns one shared empty value, so that lookups can be chained without checks.
 */
#include "core/value.h"

static const Value EMPTY;

Value::Value(const Value&) = default;
Value::Value(Value&&) noexcept = default;
Value& Value::operator=(const Value&) = default;
Value& Value::operator=(Value&&) noexcept = default;
Value::~Value() = default;

// Null leaves the value empty, because a std::string can't be made from it.
Value::Value(const char* v) {
    if (v) data = std::string(v);
}
Value::Value(std::string v) : data(std::move(v)) {}
Value::Value(std::string_view v) : data(std::string(v)) {}
Value::Value(const Ref<Tracked>& v) : data(v) {}
Value::Value(List v) : data(std::move(v)) {}
Value::Value(Record v) : data(std::move(v)) {}

bool Value::operator==(const Value& other) const { return data == other.data; }

size_t Value::Count() const {
    return GetIf<List>() ? GetIf<List>()->size() : GetIf<Record>() ? GetIf<Record>()->size() : 0;
}

const Value& Value::operator[](size_t index) const {
    // Count() is 0 for other types, so what passes here without being a list is a record.
    if (index >= Count()) return EMPTY;
    return GetIf<List>() ? (*GetIf<List>())[index] : (*GetIf<Record>())[index].second;
}

const Value& Value::operator[](std::string_view name) const {
    if (auto* record = GetIf<Record>())
        for (auto& [key, value] : *record)
            if (key == name) return value;
    return EMPTY;
}
