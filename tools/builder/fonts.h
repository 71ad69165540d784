// The fonts of the interface, and those for the names of players.
#pragma once
#include "tools/builder/cache.h"

namespace Content {

Resources MakeFonts(Cache& cache);  // the fonts, and the text "fonts" that lists them

}  // namespace Content
