// Makes the pictures of a colour font small enough to ship.
#pragma once
#include "core/bytes.h"

namespace Content {

// Halves the size of all pictures and leaves each 64 colours, which is a third of the data. Throws DataError.
Bytes ShrinkEmoji(const Bytes& font);

}  // namespace Content
