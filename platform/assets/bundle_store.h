// Downloads bundles, checks the hash of their content, and caches them for later runs.
//
// A bundle's name is the last element of its path, in lower case and without extension.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "assets/bundle.h"

struct OpenedBundle {
    Ref<Bundle> bundle;
    std::string error;        // empty on success
    bool isOutdated = false;  // status 404 or another hash: the caller's list of bundles may be old
};

class BundleStore {  // main thread
public:
    // Doesn't cache "file://" bundles. Doesn't repeat failed downloads: that is up to the caller.
    static Pending<OpenedBundle> Open(const std::string& path, const Hash128& hash);
    static bool IsOnDevice(const std::string& path, const Hash128& hash);
    static void MarkUsed(const std::string& path, const Hash128& hash);
    static void RemoveOtherVersions(std::string_view path, const Hash128& keptHash);
    static void SetCacheLimit(std::uint64_t bytes);  // initially 1 GiB; applied when a bundle is saved
    static void Clear();
};
