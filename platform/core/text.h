// Formats, parses and splits text, independently of the device's language.
#pragma once
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/type.h"

// Fills in "{0}", "{1:n0}", "{0:D6}", "{0:0.#}" ... Returns "" if a brace, an index or a number's format is wrong.
std::string Format(std::string_view format, std::span<const Value> arguments);
template <class... A>
std::string Format(std::string_view format, const A&... arguments) {
    const Value values[sizeof...(A) + 1] = {Value(arguments)...};
    return Format(format, std::span<const Value>(values, sizeof...(A)));
}

inline std::string Format(std::string_view format, const std::vector<Value>& arguments) {
    return Format(format, std::span<const Value>(arguments));
}

// Returns null unless the whole text is a value, with or without a sign and spaces around it. T is any integer type,
// float, double, DateTime, or bool ("true" or "false" in any case).
template <class T>
std::optional<T> Parse(std::string_view text);

std::vector<std::string> Split(std::string_view text, std::string_view separator);  // keeps empty pieces
// The words of each line, separated by spaces. "#" begins a comment; lines without words are left out.
std::vector<std::vector<std::string>> WordsPerLine(std::string_view text);
std::string Lower(std::string_view text);  // ASCII letters only
std::string Upper(std::string_view text);
std::string Trim(std::string_view text);
char32_t NextCharacter(std::string_view text, size_t& at);  // decodes UTF-8; U+FFFD for invalid bytes
std::u16string ToUtf16(std::string_view text);
std::string FromUtf16(std::u16string_view text);
