#include "game/lobby/progression/social/letters.h"

#include <clocale>
#include <cwctype>

#include "core/text.h"

static locale_t Unicode() {
    static const locale_t s_unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    static const locale_t s_own = s_unicode ? s_unicode : duplocale(LC_GLOBAL_LOCALE);
    return s_own;
}

std::string LowerLetters(std::string_view text) {
    std::u16string letters = ToUtf16(text);
    for (char16_t& letter : letters) letter = char16_t(towlower_l(letter, Unicode()));
    return FromUtf16(letters);
}

bool HasCaselessLetter(std::string_view text) {
    for (size_t at = 0; at < text.size();) {
        const wint_t letter = NextCharacter(text, at);
        if (iswalpha_l(letter, Unicode()) && !iswupper_l(letter, Unicode()) && !iswlower_l(letter, Unicode()))
            return true;
    }
    return false;
}
