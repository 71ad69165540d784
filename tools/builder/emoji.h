// Reduces the pictures of a colour font to a size that can be shipped.
#pragma once
#include "core/bytes.h"

namespace Content {

// Halves width and height of all pictures and reduces them to 64 colours. The font must have the tables CBLC and CBDT.
Bytes ShrinkEmoji(const Bytes& font);

}  // namespace Content
