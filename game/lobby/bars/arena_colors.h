// An arena's two colours, as its row writes them: "255,204,0,255/102,51,0,255".
#pragma once
#include <array>
#include <optional>
#include <string_view>

#include "core/maths.h"

struct ArenaColors {
    std::optional<Color> upper, middle;  // none: the widgets keep theirs
    static ArenaColors Of(std::string_view emblemRGB);
};
