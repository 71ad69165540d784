// Converts colours from and to texts, and combines colours.
#pragma once
#include <string>
#include <string_view>

#include "core/maths.h"

namespace Utility {

Color HexToColor(std::string_view hex);  // six digits such as "136FFB"; ignores further ones; throws DataError
std::string ColorToHex(const Color& color);
Color RGB(const Color& color, const Color& c);  // `c` with the alpha of `color`
Color A(Color color, float alpha);
Color Multiple(Color color, const Color& c, int count = 1);
Color Additive(Color color, const Color& c, int count = 1);

}  // namespace Utility
