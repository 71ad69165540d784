// Creates the description of a type from its class. Included by type.h.
#pragma once
#include <array>
#include <bit>
#include <tuple>

#include "core/maths.h"
#include "core/type.h"

class Object;
template <class T>
struct TypeMaker;  // fills the Type of T

#ifdef __clang__  // for tools such as clang-tidy: Clang 14 can't initialize libstdc++'s strings at compile time
#define CONSTANT_INIT
#else
// Initializes s_type at compile time. Otherwise its constructor could run after another file's
// static initialization has filled it, and wipe the description.
#define CONSTANT_INIT constinit
#endif
template <class T>
CONSTANT_INIT inline Type s_type{};
#undef CONSTANT_INIT

// Code that all classes can share is in type.cpp. Each class only adds one call per field.
const Type& DefineType(Type& type, void (*fill)(Type&), const std::type_info& info);
void CopyBaseMembers(Type& type);
void AddField(Type& type, const char* name, const Type& (*getType)(), size_t offset);
void AddNames(Type& type, const EnumDescription& list);
void AddAxes(Type& type, std::string_view names);
template <class T>
struct FieldAdder {
    Type& type;
    template <class M, class C>
    void operator()(const char* name, M C::*member) const {  // in this ABI, a pointer to a data member is its offset
        // C may be a base class of T, so the cast first makes the offset relative to T: a member
        // at 8 in a base that lies at 16 inside T gets 24. TypeOf<M> is passed, not called;
        // AddField calls it for new names.
        AddField(type, name, &TypeOf<M>, size_t(std::bit_cast<ptrdiff_t>(static_cast<M T::*>(member))));
    }
};
template <class T>
void AddFields(Type& type) {
    if constexpr (TypeAccess::hasFields<T>) TypeAccess::VisitFields<T>(FieldAdder<T>{type});
}
template <class E>
concept NamedEnum = requires(E e) {
    DescribeNames(e);
};
template <class T>
concept IsComponent = std::is_base_of_v<Component, T>;

template <class T>
struct TypeMaker {
    static void Make(Type& t) {
        // Comes first, since AddAxes derives the number of axes from it.
        t.size = sizeof(T);
        if constexpr (std::is_same_v<T, bool>)
            t.kind = ETypeKind::Bool;
        else if constexpr (std::is_integral_v<T>)
            t.kind = ETypeKind::Integer, t.isSigned = std::is_signed_v<T>;
        else if constexpr (std::is_floating_point_v<T>)
            t.kind = ETypeKind::Float;
        else if constexpr (std::is_enum_v<T>) {
            t.kind = ETypeKind::Enumeration;
            t.isSigned = std::is_signed_v<std::underlying_type_t<T>>;
            // Without NAMES the enumeration still works, with numbers as text in place of names.
            if constexpr (NamedEnum<T>) AddNames(t, DescribeNames(T{}));
        } else if constexpr (std::is_same_v<T, std::string>)
            t.kind = ETypeKind::Text;
        else if constexpr (std::is_same_v<T, DateTime>)
            t.kind = ETypeKind::DateTime;
        else if constexpr (std::is_same_v<T, Value>)
            t.kind = ETypeKind::Value;
        else if constexpr (std::is_same_v<T, Vector2> || std::is_same_v<T, Vector3> || std::is_same_v<T, Vector4> ||
                           std::is_same_v<T, Quaternion>)
            AddAxes(t, "xyzw");
        else if constexpr (std::is_same_v<T, Matrix4>)
            AddAxes(t, "");
        else if constexpr (std::is_same_v<T, Color> || std::is_same_v<T, Rect>) {
            // The kind stays Vector, so Set takes a plain list of numbers as well as a record of
            // named members.
            AddAxes(t, "");
            AddFields<T>(t);
        } else if constexpr (std::is_base_of_v<Tracked, T> && !TypeAccess::hasFields<T>) {
            // needs no description: fields contain references to such objects, not the objects
        } else {
            static_assert(TypeAccess::hasFields<T>, "this type needs FIELDS");
            t.kind = ETypeKind::Record;
            AddFields<T>(t);
        }
    }
};
template <class T>
struct TypeMaker<Ref<T>> {
    static void Make(Type& t) {
        t.kind = ETypeKind::Reference;
        t.size = sizeof(Ref<T>);
        // Taking the address fills nothing, so classes that refer to each other cause no recursion
        // here.
        t.item = &s_type<T>;  // the description of T may still be empty
        t.refersToObject = std::is_same_v<T, Object>;
        t.refersToComponent = IsComponent<T>;
        t.cast = [](Tracked* target) -> Tracked* { return dynamic_cast<T*>(target); };
    }
};
template <class T>
requires std::is_base_of_v<AnyRef, T>
struct TypeMaker<T> : TypeMaker<Ref<typename T::Target_>> {
};
template <class T>
struct TypeMaker<std::vector<T>> {
    static void Make(Type& t) {
        t.kind = ETypeKind::List;
        t.size = sizeof(std::vector<T>);
        t.item = &TypeOf<T>();
        t.count = [](const void* v) { return static_cast<const std::vector<T>*>(v)->size(); };
        // Does not check the index, so callers compare it with count first. The pointer holds
        // until the next resize. The items of std::vector<bool> have no address, so that type does
        // not compile here.
        t.at = [](void* v, size_t i) -> void* { return &(*static_cast<std::vector<T>*>(v))[i]; };
        t.resize = [](void* v, size_t n) {
            static_cast<std::vector<T>*>(v)->resize(n);
            return true;
        };
    }
};
template <class T, size_t N>
struct TypeMaker<std::array<T, N>> {
    static void Make(Type& t) {
        t.kind = ETypeKind::List;
        t.hasFixedLength = true;
        t.size = sizeof(std::array<T, N>);
        t.item = &TypeOf<T>();
        t.count = [](const void*) { return N; };
        t.at = [](void* v, size_t i) -> void* { return &(*static_cast<std::array<T, N>*>(v))[i]; };
        // Changes nothing and only compares, so SetList refuses a list of another length before it
        // touches an item.
        t.resize = [](void*, size_t n) { return n == N; };
    }
};
template <class T>
struct TypeMaker<std::optional<T>> {
    static void Make(Type& t) {
        t.kind = ETypeKind::Optional;
        t.size = sizeof(std::optional<T>);
        t.item = &TypeOf<T>();
        t.count = [](const void* v) { return size_t(static_cast<const std::optional<T>*>(v)->has_value()); };
        // Needs a value to be present: callers test count or call resize(data, 1) first.
        t.at = [](void* v, size_t) -> void* { return &**static_cast<std::optional<T>*>(v); };
        // Size 1 keeps a value that is already there, so SetOptional can update single fields of
        // it.
        t.resize = [](void* v, size_t n) {
            auto& optional = *static_cast<std::optional<T>*>(v);
            if (!n)
                optional.reset();
            else if (!optional)
                optional.emplace();
            return n < 2;
        };
    }
};
template <class... A>
struct TypeMaker<Event<A...>> {
    static void Make(Type& t) {
        // The argument types play no part, as Get and Set treat the memory as an AnyEvent; that
        // base must therefore lie at the start of the event.
        t.kind = ETypeKind::Event;
        t.size = sizeof(Event<A...>);
    }
};
template <class T>
const Type& TypeOf() {
    // A component's description is not defined here: Ready() can fill it only once its `fill` has
    // been set. Other types are defined at first use, and calls after that skip the lock.
    if constexpr (IsComponent<T>)
        return s_type<T>.Ready();
    else
        return s_type<T>.IsReady() ? s_type<T> : DefineType(s_type<T>, &TypeMaker<T>::Make, typeid(T));
}

// -- operations: one instantiation for each list of arguments, not for each class
void AddOperation(Type& type, const char* name, AnyOperation operation,
                  bool (*call)(Tracked*, AnyOperation, std::span<const Value>));
template <class A>
struct Argument {
    A value{};
    // Converts `from` to the parameter's type, without a Resolver, and clears the shared flag on
    // failure.
    explicit Argument(const Value& from, bool& areAllValid) { areAllValid &= Variable{&TypeOf<A>(), &value}.Set(from); }
};
// Without the attribute, UBSan reports a wrong vptr if `operation` belongs to the target's second base class.
template <class R, class... A>
__attribute__((no_sanitize("vptr"))) void Invoke(Tracked* target, AnyOperation operation, std::decay_t<A>&... values) {
    (target->*std::bit_cast<R (Tracked::*)(A...)>(operation))(values...);
}
template <class R, class... A>
bool CallOperation(Tracked* target, AnyOperation operation, std::span<const Value> values) {
    // Surplus values are ignored.
    if (values.size() < sizeof...(A)) return false;
    bool areArgumentsValid = true;
    return [&]<size_t... I>(std::index_sequence<I...>) {
        // The arguments are built before this body runs, so one that does not convert prevents the
        // call. They live until it returns, so the operation may take references. For (int,
        // std::string), values[0] becomes the int and values[1] the text.
        return [&](Argument<std::decay_t<A>>&&... argument) {
            if (areArgumentsValid) Invoke<R, A...>(target, operation, argument.value...);
            return areArgumentsValid;
        }(Argument<std::decay_t<A>>(values[I], areArgumentsValid)...);
    }
    (std::index_sequence_for<A...>());
}
template <class T>
struct OperationAdder {
    Type& type;
    // Matches no const method, so listing one in OPERATIONS does not compile.
    template <class R, class C, class... A>
    void operator()(const char* name, R (C::*operation)(A...)) const {
        // The pointer is stored as if the method belonged to Tracked, so the target of a later
        // call must really be an object of class T.
        AddOperation(
            type, name,
            std::bit_cast<AnyOperation>(static_cast<R (Tracked::*)(A...)>(static_cast<R (T::*)(A...)>(operation))),
            &CallOperation<R, A...>);
    }
};
template <class T>
void AddOperations(Type& type) {
    if constexpr (TypeAccess::hasOperations<T>) TypeAccess::VisitOperations<T>(OperationAdder<T>{type});
}
