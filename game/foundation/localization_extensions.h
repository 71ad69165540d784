// The game's road to the translations: `LocalizeTranslation("Ok", label)`.
#pragma once
#include <string>

#include "ui/label.h"
#include "ui/texts.h"

namespace LocalizationExtensions {

// With a label: it shows the term from now on, and follows a change of language. "" when the arguments don't fit.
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
