// Texts of CommonDefine that need translations.
#pragma once
#include <string>

#include "core/datetime.h"

namespace CommonDefine {
std::string GetSimpleTimeText(Span left);  // its two largest units; "" once nothing is left
}  // namespace CommonDefine
