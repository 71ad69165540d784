/*
 * Splits the text at "/" into colours and at "," into channels. Each colour is parsed on its own,
 * so a malformed one becomes null without affecting the other.
 */
#include "game/lobby/bars/arena_colors.h"

#include <vector>

#include "core/text.h"

ArenaColors ArenaColors::Of(std::string_view emblemRGB) {
    const auto readColor = [](const std::string& part) -> std::optional<Color> {
        std::array<float, 4> channels{};
        const std::vector<std::string> numbers = Split(part, ",");
        if (numbers.size() < channels.size()) return {};
        for (size_t i = 0; i < channels.size(); ++i) {
            const auto number = Parse<float>(numbers[i]);
            if (!number) return {};
            // Scales 0 to 255 down to 0 to 1: 51 becomes 0.2.
            channels[i] = *number / 255;
        }
        return Color{channels[0], channels[1], channels[2], channels[3]};
    };
    const std::vector<std::string> parts = Split(emblemRGB, "/");
    if (parts.size() < 2) return {};
    return {readColor(parts[0]), readColor(parts[1])};
}
