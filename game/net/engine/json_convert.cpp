/*
 * Converts objects to JSON and back by walking a description of their type at run time. For
 * writing, _Serialize builds a tree of Values from the object, which then becomes text. For
 * reading, ParseValue turns text into such a tree, and Fill copies it into an existing object.
 * Both directions recurse through fields and items and choose their case with GetJsonType, so a
 * change to the form of one kind has to be made on both sides. No state is kept between calls.
 */
#include "game/net/engine/json_convert.h"

#include <cmath>

#include "core/bytes.h"
#include "core/text.h"
#include "io/json.h"

namespace NORQ::Engine::Utility {

inline namespace CExtensionMethod {
// Optionals count as what they contain. Pairs and dictionaries are recognized only by the name of
// their type: a dictionary is otherwise a list whose items are pairs.
EDataType GetDataType(const Type& type) {
    switch (type.kind) {
        case ETypeKind::Bool:
        case ETypeKind::Integer:
        case ETypeKind::Float:
        case ETypeKind::DateTime:
        case ETypeKind::Vector: return EDataType::Value;
        case ETypeKind::Enumeration: return EDataType::Enum;
        case ETypeKind::Text: return EDataType::String;
        case ETypeKind::Record: return type.name == "KeyValuePair" ? EDataType::KeyValuePair : EDataType::Class;
        case ETypeKind::List: return type.name == "Dictionary" ? EDataType::Dictionary : EDataType::List;
        case ETypeKind::Optional: return GetDataType(*type.item);
        default: return EDataType::None;
    }
}
}  // namespace CExtensionMethod

static DataError NotSupportedError(const Type& type) {
    return DataError(type.name.empty() ? std::to_string(int(type.kind)) : type.name);
}
static DataError DoesNotFitError(const Value& value) { return DataError("Does not fit : " + WriteJson(value)); }

// Vectors are written like records, with a member for each axis.
static EDataType GetJsonType(const Type& type) {
    return type.kind == ETypeKind::Vector ? EDataType::Class : GetDataType(type);
}

// The cast is needed because list.at takes a mutable object. Callers must only read through the
// result.
static void* ItemAt(const Type& list, const void* object, size_t i) { return list.at(const_cast<void*>(object), i); }

// Returns texts unchanged, and other values as JSON.
static std::string TextOf(const Value& value) {
    const auto* text = value.GetIf<std::string>();
    return text ? *text : WriteJson(value);
}

// Returns whole numbers as integers, which are written without ".0". Large ones are shorter with an exponent.
static Value Shorten(const Value& floatValue) {
    const double number = floatValue.As<double>().value_or(0);
    // Doubles below 1e15 are under 2^53, so whole ones convert to int64_t exactly: 3.0 becomes 3,
    // while 2.5 and 1e20 stay as they are. NaN and infinity fail the first comparison and never
    // reach the cast.
    return std::abs(number) < 1e15 && std::trunc(number) == number ? Value(int64_t(number)) : floatValue;
}

static std::string ToText(DateTime at) {
    // The fraction has seven digits with leading zeros, so 1234 ticks after a full second give
    // ".0001234".
    return at.ToText("yyyy-MM-ddTHH:mm:ss") + Format(".{0:D7}", at.ticks % 10000000);
}

std::optional<std::string> JsonConvert::Serialize(const Type& type, const void* object) {
    const Value value = _Serialize(type, object);
    return value ? std::optional(WriteJson(value)) : std::nullopt;
}

Value JsonConvert::_Serialize(const Type& type, const void* object) {
    const Variable variable{&type, const_cast<void*>(object)};
    if (type.kind == ETypeKind::Optional)
        return type.count(object) ? _Serialize(*type.item, ItemAt(type, object, 0)) : Value();
    switch (GetJsonType(type)) {
        case EDataType::Value:
            if (type.kind == ETypeKind::DateTime) return ToText(*static_cast<const DateTime*>(object));
            return type.kind == ETypeKind::Float ? Shorten(variable.Get()) : variable.Get();
        // Writes the number, not the name. The cast requires enumerations to be 32 bits wide.
        case EDataType::Enum: return *static_cast<const int32_t*>(object);
        case EDataType::String: return variable.Get();
        case EDataType::Class:
        case EDataType::KeyValuePair: {
            Value::Record members;
            for (const Field& field : type.fields)
                members.emplace_back(field.name,
                                     _Serialize(*field.type, static_cast<const char*>(object) + field.offset));
            return members;
        }
        case EDataType::List: {
            Value::List items;
            for (size_t i = 0; i < type.count(object); ++i)
                items.push_back(_Serialize(*type.item, ItemAt(type, object, i)));
            return items;
        }
        case EDataType::Dictionary: {
            Value::Record entries;
            for (size_t i = 0; i < type.count(object); ++i) {
                // The pair is first serialized as a record with the members Key and Value, then
                // flattened into one entry. Names in JSON must be text, so the number 5 as a key
                // becomes "5", while a text key is used without added quotes.
                const Value pair = _Serialize(*type.item, ItemAt(type, object, i));
                entries.emplace_back(TextOf(pair["Key"]), pair["Value"]);
            }
            return entries;
        }
        default: throw NotSupportedError(type);
    }
}

std::optional<Value> JsonConvert::ParseValue(std::string_view text) try {
    if (text.empty()) return std::nullopt;
    Value value = ReadJson(text);
    return value ? std::optional(std::move(value)) : std::nullopt;
} catch (const DataError&) {
    return std::nullopt;
}

// Parses texts, and rounds fractions for integer types.
static Value ToNumber(const Type& type, const Value& value) {
    Value number = value;
    if (const auto* text = value.GetIf<std::string>()) {
        if (type.kind == ETypeKind::Bool) {
            // Text that can't be parsed is left as text, here and below, and goes on to Set in
            // FillValue. Integers are tried before fractions because a double would lose digits of
            // whole numbers above 2^53.
            if (const auto boolean = Parse<bool>(*text)) number = *boolean;
        } else if (const auto integer = Parse<int64_t>(*text))
            number = *integer;
        else if (const auto floatValue = Parse<double>(*text))
            number = *floatValue;
    }
    const auto* floatValue = number.GetIf<double>();
    // In the default rounding mode, halves go to the even neighbour: 2.5 becomes 2 and 3.5 becomes
    // 4. The result is still a double, which Set has to convert.
    return floatValue && type.kind == ETypeKind::Integer ? Value(std::nearbyint(*floatValue)) : number;
}

// Declared early because the functions for lists, dictionaries and records call it for their
// contents, and it calls them.
static void Fill(const Type& type, void* object, const Value& value);

static void FillValue(const Type& type, void* object, const Value& value) {
    if (type.kind == ETypeKind::DateTime) throw NotSupportedError(type);
    // Null resets the value to false or zero and isn't an error.
    const Value defaultValue = type.kind == ETypeKind::Bool ? Value(false) : Value(0);
    if (!Variable{&type, object}.Set(value ? ToNumber(type, value) : defaultValue)) throw DoesNotFitError(value);
}

static void FillEnum(const Type& type, void* object, const Value& value) {
    // Null is looked up as "0". Numbers are turned into text first, so that names and numbers take
    // the same path.
    const auto number = ValueOfEnumName(type, value ? TextOf(value) : "0");
    if (!number || !Variable{&type, object}.Set(*number)) throw DoesNotFitError(value);
}

static void FillMembers(const Type& type, void* object, const Value& value) {
    const auto* record = value.GetIf<Value::Record>();
    if (!record) throw DoesNotFitError(value);
    // Goes by the fields of the type: members that match no field are ignored, and fields without
    // a member keep their present value. If a name occurs twice, the later member is filled in
    // last.
    for (const Field& field : type.fields)
        for (const auto& [name, member] : *record)
            if (name == field.name) Fill(*field.type, static_cast<char*>(object) + field.offset, member);
}

static void FillList(const Type& type, void* object, const Value& value) {
    const auto* list = value.GetIf<Value::List>();
    // Null passes with `list` still a null pointer, so the loop below depends on Count being 0 for
    // it. A type that refuses the number of items ends in the same error as a value that isn't a
    // list.
    if ((value && !list) || !type.resize(object, value.Count())) throw DoesNotFitError(value);
    for (size_t i = 0; i < value.Count(); ++i) Fill(*type.item, type.at(object, i), (*list)[i]);
}

static void FillDictionary(const Type& type, void* object, const Value& value) {
    const auto* record = value.GetIf<Value::Record>();
    if (value && !record) throw DoesNotFitError(value);
    type.resize(object, value.Count());
    for (size_t i = 0; i < value.Count(); ++i) {
        const auto& [key, entry] = (*record)[i];
        // Rebuilds the pair that _Serialize flattened, so that the item can be filled like any
        // record. The key arrives as text; for an integer key, ToNumber turns "5" back into 5.
        Fill(*type.item, type.at(object, i), Value::Record{{"Key", key}, {"Value", entry}});
    }
}

static void Fill(const Type& type, void* object, const Value& value) {
    if (type.kind == ETypeKind::Optional) {
        // The optional must contain an item before at can point to it.
        type.resize(object, value ? 1 : 0);
        if (value) Fill(*type.item, type.at(object, 0), value);
        return;
    }
    switch (GetJsonType(type)) {
        case EDataType::Value: return FillValue(type, object, value);
        case EDataType::Enum: return FillEnum(type, object, value);
        // Other values are accepted for text fields in their JSON form, so 12 becomes "12". Null
        // gives an empty text.
        case EDataType::String: Variable{&type, object}.Set(value ? TextOf(value) : ""); return;
        case EDataType::Class:
        case EDataType::KeyValuePair:
            // Null leaves a record untouched, whereas it resets numbers and empties lists.
            if (value) FillMembers(type, object, value);
            return;
        case EDataType::List: return FillList(type, object, value);
        case EDataType::Dictionary: return FillDictionary(type, object, value);
        default: throw NotSupportedError(type);
    }
}

void JsonConvert::_Deserialize(const Type& type, void* object, const Value& value) { Fill(type, object, value); }

}  // namespace NORQ::Engine::Utility
