// A value whose type is only known at run time, for templates, JSON and calls by name.
#pragma once
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "core/datetime.h"
#include "core/maths.h"
#include "core/ref.h"
#include "core/type_fwd.h"

template <class T>
concept Described = std::is_enum_v<T> || std::is_same_v<T, Vector2> || std::is_same_v<T, Vector3> ||
    std::is_same_v<T, Vector4> || std::is_same_v<T, Quaternion> || std::is_same_v<T, Matrix4> ||
    (std::is_class_v<T> && !std::is_base_of_v<Tracked, T> && TypeAccess::hasFields<T>);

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

    template <class T>
    requires std::is_integral_v<T> Value(T v) {  // a template, so that pointers are not converted to bool
        if constexpr (std::is_same_v<T, bool>)
            data = v;
        else
            data = int64_t(v);
    }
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
    template <Described T>
    Value(const T& v);  // converts like Variable::Get; needs core/type.h
    template <class T>
    explicit Value(const std::vector<T>& v) : Value(List(v.begin(), v.end())) {}

    template <class T>
    const T* GetIf() const {
        return std::get_if<T>(&data);
    }
    explicit operator bool() const { return data.index() != 0; }
    template <class T>
    std::optional<T> As() const;  // converts like Variable::Set; needs core/type.h
    size_t Count() const;         // entries of a list or record, otherwise 0
    const Value& operator[](size_t index) const;
    const Value& operator[](std::string_view name) const;  // empty if missing
    bool operator==(const Value&) const;
};
