// Bundles are downloaded: what they hold may create only components that are meant for it, and all that derive from
// them.
#pragma once
#include <string_view>
#include <utility>

#include "core/type.h"

class ReadingOutside {  // whether the file that is being read came from outside; a built-in one may be read amid it
public:
    explicit ReadingOutside(bool isOutside) : m_before(std::exchange(s_is, isOutside)) {}
    ~ReadingOutside() { s_is = m_before; }
    ReadingOutside(const ReadingOutside&) = delete;
    static bool Is() { return s_is; }

private:
    static inline bool s_is = false;
    const bool m_before;
};

bool IsForBundles(const Type& component);
bool AllowInBundles(std::string_view component);

// Beside the COMPONENT line of what models carry.
#define FOR_BUNDLES(T) [[maybe_unused]] static const bool s_isForBundles##T = AllowInBundles(#T);
