// The named colours of palette.json.
#pragma once
#include <map>
#include <string>
#include <string_view>

#include "core/maths.h"
#include "tools/builder/problem.h"

namespace Content {

class Palette {
public:
    explicit Palette(const Path& file);
    // Replaces names such as "$gold" by their value, "#FFC531". Throws for unknown names, unless `isLenient` is true.
    std::string ReplaceColorNames(std::string_view text, const Path& file, bool isLenient = false) const;
    const std::string* Find(std::string_view name) const;
    Color Darken(Color color) const;  // the palette's darker tone, "goldD" for "gold"; a colour without one is dimmed
    // The style sheet of all pictures: a class for each colour, and common styles.
    const std::string& StyleSheet() const { return m_styleSheet; }

private:
    std::map<std::string, std::string, std::less<>> m_colors;
    std::string m_styleSheet;
};

bool IsColor(std::string_view hex);   // "#RRGGBB" or "#RRGGBBAA"
Color ColorOf(std::string_view hex);  // `hex` as in IsColor

}  // namespace Content
