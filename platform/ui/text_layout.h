// Where the characters of a text stand: found from the fonts' own units, so lines break alike on every screen.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "core/flag.h"
#include "ui/label.h"

constexpr char32_t SOFT_HYPHEN = 0xAD;  // a long word may end its line here

struct TextCharacter {                   // a letter as readers see it, with its accents
    char32_t code = 0;                   // the first, where it is written with several
    int at = 0;                          // its first byte in the text
    int color = -1, link = -1;           // in the lists below
    const Font* font = nullptr;          // that has it
    float advance = 0;                   // for a font size of 1
    int firstGlyph = 0, glyphCount = 0;  // in the list below
    int level = 0;                       // of nested directions: odd ones run to the left
    bool isJoined = false;               // touches its neighbours, as Arabic letters do
    bool IsLeftward() const { return level % 2; }
    bool HasGlyphs() const { return code != '\n' && code != SOFT_HYPHEN; }
};
struct PlacedGlyph {
    unsigned number = 0;  // in the font
    Vector2 offset;       // from where its character stands, for a font size of 1
};
struct ParsedText {
    std::vector<TextCharacter> characters;
    std::vector<PlacedGlyph> glyphs;
    std::span<const PlacedGlyph> GlyphsOf(const TextCharacter& one) const {
        return {glyphs.data() + one.firstGlyph, size_t(one.glyphCount)};
    }
    std::vector<Color> colors;
    std::vector<std::string> links;
    float ascent = 0, height = 0;  // of a line, for a font size of 1
    TextCharacter hyphen;          // what a soft one looks like where a line ends
};
using WithCodes = Flag<struct WithCodesTag>;
inline constexpr WithCodes WITH_CODES = true, WITHOUT_CODES = false;
ParsedText ParseText(std::string_view text, WithCodes hasCodes, const Ref<Font>& font);

struct TextLine {
    int first = 0, count = 0;  // characters
    float width = 0;
    bool isHyphenated = false;  // its last character is a soft hyphen, and seen
    std::vector<int> order;     // its first characters from left to right; the rest is in reading order
    // The index of a character, counted from the left.
    int At(int place) const { return place < int(order.size()) ? order[size_t(place)] : first + place; }
};
struct TextRules {
    float width = 0;  // 0: lines end only where the text says so
    Vector2 spacing;
    bool breaksWords = true;  // a word longer than the width
};
struct BrokenText {
    std::vector<TextLine> lines;
    Vector2 size;
    bool hasLongWord = false;  // one that would not fit
};
BrokenText BreakText(const ParsedText& text, float size, const TextRules& rules);

struct TextLayout {
    // What it was made for.
    std::string text;
    Ref<Font> font;
    float wantedSize = 0;
    int width = 0, height = 0, lineLimit = 0;
    Fit fit = Fit::Shrink;
    bool codes = false, isBalanced = false, isFaded = false;
    Vector2 spacing;
    int fonts = 0;
    bool operator==(const TextLayout&) const = default;

    struct Result {
        ParsedText parsed;
        BrokenText broken;
        float size = 0;
        bool operator==(const Result&) const { return true; }
    } result;
};

// The codes that reach beyond the end of the text, and what ends them.
struct OpenCodes {
    std::string begin, end;
};
OpenCodes FindOpenCodes(std::string_view text);

int FontsVersion();  // rises when the fonts for missing characters were found anew
void TranslateLabels();
