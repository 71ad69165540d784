// Texts in writing systems whose letters join, stack or run from right to left, and emoji.
#include <algorithm>
#include <random>

#include "interface_world.h"
#include "ui/glyphs.h"
#include "ui/shaping.h"
#include "ui/text_layout.h"

// Checks how Arabic, Hebrew, Thai, Devanagari, Korean and emoji texts are split into characters,
// turned into glyphs, laid out and edited. Each test loads the font it needs with UseFont. It then
// either inspects what ParseText returns for that font, or gives the font to a label or input and
// compares caret positions or the text left after typing. The fixture keeps the font loaded last,
// so a second UseFont replaces it.
class WritingSystems : public InterfaceWorld {
protected:
    Ref<Font> UseFont(const std::string& file) { return m_font = Own<Font>(TestAssets::ReadFont(file)); }
    // The text must have at least one character, and its first character at least one glyph: at()
    // throws on an empty text, but the index after it isn't checked.
    static unsigned FirstGlyph(const ParsedText& text) { return text.GlyphsOf(text.characters.at(0))[0].number; }
    Ref<TextInput> AddInput(const Ref<Font>& font) {
        auto label = AddLabel("label", "");
        label->SetFont(font);
        label->SetWidth(400);
        auto input = label->Host()->Add<TextInput>();
        input->SetLabel(label);
        // The tap selects the input, so that keys typed afterwards reach it.
        EXPECT_TRUE(touch.Tap(input->Host()));
        return input;
    }

private:
    Ref<Font> m_font;
};

TEST_F(WritingSystems, ArabicLettersJoinAcrossColorsFromRightToLeft) {
    const Ref<Font> font = UseFont("dejavu/DejaVuSans.ttf");
    const ParsedText letter = ParseText("س", WITH_CODES, font), word = ParseText("[ff0000]س[-]لام", WITH_CODES, font);
    // Alone, the letter has its isolated shape. In the word it must take the shape that connects
    // to the next letter, although a colour code ends between the two.
    EXPECT_NE(FirstGlyph(word), FirstGlyph(letter));
    ASSERT_EQ(word.characters.size(), 4u);
    // Codes don't count as characters, so the four letters have the indices 0 to 3. The first one
    // has colour 0, the first of the text, and after "[-]" the value is -1 again.
    EXPECT_EQ(word.characters[0].color, 0);
    EXPECT_EQ(word.characters[1].color, -1);
    auto label = AddLabel("label", "سلام");
    label->SetFont(font);
    // Caret 0 is at the right edge and caret 4 at the left, so x must never grow with the index.
    // Equal positions are allowed.
    for (int i = 0; i < 4; ++i) EXPECT_GE(label->CaretAt(i).x, label->CaretAt(i + 1).x) << i;
    EXPECT_NEAR(label->CaretAt(0).x - label->CaretAt(4).x, label->TextSize().x, 0.1f);
    // The place lies exactly between characters 0 and 1, and must count as the second one.
    EXPECT_EQ(label->CharacterAt({label->CaretAt(1).x, 0}), 1);
}

TEST_F(WritingSystems, NamesNeverReorderTheSentenceAroundThem) {
    const Ref<Font> font = UseFont("dejavu/DejaVuSans.ttf");
    // The last two contain control characters that could reverse the text after the name.
    for (const char* name : {"שלום", "سلام 12", "\u2069\u202Eabc", "שלום\u2069\u202E"}) {
        auto label = AddLabel("label", EscapeText(name) + " 25 : " + EscapeText("Tim") + " 7");
        label->SetFont(font);
        label->SetWidth(400);
        const ParsedText parsedText = ParseText(label->text, WITH_CODES, font);
        // The name's number of characters varies, so the fixed end of the sentence is found by
        // counting back from the end. It is plain ASCII, so its 11 bytes are also 11 characters.
        const int count = int(parsedText.characters.size()), length = int(std::string(" 25 : Tim 7").size());
        for (int i = count - length; i < count; ++i)
            EXPECT_GT(label->CaretAt(i + 1).x, label->CaretAt(i).x) << name << " " << i;
        // Caret 2 lies within each name, so the sentence must go on to the right of it even if the
        // name itself runs from right to left.
        EXPECT_GT(label->CaretAt(count - length).x, label->CaretAt(2).x) << name << " must come first";
    }
}

TEST_F(WritingSystems, ConnectedArabicLettersAreDrawnAsOneGlyph) {
    const Ref<Font> font = UseFont("dejavu/DejaVuSans.ttf");
    ParsedText parsedText = ParseText("سلام [ff0000]سل[-]ام abc", WITH_CODES, font);
    // JoinLetters works on the lines that BreakText finds, so the text must be broken first. It
    // changes the glyph counts of the characters in place.
    JoinLetters(parsedText, BreakText(parsedText, 20, {}).lines, false);
    int glyphCount = 0;
    for (const TextCharacter& character : parsedText.characters) glyphCount += character.glyphCount;
    // The first word is one part, while the colour codes divide the second into two, since letters
    // of different colours can't share a glyph. Latin letters stay separate.
    EXPECT_EQ(glyphCount, 3 + 2 + 3) << "the sum must be three parts of words, two blanks and three Latin letters";
    // The joined glyph covers both dashes without a gap.
    const unsigned joinedGlyph =
        JoinGlyphs(*font, {{GlyphNumberOf(*font, '-'), {}}, {GlyphNumberOf(*font, '-'), {0.2f, 0}}});
    const GlyphPicture dash = DrawGlyph(*font, GlyphNumberOf(*font, '-'), 100 * 64, 0),
                       joinedDashes = DrawGlyph(*font, joinedGlyph, 100 * 64, 0);
    // The second dash is shifted by 0.2 of the font size, which is 20 pixels at size 100, so the
    // joined picture is wider by just that.
    EXPECT_EQ(joinedDashes.width, dash.width + 20);
    const std::uint8_t* middleRow = joinedDashes.Row(joinedDashes.height / 2);
    // Leaves out the first and last pixel, which smoothing may cover only in part. All pixels
    // between them must be fully opaque, so a gap at the seam would lower the count.
    EXPECT_EQ(std::count(middleRow + 1, middleRow + joinedDashes.width - 1, 255), joinedDashes.width - 2);
}

TEST_F(WritingSystems, CombiningAccentsUseTheFontsAccentedLetter) {
    const Ref<Font> font = UseFont("nanum/NanumGothicBold.ttf");  // has "é", but not the accent alone
    EXPECT_EQ(FirstGlyph(ParseText("e\u0301", WITH_CODES, font)), GlyphNumberOf(*font, U'é'));
    // The same must work for three separate Korean letters, which together make one syllable.
    EXPECT_EQ(FirstGlyph(ParseText("\u1112\u1161\u11AB", WITH_CODES, font)), GlyphNumberOf(*font, U'한'));
}

TEST_F(WritingSystems, EmojiKeepTheirColorsAtAnySize) {
    const Ref<Font> font = UseFont("noto/NotoColorEmoji.ttf");
    const ParsedText flag = ParseText("🇧🇷", WITH_CODES, font);
    // The flag is written as two characters that must become a single glyph. The check stops the
    // test here if they don't, because glyphs[1] is read below.
    ASSERT_EQ(flag.glyphs.size(), 2u) << "the text must have its hyphen and one flag";
    for (const int size : {12, 40, 200}) {
        const GlyphPicture picture = DrawGlyph(*font, flag.glyphs[1].number, size * 64, 0);
        EXPECT_NEAR(picture.width, 1.25f * float(size), 1.5f);
        // A pixel has four bytes, so this takes the column at a seventh of the width. The division
        // must come first to land on the first byte of a pixel: a width of 50 gives column 7 and
        // byte 28.
        const std::uint8_t* pixel = picture.Row(picture.height * 3 / 10) + picture.width / 7 * 4;
        EXPECT_GT(pixel[1], pixel[0]) << "the pixel must be green";
        EXPECT_GT(pixel[1], pixel[2]);
    }
}

TEST_F(WritingSystems, LettersAreTypedAndDeletedWithTheirAccents) {
    const auto input = AddInput(UseFont("noto/NotoSansThai-Bold.ttf"));
    // The limit counts letters together with their accents: the five characters typed below are
    // only three letters.
    input->SetMaxLength(3);
    for (const char* letter : {"ก", "ี", "่", "ก", "x"}) touch.Type(letter);
    touch.PressKey(Key::Left);
    touch.Type("ี");  // joins the previous letter, so it fits into the maximum length
    EXPECT_EQ(input->text, "กี่กีx");
    // The caret stands before the "x", so this removes the second letter along with the vowel just
    // added to it.
    touch.PressKey(Key::Backspace);
    EXPECT_EQ(input->text, "กี่x");
    touch.PressKey(Key::Backspace);
    EXPECT_EQ(input->text, "x");
    for (const char* character : {"👩‍🚀", "🇧🇷", "👍🏽", "❤️", "क्षि", "é", "한"}) {
        input->SetText(character);
        touch.PressKey(Key::End);
        touch.PressKey(Key::Backspace);
        EXPECT_EQ(input->text, "") << character;
    }
    // Two flags are four characters of the same kind in a row. They must be paired from the start,
    // so that one Backspace removes exactly the second flag.
    input->SetText("🇧🇷🇩🇪");
    touch.PressKey(Key::End);
    touch.PressKey(Key::Backspace);
    EXPECT_EQ(input->text, "🇧🇷");
}

TEST_F(WritingSystems, LabelsAndInputsSplitTextsIntoTheSameLetters) {
    // Includes lone accents, joiners, direction marks and an opening bracket, so that random
    // sequences also contain incomplete or senseless letters.
    const char* const parts[] = {"a",      " ",      "[",  "\n",     "é",      "\u0301", "\u200C", "\u200D", "\u2068",
                                 "\u2069", "\uFE0F", "한", "\u1100", "\u1161", "ล",      "ี",       "क",      "्",
                                 "ि",      "م",      "ل",  "ا",      "ש",      "👩",      "🚀",      "🏽",   "🇧"};
    // A fixed seed gives the same texts in every run, so a failure can be repeated.
    std::mt19937 random(1);
    const Ref<Font> font = UseFont("dejavu/DejaVuSans.ttf");
    auto label = AddLabel("label", "");
    label->SetFont(font);
    for (int round = 0; round < 2000; ++round) {
        std::string text;
        for (int i = 0; i < 8; ++i) text += parts[random() % std::size(parts)];
        size_t count = 0;
        // SkipLetter moves the position past one letter. The loop ends only because each call
        // moves it forward.
        for (size_t at = 0; at < text.size(); ++count) SkipLetter(text, at);
        ASSERT_EQ(ParseText(text, WITHOUT_CODES, font).characters.size(), count) << text;
        // Nothing is compared here: laying out and drawing each text must simply not fail.
        label->SetText(text);
        Step();
    }
}
