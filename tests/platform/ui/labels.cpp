// Labels: lines, sizes, markup codes, languages.
#include <algorithm>

#include "interface_world.h"
#include "io/preferences.h"
#include "ui/glyphs.h"
#include "ui/inner.h"
#include "ui/text_layout.h"

// Labels are built through the fixture, given text, box and style, and then checked in one of two
// ways. Sizes, wrapping and shown text are read straight from the label, mostly with no frame in
// between. What reaches the screen is read after `Step()` from the vertices in the world's draw
// list, and compared with the place that `Glyphs::Find` gives for the same character. The
// language, the translation table and the default font live outside the test world, so tests that
// change them put them back at their end.
class Labels : public InterfaceWorld {
protected:
    // Rounding hides small float errors in the measured height: 60 / 30 gives 2 lines. Empty text
    // has height 0 and so counts as no line.
    int LineCount(const Ref<Label>& label) { return int(std::lround(label->TextSize().y / label->LineHeight())); }
};

TEST_F(Labels, ShrinkUntilAllFits) {
    auto label = AddLabel("label", "1,234,567");
    label->SetWidth(60);
    label->SetHeight(40);
    // The default fit makes the font smaller until the text fits into 60 x 40, while `Wrap` below
    // still breaks the text at the full size of 26.
    EXPECT_LT(label->ShownFontSize(), 26);
    EXPECT_GT(label->ShownFontSize(), 8);
    EXPECT_LE(label->TextSize().x, 60);
    EXPECT_NE(label->Wrap("1,234,567").find('\n'), std::string::npos);  // too long for one line at full size
    label->SetWidth(400);
    EXPECT_EQ(label->ShownFontSize(), 26);
    label->SetText("");
    EXPECT_EQ(label->TextSize(), Vector2(0));
    // A label without any text must also get through a frame.
    Step();
}

TEST_F(Labels, CanResizeTheirBoxToTheTextAtOnce) {
    auto label = AddLabel("label", "A few words");
    label->SetFit(Fit::Grow);
    // No `Step()` follows in this test, so every size read here must be up to date as soon as the
    // setter returns.
    int oldWidth = label->width;
    label->SetText("A few words more");
    EXPECT_GT(label->width, oldWidth);
    EXPECT_EQ(label->height, 30);  // one line at size 26
    // This fit keeps the width and sets the height in whole lines of 30. At a width of 150 the
    // text needs two lines, which makes 60, and the limit of one line brings it back to 30.
    label->SetFit(Fit::Height);
    label->SetWidth(150);
    EXPECT_EQ(label->width, 150);
    EXPECT_EQ(label->height, 60);
    label->SetLines(1);
    EXPECT_EQ(label->height, 30);
}

TEST_F(Labels, BreakLinesTheSameOnEveryScreen) {
    auto label = AddLabel("label", "x");
    label->SetWidth(180);
    // Latin words may break only at blanks, while the Japanese part has no blanks and must break
    // between characters.
    std::string text =
        "The quick brown fox jumps over the lazy dog, 다람쥐 헌 쳇바퀴에 타고파, 日本語の文章はどこでも折れる";
    // Both screens have nearly the same shape but a different number of pixels, so glyphs are
    // rendered at other sizes. The breaks must not depend on that, or a text would take more lines
    // on some screens.
    Screen::Set(1136, 640);
    std::string oldText = label->Wrap(text);
    Screen::Set(1920, 1080);
    EXPECT_EQ(label->Wrap(text), oldText);
    // A line break put between the bytes of a UTF-8 character would tear it apart, and this search
    // would fail.
    EXPECT_NE(oldText.find("本"), std::string::npos);
    std::string joinedText = oldText;
    std::replace(joinedText.begin(), joinedText.end(), '\n', ' ');
    EXPECT_EQ(joinedText.substr(0, 40), text.substr(0, 40));  // this part breaks only at blanks
    // Line breaks already in the text stay, and blanks at its end are not trimmed.
    EXPECT_EQ(label->Wrap("a\nb  "), "a\nb  ");
}

TEST_F(Labels, BreakLongWordsAtSoftHyphens) {
    auto label = AddLabel("label", "Rummelarmbrust");
    label->SetWidth(110);
    // Room for two lines of 30. Unbroken, the word has to shrink to fit the width of 110; with a
    // soft hyphen it can use the second line and keep its full size.
    label->SetHeight(60);
    const float unbrokenFontSize = label->ShownFontSize();
    label->SetText("Rummel\u00ADarmbrust");
    EXPECT_LT(unbrokenFontSize, 26);
    EXPECT_EQ(label->ShownFontSize(), 26);
    EXPECT_EQ(LineCount(label), 2);
    // The text is as wide as its widest line, so the second half alone can't be wider than both
    // lines together.
    const float twoLineWidth = label->TextSize().x;
    label->SetText("armbrust");
    EXPECT_LE(label->TextSize().x, twoLineWidth);
    // Wide enough for one half of the word plus a hyphen, but not for both halves. The next text
    // therefore breaks after "armbrust-", and that line sets the width.
    label->SetWidth(160);
    const float wordWidth = label->TextSize().x;
    label->SetText("armbrust\u00ADrummel");
    EXPECT_GT(label->TextSize().x, wordWidth + 2) << "the hyphen must widen its line";
    label->SetText("armbrust");
    label->SetSpacing({4, 0});
    // Eight letters have seven gaps, so a spacing of 4 adds 28. The last letter gets no space
    // after it.
    EXPECT_NEAR(label->TextSize().x, wordWidth + 7 * 4, 1);
    label->SetSpacing({});
    label->SetWidth(110);
    label->SetText("Alte Rummel\u00ADarmbrust");  // breaks first at the blank, then at the hyphen
    label->SetHeight(90);
    EXPECT_EQ(LineCount(label), 3);
    EXPECT_EQ(label->ShownFontSize(), 26);
    label->SetWidth(400);
    EXPECT_EQ(LineCount(label), 1);
    const float hyphenatedWidth = label->TextSize().x;
    label->SetText("Alte Rummelarmbrust");
    EXPECT_EQ(label->TextSize().x, hyphenatedWidth) << "a soft hyphen inside a line must be invisible";
}

TEST_F(Labels, BalanceCenteredLines) {
    auto label = AddLabel("label", "one two three four five six");
    // Two lines of 30 fit, so the text can wrap without shrinking the font.
    label->SetHeight(60);
    label->SetWidth(400);
    const float unbrokenWidth = label->TextSize().x;
    label->SetWidth(int(unbrokenWidth) - 5);  // all but the last word have room
    EXPECT_EQ(LineCount(label), 2);
    // Filling the first line greedily would leave "six" alone on the second and give a width above
    // 80% of the whole. Centered lines share the words about evenly, which brings the widest one
    // near half.
    EXPECT_LT(label->TextSize().x, unbrokenWidth * 0.65f);
    label->SetAlign(Pivot::Left);  // each line takes as many words as fit
    EXPECT_GT(label->TextSize().x, unbrokenWidth * 0.8f);
}

TEST_F(Labels, ApplyColorCodesExceptInPlayerNames) {
    // `[[` stands for a plain bracket, and a bracketed word that is no known code stays as it is.
    EXPECT_EQ(WithoutCodes("[ff0000]red[-] [[x] [b]"), "red [x] [b]");
    // Escaping and then removing codes must give back exactly what the player typed, so a name
    // can't color the text around it.
    EXPECT_EQ(WithoutCodes(EscapeText("[ff0000]x")), "[ff0000]x");
    EXPECT_EQ(EscapeText("a\n\n\tb"), "ab");
    ParsedText parsedText = ParseText("a[00ff00]b[0000ff]c[-]d[-]e", WITH_CODES, {});
    ASSERT_EQ(parsedText.characters.size(), 5u);
    // Each character has the index of its color in order of appearance, or -1 before any code.
    // Codes nest: the first `[-]` goes from color 1 back to 0 for "d", the second back to -1 for
    // "e".
    int colors[] = {-1, 0, 1, 0, -1};
    for (size_t i = 0; i < 5; ++i) EXPECT_EQ(parsedText.characters[i].color, colors[i]);
    EXPECT_EQ(ParseText("[ff0000]", WITHOUT_CODES, {}).characters.size(), 8u);
}

TEST_F(Labels, FindLinksThatSpanSeveralLines) {
    auto label = AddLabel("label", "see [url=page]this long text[/url] now");
    label->SetWidth(120);
    label->SetHeight(200);
    // `linkAt` counts lines from the top of the box, so the text has to begin there.
    label->SetAlign(Pivot::TopLeft);
    ASSERT_GE(LineCount(label), 3);
    // Takes a distance from the left edge and a line number from the top, and goes through world
    // space to the pixel that `LinkAt` expects. Adding 0.5 aims at the middle of the line; y grows
    // upward, hence the subtraction.
    auto linkAt = [&](float x, float line) {
        Rect box = label->LocalRect();
        return label->LinkAt(root->ToPixel(
            label->Host()->ToWorld({box.x + x, box.y + box.height - (line + 0.5f) * label->LineHeight(), 0})));
    };
    EXPECT_EQ(linkAt(5, 0), "");
    EXPECT_EQ(linkAt(70, 0), "page");
    // The link goes on at the start of the next line, although its opening code stands in the line
    // above.
    EXPECT_EQ(linkAt(5, 1), "page");
    EXPECT_EQ(linkAt(5, 6), "");
}

TEST_F(Labels, TranslatedTextsFollowTheLanguage) {
    auto termLabel = AddLabel("bound", ""), unchangedLabel = AddLabel("kept", ""), changedLabel = AddLabel("ended", "");
    termLabel->SetTerm("Level", 7);
    unchangedLabel->SetTerm("Play");
    // Setting the text that is already shown keeps the label bound to its term, while any other
    // text, as for `changedLabel`, ends the binding.
    unchangedLabel->SetText(Texts::Translate("Play"));  // the text that it already shows
    changedLabel->SetTerm("Play");
    changedLabel->SetText("Go");
    auto unknownTermLabel = AddLabel("missing", "");
    unknownTermLabel->SetTerm("NoSuchTerm");
    // Hidden labels must follow the language too. The copy is made while its source is hidden and
    // stays hidden during the change, so it must carry the term and its argument with it.
    termLabel->Host()->SetActive(false);
    Ref<Label> copy = termLabel->Host()->Copy(rootObject)->Get<Label>();
    int eventCount = 0;
    // The handler expects the new text already, so labels have to be updated before the listeners
    // are called.
    Texts::OnLanguageChanged.Set(&*termLabel, [&] {
        ++eventCount;
        EXPECT_EQ(termLabel->text, "Stufe 7");
    });
    EXPECT_TRUE(Texts::SetLanguage("German"));
    // Choosing the current language again succeeds without an event, and an unknown language is
    // refused without one. That is why the handler runs just once.
    EXPECT_TRUE(Texts::SetLanguage("German"));
    EXPECT_FALSE(Texts::SetLanguage("Klingon"));
    EXPECT_EQ(eventCount, 1);
    EXPECT_EQ(Preferences::GetText("language"), "German") << "the language must be saved for the next start";
    EXPECT_EQ(unchangedLabel->text, "Spielen");
    EXPECT_EQ(changedLabel->text, "Go");
    EXPECT_EQ(unknownTermLabel->text, "NoSuchTerm");
    copy->Host()->SetActive(true);
    EXPECT_EQ(copy->text, "Stufe 7");
    // The handler expects German text and would fail when English is restored below.
    Texts::OnLanguageChanged.Clear();
    Texts::SetLanguage("English");
    EXPECT_EQ(termLabel->text, "Level 7");
}

TEST_F(Labels, IgnoreBrokenTranslationTables) {
    auto label = AddLabel("label", "");
    label->SetTerm("Play");
    // In order: a quote that is never closed, a header without a language, a byte that is not
    // valid UTF-8, and no header at all. Each must return an error message and leave the old table
    // in use.
    for (const char* brokenTable : {"Term,English\nPlay,\"open", "Term\nPlay,x", "Term,English\nPlay,\xff", ""}) {
        EXPECT_NE(Texts::ImportCsv(brokenTable), "");
        EXPECT_EQ(label->text, "Play");
    }
    // A valid table with a byte order mark, Windows line ends, an empty row, a quoted cell
    // containing doubled quotes and a line break, and a row that is too short. The bound label
    // must show the new text at once.
    EXPECT_EQ(Texts::ImportCsv("\xEF\xBB\xBFTerm,English [en],French [fr]\r\n\r\n"
                               "Play,\"Go, \"\"fast\"\"\nnow\"\r\nPlay2\r\nLevel,{1}\r\n"),
              "");
    EXPECT_EQ(label->text, "Go, \"fast\"\nnow");
    // A known term without a text gives an empty string, unlike an unknown term, which is shown by
    // its name.
    EXPECT_EQ(Texts::Translate("Play2"), "");
    // `{1}` asks for a second argument, but only one is passed, so nothing is filled in.
    EXPECT_EQ(Texts::Translate("Level", 1), "");
    EXPECT_EQ(Texts::Languages().size(), 2u);
    EXPECT_EQ(Texts::ImportCsv("Term,,English\nPlay,a note,Start"), "");  // ignores a column without a language
    EXPECT_EQ(label->text, "Start");
    // Brings back the terms and languages that the other tests rely on.
    EXPECT_EQ(Texts::ImportCsv("Term,English [en],German [de]\nPlay,Play,Spielen\nLevel,Level {0},Stufe {0}\n"), "");
}

TEST_F(Labels, HaveSharpEdgesAtAnyPosition) {
    const auto label = AddLabel("label", "7");
    // Returns the first corner of the first quad drawn. Every quad has four vertices in the
    // buffer, so the quad index is multiplied by 4.
    const auto cornerAt = [&](Vector3 place) {
        label->Host()->SetLocalPosition(place);
        Step();
        const DrawCall& call = InterfaceState::Of(world).list[0];
        return Vector2(call.quads.buffer->vertices[size_t(call.quads.first) * 4].position);
    };
    // The place 10.3, 5.2 must move the text by exactly 10 and 5, because a fraction of a pixel
    // would blur its edges.
    const Vector2 movement = cornerAt({10.3f, 5.2f, 0}) - cornerAt({});
    EXPECT_NEAR(movement.x, 10, 0.01f);  // the text moves by whole pixels
    EXPECT_NEAR(movement.y, 5, 0.01f);
}

TEST_F(Labels, AreDrawnAgainWhenTheGlyphTextureIsFull) {
    auto clock = AddLabel("clock", "7");
    auto fillTexture = [&](char16_t firstCharacter) {  // adds a label with three hundred large characters
        std::u16string text;
        for (int i = 0; i < 300; ++i) text += char16_t(firstCharacter + i);
        auto label = AddLabel("many", "");
        label->SetSize(100);
        // The box is large enough that the text keeps its size of 100 instead of shrinking, which
        // would use far less of the texture.
        label->SetWidth(3000);
        label->SetHeight(3000);
        label->SetText(FromUtf16(text));
        return label;
    };
    auto firstLabel = fillTexture(0xAC00);
    Step();
    // The generation rises when the texture is cleared, and from then on every texture position
    // computed earlier is out of date.
    int oldGeneration = Glyphs::Generation();
    firstLabel->Host()->SetActive(false);
    // These characters share none with the first three hundred, so all of them need new room.
    fillTexture(0xB000);
    Step();
    EXPECT_GT(Glyphs::Generation(), oldGeneration);
    const Font& font = *Load<Font>("Main");
    const DrawCall& call = InterfaceState::Of(world).list[0];
    // The clock itself has not changed, yet its quad must point to the place where the digit lies
    // now. Otherwise it would show a piece of some other glyph.
    EXPECT_EQ(call.quads.buffer->vertices[size_t(call.quads.first) * 4].uv.x,
              Glyphs::Find(font, GlyphNumberOf(font, U'7'), 26, 0)->uv.x);
    EXPECT_EQ(call.quads.buffer->vertices[size_t(call.quads.first) * 4].uv.y,
              Glyphs::Find(font, GlyphNumberOf(font, U'7'), 26, 0)->uv.y);
}

TEST_F(Labels, ShowEveryLetterAtAnySize) {
    std::vector<Ref<Label>> labels;
    size_t letterCount = 0;
    for (int i = 0; i < 12; ++i) {  // each label has other letters, all with outlines
        std::u16string text;
        for (int k = 0; k < 30; ++k) text += char16_t(0xAC00 + i * 30 + k);
        labels.push_back(AddLabel(Format("label{0}", i), FromUtf16(text)));
        labels.back()->SetSize(36);
        labels.back()->SetWidth(3000);
        labels.back()->SetOutline(2);
        // An outlined letter is drawn as two quads, so the twelve labels with 30 letters each make
        // 720.
        letterCount += text.size() * 2;
    }
    // A quad whose opposite corners coincide on the screen or in the texture shows nothing, so it
    // counts as a missing letter.
    const auto countVisibleLetters = [&] {
        size_t count = 0;
        for (const DrawCall& call : InterfaceState::Of(world).list)
            for (int i = 0; i < call.quads.count; ++i) {
                const QuadVertex* vertices = &call.quads.buffer->vertices[size_t(call.quads.first + i) * 4];
                count += vertices[0].position != vertices[2].position && vertices[0].uv != vertices[2].uv;
            }
        return count;
    };
    // The scales go up and down in large jumps. At 14 a letter would be 36 * 14 = 504 units high,
    // far more than the texture can hold for all 360 characters, and still none may vanish.
    for (const float scale : {1.f, 2.f, 14.f, 6.f, 0.3f, 1.f}) {
        for (const Ref<Label>& label : labels) label->Host()->SetLocalScale(Vector3(scale));
        // Several frames per scale, because glyphs may be replaced some time after the change and
        // no frame in between may lose a letter.
        for (int frame = 0; frame < 6; ++frame) {
            Step();
            ASSERT_EQ(countVisibleLetters(), letterCount) << scale << " in frame " << frame;
        }
    }
}

TEST_F(Labels, AreSharpAgainAfterLargeTextsAreGone) {
    AddLabel("title", "7")->Host()->SetLocalScale(Vector3(8));
    Ref<Object> largeTexts = Object::Create("large texts", rootObject);
    // Together with the title, these large characters need more room than there is, so the title
    // gets a smaller glyph that is stretched.
    for (int i = 0; i < 300; ++i) AddLabel("label", FromUtf16(std::u16string(1, char16_t(0xAC00 + i))), largeTexts);
    largeTexts->SetLocalScale(Vector3(8));
    const auto titleWidth = [&] {  // width of the title's glyph in the texture
        const DrawCall& call = InterfaceState::Of(world).list[0];
        const QuadVertex* vertices = &call.quads.buffer->vertices[size_t(call.quads.first) * 4];
        return vertices[2].uv.x - vertices[0].uv.x;
    };
    Step();
    const float blurredWidth = titleWidth();
    largeTexts->SetActive(false);
    // The title is not redrawn sharply right away, so the test waits long enough for that to
    // happen.
    Step(310);
    const Font& font = *Load<Font>("Main");
    EXPECT_LT(blurredWidth, titleWidth());
    EXPECT_FLOAT_EQ(titleWidth(), Glyphs::Find(font, GlyphNumberOf(font, U'7'), 26 * 8, 0)->uv.width);
}

TEST_F(Labels, AreDrawnAgainWhenPreloadedGlyphsClearTheTexture) {
    auto clock = AddLabel("clock", "7");
    Add<Block>("block");
    Step();
    AddSprite("a new one");  // makes the next frame rebuild the layer
    Ref<Font> font = Load<Font>("Main");
    // Fills the texture between two frames, outside of any drawing, until it is cleared once.
    for (int oldGeneration = Glyphs::Generation(), i = 0; oldGeneration == Glyphs::Generation(); ++i)
        font->Prepare(FromUtf16(std::u16string(1, char16_t(0xAC00 + i))), 200);
    Step();
    const DrawCall& call = InterfaceState::Of(world).list[0];
    const QuadVertex* labelVertices = &call.quads.buffer->vertices[size_t(call.quads.first) * 4];
    const Rect digitRect = Glyphs::Find(*font, GlyphNumberOf(*font, U'7'), 26, 0)->uv,
               solidRect = Glyphs::OpaquePixelUv();
    EXPECT_EQ(labelVertices[0].uv, Vector2(digitRect.x, digitRect.y));
    // Vertex 4 begins the second quad, which is the block. It is drawn in the same call as the
    // text with an opaque pixel of the same texture, and that pixel's place must be right as well.
    EXPECT_EQ(labelVertices[4].uv, Vector2(solidRect.x, solidRect.y));
}

TEST_F(Labels, GlyphsDoNotOverlapAfterTheTextureWasFull) {
    const Font& font = *Load<Font>("Main");
    std::vector<Rect> glyphRects;
    for (int number = 0, clearings = 0; clearings < 2; ++number) {
        const int oldGeneration = Glyphs::Generation();
        // Sizes go through 40, 60, 80 and 100, so glyphs of different heights have to be packed
        // next to each other.
        const Glyph* glyph =
            Glyphs::Find(font, GlyphNumberOf(font, char32_t(0xAC00 + number)), 40 + number % 4 * 20, 0);
        if (Glyphs::Generation() != oldGeneration) {
            Step();
            // Only glyphs placed between the first and the second clearing are compared. Earlier
            // ones belong to contents that are gone, and their places may be used again.
            if (++clearings == 1) glyphRects.clear();
        }
        if (glyph && clearings < 2) glyphRects.push_back(glyph->uv);
    }
    EXPECT_GT(glyphRects.size(), 100u);
    // Rectangles that only share an edge don't overlap: with one from 0 to 10 and one from 10 to
    // 20, the test 10 < 10 fails.
    const auto overlap = [](const Rect& a, const Rect& b) {
        return a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;
    };
    int overlaps = 0;
    for (size_t i = 0; i < glyphRects.size(); ++i)
        for (size_t k = 0; k < i; ++k) overlaps += overlap(glyphRects[i], glyphRects[k]);
    EXPECT_EQ(overlaps, 0);
}

TEST_F(Labels, GetSharpGlyphsOnceTheirScaleStopsChanging) {
    std::vector<Ref<Label>> labels;
    for (int i = 0; i < 20; ++i) labels.push_back(AddLabel("label", Format("{0} words", i)));
    // Lets the first painting settle, so that the counts below come from the scaling alone.
    Step(5);
    auto countPaintedWidgets = [&](float scale) {
        for (const Ref<Label>& label : labels) label->Host()->SetLocalScale(Vector3(scale));
        Step();
        return Interface::Stats().widgetsPainted;
    };
    for (float scale : {0.8f, 0.9f, 1.08f, 1.2f}) EXPECT_EQ(countPaintedWidgets(scale), 20);
    // Adds up ten frames, since the final painting may come later or be spread over several of
    // them.
    int paintedWidgets = 0;
    for (int i = 0; i < 10; ++i) Step(), paintedWidgets += Interface::Stats().widgetsPainted;
    EXPECT_EQ(paintedWidgets, 20);  // each label once, at its final size
    const Font& font = *Load<Font>("Main");
    const DrawCall& call = InterfaceState::Of(world).list[0];
    // The first label starts with "0", whose glyph must now be the one for 26 * 1.2 = 31.2.
    EXPECT_EQ(call.quads.buffer->vertices[size_t(call.quads.first) * 4].uv.x,
              Glyphs::Find(font, GlyphNumberOf(font, U'0'), 26 * 1.2f, 0)->uv.x);
}

TEST_F(Labels, UseTheDefaultFontWhenTheirFontIsDestroyed) {
    auto label = AddLabel("label", "Words"), plainLabel = AddLabel("plain", "Words");
    Ref<Font> otherFont = Own<Font>(TestAssets::ReadFont("dejavu/DejaVuSans.ttf"));
    label->SetFont(otherFont);
    Step();
    const Vector2 defaultSize = plainLabel->TextSize(), otherSize = label->TextSize();
    EXPECT_NE(otherSize, defaultSize);
    otherFont->Destroy();
    // Measured without a frame in between: the label must not go on using the destroyed font even
    // for one call.
    EXPECT_EQ(label->TextSize(), defaultSize);
    // Replaces the default font, so a label that never had a font of its own must be measured
    // anew.
    SharedAssets().PutFont("dejavu/DejaVuSans.ttf");
    EXPECT_EQ(plainLabel->TextSize(), otherSize);
    SharedAssets().PutFont("nanum/NanumGothicBold.ttf");
    // The new tint makes the label be painted once more, now with the restored font.
    plainLabel->SetTint({1, 0, 0, 1});
    Step();
    EXPECT_EQ(plainLabel->TextSize(), defaultSize);
}
