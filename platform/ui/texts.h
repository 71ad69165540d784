// Translates terms into the chosen language, and imports tables of translations.
#pragma once
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/event.h"
#include "core/text.h"

namespace Texts {
std::string Translate(std::string_view term);  // "" if the term has no text
std::string Translate(std::string_view term, std::span<const Value> arguments);
template <class A, class... More>
std::string Translate(std::string_view term, const A& first, const More&... more) {  // "" if an argument is missing
    const Value values[] = {Value(first), Value(more)...};
    return Translate(term, std::span<const Value>(values));
}
std::span<const std::string> Languages();  // same order as in the table
const std::string& Language();
bool SetLanguage(std::string_view language);  // false: unknown name
// Replaces the table in memory, and adds terms that only the built-in table has. Returns the error, "" on success.
std::string ImportCsv(std::string_view utf8);
extern Event<> OnLanguageChanged;  // raised after all bound labels were updated
}  // namespace Texts
