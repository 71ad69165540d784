/*
 * Keeps a list of readers that turn bytes into assets, and one replaceable source that finds
 * assets by type and name. A load goes from LoadAsset through FindAsset to the source; LoadAsset
 * adds only the warning about a missing name. ReadAsset runs a reader on raw content and completes
 * the result. Both FindAsset and ReadAsset note the name in progress for LoadingAssetName.
 */
#include "core/asset.h"

#include <map>
#include <set>

#include "core/log.h"
#include "core/preparing.h"
#include "core/text.h"

namespace {
// Local statics are built on first use, so AddReader works from initialisers that run before main,
// as the one for "text" does.
std::vector<std::unique_ptr<ReaderEntry>>& Readers() {
    static std::vector<std::unique_ptr<ReaderEntry>> readers;
    return readers;
}
AssetSource& CurrentSource() {
    static AssetSource source;
    return source;
}
std::set<std::string>& ReportedNames() {
    static std::set<std::string> names;
    return names;
}

[[maybe_unused]] const bool s_isTextReaderSet = [] {
    AddReader("text", TypeOf<TextAsset>(), [](ByteView content) {
        auto asset = std::make_unique<TextAsset>();
        asset->text = ToText(content);
        asset->bytes.assign(content.begin(), content.end());
        return asset;
    });
    return true;
}();
}  // namespace

void AddReader(std::string_view kind, const Type& type, Reader reader) {
    // A later reader replaces the one of the same kind, so a pointer that FindReader returned for
    // that kind becomes invalid. Other entries keep their address, since the vector holds
    // pointers.
    std::erase_if(Readers(), [&](auto& entry) { return entry->kind == kind; });
    Readers().push_back(std::make_unique<ReaderEntry>(ReaderEntry{std::string(kind), &type, std::move(reader)}));
}
const ReaderEntry* FindReader(std::string_view kind) {
    for (auto& entry : Readers())
        if (entry->kind == kind) return entry.get();
    return nullptr;
}
const ReaderEntry* FindReader(const Type& type) {
    for (auto& entry : Readers())
        if (entry->type == &type) return entry.get();
    return nullptr;
}

void SetAssetSource(AssetSource source) {
    CurrentSource() = std::move(source);
    // Names missing from the old source are logged again if the new one lacks them too.
    ReportedNames().clear();
}

// A view, not a copy: the caller's name must stay alive until the load ends.
static std::string_view s_loadingName;
std::string_view LoadingAssetName() { return s_loadingName; }
namespace {
struct LoadingScope {  // nested when one resource loads another
    std::string_view previousName;
    explicit LoadingScope(std::string_view name) : previousName(std::exchange(s_loadingName, name)) {}
    ~LoadingScope() { s_loadingName = previousName; }
};
}  // namespace

Ref<Asset> FindAsset(const Type& type, std::string_view name) {
    const LoadingScope loading(name);
    return CurrentSource() ? CurrentSource()(type, name) : Ref<Asset>();
}

std::unique_ptr<Asset> ReadAsset(const ReaderEntry& reader, std::string_view name, ByteView content) {
    const LoadingScope loading(name);
    std::unique_ptr<Asset> asset = reader.read(content);
    if (asset && asset->name.empty()) asset->name = name;
    if (asset && Preparing::Prepare) Preparing::Prepare(*asset);
    return asset;
}

Ref<Asset> LoadAsset(const Type& type, std::string_view name) {
    Ref<Asset> found = FindAsset(type, name);
    if (!found) {
        const ReaderEntry* reader = FindReader(type);
        std::string text = Format("No {0} \"{1}\"", reader ? reader->kind : type.name, name);
        // The whole message is the key, so a name missing under two kinds is logged once for each.
        if (ReportedNames().insert(text).second) Log(ELog::Warning, std::move(text));
    }
    return found;
}

void Asset::Destroy() {
    if (GetBlock()->isOwned) delete this;
}

static std::map<const Type*, std::function<Ref<Asset>()>>& Placeholders() {
    static std::map<const Type*, std::function<Ref<Asset>()>> placeholders;
    return placeholders;
}
void SetPlaceholder(const Type& type, std::function<Ref<Asset>()> make) { Placeholders()[&type] = std::move(make); }
Ref<Asset> Placeholder(const Type& type) {
    auto found = Placeholders().find(&type);
    return found == Placeholders().end() ? Ref<Asset>() : found->second();
}

Ref<Asset> OwnAsset(std::unique_ptr<Asset> asset) {
    if (!asset) return {};
    const Ref<Asset> ownedAsset(asset.release());
    // Destroy deletes only assets with this mark and leaves others alone.
    ownedAsset.m_block->isOwned = true;
    return ownedAsset;
}
