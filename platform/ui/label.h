// Text of the interface, and its fonts.
#pragma once
#include <memory>
#include <string>
#include <string_view>

#include "core/asset.h"
#include "ui/texts.h"
#include "ui/widget.h"

class Font : public Asset {  // a font file, loaded as resource kind "font"
public:
    explicit Font(Bytes file);  // throws DataError
    ~Font() override;
    void Prepare(std::string_view characters, int size);  // draws glyphs before they are needed; size in design units
    struct Inner;
    std::unique_ptr<Inner> inner;
};

enum class Fit {
    Shrink,  // keeps the box, breaks lines at its width and lowers the font size until all fits
    Grow,    // gives the box the text's size and breaks no lines
    Height   // keeps the width, breaks lines and sets the height
};
NAMES(Fit, Shrink, Grow, Height)

struct TextLayout;  // lines, and positions of the characters

class Label : public Widget {
public:
    Label();
    ~Label() override;
    std::string text, term;
    std::vector<Value> arguments;  // values to insert into the term
    Ref<Font> font;                // may be null; fallback fonts supply the characters that it lacks
    float size = 26;
    Fit fit = Fit::Shrink;
    Pivot align = Pivot::Center;  // position of the text in the box
    int lines = 0;                // maximum; 0: no limit
    bool codes = true;            // interprets [rrggbb]colour[-] and [url=address]link[/url]; [[ shows a bracket
    float outline = 0;            // width in units
    Color outlineTint{0, 0, 0, 1};
    Vector2 spacing;  // units between characters and between lines
    FIELDS(text, term, arguments, font, size, fit, align, lines, codes, outline, outlineTint, spacing)
    SETTER(Font, font)
    SETTER(Size, size)
    SETTER(Fit, fit)
    SETTER(Align, align)
    SETTER(Lines, lines)
    SETTER(Codes, codes)
    SETTER(Outline, outline)
    SETTER(OutlineTint, outlineTint)
    SETTER(Spacing, spacing)

    void SetText(std::string text);  // ends the binding to a term, unless this text is already shown
    template <class... A>
    void SetTerm(std::string newTerm, const A&... values) {  // the text is updated when the language changes
        BindTerm(std::move(newTerm), {Value(values)...});
    }
    void BindTerm(std::string newTerm, std::vector<Value> arguments);

    std::string Wrap(std::string_view unwrappedText) const;  // inserts line breaks for this font, size and width
    std::string LinkAt(Vector2 pixel) const;                 // address of the link, or ""
    Vector2 TextSize() const;                                // size of the visible text
    float LineHeight() const;                                // includes the spacing
    float ShownFontSize() const;                             // the font size after shrinking
    // The caret's place before a character, and the character whose caret is nearest to a point, in label units.
    Rect CaretAt(int character) const;
    int CharacterAt(Vector2 point) const;

    void TakeNativeSize() override;
    void Changed() override;
    Ref<Texture> Image() const override;
    Ref<Material> DrawMaterial() const override;
    void Paint(Painter& painter) override;
    void Translate();  // updates the text of the bound term

protected:
    void OnWake() override;

private:
    const TextLayout& Layout() const;
    void FitBox();
    std::string m_shownTerm, m_shownText;
    bool m_isBound = false;  // is in the list of labels that are translated when the language changes
    mutable std::unique_ptr<TextLayout> m_layout;
    mutable bool m_hasLayout = false;
    float m_glyphScale = 0;        // pixels per unit when the text was last drawn without growing or shrinking
    bool m_isTranslucent = false;  // the letters are cut out of the outline, so that it doesn't show through them
};

// For names that players chose: doubles every "[", and keeps right-to-left names from reordering the text around them.
std::string EscapeText(std::string_view text);
std::string WithoutCodes(std::string_view text);     // the visible text
void SkipLetter(std::string_view text, size_t& at);  // moves `at` past a letter with its accents, or an emoji
