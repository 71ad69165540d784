// A call that a template or scene has filled into an event.
#pragma once
#include <string>

#include "core/value.h"

struct Sending {
    Ref<Tracked> target;
    std::string call;  // an operation, by its name
    Value argument;
    bool IsWhole() const { return target && !call.empty(); }
    FIELDS(target, call, argument)
};
