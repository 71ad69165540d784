// Every colour has a name, and stands in one file.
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
    // "$gold" becomes its value, "#FFC531". A name that the palette lacks is an error, but not in free text.
    std::string Apply(std::string_view text, const Path& file, bool isFree = false) const;
    const std::string* Find(std::string_view name) const;
    Color Darker(Color color) const;  // the tone beside it: "goldD" for "gold"; a color without a name is dimmed
    // The style sheet of all pictures: a class for each colour, and the looks that they share.
    const std::string& Style() const { return m_style; }

private:
    std::map<std::string, std::string, std::less<>> m_colors;
    std::string m_style;
};

bool IsColor(std::string_view hex);   // "#RRGGBB" or "#RRGGBBAA"
Color ColorOf(std::string_view hex);  // of such a text

}  // namespace Content
