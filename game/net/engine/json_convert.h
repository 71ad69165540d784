// Converts objects to JSON and back, with the names listed in FIELDS. Can't read dates. Not used yet.
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "core/type.h"

namespace NORQ::Engine::Utility {

enum class EDataType : int32_t { None, Value, Enum, Class, String, Array, List, Dictionary, KeyValuePair, Max };

inline namespace CExtensionMethod {
EDataType GetDataType(const Type& type);
}

class JsonConvert {
public:
    // Returns nullopt for an empty optional.
    template <class T>
    static std::optional<std::string> Serialize(const T& object) {
        return Serialize(TypeOf<T>(), &object);
    }
    // Returns nullopt if the text is empty, null or not JSON. Throws DataError if it doesn't fit the type.
    template <class T>
    static std::optional<T> Deserialize(std::string_view text) {
        const auto value = ParseValue(text);
        if (!value) return std::nullopt;
        T object{};
        _Deserialize(TypeOf<T>(), &object, *value);
        return object;
    }

private:
    static std::optional<std::string> Serialize(const Type& type, const void* object);
    static std::optional<Value> ParseValue(std::string_view text);
    static Value _Serialize(const Type& type, const void* object);
    static void _Deserialize(const Type& type, void* object, const Value& value);
};

}  // namespace NORQ::Engine::Utility
