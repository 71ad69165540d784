// Names in scripts whose letters join, stack or run to the left.
#include <random>

#include "interface_world.h"
#include "ui/glyphs.h"
#include "ui/text_layout.h"

class Scripts : public InterfaceWorld {
protected:
    Ref<Font> Use(const std::string& file) { return m_font = Own<Font>(BuiltIn::ReadFont(file)); }
    // The first letter's glyph.
    static unsigned Begin(const ParsedText& text) { return text.GlyphsOf(text.characters.at(0))[0].number; }
    Ref<TextInput> AddInput(const Ref<Font>& font) {
        auto label = AddLabel("label", "");
        label->SetFont(font);
        label->SetWidth(400);
        auto input = label->Host()->Add<TextInput>();
        input->SetLabel(label);
        EXPECT_TRUE(hand.Tap(input->Host()));
        return input;
    }

private:
    Ref<Font> m_font;
};

TEST_F(Scripts, ArabicJoinsAcrossColoursAndRunsToTheLeft) {
    const Ref<Font> font = Use("dejavu/DejaVuSans.ttf");
    const ParsedText alone = ParseText("س", WITH_CODES, font), joined = ParseText("[ff0000]س[-]لام", WITH_CODES, font);
    EXPECT_NE(Begin(joined), Begin(alone));
    ASSERT_EQ(joined.characters.size(), 4u);
    EXPECT_EQ(joined.characters[0].color, 0);
    EXPECT_EQ(joined.characters[1].color, -1);
    auto label = AddLabel("label", "سلام");
    label->SetFont(font);
    for (int i = 0; i < 4; ++i) EXPECT_GE(label->CaretAt(i).x, label->CaretAt(i + 1).x) << i;
    EXPECT_NEAR(label->CaretAt(0).x - label->CaretAt(4).x, label->TextSize().x, 0.1f);
    EXPECT_EQ(label->CharacterAt({label->CaretAt(1).x, 0}), 1);
}

TEST_F(Scripts, ANameThatRunsToTheLeftLeavesItsSentenceInOrder) {
    auto label = AddLabel("label", Literal("שלום") + " 25 : " + Literal("Tim") + " 7");
    label->SetFont(Use("dejavu/DejaVuSans.ttf"));
    label->SetWidth(400);
    const ParsedText parsed = ParseText(label->text, WITH_CODES, label->font);
    float before = -1e9f;
    for (int i = 0; i < int(parsed.characters.size()); ++i) {
        const char32_t code = parsed.characters[size_t(i)].code;
        if (code == ' ' || code > 0x7F) continue;
        EXPECT_GT(label->CaretAt(i).x, before) << i;
        before = label->CaretAt(i).x;
    }
    EXPECT_GT(label->CaretAt(6).x, label->CaretAt(1).x) << "the name stands first";
}

TEST_F(Scripts, LettersAreTypedAndDeletedWhole) {
    const auto input = AddInput(Use("noto/NotoSansThai-Bold.ttf"));
    input->SetMaxLength(3);
    for (const char* typed : {"ก", "ี", "่", "ก", "x"}) hand.Type(typed);
    hand.Strike(Key::Left);
    hand.Type("ี");  // its letter is there already, so it has room
    EXPECT_EQ(input->text, "กี่กีx");
    hand.Strike(Key::Backspace);
    EXPECT_EQ(input->text, "กี่x");
    hand.Strike(Key::Backspace);
    EXPECT_EQ(input->text, "x");
    for (const char* whole : {"👩‍🚀", "🇧🇷", "👍🏽", "❤️", "क्षि", "é", "한"}) {
        input->SetText(whole);
        hand.Strike(Key::End);
        hand.Strike(Key::Backspace);
        EXPECT_EQ(input->text, "") << whole;
    }
    input->SetText("🇧🇷🇩🇪");
    hand.Strike(Key::End);
    hand.Strike(Key::Backspace);
    EXPECT_EQ(input->text, "🇧🇷");
}

TEST_F(Scripts, LabelsAndInputsAgreeOnWhatALetterIs) {
    const char* const parts[] = {"a",      " ",      "[",  "\n",     "é",      "\u0301", "\u200C", "\u200D", "\u2068",
                                 "\u2069", "\uFE0F", "한", "\u1100", "\u1161", "ล",      "ี",       "क",      "्",
                                 "ि",      "م",      "ل",  "ا",      "ש",      "👩",      "🚀",      "🏽",   "🇧"};
    std::mt19937 dice(1);
    const Ref<Font> font = Use("dejavu/DejaVuSans.ttf");
    auto label = AddLabel("label", "");
    label->SetFont(font);
    for (int round = 0; round < 2000; ++round) {
        std::string text;
        for (int i = 0; i < 8; ++i) text += parts[dice() % std::size(parts)];
        size_t count = 0;
        for (size_t at = 0; at < text.size(); ++count) SkipLetter(text, at);
        ASSERT_EQ(ParseText(text, WITHOUT_CODES, font).characters.size(), count) << text;
        label->SetText(text);
        Step();
    }
}
