#include "game/lobby/bars/arena_colors.h"

#include <vector>

#include "core/text.h"

ArenaColors ArenaColors::Of(std::string_view emblemRGB) {
    const auto read = [](const std::string& part) -> std::optional<Color> {
        std::array<float, 4> shares{};
        const std::vector<std::string> numbers = Split(part, ",");
        if (numbers.size() < shares.size()) return {};
        for (size_t i = 0; i < shares.size(); ++i) {
            const auto number = Parse<float>(numbers[i]);
            if (!number) return {};
            shares[i] = *number / 255;
        }
        return Color{shares[0], shares[1], shares[2], shares[3]};
    };
    const std::vector<std::string> parts = Split(emblemRGB, "/");
    if (parts.size() < 2) return {};
    return {read(parts[0]), read(parts[1])};
}
