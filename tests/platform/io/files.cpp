/*
 * Checks that files, preferences and credentials survive a full disk, a killed program and damaged
 * content. Tests that write files first create a TemporaryDataFolder, which keeps them away from
 * real data. FullDisk stands in an inner block, so the checks after it can write again. A further
 * call of DataFolders::Use plays the part of a restart: what is read after it must come from the
 * disk.
 */
#include "io/files.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include "io/preferences.h"
#include "tests/platform/full_disk.h"
#include "tests/platform/scratch.h"

TEST(Files, KeepOldContentWhenTheDiskIsFull) {
    const TemporaryDataFolder scratch;
    // The folders deep and down do not exist yet; Replace has to create them.
    const Path file = scratch.folder / "deep/down/record";
    ASSERT_TRUE(Files::Replace(file, AsBytes("old")));
    {
        const FullDisk fullDisk(1000);
        EXPECT_FALSE(Files::Replace(file, Bytes(5000, 1)));
        // With 3 bytes in the file and a limit of 1000, 997 bytes of the new text would still fit.
        // The check below demands that no such part remains.
        EXPECT_FALSE(Files::Append(file, std::string(5000, 'x')));
    }
    EXPECT_EQ(ToText(*Files::Read(file)), "old");
    EXPECT_EQ(Files::List(file.parent_path()).size(), 1u);  // no temporary file is left
    ASSERT_TRUE(Files::Replace(file, Bytes(5000, 1)));
    EXPECT_EQ(Files::Read(file), Bytes(5000, 1));
}

// A temporary file's name contains the process id. In a container that is often the same at each start, so files of a
// killed program may have the names that the next start needs.
TEST(Files, AreReplacedDespiteLeftoversOfAKilledProgram) {
    const TemporaryDataFolder scratch;
    const Path savedFolder = DataFolders::Get().saved, file = savedFolder / "record";
    ASSERT_TRUE(Files::Replace(file, AsBytes("old")));
    const std::string id = std::to_string(getpid());
    // Takes the numbers 0 to 999 under this process's id, so Replace meets names that are already
    // in use.
    for (int i = 0; i < 1000; ++i)
        std::filesystem::copy_file(file, file.string() + "." + id + "-" + std::to_string(i) + ".part");
    EXPECT_TRUE(Files::Replace(file, AsBytes("new")));
    EXPECT_EQ(ToText(*Files::Read(file)), "new");
    EXPECT_TRUE(DataFolders::Lock());
    // None of the 1000 leftovers may remain once the file has been replaced and the folder locked.
    EXPECT_EQ(Files::List(savedFolder), (std::vector{savedFolder / "lock", file}));
}

TEST(Files, DeleteFolderStaysInsideTheProgramsFolders) {
    const TemporaryDataFolder scratch;
    const Path other = scratch.folder / "other";
    ASSERT_TRUE(Files::Replace(other / "precious", AsBytes("1")));
    ASSERT_TRUE(Files::Replace(DataFolders::Get().cache / "a/b", AsBytes("1")));
    // A link within the cache that leads out of it, for the third refusal below.
    std::filesystem::create_directory_symlink(other, DataFolders::Get().cache / "link");

    EXPECT_FALSE(Files::DeleteFolder(other));
    // This path begins with the cache folder but leads out of it, so comparing the beginnings of
    // paths is not enough.
    EXPECT_FALSE(Files::DeleteFolder(DataFolders::Get().cache / "../other"));
    EXPECT_FALSE(Files::DeleteFolder(DataFolders::Get().cache / "link/deeper"));
    EXPECT_FALSE(Files::DeleteFolder(""));
    // Removes the link along with the cache but must not follow it: the file in the other folder
    // is checked below.
    EXPECT_TRUE(Files::DeleteFolder(DataFolders::Get().cache));
    EXPECT_FALSE(std::filesystem::exists(DataFolders::Get().cache));
    EXPECT_TRUE(Files::Exists(other / "precious"));
}

TEST(Files, IsSafeNameRejectsPathsAndControlCharacters) {
    for (const char* name : {"a", "...", "Battle 1.ref", "김"}) EXPECT_TRUE(Files::IsSafeName(name)) << name;
    for (const char* bad : {"", ".", "..", "../x", "a/b", "a\\b", "a\nb"}) EXPECT_FALSE(Files::IsSafeName(bad)) << bad;
    EXPECT_FALSE(Files::IsSafeName(std::string(201, 'a')));
    // The length is given because a plain C string would end at the null byte and pass as "a".
    EXPECT_FALSE(Files::IsSafeName(std::string_view("a\0b", 3)));
    // A path may have slashes between names. One at the start or end would leave an empty name,
    // and each name has to be acceptable by itself.
    for (const char* path : {"a", "a/b/c.ab"}) EXPECT_TRUE(Files::IsSafePath(path)) << path;
    for (const char* path : {"", "/a", "a/", "a/../b", "a/b\\c"}) EXPECT_FALSE(Files::IsSafePath(path)) << path;
}

TEST(DataFolder, CanBeLockedByOneProgramOnly) {
    const TemporaryDataFolder scratch;
    EXPECT_TRUE(DataFolders::Lock());
    EXPECT_FALSE(DataFolders::Lock());  // opens the lock file again, as another program would
}

TEST(Preferences, SurviveARestart) {
    const TemporaryDataFolder scratch;
    const auto restart = [&] { DataFolders::Use(scratch.folder / "content", scratch.folder); };
    Preferences::Set("volume", 7);
    Preferences::Set("name", "김 \"x\"\n");
    Preferences::Set("gone", 1);
    // The later of two values for one name must win after the restart.
    Preferences::Set("volume", 8);
    Preferences::Delete("gone");
    restart();
    EXPECT_EQ(Preferences::GetInt("volume"), 8);
    EXPECT_EQ(Preferences::GetText("name"), "김 \"x\"\n");
    EXPECT_FALSE(Preferences::Has("gone"));
    EXPECT_EQ(Preferences::GetInt("name", 5), 5);  // the saved value is a text
    // A number is not converted to text either; the default is returned instead.
    EXPECT_EQ(Preferences::GetText("volume", "none"), "none");
    Preferences::DeleteAll();
    restart();
    EXPECT_FALSE(Preferences::Has("volume"));
}

TEST(Preferences, LoseOnlyAHalfWrittenLine) {
    const TemporaryDataFolder scratch;
    const Path file = scratch.folder / "saved/preferences";
    // Each line is one entry. The last one breaks off without a line end, as if the program had
    // been killed while writing.
    ASSERT_TRUE(Files::Replace(file, AsBytes("[\"a\",1]\n[\"b\",2]\n[\"a\",")));
    EXPECT_EQ(Preferences::GetInt("a"), 1);
    // The new entry must not be joined to the broken line, or it would be lost with it.
    Preferences::Set("c", 3);
    DataFolders::Use(scratch.folder, scratch.folder);
    // 1 + 2 + 3: the broken line does not affect the earlier value of a, and both b and c are
    // found.
    EXPECT_EQ(Preferences::GetInt("a") + Preferences::GetInt("b") + Preferences::GetInt("c"), 6);
}

TEST(Preferences, AreSavedByTheNextChangeIfTheDiskWasFull) {
    const TemporaryDataFolder scratch;
    Preferences::Set("a", 1);
    {
        const FullDisk fullDisk(20);
        // The entry needs more than 100 bytes and the limit is 20, so it exists only in memory for
        // now. The next Set has to write it as well.
        Preferences::Set("b", std::string(100, 'b'));
        EXPECT_TRUE(Preferences::Has("b"));
    }
    Preferences::Set("c", 3);
    DataFolders::Use(scratch.folder, scratch.folder);
    EXPECT_EQ(Preferences::GetInt("a"), 1);
    EXPECT_EQ(Preferences::GetText("b").size(), 100u);
    EXPECT_EQ(Preferences::GetInt("c"), 3);
}

TEST(Credentials, AreReadableByTheUserOnly) {
    const TemporaryDataFolder scratch;
    EXPECT_FALSE(Credentials::Get("key"));
    ASSERT_TRUE(Credentials::Set("key", "secret"));
    ASSERT_TRUE(Credentials::Set("other", ""));
    EXPECT_EQ(Credentials::Get("key"), "secret");
    // An empty text is a value, unlike the missing result for an unknown name above.
    EXPECT_EQ(Credentials::Get("other"), "");
    const auto permissions = std::filesystem::status(scratch.folder / "saved/credentials").permissions();
    // Mode 0600 lets only the owner read and write. The mask drops special bits outside the usual
    // nine.
    EXPECT_EQ(permissions & std::filesystem::perms::all, std::filesystem::perms(0600));
    Credentials::Delete("key");
    EXPECT_FALSE(Credentials::Get("key"));
}

TEST(Credentials, SurviveADamagedFile) {
    const TemporaryDataFolder scratch;
    const Path file = scratch.folder / "saved/credentials";
    ASSERT_TRUE(Credentials::Set({{"key", "secret"}, {"other", "1"}}));
    const std::string text = ToText(*Files::Read(file));
    std::string changedText = text;
    changedText[text.find("secret")] = 'S';
    // An empty file, one cut off after 10 characters, and one with a single changed letter. The
    // last is still well formed, so parsing alone would not reveal the damage.
    for (const std::string& damagedText : {std::string(), text.substr(0, 10), changedText}) {
        ASSERT_TRUE(Files::Replace(file, AsBytes(damagedText)));
        EXPECT_EQ(Credentials::Get("key"), "secret");
        // The value now has to come from the main file, which the Get above must have repaired
        // from the copy.
        ASSERT_TRUE(Files::Delete(file.string() + ".copy"));
        EXPECT_EQ(Credentials::Get("key"), "secret") << "the file must be restored";
        // Also writes a new copy, which the next round needs.
        EXPECT_TRUE(Credentials::Set("other", damagedText));
        EXPECT_EQ(Credentials::Get("key"), "secret");
    }
    ASSERT_TRUE(Files::Delete(file));
    // Set must start from the copy when the main file is missing; otherwise it would save only the
    // new value and lose the key.
    EXPECT_TRUE(Credentials::Set("other", "2"));
    EXPECT_EQ(Credentials::Get("key"), "secret");
    Credentials::Delete("key");
    ASSERT_TRUE(Files::Replace(file, AsBytes("")));
    EXPECT_FALSE(Credentials::Get("key")) << "the copy must not contain it either";
}

TEST(Credentials, CanBeSavedAgainWhenBothCopiesWereDamaged) {
    const TemporaryDataFolder scratch;
    const Path file = scratch.folder / "saved/credentials";
    ASSERT_TRUE(Credentials::Set("key", "secret"));
    for (const char* ending : {"", ".copy"}) ASSERT_TRUE(Files::Replace(file.string() + ending, AsBytes("{\"key\":")));
    EXPECT_FALSE(Credentials::Get("key"));
    // With both files unreadable, saving starts anew, but the damaged content is kept under
    // another name.
    EXPECT_TRUE(Credentials::Set("key", "new"));
    EXPECT_EQ(Credentials::Get("key"), "new");
    EXPECT_EQ(ToText(*Files::Read(file.string() + ".damaged")), "{\"key\":");
}

TEST(Credentials, AreNotReplacedWhileTheyCantBeOpened) {
    const TemporaryDataFolder scratch;
    const Path file = scratch.folder / "saved/credentials", movedFile = scratch.folder / "aside";
    ASSERT_TRUE(Credentials::Set("key", "secret"));
    {
        // With a limit of one byte no useful write can succeed, so Set can only return true if it
        // has nothing to write.
        const FullDisk fullDisk(1);
        EXPECT_TRUE(Credentials::Set("key", "secret"));  // the value is already saved
        EXPECT_FALSE(Credentials::Set("key", "other"));
    }
    std::filesystem::rename(file, movedFile);
    std::filesystem::create_directory(file);  // can't be read, like a file on a broken disk
    // Without this the secret could still be read from the copy.
    ASSERT_TRUE(Files::Replace(file.string() + ".copy", AsBytes("")));
    EXPECT_FALSE(Credentials::Get("key"));
    // A file that exists but can't be read may be readable again later, so neither Set nor Delete
    // may replace it. A missing or damaged file is treated differently.
    EXPECT_FALSE(Credentials::Set("key", "new"));
    Credentials::Delete("key");
    ASSERT_TRUE(std::filesystem::is_directory(file));
    std::filesystem::remove(file);
    std::filesystem::rename(movedFile, file);
    EXPECT_EQ(Credentials::Get("key"), "secret");
}
