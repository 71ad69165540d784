// Writes and reads bundle files. Reading validates sizes and offsets, since some bundles are downloaded.
//
// Format: "BUNDLE01", the manifest's length (32 bits, little-endian), the manifest as JSON, then the resources, each
// starting at a multiple of 8 bytes. No date and no version: equal content gives equal bytes.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "core/bytes.h"
#include "core/type.h"

struct BundleEntry {
    std::string name, kind;
    std::uint64_t offset = 0;              // counted from the first multiple of 8 after the manifest
    std::uint64_t size = 0, fullSize = 0;  // size < fullSize: compressed with zlib
    FIELDS(name, kind, offset, size, fullSize)
};
struct BundleManifest {
    std::string name;
    std::vector<std::string> uses;  // bundles whose resources this one uses
    std::vector<BundleEntry> resources;
    FIELDS(name, uses, resources)
};

struct BundleResource {
    std::string name, kind;
    Bytes content;
};
Bytes WriteBundle(const std::string& name, const std::vector<std::string>& usedBundles,
                  const std::vector<BundleResource>& resources);

class BundleFile {  // throws DataError if it notices damage
public:
    explicit BundleFile(Bytes content);
    const BundleManifest& Manifest() const { return m_manifest; }
    Bytes Read(const BundleEntry& entry) const;

private:
    Bytes m_content;
    std::size_t m_start = 0;
    BundleManifest m_manifest;
};
