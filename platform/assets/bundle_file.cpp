/*
 * Packs resources into the bytes of one bundle file and reads them back. WriteBundle compresses
 * each resource where that pays and records its position in the manifest, which goes in front of
 * the data. The constructor of BundleFile checks the header, the manifest and the range of each
 * entry. Read relies on those checks and verifies only the unpacking.
 */
#include "assets/bundle_file.h"

#include <zlib.h>

#include <cstring>

#include "io/json.h"

static constexpr std::string_view SIGNATURE = "BUNDLE01";
// The 8 bytes of SIGNATURE and 4 for the manifest's length.
static constexpr std::size_t HEADER_SIZE = 12;
static constexpr std::uint64_t MAX_RESOURCE_BYTES = 256 << 20;  // limit for one resource, uncompressed

// Rounds up to a multiple of 8: 13 gives 16, and 16 stays 16.
static std::size_t AlignTo8(std::size_t offset) { return (offset + 7) & ~std::size_t(7); }

static Bytes Compress(const Bytes& data) {
    uLongf length = compressBound(uLong(data.size()));
    Bytes packedData(length);
    if (compress2(packedData.data(), &length, data.data(), uLong(data.size()), 6) != Z_OK) return data;
    packedData.resize(length);
    // Packing has to save more than a sixteenth: 1600 bytes must shrink below 1500. Otherwise the
    // plain data is kept, and its equal sizes tell Read not to unpack it.
    const bool isMuchSmaller = packedData.size() < data.size() - data.size() / 16;  // false for media files
    return isMuchSmaller ? packedData : data;
}

Bytes WriteBundle(const std::string& name, const std::vector<std::string>& usedBundles,
                  const std::vector<BundleResource>& resources) {
    Bytes body;
    BundleManifest manifest{name, usedBundles, {}};
    for (const BundleResource& resource : resources) {
        const Bytes packedData = Compress(resource.content);
        // Pads before body.size() is recorded as the offset. With the padding of the manifest
        // below, each resource then starts at a multiple of 8 in the file too.
        body.resize(AlignTo8(body.size()));
        manifest.resources.push_back(
            {resource.name, resource.kind, body.size(), packedData.size(), resource.content.size()});
        body.insert(body.end(), packedData.begin(), packedData.end());
    }
    const std::string text = WriteJson(Value(manifest));
    Bytes file(SIGNATURE.begin(), SIGNATURE.end());
    for (int shift = 0; shift < 32; shift += 8) file.push_back(std::uint8_t(text.size() >> shift));
    file.insert(file.end(), text.begin(), text.end());
    file.resize(AlignTo8(file.size()));
    file.insert(file.end(), body.begin(), body.end());
    return file;
}

static BundleManifest ReadManifest(std::string_view text) {
    auto manifest = ReadJson(text).As<BundleManifest>();
    if (!manifest) throw DataError("The bundle's manifest is damaged");
    return std::move(*manifest);
}

BundleFile::BundleFile(Bytes content) : m_content(std::move(content)) {
    // The size is tested first, so memcmp and the length below can't read past the end.
    if (m_content.size() < HEADER_SIZE || std::memcmp(m_content.data(), SIGNATURE.data(), SIGNATURE.size()) != 0)
        throw DataError("This is not a bundle");
    std::size_t length = 0;
    // Starts with the highest byte, as the lowest is stored first: 44, 1, 0, 0 gives 1 * 256 + 44
    // = 300.
    for (int i = 3; i >= 0; --i) length = length << 8 | m_content[SIGNATURE.size() + std::size_t(i)];
    if (length > m_content.size() - HEADER_SIZE) throw DataError("The bundle is truncated");
    m_start = AlignTo8(HEADER_SIZE + length);
    m_manifest = ReadManifest({reinterpret_cast<const char*>(m_content.data()) + HEADER_SIZE, length});
    const std::size_t dataSize = m_start < m_content.size() ? m_content.size() - m_start : 0;
    // The offset is tested before it is subtracted, so the difference can't wrap. With 100 bytes
    // of data, offset 96 and size 8 fail because only 4 remain. The limit on fullSize bounds what
    // Read allocates.
    for (const BundleEntry& entry : m_manifest.resources)
        if (entry.offset > dataSize || entry.size > dataSize - entry.offset || entry.size > entry.fullSize ||
            entry.fullSize > MAX_RESOURCE_BYTES)
            throw DataError("The bundle's resource " + entry.name + " has an invalid position or size");
}

Bytes BundleFile::Read(const BundleEntry& entry) const {
    const std::uint8_t* from = m_content.data() + m_start + entry.offset;
    if (entry.size == entry.fullSize) return Bytes(from, from + entry.size);
    Bytes unpackedData(entry.fullSize);
    uLongf length = uLongf(unpackedData.size());
    // zlib sets length to the number of bytes it wrote, so content shorter than the manifest
    // promises is refused too.
    if (uncompress(unpackedData.data(), &length, from, uLong(entry.size)) != Z_OK || length != unpackedData.size())
        throw DataError("The bundle's resource " + entry.name + " is damaged");
    return unpackedData;
}
