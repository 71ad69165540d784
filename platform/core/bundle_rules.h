// Bundles may be downloaded, so their templates may only create components marked with FOR_BUNDLES, and classes derived
// from these. Included built-in templates may contain any components.
#pragma once
#include <string_view>
#include <utility>

#include "core/type.h"

class BundleRulesScope {  // active while a resource is read from a bundle other than the built-in one
public:
    explicit BundleRulesScope(bool isActive) : m_wasActive(std::exchange(s_isActive, isActive)) {}
    ~BundleRulesScope() { s_isActive = m_wasActive; }
    BundleRulesScope(const BundleRulesScope&) = delete;
    static bool IsActive() { return s_isActive; }

private:
    static inline bool s_isActive = false;
    const bool m_wasActive;
};

bool IsForBundles(const Type& component);
bool AllowInBundles(std::string_view component);

// Allows a component in bundles. Write it below the COMPONENT line.
#define FOR_BUNDLES(T) [[maybe_unused]] static const bool s_isForBundles##T = AllowInBundles(#T);
