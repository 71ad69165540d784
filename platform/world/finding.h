// A problem found in the game's content, such as a template or clip.
#pragma once
#include <string>

#include "core/type_fwd.h"

class Type;

struct Finding {
    bool isError = true;  // false for a warning, such as an unbound Maybe
    std::string file;
    int line = 0;
    std::string text;
    FIELDS(isError, file, line, text)
    const Type* ownerClass = nullptr;  // the class that has the unbound reference
    std::string field;                 // the unbound reference, such as "buttons.0.icon"
};
