// The file that holds a bundle's resources: how it is written, and how it is read without trusting it.
//
// "BUNDLE01", the manifest's length (32 bits, little-endian), the manifest as JSON, then the resources, each beginning
// at a multiple of 8. No date and no version: equal content gives equal bytes.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "core/bytes.h"
#include "core/type.h"

struct BundleEntry {
    std::string name, kind;
    std::uint64_t offset = 0;              // from the first multiple of 8 after the manifest
    std::uint64_t size = 0, fullSize = 0;  // a smaller size means a zlib stream
    FIELDS(name, kind, offset, size, fullSize)
};
struct BundleManifest {
    std::string name;
    std::vector<std::string> uses;  // bundles whose resources this one's refer to
    std::vector<BundleEntry> resources;
    FIELDS(name, uses, resources)
};

struct BundleResource {
    std::string name, kind;
    Bytes content;
};
Bytes WriteBundle(const std::string& name, const std::vector<std::string>& uses,
                  const std::vector<BundleResource>& resources);

class BundleFile {  // throws DataError for whatever is damaged
public:
    explicit BundleFile(Bytes content);
    const BundleManifest& Manifest() const { return m_manifest; }
    Bytes Read(const BundleEntry& entry) const;

private:
    Bytes m_content;
    std::size_t m_start = 0;
    BundleManifest m_manifest;
};
