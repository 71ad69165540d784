// The accounts' database. Each account is a row of JSON with a checksum. The store checks the database at each start
// and restores damaged accounts from a backup, which it renews at each start and each hour. A database that is older
// than its backup is replaced by the backup: to go back to an older one, delete the backup.
//
//     accounts.db            the accounts; with accounts.db-wal, its latest changes
//     accounts.db.backup     a copy of the accounts, complete without a -wal file
//     accounts.db.damaged    the last damaged database that was replaced, kept for recovery by hand
//     accounts.db.lost-wal   the latest changes to a database that was missing or empty, kept likewise
#pragma once
#include <atomic>
#include <memory>
#include <optional>
#include <thread>

#include "practice/database.h"

namespace Practice {

class AccountStore {
public:
    // Throws DataError if another server uses the file, or if it is damaged and can't be restored.
    explicit AccountStore(const Path& file);

    std::optional<std::string> Read(int64_t pid) const;  // the account as JSON; throws DamagedDatabase
    std::vector<int64_t> AllPIDs() const;
    std::vector<int64_t> FindByFacebookID(const std::string& facebookID) const;
    std::vector<int64_t> FindWithStakes() const;              // players who have paid for an unfinished match
    bool HasReceipt(const std::string& orderID) const;        // true if an account has this order ID
    int64_t LastPID() const { return LastPID(*m_database); }  // new accounts get higher PIDs; 0 without accounts
    // Copies the account to the table "older". Call it if the account has fields that this version of the server drops.
    void CopyToOlderTable(int64_t pid) const;

    // Call these only in the function that is passed to Transact.
    void Write(int64_t pid, const std::string& account) const { Write(*m_database, pid, account); }
    void Remove(int64_t pid) const { m_database->Run("DELETE FROM accounts WHERE pid = ?", {pid}); }
    [[nodiscard]] bool Transact(const std::function<void()>& work) const { return m_database->Transact(work); }

    void Update(int64_t lastPID);  // starts a backup when it is due

private:
    static void Write(const Database& database, int64_t pid, const std::string& account);
    static int64_t LastPID(const Database& database);
    static void RequireIntact(const Database& database);  // throws DamagedDatabase
    bool IsOlderThanBackup() const;
    void Open();
    void Restore(const std::string& damage);
    void ReplaceDatabaseHeader();
    void InstallRestored() const;
    void ImportJson() const;
    void BackUp(const std::stop_token& stop) const;
    Path PathWith(const char* ending) const { return m_file.string() + ending; }

    const Path m_file;
    std::unique_ptr<Database> m_database;
    DateTime m_nextBackup;
    int64_t m_lastPIDInBackup = 0;
    std::atomic<bool> m_isBackingUp = false;
    std::jthread m_backupThread;  // the last member, so that it ends before the database is closed
};

}  // namespace Practice
