/*
 * Reads a JSON record of named hex colors and serves it as a style sheet for drawings, as
 * replacement text for $names and as a lookup for darker tones. The constructor checks each value
 * before the style sheet is built, so later calls of ColorOf on stored values can rely on their
 * form. The common styles pass through ReplaceColorNames, which needs the filled map.
 */
#include "tools/builder/palette.h"

#include <algorithm>

#include "core/type.h"
#include "io/json.h"
#include "tools/builder/disk.h"

namespace Content {

static constexpr std::string_view COMMON_STYLES =
    "svg{stroke-width:0;stroke-linejoin:round;stroke-linecap:round}"
    ".o{stroke:$ink;stroke-width:4}"                           // a filled shape with an outline
    ".line{fill:none;stroke:$ink;stroke-width:4}"              // a line without filling
    ".hi{fill:none;stroke:$paperL;stroke-width:4;opacity:.8}"  // a highlight
    ".shade{fill:$ink;opacity:.25}"
    "text{font-family:NanumGothic;font-weight:bold;fill:$paperL;stroke:$ink;paint-order:stroke}"
    ".t20{font-size:20px;stroke-width:5}.t26{font-size:26px;stroke-width:6}"
    ".t36{font-size:36px;stroke-width:8}.t60{font-size:60px;stroke-width:12}"
    ".m{text-anchor:middle}.e{text-anchor:end}";

Palette::Palette(const Path& file) {
    try {
        const Value json = ReadJson(ReadText(file));
        const auto* colors = json.GetIf<Value::Record>();
        if (!colors) throw DataError("is not a list of colors");
        // A value that is not a string becomes empty text, which fails the IsColor check below and
        // is reported with its name.
        for (const auto& [name, value] : *colors) m_colors[name] = value.As<std::string>().value_or("");
    } catch (const DataError& problem) {
        throw SourceError(file, problem.what());
    }
    for (const auto& [name, value] : m_colors) {
        if (!IsColor(value)) throw SourceError(file, name + " is not a color: " + value);
        m_styleSheet += "." + name + "{fill:" + value + ";stroke:" + value + "}";
    }
    // Appended last, so that at equal specificity the common rules win: class "gold o" has a gold
    // fill but an $ink outline. A palette without ink or paperL is rejected here.
    m_styleSheet += ReplaceColorNames(COMMON_STYLES, file);
}

const std::string* Palette::Find(std::string_view name) const {
    const auto found = m_colors.find(name);
    return found == m_colors.end() ? nullptr : &found->second;
}

bool IsColor(std::string_view hex) {
    return (hex.size() == 7 || hex.size() == 9) && hex[0] == '#' &&
           std::all_of(hex.begin() + 1, hex.end(), [](unsigned char c) { return isxdigit(c); });
}

Color ColorOf(std::string_view hex) {
    float parts[4] = {0, 0, 0, 1};
    // Two digits make one part, so "#FFC531" gives 1, 0.77 and 0.19, and alpha keeps its 1.
    for (std::size_t i = 0; i < (hex.size() - 1) / 2; ++i)
        parts[i] = float(std::stoi(std::string(hex.substr(1 + 2 * i, 2)), nullptr, 16)) / 255;
    return {parts[0], parts[1], parts[2], parts[3]};
}

Color Palette::Darken(Color color) const {
    // The comparison is exact, which suits colors that came from ColorOf. If several names share
    // the value, the search goes on until one has a "D" partner.
    for (const auto& [name, value] : m_colors)
        if (ColorOf(value) == color)
            if (const std::string* darkColor = Find(name + "D")) return ColorOf(*darkColor);
    return {color.r * 0.7f, color.g * 0.7f, color.b * 0.7f, color.a};
}

std::string Palette::ReplaceColorNames(std::string_view text, const Path& file, bool isLenient) const {
    std::string result;
    for (std::size_t at = 0; at < text.size();) {
        const std::size_t dollar = std::min(text.find('$', at), text.size());
        result += text.substr(at, dollar - at);
        if (dollar == text.size()) break;
        // The name is the longest run of letters and digits, so "$goldD" is never read as "$gold"
        // and a D.
        std::size_t end = dollar + 1;
        while (end < text.size() && isalnum(static_cast<unsigned char>(text[end]))) ++end;
        const std::string_view name = text.substr(dollar + 1, end - dollar - 1);
        const std::string* value = Find(name);
        const bool isName = !name.empty() && isalpha(static_cast<unsigned char>(name[0]));
        if (!value && isName && !isLenient) {
            const int line = 1 + int(std::count(text.begin(), text.begin() + std::ptrdiff_t(dollar), '\n'));
            throw SourceError(file, line, "the palette has no color $" + std::string(name));
        }
        result += value ? *value : std::string(text.substr(dollar, end - dollar));
        at = end;
    }
    return result;
}

}  // namespace Content
