/*
 * Keeps each conversion's result as a bundle file whose name is a hash of the conversion's name
 * and its input, so that changed input simply leads to another file.
 */
#include "tools/builder/cache.h"

#include "assets/hash.h"
#include "tools/builder/disk.h"

namespace Content {

Resources Cache::Get(std::string_view name, std::initializer_list<ByteView> input,
                     const std::function<Resources()>& make) {
    std::string keyText(name);
    // Hashing each part separately keeps "ab", "c" apart from "a", "bc".
    for (const ByteView part : input) keyText += "\n" + Hash128::Of(part).Text();
    const std::string key = Hash128::Of(AsBytes(keyText)).Text();
    {
        // Conversions call Get from several threads. The lock covers just the set, so slow
        // conversions don't wait for each other.
        const std::lock_guard guard(m_lock);
        m_usedKeys.insert(key);
    }
    const Path file = m_folder / key;
    if (std::filesystem::exists(file)) {
        try {
            return ReadResources(BundleFile(ReadFile(file)));
        } catch (const std::runtime_error&) {  // incomplete, or deleted by another run: convert again
        }
    }
    Resources resources = make();
    WriteIfChanged(file, WriteBundle(std::string(name), {}, resources));
    return resources;
}

void Cache::DropUnused() const {
    for (const Path& file : FilesBelow(m_folder))
        if (!m_usedKeys.contains(file.filename().string())) std::filesystem::remove(file);
}

}  // namespace Content
