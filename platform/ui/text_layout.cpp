/*
 * Turns a string into characters with fonts and glyphs, and then into lines. ParseText reads
 * colour and link codes, picks a font for each letter and measures it for a font size of 1;
 * BreakText scales those widths and divides the characters into lines, referring to them by index.
 * The same CodeReader serves the functions that remove codes or find open ones, so they agree on
 * what a code is. Fonts for missing characters are loaded when first needed and shared by later
 * calls.
 */
#include "ui/text_layout.h"

#include <algorithm>

#include "core/text.h"
#include "ui/glyphs.h"
#include "ui/shaping.h"

// -- fonts for missing characters
static int s_fallbackFontsVersion = 0;

// Returns the fonts in the order of the list, which is also their priority. Reads the list again
// if no font is loaded or one of them is gone.
static const std::vector<Ref<Font>>& FallbackFonts() {
    static std::vector<Ref<Font>> s_fonts;
    bool isComplete = !s_fonts.empty();
    for (const Ref<Font>& font : s_fonts) isComplete &= bool(font);
    if (isComplete) return s_fonts;
    s_fonts.clear();
    Ref<TextAsset> list = Load<TextAsset>("fonts");
    if (!list) return s_fonts;
    for (const std::string& line : Split(list->text, "\n"))
        if (std::string name = Trim(line); !name.empty())
            if (Ref<Font> font = Load<Font>(name)) s_fonts.push_back(font);
    if (!s_fonts.empty()) ++s_fallbackFontsVersion;
    return s_fonts;
}
// Loads the fonts before reading the number, so that the result already counts a load caused by
// this call.
int FallbackFontsVersion() { return FallbackFonts(), s_fallbackFontsVersion; }

// Looks for one font that can draw the whole letter: for emoji first a coloured one, then the
// preferred font, then the others in order. If none can, the letter's first character decides
// alone. The last resort may lack the glyph, and is null if there are no fonts.
static const Font* FontFor(std::u32string_view letter, const Ref<Font>& preferredFont,
                           const std::vector<Ref<Font>>& otherFonts) {
    const auto hasAllGlyphs = [&](const Font& font) {
        return std::ranges::all_of(letter,
                                   [&](char32_t code) { return GlyphNumberOf(font, code) || IsInvisible(code); });
    };
    if (IsEmoji(letter))
        for (const Ref<Font>& font : otherFonts)
            if (HasColors(*font) && hasAllGlyphs(*font)) return &*font;
    if (preferredFont && hasAllGlyphs(*preferredFont)) return &*preferredFont;
    for (const Ref<Font>& font : otherFonts)
        if (hasAllGlyphs(*font)) return &*font;
    if (letter.size() > 1) return FontFor(letter.substr(0, 1), preferredFont, otherFonts);
    return preferredFont ? &*preferredFont : otherFonts.empty() ? nullptr : &*otherFonts[0];
}

// -- colour and link codes
static std::optional<Color> ReadColor(std::string_view digits) {
    if (digits.size() != 6) return {};
    unsigned value = 0;
    for (char c : digits) {
        bool isDigit = c >= '0' && c <= '9';
        char lowerCaseDigit = char(c | 0x20);
        if (!isDigit && (lowerCaseDigit < 'a' || lowerCaseDigit > 'f')) return {};
        value = value * 16 + unsigned(isDigit ? c - '0' : lowerCaseDigit - 'a' + 10);
    }
    // "ff8000" gives red 255 / 255, green 128 / 255 and blue 0, always opaque.
    return Color{float(value >> 16) / 255, float(value >> 8 & 255) / 255, float(value & 255) / 255, 1};
}

namespace {
// Keeps track of codes while a text is read from start to end. Colours nest, and "[-]" returns to
// the one before; links don't, so a new one replaces the open one. Brackets with other contents
// are left as text.
struct CodeReader {
    ParsedText& out;
    std::vector<int> openColors;  // indices of the colours that are still open
    int openLink = -1;

    // Returns the length of the code at the beginning of `rest`, or 0. A doubled bracket begins no code.
    size_t ReadCode(std::string_view rest) {
        if (rest[0] != '[') return 0;
        size_t end = rest.find(']');
        if (end == rest.npos) return 0;
        std::string_view code = rest.substr(1, end - 1);
        if (code == "-") {
            if (!openColors.empty()) openColors.pop_back();
        } else if (code == "/url") {
            openLink = -1;
        } else if (code.substr(0, 4) == "url=") {
            openLink = int(out.links.size());
            out.links.emplace_back(code.substr(4));
        } else if (auto color = ReadColor(code)) {
            openColors.push_back(int(out.colors.size()));
            out.colors.push_back(*color);
        } else {
            return 0;
        }
        return end + 1;
    }
};
}  // namespace

ParsedText ParseText(std::string_view text, WithCodes hasCodes, const Ref<Font>& font) {
    ParsedText out;
    const auto& fallbackFonts = FallbackFonts();
    FontMeasures measures = MeasuresOf(font ? &*font : fallbackFonts.empty() ? nullptr : &*fallbackFonts[0]);
    out.ascent = measures.ascent;
    out.height = measures.height;
    const auto fontFor = [&](std::u32string_view letter) { return FontFor(letter, font, fallbackFonts); };
    const auto addGlyph = [&](TextCharacter& character) {
        character.font = fontFor({&character.code, 1});
        character.advance = AdvanceOf(character.font, character.code);
        character.firstGlyph = int(out.glyphs.size());
        character.glyphCount = 1;
        out.glyphs.push_back({character.font ? GlyphNumberOf(*character.font, character.code) : 0, {}});
    };
    out.hyphen.code = '-';
    addGlyph(out.hyphen);
    CodeReader reader{out, {}};
    bool needsShaping = false;
    for (size_t at = 0; at < text.size();) {
        size_t from = at;
        if (size_t length = hasCodes ? reader.ReadCode(text.substr(at)) : 0) {
            at += length;
            continue;
        }
        if (hasCodes && text.substr(at, 2) == "[[") at += 1;
        char32_t code = NextCharacter(text, at);
        // Dropped so that "\r\n" makes one line break.
        if (code == '\r') continue;
        // `from` was taken before a doubled bracket was skipped, so the position is that of its
        // first byte.
        out.characters.push_back(
            {code, int(from), reader.openColors.empty() ? -1 : reader.openColors.back(), reader.openLink});
        needsShaping |= NeedsShaping(code);
    }
    if (needsShaping) {
        // Shaping needs to see neighbouring characters, so it waits until all of them are read.
        // Otherwise each character simply gets one glyph.
        ShapeText(out, fontFor);
    } else {
        for (TextCharacter& character : out.characters)
            if (character.HasGlyphs()) addGlyph(character);
    }
    return out;
}

// Prepares a text for insertion into one with codes: "[ff0000]" becomes "[[ff0000]" and is shown
// literally. Removing its direction controls also keeps it from closing the isolation added at the
// end.
std::string EscapeText(std::string_view text) {
    std::string out;
    for (size_t at = 0; at < text.size();) {
        const size_t from = at;
        const char32_t code = NextCharacter(text, at);
        if (code < ' ' || IsDirectionControl(code)) continue;  // could break the line or reverse the text after it
        if (code == '[') out += '[';
        out += text.substr(from, at - from);
    }
    return HasLeftwardLetters(out) ? "\u2068" + out + "\u2069" : out;  // keeps the name from reordering other text
}

// Also halves doubled brackets: "[ff0000]a[-] [[b]" becomes "a [b]".
std::string WithoutCodes(std::string_view text) {
    ParsedText ignoredText;
    CodeReader reader{ignoredText, {}};
    std::string out;
    for (size_t at = 0; at < text.size();) {
        size_t length = reader.ReadCode(text.substr(at));
        if (length) {
            at += length;
            continue;
        }
        out += text[at];
        at += text.substr(at, 2) == "[[" ? 2u : 1u;
    }
    return out;
}

// For "[ff0000]a[00ff00]b[-]c" the result is "[ff0000]" and "[-]". Colours are repeated from the
// outermost inwards, so that closing one later returns to the right colour.
OpenCodes FindOpenCodes(std::string_view text) {
    ParsedText ignoredText;
    CodeReader reader{ignoredText, {}};
    std::vector<std::string_view> colors;
    std::string_view link;
    for (size_t at = 0; at < text.size();) {
        size_t length = reader.ReadCode(text.substr(at));
        if (std::string_view code = text.substr(at, length); code.starts_with("[url="))
            link = code;
        else if (code == "[/url]")
            link = {};
        else if (code == "[-]")
            colors.resize(colors.size() - !colors.empty());
        else if (length)
            colors.push_back(code);
        at += length ? length : text.substr(at, 2) == "[[" ? 2 : 1;
    }
    OpenCodes out{std::string(link), link.empty() ? "" : "[/url]"};
    for (std::string_view color : colors) out.begin += color, out.end += "[-]";
    return out;
}

// -- line breaks
static bool IsWide(char32_t c) {  // kana and ideographs
    // Hangul syllables lie outside these ranges, so Korean lines break at blanks.
    return (c >= 0x3040 && c < 0x3100) || (c >= 0x31F0 && c < 0x3200) || (c >= 0x3400 && c < 0xA000) ||
           (c >= 0xF900 && c < 0xFB00) || (c >= 0x20000 && c < 0x32000);
}

namespace {
// Fills lines greedily in one pass. It remembers the last place where the current line may end and
// goes back there once a character no longer fits. It refers to the text and rules without copying
// them, so both must outlive it, and WrapText moves the result out, so it serves for one call.
class LineBreaker {
public:
    LineBreaker(const ParsedText& text, float fontSize, const WrapRules& rules)
        : m_text(text), m_characters(text.characters), m_fontSize(fontSize), m_rules(rules) {}
    WrappedText WrapText() {
        const int count = int(m_characters.size());
        for (int i = 0; i < count; ++i) AddCharacter(i);
        EndLine(count);
        for (const TextLine& line : m_out.lines) m_out.size.x = std::max(m_out.size.x, line.width);
        const float lineCount = float(m_out.lines.size());
        // An empty text still has one line, but no height. Three lines of 12 with a spacing of 2
        // are 40 high.
        m_out.size.y = count ? lineCount * m_text.height * m_fontSize + (lineCount - 1) * m_rules.spacing.y : 0;
        return std::move(m_out);
    }

private:
    char32_t CodeAt(int i) const { return m_characters[size_t(i)].code; }
    float WidthOf(int from, int to) const {
        float width = 0;
        for (int i = from; i < to; ++i) width += m_characters[size_t(i)].advance * m_fontSize + m_rules.spacing.x;
        // Spacing lies between characters, so the last one has none.
        return to > from ? width - m_rules.spacing.x : 0;
    }
    bool CanEndAt(int next) const {  // true after a blank, or between characters such as kana, which need no blank
        return next > m_lineStart && (CodeAt(next - 1) == ' ' || (IsWide(CodeAt(next)) && IsWide(CodeAt(next - 1))));
    }
    bool HasHyphen(int next) const {  // true after a soft hyphen, if the line has room to show it
        return next > m_lineStart && CodeAt(next - 1) == SOFT_HYPHEN &&
               WidthOf(m_lineStart, next) + m_text.hyphen.advance * m_fontSize <= m_rules.width;
    }
    bool IsTooWide(int i) const {
        // A blank may stick out, and a line's first character always stays, so each break moves
        // forward. The 0.01 absorbs rounding errors.
        return m_rules.width > 0 && m_width > m_rules.width + 0.01f && CodeAt(i) != ' ' && i > m_lineStart;
    }

    void AddCharacter(int i) {
        if (CodeAt(i) == '\n') {
            EndLine(i);
            BeginLine(i + 1);
            return;
        }
        if (CanEndAt(i)) m_possibleEnd = i;
        if (HasHyphen(i)) m_hyphenEnd = i;
        m_width += m_characters[size_t(i)].advance * m_fontSize;
        if (IsTooWide(i)) BreakLine(i);
        // Added after the check, because a line's last character needs no spacing.
        m_width += m_rules.spacing.x;
    }

    void BreakLine(int i) {  // ends the line before the word at `i`; may break a word that is too long for a line
        // A soft hyphen is used if the line has no other place to end. With characters 10 wide and
        // a limit of 50, "aaa bbb" overflows at index 5, ends before index 4 and goes on with a
        // width of 20.
        if (m_possibleEnd <= m_lineStart) m_possibleEnd = m_hyphenEnd;
        const bool isLongWord = m_possibleEnd <= m_lineStart;
        m_out.hasLongWord |= isLongWord;
        // The line stays too wide and goes on until a place to end turns up.
        if (isLongWord && !m_rules.breaksWords) return;
        const int nextStart = isLongWord ? i : m_possibleEnd;
        EndLine(nextStart);
        BeginLine(nextStart);
        // BeginLine forgot the soft hyphens in the characters carried over, and whether they fit
        // depends on the new line's start.
        for (int index = nextStart + 1; index <= i; ++index)
            if (HasHyphen(index)) m_hyphenEnd = index;
        m_width = WidthOf(nextStart, i + 1);
    }

    void BeginLine(int next) {
        m_lineStart = next;
        m_possibleEnd = m_hyphenEnd = -1;
        m_width = 0;
    }

    void EndLine(int next) {
        int visibleEnd = next;  // blanks at a line's end do not count
        while (visibleEnd > m_lineStart && CodeAt(visibleEnd - 1) == ' ') --visibleEnd;
        // A soft hyphen before a newline or at the text's end stays invisible, since no word is
        // broken there.
        const bool isHyphenated = next > m_lineStart && next < int(m_characters.size()) && CodeAt(next) != '\n' &&
                                  CodeAt(next - 1) == SOFT_HYPHEN;
        const float width = WidthOf(m_lineStart, visibleEnd) + (isHyphenated ? m_text.hyphen.advance * m_fontSize : 0);
        // The count includes trailing blanks, but the width and the visual order don't. A newline
        // belongs to no line.
        m_out.lines.push_back(
            {m_lineStart, next - m_lineStart, width, isHyphenated, VisualOrder(m_text, m_lineStart, visibleEnd)});
    }

    const ParsedText& m_text;
    const std::vector<TextCharacter>& m_characters;
    const float m_fontSize;
    const WrapRules& m_rules;
    WrappedText m_out;
    int m_lineStart = 0;
    int m_possibleEnd = -1;  // where the line may end
    int m_hyphenEnd = -1;    // where a word too long for the line may be broken: after its last soft hyphen that fits
    float m_width = 0;
};
}  // namespace

WrappedText BreakText(const ParsedText& text, float fontSize, const WrapRules& rules) {
    return LineBreaker(text, fontSize, rules).WrapText();
}
