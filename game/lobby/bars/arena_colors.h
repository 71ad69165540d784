// An arena's two colours, parsed from its table row: "255,204,0,255/102,51,0,255".
#pragma once
#include <array>
#include <optional>
#include <string_view>

#include "core/maths.h"

struct ArenaColors {
    std::optional<Color> upper, middle;  // null leaves a widget's colour unchanged
    static ArenaColors Of(std::string_view emblemRGB);
};
