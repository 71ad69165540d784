// Accounts survive damaged, emptied and missing files, and are imported from earlier versions.
#include "practice/accounts.h"

#include <gtest/gtest.h>
#include <sqlite3.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <filesystem>
#include <functional>
#include <random>
#include <thread>

#include "core/log.h"
#include "tests/platform/scratch.h"

using namespace Practice;

namespace {

// Loses or damages the files behind Accounts and checks what the next opening brings back.
// FillDatabase leaves 1 gold per account in the backup and 2 in the database, so the gold shows
// which file an account was read from. Many tests then alter the closed file and open Accounts
// again, whose constructor repairs, refuses or imports what it finds, and compare the accounts,
// the kept files and `log`, which collects the log entries. Others cover SQLite's write-ahead log,
// and one replaces SQLite's write call to imitate a kill or a full disk at chosen writes.
class SavedAccounts : public testing::Test {
protected:
    SavedAccounts() {
        OnLog.Set({nullptr, [this](const LogEntry& entry) { log += entry.text + "\n"; }});
    }
    ~SavedAccounts() override { OnLog.Clear(); }

    // Creates accounts that have 1 gold in the backup and 2 gold in the database.
    void FillDatabase(int count) {
        Accounts accounts(file);
        Accounts::Transaction changes(accounts);
        for (int i = 0; i < count; ++i) {
            Account& account = accounts.Create("DE");
            account.gold = 1;
            // Spreads the rows over many pages. For 60 accounts the lengths run from 0 to 59 * 37
            // = 2183, about 65 KB together.
            account.lastName = std::string(size_t(i) * 37 % 3000, 'x');
            pids.push_back(account.PID);
        }
        ASSERT_TRUE(changes.Commit());
        BackUp(accounts);
        // Comes after the backup, so only the database gets this value, at the latest when
        // `accounts` closes at the end of the method.
        for (const int64_t pid : pids) accounts.Find(pid)->gold = 2;
    }
    void BackUp(Accounts& accounts) const {
        // With the old backup gone, the appearance of the file proves that a new one was made. The
        // loop waits up to 1000 * 10 ms = 10 s for it.
        std::filesystem::remove(backup);
        accounts.Update();
        for (int i = 0; i < 1000 && !Files::Exists(backup); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        ASSERT_TRUE(Files::Exists(backup));
    }
    void Damage(size_t at, size_t length) {
        Bytes content = *Files::Read(file);
        // XOR with 0x55 changes every byte it touches, whatever its value. A range that passes the
        // end of the file is cut off there.
        for (size_t i = at; i < std::min(content.size(), at + length); ++i) content[i] ^= 0x55;
        ASSERT_TRUE(Files::Replace(file, content));
    }

    const TemporaryDataFolder scratch;
    const Path file = scratch.folder / "accounts.db", backup = scratch.folder / "accounts.db.backup";
    std::vector<int64_t> pids;
    std::string log;
};

TEST_F(SavedAccounts, AreRestoredWhereverTheFileIsDamaged) {
    FillDatabase(60);
    const Bytes intactContent = *Files::Read(file);
    constexpr size_t PAGE_BYTES = 4096;
    std::mt19937 random(1);
    for (int i = 0; i < 60; ++i) {
        // The first round spoils the whole first page. Afterwards every third round spoils 4096
        // bytes at a random place and the others 1 to 7 bytes: round 13 spoils 1 + 13 % 7 = 7. The
        // fixed seed gives the same random sequence in each run.
        const size_t at = i ? random() % intactContent.size() : 0, length = i % 3 ? 1 + i % 7 : PAGE_BYTES;
        SCOPED_TRACE(std::to_string(length) + " bytes at " + std::to_string(at));
        log = "";
        ASSERT_TRUE(Files::Replace(file, intactContent));
        Damage(at, length);
        Accounts accounts(file);
        int restoredCount = 0;
        for (const int64_t pid : pids) {
            const Account* account = std::as_const(accounts).Find(pid);
            ASSERT_TRUE(account);
            ASSERT_TRUE(account->gold == 2 || account->gold == 1);
            if (account->gold == 2) continue;
            ++restoredCount;
            EXPECT_NE(log.find(std::to_string(pid)), std::string::npos) << log;
        }
        // The second page says where all accounts are. If it is damaged, they all come from the backup.
        const bool isSecondPageDamaged = at < 2 * PAGE_BYTES && at + length > PAGE_BYTES;
        EXPECT_LE(restoredCount, isSecondPageDamaged ? 60 : 20);
    }
}

TEST_F(SavedAccounts, AreRestoredWhenTheDatabaseIsMissingOrEmpty) {
    FillDatabase(3);
    const Bytes intactContent = *Files::Read(file);
    const std::function<void()> dataLosses[] = {
        [&] { std::filesystem::remove(file); },
        [&] { ASSERT_TRUE(Files::Replace(file, {})); },
        [&] { Database(file).Run("DELETE FROM accounts"); },
        [&] {  // as if the server was killed while it put the restored file in place
            std::filesystem::rename(file, scratch.folder / "accounts.db.restored");
            ASSERT_TRUE(Files::Replace(file, AsBytes("damaged")));
        },
    };
    for (const auto& loseData : dataLosses) {
        log = "";
        ASSERT_TRUE(Files::Replace(file, intactContent));
        loseData();
        Accounts accounts(file);
        for (const int64_t pid : pids) ASSERT_TRUE(accounts.Find(pid));
        // The report must appear exactly when the accounts came from the backup and so have 1
        // gold. In the last case the renamed file still holds 2 gold.
        EXPECT_EQ(log.find("3 accounts are as they were") != std::string::npos, accounts.Find(pids[0])->gold == 1)
            << log;
    }
}

TEST_F(SavedAccounts, AreRestoredWhenTheDatabaseIsReplacedByAnOlderOne) {
    FillDatabase(3);
    const Bytes olderContent = *Files::Read(file);
    {
        Accounts accounts(file);
        Accounts::Transaction changes(accounts);
        // This makes the backup newer than `olderContent`, which has 2 gold, so 3 gold can only
        // come from the backup.
        for (const int64_t pid : pids) accounts.Find(pid)->gold = 3;
        ASSERT_TRUE(changes.Commit());
        BackUp(accounts);
    }
    for (const bool isDamaged : {false, true}) {
        ASSERT_TRUE(Files::Replace(file, olderContent));
        if (isDamaged) Damage(0, 4096);
        Accounts accounts(file);
        for (const int64_t pid : pids) EXPECT_EQ(accounts.Find(pid)->gold, 3) << log;
        EXPECT_EQ(Files::Read(file.string() + ".damaged") == olderContent, !isDamaged);
    }
}

TEST_F(SavedAccounts, KeepTheDamagedFileIfTheDatabaseIsLostLater) {
    FillDatabase(3);
    Damage(0, 4096);
    const Bytes damagedContent = *Files::Read(file);
    // Opens, repairs and closes the accounts at once. With parentheses instead of braces this
    // would declare a variable named `file`.
    Accounts{file};
    for (const bool isMissing : {false, true}) {
        const std::string changes = isMissing ? "changes 2" : "changes 1";
        ASSERT_TRUE(isMissing ? std::filesystem::remove(file) : Files::Replace(file, {}));
        // The text differs in each round, so the checks below show that the latest -wal is kept,
        // whereas the first damaged file is not overwritten.
        ASSERT_TRUE(Files::Replace(file.string() + "-wal", AsBytes(changes)));
        Accounts{file};
        EXPECT_EQ(Files::Read(file.string() + ".damaged"), damagedContent);
        EXPECT_EQ(ToText(*Files::Read(file.string() + ".lost-wal")), changes);
    }
}

TEST_F(SavedAccounts, DamageToTheLatestChangesIsLogged) {
    FillDatabase(3);
    const Path crashedFile = scratch.folder / "killed.db", walFile = crashedFile.string() + "-wal";
    Bytes content, walContent;
    {
        Accounts accounts(file);
        for (int gold = 3; gold < 20; ++gold) {
            Accounts::Transaction changes(accounts);
            accounts.Find(pids[0])->gold = gold;
            ASSERT_TRUE(changes.Commit());
        }
        // Both files are read while the accounts are open, because SQLite normally moves the log
        // into the database and deletes it when the last connection closes.
        content = *Files::Read(file);
        walContent = *Files::Read(file.string() + "-wal");
    }
    for (const size_t damagedByte : {walContent.size(), walContent.size() / 2, walContent.size() - 1}) {
        const bool isDamaged = damagedByte < walContent.size();
        log = "";
        Bytes damagedContent = walContent;
        if (isDamaged) damagedContent[damagedByte] ^= 1;
        ASSERT_TRUE(Files::Replace(crashedFile, content) && Files::Replace(walFile, damagedContent));
        const Database database(crashedFile);
        const Value gold = database.Run("SELECT account ->> 'gold' FROM accounts WHERE pid = ?", {pids[0]})[0];
        // SQLite gives each frame of the log a checksum and ignores everything from the first
        // wrong one on. One flipped bit therefore costs at least the last commit, which set 19.
        EXPECT_EQ(gold == Value(19), !isDamaged);
        EXPECT_EQ(log.find("-wal was damaged") != std::string::npos, isDamaged) << log;
    }
}

std::function<bool()> beforeWrite;  // called when SQLite writes to a file; returns false if the disk is full

ssize_t WriteIfDiskHasRoom(int file, const void* data, size_t length, off_t at) {
    const auto hasRoom = std::exchange(beforeWrite, nullptr);  // ignores writes of the callback itself
    const bool isFull = hasRoom && !hasRoom();
    // The copy put back includes any counter that the callback has just raised.
    beforeWrite = hasRoom;
    if (!isFull) return pwrite(file, data, length, at);
    errno = ENOSPC;
    return -1;
}

TEST_F(SavedAccounts, KeepConfirmedChangesWhenKilledDuringAnyWrite) {
    sqlite3_vfs* system = sqlite3_vfs_find(nullptr);
    for (const char* call : {"pwrite", "pwrite64"})
        system->xSetSystemCall(system, call, reinterpret_cast<sqlite3_syscall_ptr>(&WriteIfDiskHasRoom));
    Accounts accounts(file);
    const int64_t pid = accounts.Create("DE").PID;
    int64_t confirmedGold = 0;
    const auto save = [&](size_t nameLength) {
        Accounts::Transaction changes(accounts);
        Account& account = *accounts.Find(pid);
        // Counts from the confirmed value, so a failed save is not counted and the next one tries
        // the same number again.
        account.gold = confirmedGold + 1;
        account.lastName = std::string(nameLength, 'x');
        const bool isSaved = changes.Commit();
        confirmedGold += isSaved;
        return isSaved;
    };
    const auto checkKill = [&] {  // opens copies of the files, as if the server had been killed now
        const Path killedFile = scratch.folder / "killed.db";
        for (const char* ending : {"", "-wal"})
            EXPECT_TRUE(Files::Replace(killedFile.string() + ending, *Files::Read(file.string() + ending)));
        log = "";
        const Value gold = Database(killedFile).Run("SELECT account ->> 'gold' FROM accounts WHERE pid = ?", {pid})[0];
        // May be one more than confirmed, as the commit can already be in the log before Commit
        // returns. With 100 confirmed, 100 or 101 is right, while 99 is a lost change.
        EXPECT_GE(gold.As<int64_t>().value(), confirmedGold);
        EXPECT_EQ(log, "");
        return true;
    };
    for (int i = 0; i < 100; ++i) ASSERT_TRUE(save(10000));  // more changes than the log's maximum
    for (int writesUntilFull = 0; writesUntilFull < 10 && !HasFailure(); ++writesUntilFull) {
        SCOPED_TRACE("full disk after " + std::to_string(writesUntilFull) + " writes");
        beforeWrite = checkKill;
        for (int i = 0; i < 2; ++i) EXPECT_TRUE(save(0));
        // With `writesUntilFull` 2, the writes counted 0 and 1 succeed and each later one fails,
        // so the loop below ends at the first save that needs a third write.
        beforeWrite = [&, writes = 0]() mutable { return writes++ < writesUntilFull; };
        while (save(10000)) {
        }
        beforeWrite = nullptr;
        checkKill();
    }
    // Restores SQLite's own calls for the tests that follow, as the replacement holds for the
    // whole process.
    system->xSetSystemCall(system, nullptr, nullptr);
}

TEST_F(SavedAccounts, AreNotReplacedWhenDamagedWithoutABackup) {
    FillDatabase(30);
    std::filesystem::remove(backup);
    Damage(0, 4096);
    const Bytes damagedContent = *Files::Read(file);
    EXPECT_THROW(Accounts{file}, DataError);
    EXPECT_EQ(Files::Read(file), damagedContent);
}

// A client whose account is lost gets a new one at its next login, but is refused if another player has its PID.
TEST_F(SavedAccounts, NeverReuseThePIDOfALostAccount) {
    FillDatabase(3);
    int64_t lostPID = 0;
    {
        Accounts accounts(file);
        // Created after the backup, so the restored database does not contain it, yet its PID must
        // count as used.
        lostPID = accounts.Create("DE").PID;
    }
    std::filesystem::remove(file);
    EXPECT_EQ(Accounts(file).Find(lostPID), nullptr);
    EXPECT_GT(Accounts(file).Create("DE").PID, lostPID);
}

TEST_F(SavedAccounts, CanBeOpenedByOneServerAtATime) {
    const Accounts accounts(file);
    EXPECT_THROW(Accounts{file}, DataError);
}

TEST_F(SavedAccounts, KeepACopyOfFieldsThatThisVersionDoesNotKnow) {
    FillDatabase(1);
    const auto runSql = [&](const char* statement) { return Database(file).Run(statement); };
    runSql("UPDATE accounts SET account = json_set(account, '$.hats', 5)");
    // Without this the checksum would no longer fit the edited row. It needs a statement of its
    // own, because within one UPDATE the expressions still see the old `account`.
    runSql("UPDATE accounts SET checksum = checksum(pid, account)");
    Accounts(file).Find(pids[0])->gold = 3;
    EXPECT_EQ(Accounts(file).Find(pids[0])->gold, 3);
    EXPECT_EQ(runSql("SELECT account ->> 'hats' FROM older"), Value::List{5});
}

// The folders contain files of the last version with the old format. In "first_second", the server was killed before it
// had written more than a journal. In "running", the files were copied from a running server.
TEST_F(SavedAccounts, AreImportedFromEarlierVersions) {
    struct Case {
        const char* folder;
        std::function<void(const Path& jsonFile)> change;
        std::vector<int64_t> gold;
    };
    const auto rename = [](const Path& jsonFile) { std::filesystem::rename(jsonFile, jsonFile.string() + ".copy"); };
    const Case cases[] = {
        {"first_second", [](const Path&) {}, {300}},
        {"running", [](const Path&) {}, {300, 1000}},
        {"running", rename, {300, 1000}},
        {"running",
         [&](const Path& jsonFile) {
             rename(jsonFile);
             ASSERT_TRUE(Files::Replace(jsonFile, AsBytes("{\"generation\":2,\"acc")));
         },
         {300, 1000}},
    };
    constexpr int64_t FIRST_PID = 265010624;
    for (const Case& test : cases) {
        const Path folder = scratch.folder / "earlier";
        std::filesystem::remove_all(folder);
        std::filesystem::copy(Path("tests/practice/earlier_accounts") / test.folder, folder);
        test.change(folder / "accounts.json");
        // The first start imports the old files, the second must find the same in the new
        // database.
        for (int start = 0; start < 2; ++start) {
            Accounts accounts(folder / "accounts.db");
            for (size_t i = 0; i < test.gold.size(); ++i) {
                ASSERT_TRUE(accounts.Find(FIRST_PID + int64_t(i)));
                EXPECT_EQ(accounts.Find(FIRST_PID + int64_t(i))->gold, test.gold[i]);
            }
            EXPECT_TRUE(Accounts::HasKey(*accounts.Find(FIRST_PID), "cOYKUf1J+N9H+mGVoRT+oD5y"));
            EXPECT_EQ(accounts.HasReceipt("order-1"), test.gold.size() == 2);
            EXPECT_EQ(accounts.FindByFacebookID("300000000000000") != nullptr, test.gold.size() == 2);
        }
        EXPECT_FALSE(Files::Exists(folder / "accounts.json"));
        EXPECT_FALSE(Files::Exists(folder / "accounts.json.copy"));
    }
}

TEST_F(SavedAccounts, AreNotReplacedByNewOnesIfOnlyTheirJournalIsFound) {
    const Path folder = scratch.folder / "earlier";
    std::filesystem::copy("tests/practice/earlier_accounts/running", folder);
    std::filesystem::remove(folder / "accounts.json");
    // The refused start must not spoil the folder: once accounts.json is back, the next one has to
    // succeed.
    EXPECT_THROW(Accounts{folder / "accounts.db"}, DataError);
    std::filesystem::copy("tests/practice/earlier_accounts/running/accounts.json", folder);
    EXPECT_TRUE(Accounts(folder / "accounts.db").Find(265010624)) << "the server must start with the returned file";
}

}  // namespace
