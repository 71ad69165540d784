// Text functions that handle the letters of all scripts. Lower and Upper in core/text.h only handle ASCII.
#pragma once
#include <string>
#include <string_view>

std::string ToLowerLetters(std::string_view text);
bool HasCaselessLetter(std::string_view text);  // an ideograph, kana, Hangul, Arabic, Thai ...
