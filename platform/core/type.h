// Reflection: run-time access, by name, to what FIELDS, OPERATIONS and NAMES list.
//
//     VariableOf(horn).Find("rows.2.amount").Set(5);  // false if the value does not fit
//     for (const Field& field : TypeOf<Horn>().fields) Log(ELog::Debug, field.name);
//     NameOf(ECostType::Gold) == "Gold"; FromName<ECostType>("Gold") == ECostType::Gold;
#pragma once
#include <atomic>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "core/event.h"
#include "core/value.h"

class Component;
class Type;
enum class ETypeKind : uint8_t {
    None,
    Bool,
    Integer,
    Float,
    Text,
    Enumeration,
    Record,
    Reference,
    List,
    Optional,
    Vector,
    DateTime,
    Value,
    Event
};

struct Field {
    std::string name;
    const Type* type = nullptr;
    size_t offset = 0;
};
struct Operation {
    std::string name;
    AnyOperation operation;
    bool (*call)(Tracked* target, AnyOperation operation, std::span<const Value> arguments);
};
struct EnumNames;  // an enumeration's names, sorted by name and by value

class Type {  // one for each described type, filled at first use
public:
    std::string name;  // class name without namespace
    ETypeKind kind = ETypeKind::None;
    const Type* baseClass = nullptr;                         // for components
    const Type* item = nullptr;                              // item type of a list, vector, optional or reference
    bool refersToObject = false, refersToComponent = false;  // for references
    std::vector<Field> fields;                               // fields of the base class first; for a vector its axes
    std::vector<Operation> operations;
    static const Type* Find(std::string_view component);
    bool Is(const Type& other) const;  // the same class or derived from it

    // Memory layout and access.
    size_t size = 0;
    bool isSigned = false, hasFixedLength = false;  // hasFixedLength: a list of constant length, such as an array
    const EnumNames* names = nullptr;
    Tracked* (*cast)(Tracked*) = nullptr;  // for references; returns null for a target of another class
    size_t (*count)(const void*) = nullptr;
    void* (*at)(void*, size_t) = nullptr;
    bool (*resize)(void*, size_t) = nullptr;
    Component* (*make)() = nullptr;  // null for abstract components and for types that aren't components
    unsigned hooks = 0;              // one bit each for OnPhysics, OnFrame and OnLateFrame: set if the class has it

    void (*fill)(Type&) = nullptr;
    bool isFillBegun = false, isReady = false;
    const Type& Ready() const {  // fills the description at first use, on any thread
        if (!IsReady()) [[unlikely]]
            Fill();
        return *this;
    }
    bool IsReady() const { return std::atomic_ref(const_cast<bool&>(isReady)).load(std::memory_order_acquire); }

private:
    void Fill() const;
};
template <class T>
const Type& TypeOf();
const Type& TypeOf(const Component& component);  // returns its dynamic class

// Finds the target of a reference field, given the field's type and the value to set, such as a name.
using Resolver = std::function<Ref<Tracked>(const Type&, const Value&)>;

struct Variable {  // a described value in memory
    const Type* type = nullptr;
    void* data = nullptr;
    explicit operator bool() const { return data; }
    Variable Find(std::string_view path) const;  // `path` is like "rows.2.amount"
    Value Get() const;
    bool Set(const Value& value, const Resolver& resolve = {}) const;  // false if the value does not fit
};
Variable VariableOf(Component& component);  // its `type` is the component's dynamic class
template <class T>
Variable VariableOf(T& object) {
    if constexpr (std::is_base_of_v<Component, T>)
        return VariableOf(static_cast<Component&>(object));
    else
        return {&TypeOf<T>(), &object};
}

template <class T, class V>
void ForEachField(T& record, V&& visit) {
    TypeAccess::VisitFields<std::remove_const_t<T>>([&](const char* name, auto field) { visit(name, record.*field); });
}

std::string NameOfEnum(const Type& type, int64_t value);
std::optional<int64_t> ValueOfEnumName(const Type& type, std::string_view name);
template <class E>
std::string NameOf(E value) {  // returns the number as text if the value has no name
    return NameOfEnum(TypeOf<E>(), int64_t(value));
}
template <class E>
std::optional<E> FromName(std::string_view name) {  // a name, or a number as text
    auto v = ValueOfEnumName(TypeOf<E>(), name);
    return v ? std::optional(E(*v)) : std::nullopt;
}

template <Described T>
Value::Value(const T& v) : Value(Variable{&TypeOf<T>(), const_cast<T*>(&v)}.Get()) {}
template <class T>
std::optional<T> Value::As() const {
    T to{};
    return VariableOf(to).Set(*this) ? std::optional<T>(std::move(to)) : std::nullopt;
}

#include "core/type_maker.h"  // creates the descriptions; no need to read it to use them
