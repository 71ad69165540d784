// The shipped fonts contain the letters of players' names from all over the world.
#include <gtest/gtest.h>

#include "tests/game/built_content.h"
#include "ui/glyphs.h"
#include "ui/text_layout.h"

// The samples go beyond single letters: Arabic letters join, Indic scripts combine consonants and
// vowel signs into new shapes, and the decorated name uses mathematical letters above U+FFFF. The
// text is laid out as a whole, so the glyphs chosen for such combinations are checked too.
TEST(ShippedFonts, ContainLettersOfManyWritingSystems) {
    const BuiltContent content;
    for (const char* name : {"José Łukasz Jürgen Nguyễn",
                             "Дмитрий",
                             "Ελευθερία",
                             "أحمد الشريف",
                             "محمد گل ۱۲",
                             "שירה",
                             "आदित्य क्षत्रिय",
                             "প্রীতি",
                             "ਗੁਰਪ੍ਰੀਤ",
                             "ગુજરાતી",
                             "தமிழ்ச்செல்வி",
                             "తెలుగు",
                             "ಕನ್ನಡ",
                             "മലയാളം",
                             "ගයාන්",
                             "สมศักดิ์",
                             "ខ្មែរ",
                             "မောင်မောင်",
                             "王小明你好",
                             "龙的传人",
                             "臺灣嗎",
                             "さくら楽しい",
                             "김민수",
                             "꧁༺𝓜𝓪𝓻𝓲𝓪༻꧂ ☆ ツ"}) {
        const ParsedText parsed = ParseText(name, WITHOUT_CODES, {});
        // Glyph 0 is what a font shows for a character it lacks, usually an empty box.
        for (const PlacedGlyph& glyph : parsed.glyphs) EXPECT_NE(glyph.number, 0u) << name;
    }
}

TEST(ShippedFonts, DrawEachEmojiAsOneColouredGlyph) {
    const BuiltContent content;
    // Many of these consist of several code points. The astronaut with a skin tone is woman, tone,
    // joiner and rocket, the Brazilian flag is two letters, and the keycap is a digit with two
    // marks.
    for (const char* emoji : {"😀", "⚽", "⚡", "❤️", "1️⃣", "👍🏽", "🇧🇷", "🏴󠁧󠁢󠁥󠁮󠁧󠁿",
                              "👩‍🚀", "👩🏽‍🚀", "👨‍👩‍👧‍👦", "🦜", "🫶"}) {
        const ParsedText parsed = ParseText(emoji, WITHOUT_CODES, {});
        // Stops here on failure, because the next line reads the first character. More than one
        // would mean that a sequence was split.
        ASSERT_EQ(parsed.characters.size(), 1u) << emoji;
        const TextCharacter& character = parsed.characters[0];
        EXPECT_EQ(character.glyphCount, 1) << emoji;
        EXPECT_TRUE(HasColors(*character.font)) << emoji;
        // Four channels mean that the glyph is drawn with its own colours and not as a plain shape
        // to be tinted.
        EXPECT_EQ(DrawGlyph(*character.font, parsed.GlyphsOf(character)[0].number, 40 * 64, 0).channels, 4) << emoji;
    }
    // A bare U+2764 is a text symbol; only U+FE0F after it, as in the list above, asks for the
    // emoji.
    EXPECT_FALSE(HasColors(*ParseText("❤ 12", WITHOUT_CODES, {}).characters[0].font))
        << "a symbol without a variation selector must have no colours";
}
