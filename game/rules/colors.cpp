/*
 * Parses and prints six-digit colours, and combines colours channel by channel.
 */
#include "game/rules/colors.h"

#include <algorithm>
#include <charconv>

#include "core/bytes.h"
#include "core/text.h"

namespace Utility {

Color HexToColor(std::string_view hex) {
    uint32_t rgb = 0;
    const std::string_view digits = hex.substr(0, 6);
    const auto result = std::from_chars(digits.data(), digits.data() + digits.size(), rgb, 16);
    // The end pointer reveals a bad digit: "12G456" stops at G and throws.
    if (digits.size() < 6 || result.ptr != digits.data() + 6)
        throw DataError("\"" + std::string(hex) + "\" is not a colour");
    return {float(rgb >> 16) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255, 1};
}

std::string ColorToHex(const Color& color) {
    // Sums from Additive can exceed 1; without the clamp they would need more than two digits.
    auto toByte = [](float channel) { return ToInt(std::round(std::clamp(channel, 0.0f, 1.0f) * 255)); };
    return Format("{0:X2}{1:X2}{2:X2}", toByte(color.r), toByte(color.g), toByte(color.b));
}

Color RGB(const Color& color, const Color& c) { return {c.r, c.g, c.b, color.a}; }
Color A(Color color, float alpha) {
    color.a = alpha;
    return color;
}
// Applies `c` `count` times, alpha included; a count of 0 or less returns `color` as it is.
Color Multiple(Color color, const Color& c, int count) {
    for (; count > 0; --count) color = {color.r * c.r, color.g * c.g, color.b * c.b, color.a * c.a};
    return color;
}
Color Additive(Color color, const Color& c, int count) {
    for (; count > 0; --count) color = {color.r + c.r, color.g + c.g, color.b + c.b, color.a + c.a};
    return color;
}

}  // namespace Utility
