// The shipped fonts have the letters of players' names, wherever these come from.
#include <gtest/gtest.h>

#include "tests/game/built_content.h"
#include "ui/text_layout.h"

TEST(Names, OfAllTheWorldHaveTheirLetters) {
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
                             "👩‍🚀🇧🇷👍🏽❤️🔥👑⚽⭐⚡"}) {
        const ParsedText parsed = ParseText(name, WITHOUT_CODES, {});
        for (const PlacedGlyph& glyph : parsed.glyphs) EXPECT_NE(glyph.number, 0u) << name;
    }
}
