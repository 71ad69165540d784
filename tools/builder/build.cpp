/*
 * Turns the source folders into the content of the target folder, unless the stamp of an earlier
 * run shows that neither the input nor the sizes of the written files have changed. BuildContent
 * makes that decision and otherwise lets one Build run all steps. The steps pass their results on
 * through members: m_builtInContent grows from step to step until WriteBuiltIn packs it, and
 * m_bundles is filled by ConvertBundles and written by WriteBundles. The order in Run therefore
 * matters. The stamp is written only after a run without errors or warnings.
 */
#include "tools/builder/build.h"

#include <algorithm>
#include <ostream>

#include "assets/hash.h"
#include "core/text.h"
#include "io/archive.h"
#include "io/settings.h"
#include "io/xml.h"
#include "tools/builder/convert.h"
#include "tools/builder/delivery.h"
#include "tools/builder/disk.h"
#include "tools/builder/finish.h"
#include "tools/builder/fonts.h"
#include "tools/builder/items.h"
#include "tools/builder/picture.h"
#include "tools/builder/synth.h"
#include "tools/builder/tables.h"
#include "tools/builder/target.h"
#include "tools/builder/texts.h"
#include "tools/builder/version.h"

namespace Content {

namespace fs = std::filesystem;

namespace {
struct ServerSettings {  // section "net" of the settings
    std::string checkAddress;
    FIELDS(checkAddress)
};
struct BuildSettings {  // section "app" of the settings
    std::string version, serverGroup;
    FIELDS(version, serverGroup)
};
struct ListedBundle {
    std::string name;
    Bytes fileContent;
    Hash128 hash;
    int version = 0;
    // The version stands in the row twice, before and after the file name: version 7 of "ui" gives
    // "7,ui.bundle,7," and the hash.
    std::string RowInList() const {
        const std::string number = std::to_string(version);
        return number + "," + name + ".bundle," + number + "," + hash.Text() + "\n";
    }
};

class Build {
public:
    // Members are initialized in the order of their declaration, so m_palette and m_cache have to
    // stay above m_context, which is made from them. The plan is kept as a reference and must
    // outlive this object.
    Build(const BuildPlan& plan)
        : m_plan(plan),
          m_palette(plan.sources / "palette.json"),
          m_cache(plan.cache / "made"),
          m_context{m_palette, m_cache},
          m_target(plan.target),
          m_delivery(ReadDelivery(plan.sources / "delivery.json")) {}

    // Returns false if a bundle named in the tables is missing. Writes the missing bundles to `notes`.
    bool Run(std::ostream& notes) {
        const Terms terms = ReadTerms(m_plan.sources / "texts" / "terms.csv");
        // PackSprites hands the tables, the bundles and the built-in content to DrawItems, so
        // these three steps come before it. ConvertBuiltIn precedes ConvertBundles because the
        // latter passes the built-in content to Finish.
        ReadTableTexts();
        ConvertBuiltIn();
        ConvertBundles();
        PackSprites();
        // Has to run before WriteTables, which publishes the version of the installed list that is
        // determined here.
        WriteBundles();
        WriteTables();
        WriteTexts(terms);
        WriteWebFiles();
        // Comes after all steps that add to m_builtInContent, since whatever is added later would
        // not get into the file.
        WriteBuiltIn();
        if (!m_plan.settings.empty()) m_target.Write("settings.json", ReadFile(m_plan.settings));
        // Cleaning up follows the last Write and the last use of the cache, because DropUnused
        // deletes every result that this run hasn't asked for.
        m_target.RemoveOldFiles();
        m_cache.DropUnused();
        // The names are checked at the end, when the files are already written. Errors are thrown
        // together as one text; warnings only make the result false. In both cases BuildContent
        // leaves no stamp, so the next build runs again and reports them anew.
        std::string errors, warnings;
        for (const MissingName& name : MissingNames(m_tables, m_bundles, m_sprites, m_webPictures, terms))
            (name.isError ? errors : warnings) += name.text + "\n";
        if (!errors.empty()) throw std::runtime_error(errors);
        notes << warnings;
        return warnings.empty();
    }
    const Target& Result() const { return m_target; }

private:
    void AddText(const std::string& name, std::string_view text, const char* kind = "text") {
        m_builtInContent.push_back({name, kind, Bytes(text.begin(), text.end())});
    }
    void ReadTableTexts();
    void ConvertBuiltIn();
    void ConvertBundles();
    void PackSprites();
    void WriteBundles();
    void WriteTables();
    void WriteTexts(const Terms& terms);
    void WriteVersion();
    void WriteWebFiles();
    void WriteBuiltIn();

    const BuildPlan& m_plan;
    Palette m_palette;
    Cache m_cache;
    BuildContext m_context;
    Target m_target;
    Delivery m_delivery;
    TableTexts m_tables;
    Resources m_builtInContent;
    std::vector<Source> m_atlases;  // built-in atlases, packed after the items' icons are drawn
    Bundles m_bundles;
    std::set<std::string> m_sprites, m_webPictures;  // names of all sprites, and of the pictures in "web"
    // Set by WriteBundles and read by WriteTables.
    int m_installedListVersion = 0;
};
}  // namespace

// Accepts "panel_2", but neither "Panel" nor "panel-2" nor an empty name.
static bool IsBundleName(std::string_view name) {
    return !name.empty() && std::all_of(name.begin(), name.end(), [](char c) {
        return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '_';
    });
}

void Build::ConvertBundles() {
    // First collects the names from both folders, as a bundle may exist in one of them or in both.
    // Any plain file here is an error too.
    for (const Path& root : {m_plan.sources / "bundles", m_plan.generated / "bundles"})
        if (fs::is_directory(root))
            for (const auto& folder : fs::directory_iterator(root)) {
                const std::string name = folder.path().filename().string();
                if (!folder.is_directory() || !IsBundleName(name))
                    throw SourceError(folder.path(), "bundles are folders with lower-case names");
                // Creates an empty entry, or leaves the one from the first folder as it is.
                m_bundles[name];
            }
    for (auto& [name, content] : m_bundles) {
        // The folder in `sources` stands first, so its files win over generated ones with the same
        // name and extension. A bundle that has only one of the two folders is fine, since
        // ListSources passes over missing ones.
        content = ConvertAll(ListSources({m_plan.sources / "bundles" / name, m_plan.generated / "bundles" / name}),
                             m_context);
        Finish(content, &m_builtInContent);
    }
}

void Build::PackSprites() {
    // All names from the atlas folders are collected before DrawItems receives the set. The stem
    // is also what ReadSprite uses as the sprite's name.
    for (const Source& atlas : m_atlases)
        for (const Path& file : FilesBelow(atlas.file)) m_sprites.insert(file.stem().string());
    const std::vector<RenderedSprite> icons = DrawItems(m_tables, m_bundles, m_builtInContent, m_sprites, m_context);
    for (const RenderedSprite& icon : icons) m_sprites.insert(icon.name);
    for (const Source& atlas : m_atlases) {
        // The drawn icons go into the atlas "UI" only. The others contain just the files of their
        // folders.
        Resources atlasResources =
            MakeAtlas(atlas, m_context, atlas.name == "UI" ? icons : std::vector<RenderedSprite>{});
        std::move(atlasResources.begin(), atlasResources.end(), std::back_inserter(m_builtInContent));
    }
}

void Build::WriteBundles() {
    std::string installedList, fullList;
    for (auto& [name, content] : m_bundles) {
        // Views stay in m_bundles up to this point because DrawItems gets the bundles before. They
        // don't belong in the written files.
        std::erase_if(content, [](const BundleResource& resource) { return resource.kind == "view"; });
        ListedBundle bundle{name};
        const auto uses = m_delivery.uses.find(name);
        bundle.fileContent =
            WriteBundle(name, uses == m_delivery.uses.end() ? std::vector<std::string>{} : uses->second, content);
        bundle.hash = Hash128::Of(bundle.fileContent);
        // The version is derived from the content. An unchanged bundle thus keeps its number and
        // its path in "download", and a changed one gets a new row in the lists.
        bundle.version = VersionOf(bundle.hash);
        fullList += bundle.RowInList();
        m_target.Write(Path("download") / std::to_string(bundle.version) / (name + ".bundle"), bundle.fileContent);
        // Every bundle can be downloaded and is in the full list. Only shipped ones are also
        // copied to "Android" and put in the installed list.
        if (!IsShipped(m_delivery, name)) continue;
        installedList += bundle.RowInList();
        m_target.Write(Path("Android") / (name + ".bundle"), bundle.fileContent);
    }
    // The installed list contains installed bundles only. The game learns about the others from the server's list.
    m_target.Write(Path("Android") / (std::to_string(VersionOf(installedList)) + ".av"), AsBytes(installedList));
    m_target.Write(Path("download") / (std::to_string(VersionOf(fullList)) + ".av"), AsBytes(fullList));
    m_installedListVersion = VersionOf(installedList);
}

// The search for the path starts behind the "://", as its slashes would otherwise end the result
// too early. A text without a scheme or without a path is returned whole.
static std::string ServerOf(const std::string& url) {  // scheme, host and port
    const std::size_t schemeEnd = url.find("://");
    return schemeEnd == url.npos ? url : url.substr(0, url.find('/', schemeEnd + 3));
}

// Without settings m_tables stays empty, and WriteTables then writes no package.
void Build::ReadTableTexts() {
    if (m_plan.settings.empty()) return;
    // Has to come before Settings::Get below and before Settings::Find in WriteVersion, which read
    // from the file chosen here.
    Settings::Use(m_plan.settings);
    // A server given in the plan takes precedence over the one in the settings.
    const std::string server =
        m_plan.server.empty() ? Settings::Get<ServerSettings>("net").checkAddress : m_plan.server;
    m_tables = ReadTables(m_plan.sources / "tables", ServerOf(server));
}

// The same archive is stored twice, as a download under its version and inside the built-in
// bundle. The text "Android" is added even without tables. It joins two versions with a comma,
// that of the tables first and that of the installed list second.
void Build::WriteTables() {
    TablePackage package;
    if (!m_tables.empty()) {
        package = MakePackage(m_tables, m_cache);
        m_target.Write(Path("download") / (std::to_string(package.version) + ".refs"), package.archive);
        m_builtInContent.push_back({"Data/table", "text", package.archive});
    }
    AddText("Android", std::to_string(package.version) + "," + std::to_string(m_installedListVersion));
}

void Build::WriteTexts(const Terms& terms) {
    // The version is taken from the rows before TermsWithVersion puts it into the text. Otherwise
    // the number would depend on itself.
    const int version = VersionOf(WriteCsv(terms.rows));
    const std::string texts = TermsWithVersion(terms, version);
    AddText("Texts", texts);
    // The download holds the same text as the built-in "Texts", packed as Texts.csv in an archive
    // that is named after the version.
    m_target.Write(Path("download") / (std::to_string(version) + ".zip"),
                   Archive::Pack({{"Texts.csv", Bytes(texts.begin(), texts.end())}}));
    std::string skipList, preloadList;
    for (const std::string& name : m_delivery.skip) skipList += name + "\n";
    // One row for each bundle to preload, such as "panel,true".
    for (const auto& [name, hasScripts] : m_delivery.preload)
        preloadList += name + "," + (hasScripts ? "true" : "false") + "\n";
    AddText("skipassets", skipList);
    WriteVersion();
    AddText("preloadasset", preloadList);
}

// Writes the version that the title screen shows. Builds for testers also name their group of servers.
void Build::WriteVersion() {
    if (m_plan.settings.empty()) return;
    const BuildSettings settings = Settings::Find<BuildSettings>("app");
    // Lower case lets "QA" in the settings count as "qa". For groups other than these two, the
    // text contains the version number alone.
    const std::string group = Lower(settings.serverGroup);
    Xml version{"version", "", {}};
    if (group == "dev" || group == "qa") version.children.push_back({"type", group, {}});
    version.children.push_back({"ver", settings.version, {}});
    AddText("version", version.Write());
}

void Build::WriteWebFiles() {
    const std::vector<Source> sources = ListSources({m_plan.sources / "web", m_plan.generated / "web"});
    const Resources webFiles = ConvertAll(sources, m_context);
    for (const BundleResource& resource : webFiles) {
        if (resource.kind == "text") {
            m_target.Write(Path("download/texts") / (resource.name + ".txt"), resource.content);
            continue;
        }
        if (resource.kind != "texture") throw SourceError(resource.name, "is not a picture or text");
        // Remembered for MissingNames, which Run calls at the end.
        m_webPictures.insert(resource.name);
        const Path name = Path("download/images") / resource.name;
        // The ending is appended as text, because replace_extension would cut off whatever follows
        // a dot in the name.
        m_target.Write(name.string() + ".png", resource.content);
        const Resources jpeg = m_cache.Get("jpg 1", {resource.content}, [&] {
            return Resources{{"", "texture", Picture::Decode(resource.content).EncodeJpeg()}};
        });
        m_target.Write(name.string() + ".jpg", jpeg[0].content);
    }
}

// Returns a template that lists the sound banks. Each folder in Sounds is a bank.
static std::string ListBanks(const Resources& resources) {
    // The map sorts the banks by name and the sounds are sorted below, so the template doesn't
    // depend on the order of the resources. "Sounds/Menu/click" belongs to the bank "Menu"; sounds
    // directly in "Sounds" or deeper down belong to none.
    std::map<std::string, std::vector<std::string>> banks;
    for (const BundleResource& resource : resources) {
        const std::vector<std::string> path = Split(resource.name, "/");
        if (resource.kind == "sound" && path.size() == 3 && path[0] == "Sounds")
            banks[path[1]].push_back(resource.name);
    }
    std::string text = "- SoundBanks\n  AudioClipManager soundInfos=[";
    for (auto& [name, sounds] : banks) {
        std::sort(sounds.begin(), sounds.end());
        // The last character tells whether an entry is the first of its list: after "[" no comma
        // is needed.
        text += (text.back() == '[' ? "\n    {name=\"" : ",\n    {name=\"") + name + "\", sounds=[";
        for (const std::string& sound : sounds) text += (text.back() == '[' ? "<" : ", <") + sound + ">";
        text += "]}";
    }
    return text + "]\n";
}

// The order of the folders decides which file wins when names are equal: first "builtin", then
// "devtools", then the generated ones.
void Build::ConvertBuiltIn() {
    std::vector<Path> folders = {m_plan.sources / "builtin"};
    if (!m_plan.isRelease) folders.push_back(m_plan.sources / "devtools");
    folders.push_back(m_plan.generated / "builtin");
    std::vector<Source> sources = ListSources(folders);
    // Atlases are set aside and not converted with the rest, as "UI" needs the icons that
    // PackSprites draws later.
    for (const Source& source : sources)
        if (source.extension == "atlas") m_atlases.push_back(source);
    std::erase_if(sources, [](const Source& source) { return source.extension == "atlas"; });
    m_builtInContent = ConvertAll(sources, m_context);
    std::ranges::move(MakeFonts(m_cache), std::back_inserter(m_builtInContent));
    if (const Path voices = m_plan.sources / "texts" / "voices.csv"; fs::exists(voices)) {
        Resources voiceSounds = RecordVoices(voices, m_cache);
        std::move(voiceSounds.begin(), voiceSounds.end(), std::back_inserter(m_builtInContent));
    }
    // Follows the voices so that recorded sounds are listed as well, and precedes Finish so that
    // the new template is included there.
    AddText("Kit/SoundBanks", ListBanks(m_builtInContent), "template");
    Finish(m_builtInContent);
}

void Build::WriteBuiltIn() {
    std::erase_if(m_builtInContent, [](const BundleResource& resource) { return resource.kind == "view"; });
    // Sorting by name and then by kind makes the bundle independent of the order in which the
    // steps added their resources.
    std::sort(m_builtInContent.begin(), m_builtInContent.end(), [](const BundleResource& a, const BundleResource& b) {
        return std::tie(a.name, a.kind) < std::tie(b.name, b.kind);
    });
    m_target.Write("builtin.bundle", WriteBundle("builtin", {}, m_builtInContent));
}

// Returns a hash of a build's sources, options and program, so that a build without changes can be skipped.
static std::string Fingerprint(const BuildPlan& plan) {
    // The paths are part of the text, so renaming or moving a file counts as a change even if its
    // content stays the same.
    std::string text;
    for (const Path& folder : {plan.sources, plan.generated})
        for (const Path& file : FilesBelow(folder))
            text += file.string() + " " + Hash128::Of(ReadFile(file)).Text() + "\n";
    for (const Path& file : {plan.program, plan.settings})
        if (!file.empty()) text += Hash128::Of(ReadFile(file)).Text() + "\n";
    return Hash128::Of(AsBytes(text + plan.server + (plan.isRelease ? " release" : ""))).Text() + "\n";
}

// Each line is a size, a blank and a path. Only the first blank separates, so paths may contain
// more. If "120 a.txt" was listed and the file now has 130 bytes, the result is "130 a.txt" and
// differs from the stamp. For a missing file file_size returns the largest possible number instead
// of throwing, which differs as well.
static std::string CurrentSizes(const std::string& list) {  // the current sizes of the last build's files
    std::string text;
    for (const std::string& line : Split(list, "\n")) {
        const std::size_t blank = line.find(' ');
        std::error_code failure;
        if (blank == line.npos) continue;
        text += std::to_string(fs::file_size(line.substr(blank + 1), failure)) + line.substr(blank) + "\n";
    }
    return text;
}

bool BuildContent(const BuildPlan& plan, std::ostream& notes) {
    const std::string fingerprint = Fingerprint(plan);
    // The file's name depends on the target folder, because several of them may share one cache.
    const Path stampFile = plan.cache / ("last-" + Hash128::Of(AsBytes(fs::absolute(plan.target).string())).Text());
    if (fs::exists(stampFile)) {
        const std::string text = ReadText(stampFile);
        // The stamp consists of the fingerprint followed by the list of written files. Comparing
        // sizes notices deleted or cut-off files in the target without reading them all; a change
        // that keeps the size goes unnoticed.
        if (text.starts_with(fingerprint) &&
            text.substr(fingerprint.size()) == CurrentSizes(text.substr(fingerprint.size())))
            return false;
    }
    fs::remove(stampFile);  // so that the next build isn't skipped if this one fails or finds missing bundles
    Build build(plan);
    if (build.Run(notes)) WriteIfChanged(stampFile, AsBytes(fingerprint + build.Result().List()));
    notes << "Content: " << build.Result().ChangeCount() << " files written or removed\n";
    return true;
}

}  // namespace Content
