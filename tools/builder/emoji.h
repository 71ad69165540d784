// Reduces the pictures of a colour font to a size that can be shipped.
#pragma once
#include "core/bytes.h"

namespace Content {

// Halves width and height of all pictures and reduces them to 64 colours. Throws if the font can't be read.
Bytes ShrinkEmoji(const Bytes& font);

}  // namespace Content
