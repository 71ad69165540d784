// Scripts whose letters join, stack or run from right to left, and emoji.
#pragma once
#include <functional>

#include "ui/text_layout.h"

bool NeedsShaping(char32_t code);
bool IsInvisible(char32_t code);  // shows nothing itself, so a font needn't contain it
bool IsEmoji(std::u32string_view letter);
bool HasLeftwardLetters(std::string_view text);
bool IsDirectionControl(char32_t code);  // changes the direction of the text that follows

// Gathers the text's characters into letters as readers see them, and finds the glyphs of each.
void ShapeText(ParsedText& text, const std::function<const Font*(std::u32string_view letter)>& fontFor);

// Returns the indices `first` to `end` - 1 in the characters' order from left to right; empty if that changes nothing.
std::vector<int> VisualOrder(const ParsedText& text, int first, int end);

// Replaces the glyphs of letters that touch by joined glyphs. If `isTranslucent`, this joins letters of all scripts,
// because overlapping outlines of translucent letters would be visible.
void JoinLetters(ParsedText& text, const std::vector<TextLine>& lines, bool isTranslucent);
