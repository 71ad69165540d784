// Reads the lists of bundles, and finds a bundle's current version and the address to load it from.
#include "game/content/asset_manager.h"

#include <algorithm>

#include "assets/bundle_store.h"
#include "core/text.h"

// Keeps two tables of bundles, and answers questions about versions, hashes and addresses from
// them. The downloaded table replaces the attached one as a whole, and the attached one then only
// decides whether a bundle can come from the program's folder. LoadAssetList must run before the
// lookups, which otherwise report bundles as not listed. The skip list and the preload list are
// text resources; they are read as lines without '\r' or empty entries, and a missing resource
// gives an empty list.
static std::vector<std::string> LinesOf(const char* resource) {
    const Ref<TextAsset> text = Load<TextAsset>(resource);
    std::vector<std::string> lines = text ? Split(text->text, "\n") : std::vector<std::string>();
    for (std::string& line : lines) std::erase(line, '\r');
    std::erase(lines, "");
    return lines;
}

void AssetManager::LoadSkipAssetsList() { m_listSkipAssets = LinesOf("skipassets"); }

void AssetManager::LoadAssetList(Attached is_attached, const Bytes& data) {
    std::optional<AssetVersions::Table> table;
    // Read before the assignment, so that damaged data leaves the previous table in place.
    if (!data.empty()) table = AssetVersions::Load(data);
    (is_attached ? m_dicAttachedAssetData : m_dicAssetData) = std::move(table);
    // A waiting download whose hash differs from the new list starts again with no failures
    // counted against it.
    for (std::vector<DownloadData>* queue : {&m_listBundlesToDownloadFirst, &m_listBundlesToDownload})
        for (DownloadData& waiting : *queue)
            if (GetAssetHash(waiting.bundleName) != waiting.hash.Text()) waiting.ResetFailures();
}

// The tables aren't merged: a bundle that the downloaded one lacks is not listed, even if the
// attached one has it. A negative version counts as not listed too. The pointer is valid until
// LoadAssetList replaces the table.
const AssetVersionData* AssetManager::GetVersionData(std::string_view bundle_name) const {
    const std::optional<AssetVersions::Table>& table = m_dicAssetData ? m_dicAssetData : m_dicAttachedAssetData;
    if (!table) return nullptr;
    const auto found = table->find(bundle_name);
    return found == table->end() || found->second.version < 0 ? nullptr : &found->second;
}

int32_t AssetManager::GetAssetVersion(std::string_view bundle_name) const {
    const AssetVersionData* row = GetVersionData(bundle_name);
    return row ? row->version : -1;
}

std::string AssetManager::GetAssetHash(std::string_view bundle_name) const {
    const AssetVersionData* row = GetVersionData(bundle_name);
    return row ? row->hash : "";
}

int32_t AssetManager::GetAttachedAssetVersion(std::string_view bundle_name) const {
    // A skipped bundle gets -1, which makes GetBundlePath choose the download address for it.
    const bool isSkipped =
        std::find(m_listSkipAssets.begin(), m_listSkipAssets.end(), bundle_name) != m_listSkipAssets.end();
    if (isSkipped || !m_dicAttachedAssetData) return -1;
    const auto found = m_dicAttachedAssetData->find(bundle_name);
    return found == m_dicAttachedAssetData->end() ? -1 : found->second.version;
}

bool AssetManager::IsLoadFromAttached(std::string_view bundle_name) const {
    const int32_t attachedVersion = GetAttachedAssetVersion(bundle_name);
    // Without the first test, a bundle that neither table lists would match, as -1 equals -1.
    // Attached 5 and current 5 give true, attached 5 and current 6 give false.
    return attachedVersion >= 0 && attachedVersion == GetAssetVersion(bundle_name);
}

std::string AssetManager::GetStreamingAssetResourceFolder() {
    // The empty last part makes the path end with a separator, so a file name can be appended
    // directly.
    return "file://" + (DataFolders::Get().content / NameOf(AssetDefines::GetOSType()) / "").string();
}

std::string AssetManager::GetBundlePath(std::string_view bundle_name) const {
    const AssetVersionData* row = GetVersionData(bundle_name);
    if (!row) return "";
    if (IsLoadFromAttached(bundle_name)) return GetStreamingAssetResourceFolder() + row->filename;
    return Format("{0}/{1}/{2}", m_assetBaseUrl, row->version, row->filename);
}

bool AssetManager::IsPreCached(std::string_view bundle_name) const {
    const std::string name = GetBundleFileName(bundle_name);
    const auto loaded = m_dicLoadedAssetBundles.find(name);
    // An open bundle counts only if it is held for a battle and has the current version. Otherwise
    // the disk decides.
    const bool isLoaded = loaded != m_dicLoadedAssetBundles.end() && loaded->second.bundle &&
                          (loaded->second.saveFlag & SaveFlag::Ingame) != SaveFlag::None &&
                          loaded->second.version == GetAssetVersion(name);
    return isLoaded || IsOnDisk(name);
}

bool AssetManager::IsOnDisk(const std::string& bundle_name) const {
    const std::string hash = GetAssetHash(bundle_name);
    // The empty hash of an unlisted bundle is ruled out before it would be parsed.
    return !hash.empty() && BundleStore::IsOnDevice(GetBundlePath(bundle_name), Hash128::Parse(hash));
}

// A line of "preloadasset" contains a bundle's name, and whether AssetIOUtil must add components to its templates.
// A second value other than true or false ends the list.
void AssetManager::PreloadAssetData() {
    for (const std::string& line : LinesOf("preloadasset")) {
        const std::vector<std::string> fields = Split(line, ",");
        // Malformed lines and unlisted bundles are skipped before the second value is read. With
        // "a,true", "b", "c,x" and "d,true", where a, c and d are listed, a is requested, b is
        // skipped, and c ends the list before d.
        if (fields.size() != 2 || GetAssetVersion(fields[0]) < 0) continue;
        const std::optional<bool> hasScripts = Parse<bool>(fields[1]);
        if (!hasScripts) return;
        ProcessDownLoad(fields[0], "", SaveFlag::Global, FIRST, *hasScripts, {});
    }
}
