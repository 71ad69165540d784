// The macros FIELDS, OPERATIONS and NAMES. Includes no library header, to keep compile times short.
#pragma once
#include "core/each.h"

// FIELDS and OPERATIONS make it a friend, so that type descriptions can reach private members.
struct TypeAccess {
    template <class T, class V>
    static constexpr void VisitFields(V&& visit) {
        T::template DescribeFields<T>(visit);
    }
    template <class T, class V>
    static constexpr void VisitOperations(V&& visit) {
        T::template DescribeOperations<T>(visit);
    }
    struct EmptyVisitor {
        template <class M>
        constexpr void operator()(const char*, M) const {}
    };
    // Also true for a class that only inherits FIELDS: the base's DescribeFields is found, while T
    // still names the derived class.
    template <class T>
    static constexpr bool hasFields = requires {
        T::template DescribeFields<T>(EmptyVisitor{});
    };
    template <class T>
    static constexpr bool hasOperations = requires {
        T::template DescribeOperations<T>(EmptyVisitor{});
    };
};

// FIELD_(amount) becomes visit_("amount", &Self_::amount). In OPERATIONS the same form gives a
// pointer to a method, whose name must not be overloaded, or its type can't be deduced.
#define FIELD_(name) visit_(#name, &Self_::name);
// The macro is not told the name of its class, so TypeAccess passes the class as Self_.
#define FIELDS(...)                                                          \
    friend struct ::TypeAccess;                                              \
    template <class Self_, class Visit_>                                     \
    static constexpr void DescribeFields([[maybe_unused]] Visit_&& visit_) { \
        EACH(FIELD_, __VA_ARGS__)                                            \
    }
#define OPERATIONS(...)                                                          \
    friend struct ::TypeAccess;                                                  \
    template <class Self_, class Visit_>                                         \
    static constexpr void DescribeOperations([[maybe_unused]] Visit_&& visit_) { \
        EACH(FIELD_, __VA_ARGS__)                                                \
    }

struct EnumDescription {
    const char* names;  // as written in NAMES: "None, Cash, Gold"
    const long long* values;
    int count;
};
// The unnamed parameter only selects the overload. Calls find the function through the
// enumeration's namespace, so NAMES belongs in that namespace. numbers_ is static because the
// returned description points into it. Names and numbers match by position, as both come from the
// same list.
#define NAMES(E, ...)                                                           \
    inline ::EnumDescription DescribeNames(E) {                                 \
        using enum E;                                                           \
        static constexpr E values_[] = {__VA_ARGS__};                           \
        static const auto numbers_ = ::EnumNumbers<E>(values_);                 \
        return {#__VA_ARGS__, numbers_.at, sizeof(values_) / sizeof(*values_)}; \
    }
template <class E, unsigned N>
struct EnumNumbers_ {
    long long at[N];
};
// Widens the values to long long, so that enumerations with different underlying types can share
// EnumDescription.
template <class E, unsigned N>
constexpr EnumNumbers_<E, N> EnumNumbers(const E (&values)[N]) {
    EnumNumbers_<E, N> out{};
    for (unsigned i = 0; i < N; ++i) out.at[i] = static_cast<long long>(values[i]);
    return out;
}
