// A call that a template or scene adds to an event.
#pragma once
#include <string>

#include "core/value.h"

struct ConfiguredCall {
    Ref<Tracked> target;
    std::string call;  // name of an operation of `target`
    Value argument;
    bool IsComplete() const { return target && !call.empty(); }
    FIELDS(target, call, argument)
};
