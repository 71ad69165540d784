/*
 * Brings the game's translations up to date. The package's address is either given or first
 * fetched from another address, and the version in it is compared with that of the current texts.
 * The package then comes from the cache folder or the network and is imported into Texts. Success
 * and failure alike end in Close, so the callback's owner can always go on.
 */
#include "game/content/local_version_checker.h"

#include <algorithm>

#include "core/log.h"
#include "core/random.h"
#include "core/text.h"
#include "game/content/asset_versions.h"
#include "game/content/encryption.h"
#include "game/content/version_manager.h"
#include "io/files.h"
#include "io/http.h"
#include "ui/texts.h"

static constexpr float TIME_LIMIT = 10;  // seconds, enough for slow networks; then the game uses the texts that it has

COMPONENT(LocalVersionChecker, Component)

// The saved package's file name. Empty if it isn't a plain file name, or could replace other data.
static std::string FileNameOf(std::string_view url) {
    const std::string name(url.substr(url.rfind('/') + 1));
    const bool isReserved = name.ends_with(VersionManager::REFSFILE_EXTENTION) ||
                            name.ends_with(AssetVersions::FILE_EXTENTION) || name.rfind('.') == name.npos;
    // An empty name doesn't prevent the import; the package is just not looked up or saved in the
    // cache.
    return Files::IsSafeName(name) && !isReserved ? name : "";
}

int32_t LocalVersionChecker::GetLocalVersion() {
    // A missing, unreadable or negative version counts as 0.
    return std::max(0, Parse<int32_t>(Texts::Translate(VERSION_INFO)).value_or(0));
}

void LocalVersionChecker::CheckLocalizationVersion(const std::string& file_url, Callback<> callback) {
    m_Callback = std::move(callback);
    const int32_t version = VersionManager::GetVersionFromUrl(file_url);
    // Any other version is fetched here, even a lower one. Without the test for > 0, a version of
    // 0 in the address would match the 0 of texts without a version, and the download would be
    // skipped.
    if (file_url.empty() || (version > 0 && version == GetLocalVersion())) return Close();
    DownloadLocalFile(file_url);
}

void LocalVersionChecker::CheckLocalizationVersion(const std::string& getinfo_url) {
    if (getinfo_url.empty()) return Close();
    Restart("CheckLocalization", CheckLocalization(getinfo_url));
}

void LocalVersionChecker::Close() {
    // Moved to a local variable, because destroying the host can destroy this component. No member
    // may be used after that.
    const Callback<> callback = std::exchange(m_Callback, {});
    Host()->Destroy();
    callback();
}

void LocalVersionChecker::DownloadLocalFile(const std::string& file_url) {
    const std::string name = FileNameOf(file_url);
    const Path file = DataFolders::Get().cache / name;
    if (!name.empty())
        if (const std::optional<Bytes> package = Files::Read(file)) {
            if (ImportTexts(*package)) return Close();
            // Deleted so that the unreadable package isn't tried again next time; a new one is
            // downloaded below.
            Files::Delete(file);
        }
    Restart("DownloadLocalization", DownloadLocalization(file_url, name));
}

bool LocalVersionChecker::ImportTexts(const Bytes& package) {
    const std::optional<Bytes> table = Encryption::UnzipDataOneFile(package);
    const std::string error = table ? Texts::ImportCsv(ToText(*table)) : "not an archive";
    if (!error.empty()) Log(ELog::Warning, "New translations can't be read: " + error);
    return error.empty();
}

// The strings are taken by value, because the routine outlives the call and references to the
// caller's strings would dangle.
Routine LocalVersionChecker::DownloadLocalization(std::string file_url, std::string file_name) {
    if (file_url.starts_with("http://")) file_url.erase(0, 7);
    if (!file_url.starts_with("https://")) file_url.insert(0, "https://");
    HttpRequest request;
    request.address = Format("{0}?t={1}", file_url, Random::Int(0, 1 << 30));  // bypasses web caches
    request.timeoutSeconds = TIME_LIMIT;
    Pending<HttpResponse> answer = Http::Start(std::move(request));
    co_await answer;
    const Bytes& package = answer.Result().body;
    // The import is part of the condition, so a package that can't be read isn't saved. If saving
    // fails, the new texts are in use all the same.
    if (answer.Result().error.empty() && ImportTexts(package) && !file_name.empty() &&
        !Files::Replace(DataFolders::Get().cache / file_name, package))
        Log(ELog::Warning, "New translations could not be saved");
    Close();
}

Routine LocalVersionChecker::CheckLocalization(std::string url) {
    HttpRequest request;
    request.address = std::move(url);
    request.timeoutSeconds = TIME_LIMIT;
    Pending<HttpResponse> answer = Http::Start(std::move(request));
    co_await answer;
    // The answer's body is the address itself, possibly in double quotes, which are removed.
    std::string address = answer.Result().error.empty() ? ToText(answer.Result().body) : "";
    while (address.starts_with('"')) address.erase(0, 1);
    while (address.ends_with('"')) address.pop_back();
    // Here, unlike with a given address, a lower version is not fetched.
    if (VersionManager::GetVersionFromUrl(address) > GetLocalVersion())
        DownloadLocalFile(address);
    else
        Close();
}
