// The fonts of the interface, and those for the names that players bring along.
#pragma once
#include "tools/builder/cache.h"

namespace Content {

Resources MakeFonts(Cache& cache);  // with the list in which the interface looks for a character's font

}  // namespace Content
