// Fetches bundles, proves them by their content's hash, and keeps them for the next run.
//
// A bundle goes by the last element of its path, in lower case and without extension.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "assets/bundle.h"

struct OpenedBundle {
    Ref<Bundle> bundle;
    std::string error;        // empty on success
    bool isOutdated = false;  // there is none any more, or another one: whoever named it may know an old list
};

class BundleStore {  // main thread
public:
    // A "file://" bundle is read in place. The caller decides about retries, with a growing pause.
    static Pending<OpenedBundle> Open(const std::string& path, const Hash128& hash);
    static bool Has(const std::string& path, const Hash128& hash);
    static void MarkUsed(const std::string& path, const Hash128& hash);
    static void RemoveOthers(std::string_view bundle, const Hash128& keep);
    static void SetLimit(std::uint64_t bytes);  // 1 GiB at start; the least recently used make room
    static void Clear();
};
