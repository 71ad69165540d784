// Bundles may be downloaded, so their templates may only create components marked with FOR_BUNDLES, and classes derived
// from these. Included built-in templates may contain any components.
#pragma once
#include <string_view>
#include <utility>

#include "core/type.h"

class BundleReading {  // tells whether the file being read belongs to a bundle other than the built-in one
public:
    explicit BundleReading(bool isBundle) : m_wasReading(std::exchange(s_isReading, isBundle)) {}
    ~BundleReading() { s_isReading = m_wasReading; }
    BundleReading(const BundleReading&) = delete;
    static bool IsActive() { return s_isReading; }

private:
    static inline bool s_isReading = false;
    const bool m_wasReading;
};

bool IsForBundles(const Type& component);
bool AllowInBundles(std::string_view component);

// Allows a component in bundles. Write it below the COMPONENT line.
#define FOR_BUNDLES(T) [[maybe_unused]] static const bool s_isForBundles##T = AllowInBundles(#T);
