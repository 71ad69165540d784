// Reads and writes JSON. For types with FIELDS use WriteJson(VariableOf(reward).Get()) and
// VariableOf(reward).Set(ReadJson(text)).
#pragma once
#include <string>
#include <string_view>

#include "core/value.h"

Value ReadJson(std::string_view text);      // records keep the order of their members; throws DataError
Value TryReadJson(std::string_view text);   // null if the text is not valid JSON
std::string WriteJson(const Value& value);  // compact, ASCII only
