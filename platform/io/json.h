// JSON. Described objects go through their description: WriteJson(VariableOf(reward).Get()) and
// VariableOf(reward).Set(ReadJson(text)).
#pragma once
#include <string>
#include <string_view>

#include "core/value.h"

Value ReadJson(std::string_view text);      // records keep the order of their members; throws DataError
Value TryReadJson(std::string_view text);   // none for what is no JSON
std::string WriteJson(const Value& value);  // compact, ASCII only
