/*
 * Collects the component names that AllowInBundles registers, as views whose text must outlive the
 * set; a type passes if it or a base class is listed.
 */
#include "core/bundle_rules.h"

#include <set>

static std::set<std::string_view>& AllowedComponents() {
    static auto& allowedComponents = *new std::set<std::string_view>;
    return allowedComponents;
}

bool AllowInBundles(std::string_view component) { return AllowedComponents().insert(component).second; }

bool IsForBundles(const Type& component) {
    for (const Type* type = &component; type; type = type->baseClass)
        if (AllowedComponents().contains(type->name)) return true;
    return false;
}
