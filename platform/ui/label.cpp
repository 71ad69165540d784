/*
 * Lays out, measures and paints text, which is either set directly or translated from a term.
 * Edits end in Changed, which settles whether term or text is in force, fits the box and informs
 * the widget. Measuring, hit tests and painting all go through Layout, which keeps its last result
 * until one of the inputs differs. They share ForEachCharacter for positions, so carets, links and
 * glyphs agree. Labels with a term stand in one global list, through which TranslateLabels updates
 * them.
 */
#include "ui/label.h"

#include <algorithm>

#include "ui/glyphs.h"
#include "ui/inner.h"
#include "ui/shaping.h"
#include "ui/text_layout.h"

COMPONENT(Label, Widget)

// -- bound texts
static std::vector<Label*>& BoundLabels() {  // labels that show a term, also hidden ones
    // Allocated once and not deleted, so labels destroyed while the program exits can still take
    // themselves off the list.
    static auto* s_labels = new std::vector<Label*>;
    return *s_labels;
}

void TranslateLabels() {
    // Works on a copy, because Translate can run Changed, which may take labels off the list. The
    // references also reveal labels destroyed meanwhile.
    std::vector<Ref<Label>> labels(BoundLabels().begin(), BoundLabels().end());
    for (const Ref<Label>& label : labels)
        if (label) label->Translate();
}

Label::Label() : m_layout(std::make_unique<TextLayout>()) {}
Label::~Label() {
    // The list holds plain pointers, so a bound label must leave it before it is gone.
    if (m_isBound) RemoveFrom(BoundLabels(), this);
}

void Label::SetText(std::string newText) {
    if (text == newText) return;
    // With the term empty, Changed finds that it differs from m_shownTerm and takes the label off
    // the list of bound ones.
    term.clear();
    arguments.clear();
    text = std::move(newText);
    Changed();
}

void Label::BindTerm(std::string newTerm, std::vector<Value> newArguments) {
    term = std::move(newTerm);
    arguments = std::move(newArguments);
    Translate();
}

void Label::Translate() {
    if (term.empty()) return;
    std::string translatedText =
        arguments.empty() ? Texts::Translate(term) : Texts::Translate(term, std::span<const Value>(arguments));
    // A term without a translation is shown as it is.
    if (translatedText.empty()) translatedText = term;
    // Must be set before Changed is called below; otherwise Changed would see a new term and call
    // Translate again.
    m_shownTerm = term;
    if (!m_isBound) BoundLabels().push_back(this);
    m_isBound = true;
    if (text == translatedText && m_shownText == translatedText) return;
    text = m_shownText = std::move(translatedText);
    Changed();
}

void Label::Changed() {
    // The term field was written directly. For a new term, Translate sets the text and calls
    // Changed once more if the text differs; that second call finds equal terms and goes on to fit
    // the box.
    if (term != m_shownTerm) {
        m_shownTerm = term;
        m_shownText = text;
        if (!term.empty()) return Translate();
    } else if (!term.empty() && text != m_shownText) {  // a clip or a tool has written `text`
        term.clear();
        m_shownTerm.clear();
        arguments.clear();
    }
    if (term.empty() && m_isBound) {
        RemoveFrom(BoundLabels(), this);
        m_isBound = false;
    }
    FitBox();
    Widget::Changed();
}

void Label::OnWake() {
    if (!term.empty()) Translate();
    // Still needed after Translate, which does nothing without a term and returns early if the
    // text is already right.
    FitBox();
}

// -- layout
static WrappedText ShrinkToFit(const ParsedText& parsed, const Label& label, float& size) {
    WrapRules rules{.width = float(label.width), .spacing = label.spacing, .breaksWords = false};
    auto fits = [&](float triedSize, WrappedText& out) {
        out = BreakText(parsed, triedSize, rules);
        return (rules.breaksWords || !out.hasLongWord) && out.size.x <= float(label.width) + 0.01f &&
               out.size.y <= float(label.height) + 0.01f && (!label.lines || int(out.lines.size()) <= label.lines);
    };
    WrappedText bestText, triedText;
    if (fits(size, bestText)) return bestText;
    // Breaks words anywhere only if the text doesn't fit at 40 % size.
    for (bool breaksWords : {false, true}) {
        rules.breaksWords = breaksWords;
        // For size 26 the first pass searches between 10, which is 26 * 0.4 rounded down, and 26.
        // The second pass, which may break words, goes down to 1.
        int maxSize = int(std::ceil(size)), minSize = breaksWords ? 1 : std::max(1, int(size * 0.4f));
        if (breaksWords && fits(size, bestText)) return bestText;
        // If even the smallest size fails, the first pass gives way to the second. The second pass
        // keeps its smallest size although the text overflows, so there is a result in any case.
        if (!fits(float(minSize), bestText) && !breaksWords) continue;
        // Halves the range while minSize is the best size so far and maxSize counts as too large.
        // From 10 and 26 it tries 18, then 14 or 22. bestText is replaced together with minSize,
        // so the two match.
        while (maxSize - minSize > 1) {
            int middleSize = (minSize + maxSize) / 2;
            if (fits(float(middleSize), triedText))
                minSize = middleSize, bestText = std::move(triedText);
            else
                maxSize = middleSize;
        }
        size = float(minSize);
        return bestText;
    }
    return bestText;
}

// Makes the lines of a text more equal in length.
static void BalanceLines(const ParsedText& parsed, const Label& label, float size, WrappedText& wrapped) {
    constexpr float WIDTH_STEPS = 16;
    const auto countHyphens = [](const WrappedText& text) {
        return std::ranges::count_if(text.lines, [](const TextLine& line) { return line.isHyphenated; });
    };
    if (wrapped.lines.size() < 2 || wrapped.hasLongWord) return;
    // The average share of the widest line is the lower limit. With two lines and a width of 300,
    // the search runs from 150 to 300 and stops once the range is no more than 18.75, after three
    // trials.
    float minWidth = wrapped.size.x / float(wrapped.lines.size()), maxWidth = wrapped.size.x;
    for (const float precision = maxWidth / WIDTH_STEPS; maxWidth - minWidth > precision;) {
        const float width = (minWidth + maxWidth) / 2;
        auto triedText = BreakText(parsed, size, {.width = width, .spacing = label.spacing, .breaksWords = false});
        // A narrower width is accepted if it adds no line, no overlong word and no hyphen.
        // `wrapped` changes only then, so a failed trial leaves the last good result.
        const bool isNoWorse = !triedText.hasLongWord && triedText.lines.size() == wrapped.lines.size() &&
                               countHyphens(triedText) <= countHyphens(wrapped);
        (isNoWorse ? maxWidth : minWidth) = width;
        if (isNoWorse) wrapped = std::move(triedText);
    }
}

const TextLayout& Label::Layout() const {
    // Collects the inputs that the cached result is compared by. Grow leaves out width and height,
    // and Height leaves out the height, because FitBox writes these from the result and would
    // outdate it at once. A new field that influences the lines must be added here too.
    TextLayout layout{.text = text,
                      .font = font ? font : Ref<Font>(),  // a destroyed font counts as null
                      .wantedFontSize = size,
                      .width = fit == Fit::Grow ? 0 : width,
                      .height = fit == Fit::Shrink ? height : 0,
                      .lineLimit = lines,
                      .fit = fit,
                      .codes = codes,
                      .isBalanced = fit == Fit::Shrink && align == Pivot::Center,
                      .isTranslucent = m_isTranslucent,
                      .spacing = spacing,
                      .fallbackFontsVersion = FallbackFontsVersion()};
    if (m_hasLayout && *m_layout == layout) return *m_layout;
    layout.result.parsed = ParseText(text, codes, font);
    float shownSize = size;
    if (fit == Fit::Shrink) {
        layout.result.wrapped = ShrinkToFit(layout.result.parsed, *this, shownSize);
        if (layout.isBalanced) BalanceLines(layout.result.parsed, *this, shownSize, layout.result.wrapped);
    } else {
        const WrapRules rules{.width = fit == Fit::Grow ? 0 : float(width), .spacing = spacing};
        WrappedText& wrapped = layout.result.wrapped = BreakText(layout.result.parsed, size, rules);
        // Outside Shrink, surplus lines are cut off. With five lines and a limit of three, the
        // height loses two line heights including their spacing.
        if (lines && int(wrapped.lines.size()) > lines) {
            float extraLines = float(int(wrapped.lines.size()) - lines);
            wrapped.size.y -= extraLines * (layout.result.parsed.height * size + spacing.y);
            wrapped.lines.resize(size_t(lines));
            // The widest line may be among those cut, so the width is measured again.
            wrapped.size.x = 0;
            for (const TextLine& line : wrapped.lines) wrapped.size.x = std::max(wrapped.size.x, line.width);
        }
    }
    // Runs last, on the lines that remain. It depends on m_isTranslucent, which is why that flag
    // is among the compared inputs.
    if (!spacing.x) JoinLetters(layout.result.parsed, layout.result.wrapped.lines, m_isTranslucent);
    layout.result.size = shownSize;
    *m_layout = std::move(layout);
    m_hasLayout = true;
    return *m_layout;
}

void Label::FitBox() {
    if (fit == Fit::Shrink) return;
    Vector2 textSize = Layout().result.wrapped.size;
    // The small deduction absorbs rounding errors: 100.005 becomes 100 rather than 101. The fields
    // are written directly, because Changed calls this method and would otherwise call itself.
    if (fit == Fit::Grow) width = int(std::ceil(textSize.x - 0.01f));
    height = int(std::ceil(textSize.y - 0.01f));
}

Vector2 Label::TextSize() const { return Layout().result.wrapped.size; }
float Label::LineHeight() const { return Layout().result.parsed.height * size + spacing.y; }
float Label::ShownFontSize() const { return Layout().result.size; }

void Label::TakeNativeSize() {
    // Measures at `size` and not at the shrunk size, so a label in Shrink mode gets the box of its
    // full-sized text.
    WrappedText unwrappedText = BreakText(ParseText(text, codes, font), size, {.spacing = spacing});
    width = int(std::ceil(unwrappedText.size.x));
    height = int(std::ceil(unwrappedText.size.y));
    Changed();
}

std::string Label::Wrap(std::string_view unwrappedText) const {
    ParsedText parsedText = ParseText(unwrappedText, codes, font);
    WrappedText wrappedText = BreakText(parsedText, size, {.width = float(width), .spacing = spacing});
    std::string out;
    size_t from = 0;
    for (const TextLine& line : wrappedText.lines) {
        size_t nextLineStart = size_t(line.first + line.count);
        // The last line is appended after the loop. Leaving here also avoids reading a character
        // past the end.
        if (&line == &wrappedText.lines.back()) break;
        // `at` is an offset in the original text, so cutting there keeps the colour and link codes
        // in the output.
        size_t to = size_t(parsedText.characters[nextLineStart].at);
        bool isLineBreak = parsedText.characters[nextLineStart].code == '\n';
        // At a wrapped line the break replaces the spaces before it: if the next line starts at
        // "c", "ab cd" becomes "ab", a break and "cd". Spaces before a break that was already in
        // the text are kept.
        std::string_view lineText = unwrappedText.substr(from, to - from);
        while (!isLineBreak && !lineText.empty() && lineText.back() == ' ') lineText.remove_suffix(1);
        out.append(lineText);
        out += '\n';
        from = to + (isLineBreak ? 1 : 0);
    }
    return out.append(unwrappedText.substr(from));
}

// Calls `visit` with each character, its index and upper left corner. After each line, passes '\n' and the line's end.
template <class F>
static void ForEachCharacter(const TextLayout& layout, const Label& label, F&& visit) {
    const auto& [parsed, wrapped, size] = layout.result;
    Rect box = label.LocalRect();
    // The pivot divides the free space. In a box 100 high, centred text 40 high starts 30 below
    // the top edge.
    Vector2 at = PivotPoint(label.align), freeSpace = Vector2(box.width, box.height) - wrapped.size;
    float top = box.y + box.height - freeSpace.y * (1 - at.y), lineHeight = parsed.height * size + label.spacing.y;
    for (const TextLine& line : wrapped.lines) {
        float x = box.x + (box.width - line.width) * at.x, lineEnd = x;
        const int lastIndex = line.first + line.count - 1;
        for (int visualIndex = 0; visualIndex < line.count; ++visualIndex) {
            // Steps from left to right over the line, while `i` is the index in the text. In
            // right-to-left passages the indices therefore don't rise steadily.
            const int i = line.At(visualIndex);
            TextCharacter letter = parsed.characters[size_t(i)];
            // A hyphen is shown in place of the line's last character and takes over its colour
            // and link.
            if (line.isHyphenated && i == lastIndex) {
                const TextCharacter replacedLetter = std::exchange(letter, parsed.hyphen);
                letter.color = replacedLetter.color;
                letter.link = replacedLetter.link;
            }
            visit(i, letter, Vector2(x, top));
            const float nextX = x + letter.advance * size + label.spacing.x;
            // The end of the line follows the reading direction: the left edge of a last letter
            // that runs leftward, otherwise the place after it.
            if (i == lastIndex) lineEnd = letter.IsLeftward() ? x : nextX;
            x = nextX;
        }
        // This extra visit gives the caret a place behind the last character, and on an empty line
        // its only place.
        visit(lastIndex + 1, TextCharacter{'\n'}, Vector2(lineEnd, top));
        top -= lineHeight;
    }
}

std::string Label::LinkAt(Vector2 pixel) const {
    if (!Host()) return {};
    Vector2 point(Host()->ToLocal(PixelToInterface(pixel)));
    const TextLayout& layout = Layout();
    int linkIndex = -1;
    ForEachCharacter(layout, *this, [&](int, const TextCharacter& letter, Vector2 at) {
        // Includes the spacing between characters, so a link has no gaps between its letters.
        Vector2 extent(letter.advance * layout.result.size + spacing.x,
                       layout.result.parsed.height * layout.result.size);
        if (Rect{at.x, at.y - extent.y, extent.x, extent.y}.Contains(point)) linkIndex = letter.link;
    });
    return linkIndex < 0 ? std::string() : layout.result.parsed.links[size_t(linkIndex)];
}

static float CaretX(const TextCharacter& letter, Vector2 at, float size) {
    // A letter that runs leftward begins at its right edge.
    return letter.IsLeftward() ? at.x + letter.advance * size : at.x;
}

Rect Label::CaretAt(int character) const {
    const TextLayout& layout = Layout();
    float lineHeight = layout.result.parsed.height * layout.result.size;
    int nearestIndex = 0;
    Rect out;
    ForEachCharacter(layout, *this, [&](int i, const TextCharacter& letter, Vector2 at) {
        // Keeps the highest index not above `character`, so an index past the end gives the last
        // place. If a line ends at index 5 and the next begins with 5, the later visit wins and
        // the caret stands at the start of the new line.
        if (i > character || i < nearestIndex) return;
        nearestIndex = i;
        out = {CaretX(letter, at, layout.result.size), at.y - lineHeight, 0, lineHeight};
    });
    return out;
}

int Label::CharacterAt(Vector2 point) const {
    const TextLayout& layout = Layout();
    float lineHeight = layout.result.parsed.height * layout.result.size, nearestDistance = 1e18f;
    int nearestIndex = 0;
    ForEachCharacter(layout, *this, [&](int i, const TextCharacter& letter, Vector2 at) {
        float distanceY = std::max({point.y - at.y, at.y - lineHeight - point.y, 0.f});
        // The vertical distance is zero within a line and otherwise weighs 10000 times as much.
        // One unit outside a line costs more than 500 units sideways within it, so the line is
        // chosen before the character.
        float distance = distanceY * 10000 + std::abs(point.x - CaretX(letter, at, layout.result.size));
        if (distance < nearestDistance) nearestDistance = distance, nearestIndex = i;
    });
    return nearestIndex;
}

// -- drawing
Ref<Texture> Label::Image() const { return Glyphs::Sheet(); }
Ref<Material> Label::DrawMaterial() const { return Glyphs::TextMaterial(); }

// Returns the scale of the glyphs to use for a text. While the text is growing or shrinking, the scale stays the same
// or changes by powers of two, because glyphs of every size would fill the texture.
static float GlyphScale(Painter& painter, float exactScale, float& lastScale) {
    const float oldScale = lastScale > 0 ? lastScale : painter.pixelsPerUnit;
    // A difference of up to half a percent counts as standing still. Only this path stores the
    // scale, so the steps below stay relative to the last exact one.
    if (painter.mustBeSharp || std::abs(exactScale - oldScale) <= 0.005f * oldScale) return lastScale = exactScale;
    painter.hasStretchedGlyphs = true;
    if (exactScale > oldScale * 0.5f && exactScale < oldScale * 1.5f) return oldScale;
    // With an old scale of 2 and an exact one of 5, log2(2.5) is about 1.32 and rounds to 1, which
    // gives 4.
    return oldScale * std::exp2(std::round(std::log2(exactScale / oldScale)));
}

void Label::Paint(Painter& painter) {
    // Must be set before Layout is called, because it is one of the inputs of the layout.
    m_isTranslucent = outline > 0 && outlineTint.a > 0 && painter.alpha * TintAt(0.5f).a < 0.99f;
    const TextLayout& layout = Layout();
    const TextLayout::Result& result = layout.result;
    if (result.wrapped.lines.empty() || result.parsed.characters.empty()) return;
    const float exactScale = painter.pixelsPerUnit * length(painter.y);
    // Text scaled to nothing has no glyph size, and the scale is a divisor further down.
    if (exactScale <= 0) return;
    const float scale = std::min(GlyphScale(painter, exactScale, m_glyphScale), Glyphs::MaxSize() / result.size);
    // Corners are snapped only for unrotated text whose glyphs are drawn at their exact size. A
    // scale limited by MaxSize differs from exactScale and so counts as stretched.
    const bool isSharp = painter.x.y == 0 && painter.y.x == 0 && scale == exactScale;
    // Moves corners to whole pixels, because edges would be blurred otherwise.
    auto snapToPixel = [&](Vector2 corner) {
        if (!isSharp) return corner;
        Vector2 pixel = (painter.origin + painter.x * corner.x + painter.y * corner.y) * painter.pixelsPerUnit +
                        painter.layerOriginPixel;
        Vector2 correction = (round(pixel) - pixel) / painter.pixelsPerUnit;
        return corner + Vector2(correction.x / painter.x.x, correction.y / painter.y.y);
    };
    auto paint = [&](const TextCharacter& character, Vector2 at, float border, auto&& tintAt) {
        if (!character.font || character.code == ' ') return;
        for (const PlacedGlyph& p : result.parsed.GlyphsOf(character)) {
            const Glyph* glyph = Glyphs::Find(*character.font, p.number, result.size * scale, border);
            if (!glyph) continue;
            // `at` is the top of the line, so the ascent leads down to the baseline. Offsets in
            // the layout are relative to the font size, those of the glyph are in pixels and are
            // divided by the scale.
            const Vector2 pen = Vector2(at.x, at.y - result.parsed.ascent * result.size) + p.offset * result.size;
            const Vector2 corner = snapToPixel(pen + glyph->offset / scale), extent = glyph->size / scale;
            const float lineHeight = result.parsed.height * result.size;
            std::array<Color, 4> tints;
            for (size_t i = 0; i < 4; ++i) {
                const float heightInLine = (corner.y + (i > 1 ? extent.y : 0) - (at.y - lineHeight)) / lineHeight;
                const Color textTint = TintAt(std::clamp(heightInLine, 0.f, 1.f)), shade = Shade();
                // Glyphs with their own colours take just the shade and the opacity, not the text
                // colour.
                tints[i] = glyph->hasColors ? Color{shade.r, shade.g, shade.b, textTint.a} : tintAt(textTint);
            }
            painter.Draw(Rect{corner.x, corner.y, extent.x, extent.y}, glyph->uv, tints);
        }
    };
    // Outlines are painted for the whole text before any letter, so that no outline covers a
    // neighbouring letter.
    if (outline > 0 && outlineTint.a > 0) {
        const float border = outline * scale * (m_isTranslucent ? -1 : 1);
        ForEachCharacter(layout, *this, [&](int, const TextCharacter& character, Vector2 at) {
            paint(character, at, border, [&](Color textTint) {
                return Color{outlineTint.r, outlineTint.g, outlineTint.b, outlineTint.a * textTint.a};
            });
        });
    }
    ForEachCharacter(layout, *this, [&](int, const TextCharacter& character, Vector2 at) {
        paint(character, at, 0, [&](Color textColor) {
            // A negative index means that no colour code applies. A colour from a code replaces
            // the tint but still fades with its alpha.
            return character.color < 0 ? textColor
                                       : Tint(result.parsed.colors[size_t(character.color)], {1, 1, 1, textColor.a});
        });
    });
}
