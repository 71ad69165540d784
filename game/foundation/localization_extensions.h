// Translates texts of the game: `LocalizeTranslation("Ok", label)`.
#pragma once
#include <string>

#include "ui/label.h"
#include "ui/texts.h"

namespace LocalizationExtensions {

// Returns the translation. A given label shows it, too, and follows changes of the language.
template <class... A>
std::string LocalizeTranslation(const std::string& term, const A&... arguments) {
    return Texts::Translate(term, arguments...);
}
template <class... A>
std::string LocalizeTranslation(const std::string& term, const Ref<Label>& label, const A&... arguments) {
    if (label) label->SetTerm(term, arguments...);
    return Texts::Translate(term, arguments...);
}

}  // namespace LocalizationExtensions
