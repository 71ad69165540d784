#include "core/value.h"
Value::Value(const Value&) = default;
Value::Value(Value&&) noexcept = default;
Value& Value::operator=(const Value&) = default;
Value& Value::operator=(Value&&) noexcept = default;
Value::~Value() = default;
bool Value::operator==(const Value& o) const { return data == o.data; }
Value::Value(const char* v) : data(std::string(v)) {}
Value::Value(std::string v) : data(std::move(v)) {}
Value::Value(std::string_view v) : data(std::string(v)) {}
Value::Value(const Ref<Tracked>& v) : data(v) {}
Value::Value(List v) : data(std::move(v)) {}
Value::Value(Record v) : data(std::move(v)) {}
static const Value s_none;
size_t Value::Count() const { return If<List>() ? If<List>()->size() : If<Record>() ? If<Record>()->size() : 0; }
const Value& Value::operator[](size_t i) const {
    return i >= Count() ? s_none : If<List>() ? (*If<List>())[i] : (*If<Record>())[i].second;
}
const Value& Value::operator[](std::string_view name) const {
    if (auto* r = If<Record>())
        for (auto& [n, v] : *r)
            if (n == name) return v;
    return s_none;
}
