// CommonDefine functions that return translated texts.
#pragma once
#include <string>

#include "core/datetime.h"

namespace CommonDefine {
std::string GetSimpleTimeText(TimeSpan timeLeft);  // in its two largest units; empty below one second
}  // namespace CommonDefine
