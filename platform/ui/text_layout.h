// Positions of a text's characters. Calculated in the fonts' own units, so that lines break the same on every screen.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "core/flag.h"
#include "ui/label.h"

constexpr char32_t SOFT_HYPHEN = 0xAD;  // a long word may be broken here

struct TextCharacter {                   // a letter as readers see it, with its accents
    char32_t code = 0;                   // the first character, if the letter consists of several
    int at = 0;                          // its first byte in the text
    int color = -1, link = -1;           // indices in ParsedText's lists; -1 if none
    const Font* font = nullptr;          // font that draws it
    float advance = 0;                   // width for a font size of 1
    int firstGlyph = 0, glyphCount = 0;  // range in ParsedText::glyphs
    int level = 0;                       // nesting depth of directions; odd levels run right to left
    bool isJoined = false;               // touches its neighbours, as Arabic letters do
    bool IsLeftward() const { return level % 2; }
    bool HasGlyphs() const { return code != '\n' && code != SOFT_HYPHEN; }
};
struct PlacedGlyph {
    unsigned number = 0;  // identifies the glyph: its index in the font, or what JoinGlyphs returned
    Vector2 offset;       // distance from its character's position, for a font size of 1
};
struct ParsedText {
    std::vector<TextCharacter> characters;
    std::vector<PlacedGlyph> glyphs;
    std::span<const PlacedGlyph> GlyphsOf(const TextCharacter& character) const {
        return {glyphs.data() + character.firstGlyph, size_t(character.glyphCount)};
    }
    std::vector<Color> colors;
    std::vector<std::string> links;
    float ascent = 0, height = 0;  // measures of a line, for a font size of 1
    TextCharacter hyphen;          // shown for a soft hyphen at the end of a line
};
using WithCodes = Flag<struct WithCodesTag>;
inline constexpr WithCodes WITH_CODES = true, WITHOUT_CODES = false;
ParsedText ParseText(std::string_view text, WithCodes hasCodes, const Ref<Font>& font);

struct TextLine {
    int first = 0, count = 0;  // range of characters
    float width = 0;
    bool isHyphenated = false;     // ends at a soft hyphen, which is shown as "-"
    std::vector<int> visualOrder;  // characters from left to right, except trailing blanks; empty if in reading order
    // Returns the index of a character in the text. `visualIndex` counts the line's characters from the left.
    int At(int visualIndex) const {
        return visualIndex < int(visualOrder.size()) ? visualOrder[size_t(visualIndex)] : first + visualIndex;
    }
};
struct WrapRules {
    float width = 0;  // maximum width of a line; 0: no limit
    Vector2 spacing;
    bool breaksWords = true;  // false: breaks long words at soft hyphens only
};
struct WrappedText {
    std::vector<TextLine> lines;
    Vector2 size;
    bool hasLongWord = false;  // a word doesn't fit, even hyphenated
};
WrappedText BreakText(const ParsedText& text, float fontSize, const WrapRules& rules);

struct TextLayout {
    // The values from which `result` was calculated. It is only calculated again if one of them has changed.
    std::string text;
    Ref<Font> font;
    float wantedFontSize = 0;
    int width = 0, height = 0, lineLimit = 0;
    Fit fit = Fit::Shrink;
    bool codes = false, isBalanced = false, isTranslucent = false;
    Vector2 spacing;
    int fallbackFontsVersion = 0;
    bool operator==(const TextLayout&) const = default;

    struct Result {
        ParsedText parsed;
        WrappedText wrapped;
        float size = 0;
        bool operator==(const Result&) const { return true; }
    } result;
};

// The colour and link codes that are still open at the end of a text, and the codes that close them.
struct OpenCodes {
    std::string begin, end;
};
OpenCodes FindOpenCodes(std::string_view text);

int FallbackFontsVersion();  // increases when the fonts for missing characters are loaded
void TranslateLabels();
