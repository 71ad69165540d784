// Text functions that also handle letters beyond ASCII, unlike Lower and Upper in core/text.h.
#pragma once
#include <string>
#include <string_view>

std::string LowerUnicode(std::string_view text);
bool HasCaselessLetter(std::string_view text);  // an ideograph, kana, Hangul, Arabic, Thai ...
