/*
 * Lowercases text and finds letters that have no case, using one UTF-8 character locale that is
 * created on first use and then shared.
 */
#include "game/lobby/progression/social/letters.h"

#include <clocale>
#include <cwctype>

#include "core/text.h"

static locale_t Locale() {
    static const locale_t s_unicodeLocale = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    // Where "C.UTF-8" isn't available, a copy of the global locale takes its place, because the
    // functions below need a valid handle.
    static const locale_t s_locale = s_unicodeLocale ? s_unicodeLocale : duplocale(LC_GLOBAL_LOCALE);
    return s_locale;
}

std::string LowerUnicode(std::string_view text) {
    std::u16string letters = ToUtf16(text);
    for (char16_t& letter : letters) letter = char16_t(towlower_l(letter, Locale()));
    return FromUtf16(letters);
}

bool HasCaselessLetter(std::string_view text) {
    for (size_t at = 0; at < text.size();) {
        const wint_t letter = NextCharacter(text, at);
        if (iswalpha_l(letter, Locale()) && !iswupper_l(letter, Locale()) && !iswlower_l(letter, Locale())) return true;
    }
    return false;
}
