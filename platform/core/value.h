#pragma once
#include <optional>
#include <string>
#include <variant>
#include <vector>
#include "core/datetime.h"
#include "core/ref.h"
class Value {
public:
    using List = std::vector<Value>;
    using Record = std::vector<std::pair<std::string, Value>>;
    std::variant<std::monostate, bool, int64_t, float, double, std::string, DateTime, Ref<Tracked>, List, Record> data;
    Value() = default;
    Value(const Value&);
    Value(Value&&) noexcept;
    Value& operator=(const Value&);
    Value& operator=(Value&&) noexcept;
    ~Value();
    Value(bool v) : data(v) {}
    template <class T>
    requires std::is_integral_v<T> Value(T v) : data(int64_t(v)) {}
    Value(float v) : data(v) {}
    Value(double v) : data(v) {}
    Value(const char* v);
    Value(std::string v);
    Value(std::string_view v);
    Value(DateTime v) : data(v) {}
    template <class T>
    requires std::is_base_of_v<Tracked, T> Value(T* v) : Value(Ref<Tracked>(v)) {}
    Value(const Ref<Tracked>& v);
    template <class T>
    Value(const Ref<T>& v) : Value(Ref<Tracked>(v)) {}
    Value(List v);
    Value(Record v);
    template <class T>
    const T* If() const {
        return std::get_if<T>(&data);
    }
    explicit operator bool() const { return data.index() != 0; }
    template <class T>
    std::optional<T> As() const;  // converts as Variable::Set does
    size_t Count() const;
    const Value& operator[](size_t index) const;
    const Value& operator[](std::string_view name) const;
    bool operator==(const Value&) const;
};
