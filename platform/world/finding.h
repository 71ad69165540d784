// What a check of templates, scenes and clips has to say.
#pragma once
#include <string>

#include "core/type_fwd.h"

class Type;

struct Finding {
    bool isError = true;  // else a reference that nothing bound
    std::string file;
    int line = 0;
    std::string text;
    const Type* owner = nullptr;  // whose reference it is
    std::string field;            // "buttons.0.icon"
    FIELDS(isError, file, line, text)
};
