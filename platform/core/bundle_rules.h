// Bundles are downloaded, so their templates may only create components marked with FOR_BUNDLES, and classes derived
// from these.
#pragma once
#include <string_view>
#include <utility>

#include "core/type.h"

class ReadingBundle {  // tells whether the file being read belongs to a bundle other than the built-in one
public:
    explicit ReadingBundle(bool isBundle) : m_before(std::exchange(s_is, isBundle)) {}
    ~ReadingBundle() { s_is = m_before; }
    ReadingBundle(const ReadingBundle&) = delete;
    static bool Is() { return s_is; }

private:
    static inline bool s_is = false;
    const bool m_before;
};

bool IsForBundles(const Type& component);
bool AllowInBundles(std::string_view component);

// Allows a component in bundles. Write it below the COMPONENT line.
#define FOR_BUNDLES(T) [[maybe_unused]] static const bool s_isForBundles##T = AllowInBundles(#T);
