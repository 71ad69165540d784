// Scripts whose letters join, stack or run from right to left.
#pragma once
#include <functional>

#include "ui/text_layout.h"

bool NeedsShaping(char32_t code);
bool IsUnseen(char32_t code);  // it only tells how its neighbours look: no font must have it
bool HasLeftwardLetters(std::string_view text);

// Gathers the text's characters into letters as readers see them, and finds the glyphs that show each.
void Shape(ParsedText& text, const std::function<const Font*(std::u32string_view letter)>& fontFor);

// The characters from `first` to before `end`, as they stand in a line from left to right. Empty: as they are read.
std::vector<int> SeenOrder(const ParsedText& text, int first, int end);
