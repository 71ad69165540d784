/*
 * Turns parsed characters into letters with positioned glyphs, and joins glyphs that touch.
 * ShapeText gets direction levels for the whole text from FriBidi, gathers characters into letters
 * with LetterFinder, asks its caller for fonts, and passes runs of equal font, level and script to
 * HarfBuzz. The letters then refer to ranges of `text.glyphs`. VisualOrder and JoinLetters build
 * on this, so ShapeText has to run first: one reads the levels, the other replaces glyph ranges
 * line by line.
 */
#include "ui/shaping.h"

#include <fribidi/fribidi.h>
#include <harfbuzz/hb.h>

#include <algorithm>
#include <numeric>

#include "core/text.h"
#include "ui/glyphs.h"

static bool IsWithin(char32_t code, char32_t first, char32_t last) { return code >= first && code <= last; }

// The gaps between the ranges matter: the joiner 0x200D and the kana voicing marks 0x3099 and
// 0x309A lie in them and give true, because they change the letter before them.
bool NeedsShaping(char32_t code) {  // false for most Latin, Chinese, Japanese and Korean characters
    return code >= 0x300 && !IsWithin(code, 0x2010, 0x2027) && !IsWithin(code, 0x2100, 0x3098) &&
           !IsWithin(code, 0x309B, 0x9FFF) && !IsWithin(code, 0xAC00, 0xD7A3) && !IsWithin(code, 0xFF00, 0xFFEF);
}

// -- splitting text into letters
static constexpr char32_t JOINER = 0x200D, TEXT_SELECTOR = 0xFE0E, EMOJI_SELECTOR = 0xFE0F;

static hb_unicode_funcs_t* UnicodeFunctions() { return hb_unicode_funcs_get_default(); }
static hb_unicode_general_category_t CategoryOf(char32_t code) {
    return hb_unicode_general_category(UnicodeFunctions(), code);
}
bool IsInvisible(char32_t code) {
    return CategoryOf(code) == HB_UNICODE_GENERAL_CATEGORY_FORMAT || IsWithin(code, 0xFE00, 0xFE0F);
}

static bool IsFlagHalf(char32_t code) { return IsWithin(code, 0x1F1E6, 0x1F1FF); }
static bool IsSymbol(char32_t code) { return IsWithin(code, 0x2190, 0x2BFF) || IsWithin(code, 0x1F000, 0x1FAFF); }
static bool IsSkinTone(char32_t code) { return IsWithin(code, 0x1F3FB, 0x1F3FF); }

// `letter` must not be empty. TEXT_SELECTOR is tested first, so it overrides even codes from
// 0x1F000. The range test before the search relies on OLD_EMOJI starting with its lowest code and
// ending with its highest.
bool IsEmoji(std::u32string_view letter) {
    // Signs below 0x1F000 that are emoji even without EMOJI_SELECTOR after them.
    static constexpr std::u32string_view OLD_EMOJI = U"⌚⌛⏩⏪⏫⏬⏰⏳◽◾☔☕♈♉♊♋♌♍♎♏♐♑♒♓♿⚓⚡⚪⚫⚽⚾⛄⛅⛎⛔⛪⛲⛳⛵⛺⛽✅✊✋✨❌❎❓❔❕❗➕➖➗➰➿⬛⬜⭐⭕";
    const char32_t code = letter[0];
    if (letter.size() > 1 && letter.find(TEXT_SELECTOR) != letter.npos) return false;
    return code >= 0x1F000 || (letter.size() > 1 && letter.find(EMOJI_SELECTOR) != letter.npos) ||
           (IsWithin(code, OLD_EMOJI.front(), OLD_EMOJI.back()) && OLD_EMOJI.find(code) != OLD_EMOJI.npos);
}

static bool IsAccent(char32_t code) {  // true for signs that always belong to the letter before them
    const auto category = CategoryOf(code);
    return category == HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK ||
           category == HB_UNICODE_GENERAL_CATEGORY_SPACING_MARK ||
           category == HB_UNICODE_GENERAL_CATEGORY_ENCLOSING_MARK || IsWithin(code, 0x200C, JOINER) ||
           IsSkinTone(code) || IsWithin(code, 0x1160, 0x11FF) ||  // Korean vowels and final consonants
           IsWithin(code, 0xE0020, 0xE007F);                      // invisible region code in flags such as Scotland's
}

// Tamil 0xBCD and Burmese 0x103A have the same combining class but don't join the next letter,
// hence the two exceptions.
static bool JoinsNext(char32_t code) {  // true for a virama that joins the next letter, as in Hindi
    constexpr unsigned VIRAMA = 9;
    return hb_unicode_combining_class(UnicodeFunctions(), code) == VIRAMA && code != 0xBCD && code != 0x103A;
}

namespace {
// Remembers just the previous character and whether a flag lacks its second half. So it needs each
// character once, in text order, and a new finder for each text.
class LetterFinder {
public:
    bool BeginsLetter(char32_t code) {  // false if the character belongs to the letter before it
        // Flag halves pair up from the left: of four in a row, the first and third begin letters.
        const bool isSecondHalf = IsFlagHalf(code) && m_isFlagIncomplete;
        // A joiner attaches only symbols, as in emoji families. After a virama, the limit 0x900
        // keeps a space or a Latin letter separate.
        const bool isAttached = (m_lastCode == JOINER && IsSymbol(code)) || (JoinsNext(m_lastCode) && code >= 0x900);
        // Nothing attaches to a control character such as a line break. The initial 0 counts as
        // one, so the first call returns true.
        const bool isNewLetter = m_lastCode < ' ' || !(isSecondHalf || isAttached || IsAccent(code));
        m_isFlagIncomplete = IsFlagHalf(code) && !isSecondHalf;
        m_lastCode = code;
        return isNewLetter;
    }

private:
    char32_t m_lastCode = 0;
    bool m_isFlagIncomplete = false;
};
}  // namespace

void SkipLetter(std::string_view text, size_t& at) {
    LetterFinder finder;
    finder.BeginsLetter(NextCharacter(text, at));
    // `at` follows `nextAt` only once the character read proves to belong to the letter. For “e”
    // and 0x301 in UTF-8, it moves from 0 to 3.
    for (size_t nextAt = at; nextAt < text.size() && !finder.BeginsLetter(NextCharacter(text, nextAt));) at = nextAt;
}

// Adds a character to its letter. Combines both into one if possible: fonts often have "é", but not its accent alone.
static void AddToLetter(std::u32string& letter, char32_t code) {
    hb_codepoint_t composedCode = 0;
    // Composes with the last code, step by step: “e”, 0x302, 0x301 become “ê”, then “ế”. A skin
    // tone that begins a letter stays, as this first branch takes it.
    if (letter.empty())
        letter = code;
    else if (hb_unicode_compose(UnicodeFunctions(), letter.back(), code, &composedCode))
        letter.back() = composedCode;
    else if (!IsSkinTone(code))  // leaves out skin tones: the emoji font has only one
        letter += code;
}

// -- writing direction
static std::vector<FriBidiLevel> DirectionLevels(const std::u32string& text) {
    const std::vector<FriBidiChar> codes(text.begin(), text.end());
    const auto count = FriBidiStrIndex(codes.size());
    std::vector<FriBidiCharType> types(codes.size());
    std::vector<FriBidiBracketType> bracketTypes(codes.size());
    std::vector<FriBidiLevel> levels(codes.size());
    FriBidiParType baseDirection = FRIBIDI_PAR_LTR;  // the interface's languages are written from left to right
    fribidi_get_bidi_types(codes.data(), count, types.data());
    fribidi_get_bracket_types(codes.data(), count, types.data(), bracketTypes.data());
    // A result of 0 means failure; all text then runs rightward. Otherwise odd levels run
    // leftward: Latin gets 0, Hebrew 1, and a number inside Hebrew 2.
    if (!fribidi_get_par_embedding_levels_ex(types.data(), bracketTypes.data(), count, &baseDirection, levels.data()))
        std::ranges::fill(levels, FriBidiLevel(0));
    return levels;
}

bool HasLeftwardLetters(std::string_view text) {
    for (size_t at = 0; at < text.size();)
        if (FRIBIDI_IS_RTL(fribidi_get_bidi_type(NextCharacter(text, at)))) return true;
    return false;
}

bool IsDirectionControl(char32_t code) { return IsWithin(code, 0x202A, 0x202E) || IsWithin(code, 0x2066, 0x2069); }

std::vector<int> VisualOrder(const ParsedText& text, int first, int end) {
    int highestLevel = 0;
    for (int i = first; i < end; ++i) highestLevel = std::max(highestLevel, text.characters[size_t(i)].level);
    if (!highestLevel) return {};
    std::vector<int> order(size_t(end - first));
    std::iota(order.begin(), order.end(), first);
    // With levels 0 1 1 2 2 1, level 2 turns the order 0 1 2 3 4 5 into 0 1 2 4 3 5, and level 1
    // turns that into 0 5 3 4 2 1. Reversed twice, 3 and 4 read rightward again.
    for (int level = highestLevel; level > 0; --level) {  // rule L2 of the Unicode bidirectional algorithm
        const auto isReversed = [&](int i) { return text.characters[size_t(i)].level >= level; };
        for (auto from = order.begin(); from != order.end();) {
            from = std::find_if(from, order.end(), isReversed);
            const auto to = std::find_if_not(from, order.end(), isReversed);
            std::reverse(from, to);
            from = to;
        }
    }
    return order;
}

// -- choosing and joining glyphs
static hb_script_t ScriptOf(char32_t code) { return hb_unicode_script(UnicodeFunctions(), code); }
static bool IsSharedScript(hb_script_t script) { return script == HB_SCRIPT_COMMON || script == HB_SCRIPT_INHERITED; }
static bool HasTouchingLetters(hb_script_t script) {  // incomplete: rarer scripts may have touching letters, too
    return script == HB_SCRIPT_ARABIC || script == HB_SCRIPT_DEVANAGARI || script == HB_SCRIPT_BENGALI ||
           script == HB_SCRIPT_GURMUKHI;
}

namespace {
// `letterCodes[i]` holds the codes of `text.characters[i]`, so both lists must be complete and
// equally long before a run is shaped.
struct LetterShaper {
    ParsedText& text;
    std::vector<std::u32string> letterCodes;

    // Returns the end of the letters that have the font, script and direction of the first one.
    size_t EndOfRun(size_t first) const {
        const TextCharacter& firstLetter = text.characters[first];
        hb_script_t script = ScriptOf(firstLetter.code);
        size_t next = first + 1;
        for (; next < letterCodes.size(); ++next) {
            const TextCharacter& letter = text.characters[next];
            const hb_script_t letterScript = ScriptOf(letter.code);
            if (letter.font != firstLetter.font || letter.level != firstLetter.level) break;
            // A run that starts with shared signs adopts the first real script. This must precede
            // the comparison below: in “(aβ”, the script becomes Latin at “a”, and “β” ends the
            // run at index 2.
            if (IsSharedScript(script)) script = letterScript;
            if (!IsSharedScript(letterScript) && letterScript != script) break;
        }
        return next;
    }

    // Glyphs that show several letters belong to the first of them.
    void ShapeRun(size_t first, size_t end) {
        static hb_buffer_t* s_buffer = hb_buffer_create();
        hb_buffer_reset(s_buffer);
        // The letter's index serves as the cluster number, which HarfBuzz returns with each glyph;
        // this leads back to the letter below.
        for (size_t i = first; i < end; ++i)
            for (char32_t code : letterCodes[i]) hb_buffer_add(s_buffer, code, unsigned(i));
        const bool isLeftward = text.characters[first].IsLeftward();
        hb_buffer_set_content_type(s_buffer, HB_BUFFER_CONTENT_TYPE_UNICODE);
        hb_buffer_set_flags(s_buffer, HB_BUFFER_FLAG_REMOVE_DEFAULT_IGNORABLES);
        // Must precede the guess, which fills in only what is unset. Otherwise the direction would
        // follow from the script instead of the level.
        hb_buffer_set_direction(s_buffer, isLeftward ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
        hb_buffer_guess_segment_properties(s_buffer);
        hb_font_t* font = ShaperOf(*text.characters[first].font);
        hb_shape(font, s_buffer, nullptr, 0);

        unsigned count = 0;
        const hb_glyph_info_t* glyphs = hb_buffer_get_glyph_infos(s_buffer, &count);
        const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(s_buffer, &count);
        const float unitSize = 1 / float(hb_face_get_upem(hb_font_get_face(font)));
        for (unsigned i = 0; i < count; ++i) {
            TextCharacter& letter = text.characters[glyphs[i].cluster];
            // Glyphs of one cluster come in succession, so a first index and a count suffice.
            // `glyphCount` must be 0 before shaping.
            if (!letter.glyphCount++) letter.firstGlyph = int(text.glyphs.size());
            const Vector2 offset(positions[i].x_offset, positions[i].y_offset);
            text.glyphs.push_back({glyphs[i].codepoint, Vector2(letter.advance, 0) + offset * unitSize});
            letter.advance += float(positions[i].x_advance) * unitSize;
        }
    }
};
}  // namespace

// Leaves one entry per letter instead of one per character: “e”, 0x301, “x” shrink from three to
// two, so earlier indices into `text.characters` no longer fit.
void ShapeText(ParsedText& text, const std::function<const Font*(std::u32string_view letter)>& fontFor) {
    std::u32string codes;
    for (const TextCharacter& character : text.characters) codes += character.code;
    // Done before characters merge, while an index means the same character in `codes`, `levels`
    // and `characters`.
    const std::vector<FriBidiLevel> levels = DirectionLevels(codes);
    const std::vector<TextCharacter> characters = std::exchange(text.characters, {});
    LetterShaper shaper{text, {}};
    LetterFinder finder;
    for (size_t i = 0; i < codes.size(); ++i) {
        if (finder.BeginsLetter(codes[i])) {
            text.characters.push_back(characters[i]);
            text.characters.back().level = levels[i];
            shaper.letterCodes.emplace_back();
        }
        AddToLetter(shaper.letterCodes.back(), codes[i]);
    }
    for (size_t i = 0; i < shaper.letterCodes.size(); ++i) {
        TextCharacter& letter = text.characters[i];
        letter.isJoined = HasTouchingLetters(ScriptOf(letter.code));
        if (!letter.HasGlyphs() || IsDirectionControl(letter.code)) continue;
        letter.font = fontFor(shaper.letterCodes[i]);
        if (!letter.font) letter.advance = AdvanceOf(nullptr, letter.code);
    }
    // The fonts must be chosen by now, because EndOfRun looks ahead at them.
    for (size_t first = 0, end; first < shaper.letterCodes.size(); first = end) {
        end = shaper.EndOfRun(first);
        if (text.characters[first].font) shaper.ShapeRun(first, end);
    }
}

static bool IsLetter(char32_t code) {  // false for digits: numbers change too often to cache joined glyphs for them
    const auto category = CategoryOf(code);
    return category >= HB_UNICODE_GENERAL_CATEGORY_LOWERCASE_LETTER &&
           category <= HB_UNICODE_GENERAL_CATEGORY_UPPERCASE_LETTER;
}

// Joins touching letters that begin at `visualIndex` into one glyph. Returns the visual index after them.
static int JoinLettersFrom(ParsedText& text, const TextLine& line, int visualIndex, bool isTranslucent) {
    constexpr float MAX_WIDTH = 7;  // in font sizes; a wider glyph might not fit into the texture
    const TextCharacter firstLetter = text.characters[size_t(line.At(visualIndex))];
    std::vector<PlacedGlyph> glyphs;
    float width = 0;
    int next = visualIndex;
    // Goes in visual order, so `width` is the distance from the left for leftward text, too. At
    // 0.5 per letter, 14 letters reach MAX_WIDTH exactly and the 15th is left for the next glyph.
    for (; next < line.count; ++next) {
        TextCharacter& letter = text.characters[size_t(line.At(next))];
        if (!(letter.isJoined || (isTranslucent && IsLetter(letter.code))) || !letter.font ||
            letter.font != firstLetter.font || letter.color != firstLetter.color || width + letter.advance > MAX_WIDTH)
            break;
        for (const PlacedGlyph& glyph : text.GlyphsOf(letter))
            glyphs.push_back({glyph.number, glyph.offset + Vector2(width, 0)});
        width += letter.advance;
        letter.glyphCount = 0;
    }
    // If the first letter doesn't qualify, `next` hasn't moved; adding one keeps the loop in
    // JoinLetters going.
    if (glyphs.empty()) return std::max(next, visualIndex + 1);
    // The leftmost letter gets the glyph, since the offsets count from there. In Arabic, that is
    // the last one read.
    TextCharacter& joinedLetter = text.characters[size_t(line.At(visualIndex))];
    joinedLetter.firstGlyph = int(text.glyphs.size());
    joinedLetter.glyphCount = 1;
    text.glyphs.push_back({JoinGlyphs(*firstLetter.font, std::move(glyphs)), {}});
    return next;
}

void JoinLetters(ParsedText& text, const std::vector<TextLine>& lines, bool isTranslucent) {
    for (const TextLine& line : lines)
        for (int visualIndex = 0; visualIndex < line.count;)
            visualIndex = JoinLettersFrom(text, line, visualIndex, isTranslucent);
}
