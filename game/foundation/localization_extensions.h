// Translates texts of the game: `LocalizeTranslation("Ok", label)`.
#pragma once
#include <string>

#include "ui/label.h"
#include "ui/texts.h"

namespace LocalizationExtensions {

// Returns the translation. The second overload also shows it in `label`, which then follows language changes.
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
