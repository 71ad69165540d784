#include "ui/text_layout.h"

#include "core/text.h"
#include "ui/glyphs.h"

// -- fonts for what a label's own lacks
static int s_fontsVersion = 0;

static const std::vector<Ref<Font>>& OtherFonts() {
    static std::vector<Ref<Font>> s_fonts;
    bool isComplete = !s_fonts.empty();
    for (const Ref<Font>& one : s_fonts) isComplete &= bool(one);
    if (isComplete) return s_fonts;
    s_fonts.clear();
    Ref<TextAsset> list = Load<TextAsset>("fonts");
    if (!list) return s_fonts;
    for (const std::string& line : Split(list->text, "\n"))
        if (std::string name = Trim(line); !name.empty())
            if (Ref<Font> font = Load<Font>(name)) s_fonts.push_back(font);
    if (!s_fonts.empty()) ++s_fontsVersion;
    return s_fonts;
}
int FontsVersion() { return OtherFonts(), s_fontsVersion; }

static const Font* FontFor(char32_t code, const Ref<Font>& own, const std::vector<Ref<Font>>& others) {
    if (own && HasCharacter(*own, code)) return &*own;
    for (const Ref<Font>& one : others)
        if (HasCharacter(*one, code)) return &*one;
    return own ? &*own : others.empty() ? nullptr : &*others[0];
}

// -- codes
static std::optional<Color> ReadColor(std::string_view digits) {
    if (digits.size() != 6) return {};
    unsigned value = 0;
    for (char c : digits) {
        bool isDigit = c >= '0' && c <= '9';
        char small = char(c | 0x20);
        if (!isDigit && (small < 'a' || small > 'f')) return {};
        value = value * 16 + unsigned(isDigit ? c - '0' : small - 'a' + 10);
    }
    return Color{float(value >> 16) / 255, float(value >> 8 & 255) / 255, float(value & 255) / 255, 1};
}

namespace {
struct CodeReader {
    ParsedText& out;
    std::vector<int> open;  // colours
    int link = -1;

    // The length of the code that begins here, or 0.
    size_t Take(std::string_view rest) {
        size_t end = rest.find(']');
        if (rest[0] != '[' || end == rest.npos) return 0;
        std::string_view code = rest.substr(1, end - 1);
        if (code == "-") {
            if (!open.empty()) open.pop_back();
        } else if (code == "/url") {
            link = -1;
        } else if (code.substr(0, 4) == "url=") {
            link = int(out.links.size());
            out.links.emplace_back(code.substr(4));
        } else if (auto color = ReadColor(code)) {
            open.push_back(int(out.colors.size()));
            out.colors.push_back(*color);
        } else {
            return 0;
        }
        return end + 1;
    }
};
}  // namespace

ParsedText ParseText(std::string_view text, bool hasCodes, const Ref<Font>& font) {
    ParsedText out;
    const auto& others = OtherFonts();
    FontMeasures measures = MeasuresOf(font ? &*font : others.empty() ? nullptr : &*others[0]);
    out.ascent = measures.ascent;
    out.height = measures.height;
    out.hyphen = {.code = '-', .font = FontFor('-', font, others)};
    out.hyphen.advance = AdvanceOf(out.hyphen.font, '-');
    CodeReader codes{out, {}};
    for (size_t at = 0; at < text.size();) {
        size_t from = at;
        if (hasCodes && text.substr(at, 2) == "[[") {
            at += 1;
        } else if (hasCodes && text[at] == '[') {
            size_t length = codes.Take(text.substr(at));
            at += length;
            if (length) continue;
        }
        char32_t code = NextCharacter(text, at);
        if (code == '\r') continue;
        TextCharacter one{code, int(from), codes.open.empty() ? -1 : codes.open.back(), codes.link};
        if (code != '\n' && code != SOFT_HYPHEN) {
            one.font = FontFor(code, font, others);
            one.advance = AdvanceOf(one.font, code);
        }
        out.characters.push_back(one);
    }
    return out;
}

std::string Literal(std::string_view text) {
    std::string out;
    for (char c : text) out.append(c == '[' ? 2 : 1, c);
    return out;
}

std::string WithoutCodes(std::string_view text) {
    ParsedText none;
    CodeReader codes{none, {}};
    std::string out;
    for (size_t at = 0; at < text.size();) {
        size_t length = text[at] == '[' && text.substr(at, 2) != "[[" ? codes.Take(text.substr(at)) : 0;
        if (length) {
            at += length;
            continue;
        }
        out += text[at];
        at += text.substr(at, 2) == "[[" ? 2 : 1;
    }
    return out;
}

OpenCodes FindOpenCodes(std::string_view text) {
    ParsedText none;
    CodeReader codes{none, {}};
    std::vector<std::string_view> colors;
    std::string_view link;
    for (size_t at = 0; at < text.size();) {
        size_t length = text[at] == '[' && text.substr(at, 2) != "[[" ? codes.Take(text.substr(at)) : 0;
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

// -- lines
static bool IsWide(char32_t c) {  // kana and ideographs
    return (c >= 0x3040 && c < 0x3100) || (c >= 0x31F0 && c < 0x3200) || (c >= 0x3400 && c < 0xA000) ||
           (c >= 0xF900 && c < 0xFB00) || (c >= 0x20000 && c < 0x32000);
}

BrokenText BreakText(const ParsedText& text, float size, const TextRules& rules) {
    BrokenText out;
    const auto& all = text.characters;
    int count = int(all.size());
    auto widthOf = [&](int from, int to) {
        float width = 0;
        for (int i = from; i < to; ++i) width += all[size_t(i)].advance * size + rules.spacing.x;
        return to > from ? width - rules.spacing.x : 0;
    };
    auto end = [&](int first, int to) {  // blanks at a line's end do not count
        int seen = to;
        while (seen > first && all[size_t(seen - 1)].code == ' ') --seen;
        const bool isHyphenated =
            to > first && to < count && all[size_t(to)].code != '\n' && all[size_t(to - 1)].code == SOFT_HYPHEN;
        out.lines.push_back(
            {first, to - first, widthOf(first, seen) + (isHyphenated ? text.hyphen.advance * size : 0), isHyphenated});
    };
    int first = 0, chance = -1;  // where the line may end
    int hyphen = -1;             // behind the last soft hyphen that has room: for words that are longer than a line
    auto hasHyphen = [&](int next) {
        return next > first && all[size_t(next - 1)].code == SOFT_HYPHEN &&
               widthOf(first, next) + text.hyphen.advance * size <= rules.width;
    };
    float width = 0;
    for (int i = 0; i < count; ++i) {
        const TextCharacter& one = all[size_t(i)];
        if (one.code == '\n') {
            end(first, i);
            first = i + 1;
            chance = hyphen = -1;
            width = 0;
            continue;
        }
        if (i > first && (all[size_t(i - 1)].code == ' ' || (IsWide(one.code) && IsWide(all[size_t(i - 1)].code))))
            chance = i;
        if (hasHyphen(i)) hyphen = i;
        width += one.advance * size;
        if (rules.width > 0 && width > rules.width + 0.01f && one.code != ' ' && i > first) {
            if (chance <= first) chance = hyphen;
            if (chance <= first) out.hasLongWord = true;
            if (chance > first || rules.breaksWords) {
                int next = chance > first ? chance : i;
                end(first, next);
                first = next;
                chance = hyphen = -1;
                for (int passed = first + 1; passed <= i; ++passed)
                    if (hasHyphen(passed)) hyphen = passed;
                width = widthOf(first, i + 1);
            }
        }
        width += rules.spacing.x;
    }
    end(first, count);
    for (const TextLine& line : out.lines) out.size.x = std::max(out.size.x, line.width);
    float lines = float(out.lines.size());
    out.size.y = count ? lines * text.height * size + (lines - 1) * rules.spacing.y : 0;
    return out;
}
