#include "core/bundle_rules.h"

#include <set>

static std::set<std::string_view>& Allowed() {
    static auto& all = *new std::set<std::string_view>;
    return all;
}

bool AllowInBundles(std::string_view component) { return Allowed().insert(component).second; }

bool IsForBundles(const Type& component) {
    for (const Type* type = &component; type; type = type->base)
        if (Allowed().contains(type->name)) return true;
    return false;
}
