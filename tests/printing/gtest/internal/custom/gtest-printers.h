// Google Test includes this file, at exactly this path, to learn how to print the values of failed comparisons. Types
// with a description are printed by it: enumerations as Armor, vectors as (1, 0, -2.5), records as {.ID = 7, .Count =
// 1}.
#pragma once
#include <ostream>
#include <string>
#include <type_traits>

#include "core/datetime.h"
#include "core/type.h"

// Prints a value by the description of its type and calls itself for list items, record fields and
// the content of optionals, so nested values need no code of their own.
inline void PrintValue(const Variable& variable, std::ostream& output) {
    const Type& type = variable.type->Ready();
    const Value value = variable.Get();
    // Items are looked up by their index written as text, "0", "1" and so on, the same way as
    // fields by their names.
    const auto printItems = [&](const char* begin, size_t count, const char* end) {
        output << begin;
        for (size_t i = 0; i < count; ++i)
            output << (i ? ", " : ""), PrintValue(variable.Find(std::to_string(i)), output);
        output << end;
    };
    switch (type.kind) {
        case ETypeKind::Bool: output << (value == true ? "true" : "false"); break;
        case ETypeKind::Integer: output << value.As<int64_t>().value(); break;
        case ETypeKind::Float: output << value.As<double>().value(); break;
        // Google Test's own printer adds quotes and escapes, so that empty texts and line breaks
        // stay visible.
        case ETypeKind::Text: output << testing::PrintToString(value.As<std::string>().value()); break;
        case ETypeKind::Enumeration: output << value.As<std::string>().value(); break;
        case ETypeKind::DateTime: output << value.As<DateTime>().value().ToText(); break;
        case ETypeKind::List: printItems("{", type.count(variable.data), "}"); break;
        case ETypeKind::Vector:
            for (size_t i = 0; i < value.Count(); ++i) output << (i ? ", " : "(") << value[i].As<double>().value();
            output << ")";
            break;
        case ETypeKind::Record:
            for (const Field& field : type.fields) {
                // The address tells whether this is the first field, which opens the brace; later
                // ones follow a comma.
                output << (&field == &type.fields[0] ? "{." : ", .") << field.name << " = ";
                PrintValue(variable.Find(field.name), output);
            }
            output << "}";
            break;
        case ETypeKind::Optional:
            // A filled optional prints just its content, so 5 appears as 5. An empty one falls
            // through and prints null.
            if (type.count(variable.data)) return PrintValue({type.item, type.at(variable.data, 0)}, output);
            [[fallthrough]];
        default: output << (value ? "a value" : "null");  // of references, events and values of any type
    }
}

namespace testing::internal {

// Replaces Google Test's default printer for described types and DateTime. The cast is needed
// because VariableOf takes a mutable reference; printing only reads the value.
template <class T>
requires(Described<T> || std::is_same_v<T, DateTime>) class UniversalPrinter<T> {
public:
    static void Print(const T& value, std::ostream* output) { PrintValue(VariableOf(const_cast<T&>(value)), *output); }
};

// Prints a duration in seconds, such as 1.5 s.
template <>
class UniversalPrinter<TimeSpan> {
public:
    static void Print(const TimeSpan& value, std::ostream* output) { *output << value.TotalSeconds() << " s"; }
};

}  // namespace testing::internal
