/*
 * Builds small projects in temporary folders and checks the resulting files, bundles and error
 * messages. Most tests change a few assets of a SmallProject, call Build and then read the target
 * folder or the built-in bundle; tests of faulty input read the text of the exception instead. One
 * test differs: it reads the tables in assets/tables by a relative path, so the tests must run in
 * the folder that contains assets.
 */
#include "tools/builder/build.h"

#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

#include "assets/bundle_file.h"
#include "core/text.h"
#include "tests/platform/scratch.h"
#include "tools/builder/disk.h"
#include "tools/builder/items.h"
#include "tools/builder/picture.h"

using namespace Content;

namespace fs = std::filesystem;

namespace {
// A project with little more than a palette, terms, a delivery list, one built-in text and two
// bundles, of which only `near` is shipped. Each instance has its own scratch folder, so tests
// don't see each other's files or caches.
class SmallProject {
public:
    SmallProject() {
        PutAsset("palette.json", R"({"ink":"#102030","gold":"#FFC531","goldD":"#DD8A10","paperL":"#FFFFFF"})");
        PutAsset("texts/terms.csv", "Term,English [en],German [de]\nOk,Fine,\n");
        PutAsset("delivery.json", R"({"ship":["near"],"preload":{"near":false}})");
        PutAsset("builtin/Word.txt", "costs $5, not $gold");
        PutAsset("bundles/near/Dot.svg", DOT_SVG);
        PutAsset("bundles/far/Note.txt", "far away");
    }
    void PutAsset(const Path& name, std::string_view text) { WriteIfChanged(m_root / "assets" / name, AsBytes(text)); }
    // Returns true if the build had something to do, and false if the target was already up to
    // date. Target and cache can be chosen separately, to tell the effects of the two apart.
    bool Build(const std::string& target = "content", const std::string& cache = "cache") {
        std::ostringstream notes;
        return BuildContent(
            {m_root / "assets", m_root / "generated", m_root / target, m_root / cache, {}, {}, {}, isRelease}, notes);
    }
    // Returns the message of the exception, or an empty text if the build succeeds, so that a
    // search for the expected message then fails.
    std::string BuildError() {
        try {
            Build();
        } catch (const std::exception& problem) {
            return problem.what();
        }
        return "";
    }
    std::map<std::string, Bytes> Files(const std::string& target = "content") const {
        std::map<std::string, Bytes> files;
        // Paths are relative to the target, so that the contents of two targets can be compared
        // directly.
        for (const Path& file : FilesBelow(m_root / target))
            files[fs::relative(file, m_root / target).string()] = ReadFile(file);
        return files;
    }
    std::string BuiltInContent(std::string_view name, std::string_view kind = "text") const {
        // Reads the default target only, so a test must build that one first. A resource that
        // isn't found gives a text instead of an exception, which lets tests check for its
        // absence.
        const BundleFile bundle(ReadFile(m_root / "content/builtin.bundle"));
        for (const BundleEntry& resource : bundle.Manifest().resources)
            if (resource.name == name && resource.kind == kind) return ToText(bundle.Read(resource));
        return "(missing)";
    }
    Path Root() const { return m_root; }
    bool isRelease = false;
    // A square of 8 by 8 units filled completely with the palette's gold. The tests of the atlas
    // rely on its size, its border and its color.
    static constexpr const char* DOT_SVG =
        R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 8 8" data-border="1 2 3 4"><path class="gold" d="M0 0h8v8H0z"/></svg>)";

private:
    // Must be declared before the root, which is initialized from its folder.
    const TemporaryDataFolder m_scratch;
    const Path m_root = m_scratch.folder;
};
}  // namespace

TEST(BuildContent, CreatesTheSameFilesInEachCleanBuild) {
    SmallProject project;
    EXPECT_TRUE(project.Build("one", "cache1"));
    // A cache of its own forces the second build to make everything again; with a shared one,
    // equal files would prove nothing.
    EXPECT_TRUE(project.Build("two", "cache2"));
    // Guards against comparing two targets that are nearly empty.
    EXPECT_GT(project.Files("one").size(), 4u);
    EXPECT_EQ(project.Files("one"), project.Files("two"));
}

TEST(BuildContent, RebuildsOnlyWhatChanged) {
    SmallProject project;
    EXPECT_TRUE(project.Build());
    const auto oldFiles = project.Files();
    EXPECT_FALSE(project.Build());
    project.PutAsset("bundles/far/Note.txt", "farther away");
    EXPECT_TRUE(project.Build());
    const auto newFiles = project.Files();
    int missingFiles = 0;
    // Counts the old paths that are gone. Together with the equal number of files, this shows that
    // each of them was replaced by one new file.
    for (const auto& [name, content] : oldFiles) missingFiles += !newFiles.contains(name);
    EXPECT_EQ(missingFiles, 2);  // the old bundle and the old list of bundles: their paths contain their versions
    EXPECT_EQ(oldFiles.size(), newFiles.size());
    EXPECT_TRUE(project.Build("other"));  // another target with the same cache
    EXPECT_EQ(project.Files("other"), newFiles);
    // Building the other target must not make the first one look outdated.
    EXPECT_FALSE(project.Build());
    fs::remove(project.Root() / "content/builtin.bundle");  // deleted files are restored
    EXPECT_TRUE(project.Build());
    EXPECT_EQ(project.Files(), newFiles);
}

TEST(BuildContent, ExcludesDevelopersScenesFromReleases) {
    SmallProject project;
    project.PutAsset("devtools/Gauge.txt", "for developers");
    EXPECT_TRUE(project.Build());
    EXPECT_EQ(project.BuiltInContent("Gauge"), "for developers");
    project.isRelease = true;
    // Only the release flag has changed since the last build, and this alone must cause a new one.
    EXPECT_TRUE(project.Build());
    EXPECT_EQ(project.BuiltInContent("Gauge"), "(missing)");
    // Shows that the bundle still has its other contents, so that Gauge isn't missing merely
    // because everything is.
    EXPECT_NE(project.BuiltInContent("Word"), "(missing)");
}

TEST(BuildContent, ListsInstalledAndDownloadedBundles) {
    SmallProject project;
    project.Build();
    std::string shippedList, fullList;
    for (const auto& [name, content] : project.Files()) {
        if (!name.ends_with(".av")) continue;
        (name.starts_with("Android/") ? shippedList : fullList) = ToText(content);
    }
    EXPECT_NE(shippedList.find("near.bundle"), std::string::npos);
    EXPECT_EQ(shippedList.find("far.bundle"), std::string::npos);
    EXPECT_NE(fullList.find("far.bundle"), std::string::npos);
    // The first two of the four columns are the folder and the file name below content/download.
    const std::vector<std::string> row = Split(Split(fullList, "\n")[0], ",");
    ASSERT_EQ(row.size(), 4u);
    EXPECT_TRUE(fs::exists(project.Root() / "content/download" / row[0] / row[1]));
    // This comes from the preload entry of delivery.json.
    EXPECT_EQ(project.BuiltInContent("preloadasset"), "near,false\n");
}

TEST(BuildContent, ReplacesColorNamesAndFillsInMissingTranslations) {
    SmallProject project;
    project.Build();
    // The term has no German text, so the English one takes its place.
    EXPECT_NE(project.BuiltInContent("Texts").find("Ok,Fine,Fine\n"), std::string::npos);
    // This term isn't in the project's terms, so the build must add it.
    EXPECT_NE(project.BuiltInContent("Texts").find("VersionInfo,"), std::string::npos);
    // Only $gold is a name in the palette; the price $5 must stay as it is.
    EXPECT_EQ(project.BuiltInContent("Word"), "costs $5, not #FFC531");
}

// Six files are faulty in different ways, so the build must go on after the first fault and
// collect the others. Each part begins with the name of its file, and where a line number is
// known, it follows.
TEST(BuildContent, ReportsAllFaultyFiles) {
    SmallProject project;
    project.PutAsset("builtin/A.template", "- A\n  Sprite tint=$pink");
    project.PutAsset("builtin/B.what", "");
    project.PutAsset("builtin/C.svg", "<svg");
    project.PutAsset("builtin/D.wav", "no sound");
    project.PutAsset("builtin/E.material", R"({"values":{"_Color":"#GG0000"}})");
    project.PutAsset("builtin/F.material", "{\n\"values\":");
    const std::string problem = project.BuildError();  // one message for all files
    for (const char* part : {"A.template:2: the palette has no color $pink", "B.what: has an unknown extension",
                             "C.svg: rsvg-convert: ", "D.wav: sox: ", "E.material: This is not a color: #GG0000",
                             "F.material: The JSON is damaged in line 2"})
        EXPECT_NE(problem.find(part), std::string::npos) << problem << " must contain " << part;
}

TEST(BuildContent, ReportsFaultySprite) {
    SmallProject project;
    // The folder becomes one atlas, but the message must name the sprite that is faulty.
    project.PutAsset("builtin/UI.atlas/Bad.svg", "<svg");
    EXPECT_NE(project.BuildError().find("Bad.svg: rsvg-convert: "), std::string::npos) << project.BuildError();
}

TEST(BuildContent, ReportsFaultyTerms) {
    SmallProject project;
    for (const auto& [rows, problem] :
         {std::pair("Short,You need more gems.,\nShort,You need more cash.,\n",
                    "terms.csv:3: Short is already in line 2"),
          std::pair("Short,,Zu wenig Edelsteine\n", "terms.csv:2: the term Short has no text")}) {
        project.PutAsset("texts/terms.csv", std::string("Term,English [en],German [de]\n") + rows);
        EXPECT_NE(project.BuildError().find(problem), std::string::npos) << project.BuildError();
    }
}

TEST(BuildContent, ReportsWhatANewItemLacks) {
    std::vector<TableProblem> problems;
    const TableTexts tables = ReadTableSources("assets/tables", "https://127.0.0.1:28443", problems);
    // Only these two bundles exist, and their templates are bare. So the shotgun lacks its whole
    // bundle, while the others lack only parts of theirs.
    const Bundles bundles = {{"crossbow", {{"crossbow", "template", {}}}}, {"buggy", {{"buggy", "template", {}}}}};
    const Terms terms{{{"Term", "English [en]"}}};
    std::string missingNames;
    // The line break after each message makes the searches below exact: without it,
    // crossbow^crossbow would also be found in the message about crossbow^crossbow3rd.
    for (const MissingName& name : MissingNames(tables, bundles, {}, {}, terms)) missingNames += name.text + "\n";
    EXPECT_NE(missingNames.find("there is no term Name_1000000\n"), missingNames.npos);
    EXPECT_NE(missingNames.find("there is no bundle shotgun\n"), missingNames.npos);
    EXPECT_NE(missingNames.find("there is no VehicleObject in template buggy^buggy\n"), missingNames.npos);
    EXPECT_EQ(missingNames.find("there is no sprite shotgun\n"), missingNames.npos)
        << "the sprite must not be missing, since it is drawn from the model";
    EXPECT_NE(missingNames.find("there is no sprite crossbow\n"), missingNames.npos);
    EXPECT_NE(missingNames.find("there is no template crossbow^crossbow3rd\n"), missingNames.npos);
    EXPECT_EQ(missingNames.find("there is no template crossbow^crossbow\n"), missingNames.npos);
}

TEST(BuildContent, RefusesATargetFolderWithOtherFiles) {
    // Two of these names resemble those of built files, such as the folder `download`, so a
    // similar name must not be enough to accept the target.
    for (const char* name : {"letters/mother.txt", "downloads/letter.txt", "settings.json.bak"}) {
        SmallProject project;
        WriteIfChanged(project.Root() / "content" / name, AsBytes("Dear son"));
        EXPECT_NE(project.BuildError().find("is not a content folder"), std::string::npos) << name;
        // The single file is still there, and the refused build has added nothing.
        EXPECT_EQ(project.Files().size(), 1u) << name;
    }
}

TEST(BuildContent, KeepsHiddenFoldersInTheTargetFolder) {
    SmallProject project;
    const Path repository = project.Root() / "content/.git";
    WriteIfChanged(repository / "HEAD", AsBytes("ref: refs/heads/main"));
    // This folder is empty, so it also shows that the build doesn't remove empty folders inside
    // hidden ones.
    fs::create_directories(repository / "refs/tags");
    project.Build();
    EXPECT_TRUE(fs::exists(repository / "HEAD"));
    EXPECT_TRUE(fs::exists(repository / "refs/tags"));
}

TEST(BuildContent, PacksSpritesIntoOneTexture) {
    SmallProject project;
    project.PutAsset("builtin/UI.atlas/Dot.svg", SmallProject::DOT_SVG);
    // The same picture under another name must get its own place in the texture, which the number
    // of pixels below confirms.
    project.PutAsset("builtin/UI.atlas/Other.svg", SmallProject::DOT_SVG);
    project.Build();
    const std::string atlas = project.BuiltInContent("UI", "template");
    EXPECT_NE(atlas.find("name=\"Dot\""), std::string::npos) << atlas;
    EXPECT_NE(atlas.find("size=(8, 8), border=(1, 2, 3, 4)"), std::string::npos) << atlas;
    const std::string png = project.BuiltInContent("UI", "texture");
    const Picture picture = Picture::Decode(AsBytes(png));
    int goldPixels = 0;
    for (int y = 0; y < picture.Height(); ++y)
        for (int x = 0; x < picture.Width(); ++x)
            goldPixels += picture.At(x, y)[0] == 0xFF && picture.At(x, y)[2] == 0x31;
    // Each sprite keeps its size of 8 by 8 in the template but covers 16 by 16 pixels of the
    // texture, so two of them make 512 gold pixels.
    EXPECT_EQ(goldPixels, 2 * 16 * 16);
}
