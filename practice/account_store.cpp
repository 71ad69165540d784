#include "practice/account_store.h"

#include <sys/stat.h>

#include <fstream>

#include "core/log.h"
#include "core/text.h"
#include "core/type.h"
#include "io/json.h"

namespace Practice {

static constexpr double BACKUP_INTERVAL_SECONDS = 3600;
// Must exceed the number of accounts created between two backups. After a restore, that many PIDs are skipped. If a new
// player got the PID of a lost account, that account's owner could never log in again.
static constexpr int64_t MAX_NEW_ACCOUNTS = 10000;

static constexpr const char* TABLES[] = {
    "CREATE TABLE IF NOT EXISTS accounts (pid INTEGER PRIMARY KEY AUTOINCREMENT, account TEXT, checksum INTEGER, "
    "facebookID TEXT, isStaked INTEGER)",
    "CREATE INDEX IF NOT EXISTS linked ON accounts (facebookID) WHERE facebookID <> ''",
    "CREATE INDEX IF NOT EXISTS staked ON accounts (pid) WHERE isStaked",
    "CREATE TABLE IF NOT EXISTS receipts (receipt TEXT PRIMARY KEY, checksum INTEGER) WITHOUT ROWID",
    "CREATE TABLE IF NOT EXISTS older (pid INTEGER PRIMARY KEY, account TEXT)",
    // One row: how often this database has been backed up. A backup contains the number that was valid when it began.
    "CREATE TABLE IF NOT EXISTS backups (id INTEGER PRIMARY KEY, count INTEGER, checksum INTEGER)",
};

static void CreateMissingTables(const Database& database) {
    for (const char* table : TABLES) database.Run(table);
}

static bool IsEmpty(const Path& file) {  // also true if it is missing
    std::error_code failure;
    const auto size = std::filesystem::file_size(file, failure);
    return failure || !size;
}

static std::vector<int64_t> ToNumbers(const Value::List& values) {
    std::vector<int64_t> numbers;
    for (const Value& value : values) numbers.push_back(value.As<int64_t>().value());
    return numbers;
}

AccountStore::AccountStore(const Path& file) : m_file(file) {
    if (Files::Exists(PathWith(".restored"))) InstallRestored();  // the last restore was not completed
    try {
        // Without this check, SQLite would create an empty database and delete the changes in -wal.
        if (IsEmpty(file) && !(IsEmpty(PathWith("-wal")) && IsEmpty(PathWith(".backup"))))
            throw DamagedDatabase(file.string() + " is missing or empty");
        Open();
        RequireIntact(*m_database);
        if (!LastPID() && Files::Exists(PathWith(".backup")))
            throw DamagedDatabase(file.string() + " has lost its accounts");
        if (IsOlderThanBackup()) throw DamagedDatabase(file.string() + " is older than its backup");
    } catch (const DamagedDatabase& damage) {
        Restore(damage.what());
        Open();
    }
    if (!LastPID()) ImportJson();
}

void AccountStore::Open() {
    m_database = std::make_unique<Database>(m_file);
    CreateMissingTables(*m_database);
}

// -- accounts

std::optional<std::string> AccountStore::Read(int64_t pid) const {
    const Value::List row = m_database->Run("SELECT account FROM accounts WHERE pid = ?", {pid});
    if (row.empty()) return {};
    const auto* account = row[0].GetIf<std::string>();
    if (!account ||
        m_database->Run("SELECT 1 FROM accounts WHERE pid = ? AND checksum = checksum(pid, ?)", {pid, *account})
            .empty())
        throw DamagedDatabase("Account " + std::to_string(pid) + " in " + m_file.string() +
                              " is damaged. The next start restores it from the backup");
    return *account;
}

std::vector<int64_t> AccountStore::AllPIDs() const { return ToNumbers(m_database->Run("SELECT pid FROM accounts")); }

std::vector<int64_t> AccountStore::FindByFacebookID(const std::string& facebookID) const {
    return ToNumbers(
        m_database->Run("SELECT pid FROM accounts WHERE facebookID = ? AND facebookID <> ''", {facebookID}));
}

std::vector<int64_t> AccountStore::FindWithStakes() const {
    return ToNumbers(m_database->Run("SELECT pid FROM accounts WHERE isStaked"));
}

bool AccountStore::HasReceipt(const std::string& orderID) const {
    return !m_database->Run("SELECT 1 FROM receipts WHERE receipt = ?", {orderID}).empty();
}

int64_t AccountStore::LastPID(const Database& database) {
    const Value::List rows = database.Run(
        "SELECT max(pid, ifnull((SELECT seq FROM sqlite_sequence WHERE name = 'accounts'), 0)) FROM accounts "
        "ORDER BY pid DESC LIMIT 1");
    return rows.empty() ? 0 : ToNumbers(rows)[0];
}

void AccountStore::CopyToOlderTable(int64_t pid) const {
    m_database->Run("INSERT OR REPLACE INTO older SELECT pid, account FROM accounts WHERE pid = ?", {pid});
}

void AccountStore::Write(const Database& database, int64_t pid, const std::string& account) {
    database.Run(
        "INSERT INTO accounts VALUES (?1, ?2, checksum(?1, ?2), ?2 ->> 'facebookID', ?2 ->> 'stakes' <> '[]') "
        "ON CONFLICT DO UPDATE SET (account, checksum, facebookID, isStaked) = "
        "(excluded.account, excluded.checksum, excluded.facebookID, excluded.isStaked) "
        "WHERE account IS NOT excluded.account OR checksum IS NOT excluded.checksum",
        {pid, account});
    database.Run(
        "INSERT OR IGNORE INTO receipts SELECT value, checksum(0, value) FROM json_each(?2, '$.receipts') WHERE ?1",
        {pid, account});
}

// -- damaged databases

// SQLite finds most damage to the file's structure, but none within values: so rows have checksums.
void AccountStore::RequireIntact(const Database& database) {
    for (const char* query : {"SELECT pid FROM accounts WHERE checksum IS NOT checksum(pid, account) LIMIT 1",
                              "SELECT 1 FROM receipts WHERE checksum IS NOT checksum(0, receipt) LIMIT 1",
                              "SELECT 1 FROM backups WHERE checksum IS NOT checksum(count, '')"})
        if (!database.Run(query).empty()) throw DamagedDatabase("A row has a wrong checksum");
    const Value::List state = database.Run("PRAGMA integrity_check(1)");
    if (state != Value::List{"ok"}) throw DamagedDatabase(state.at(0).As<std::string>().value_or("Damaged"));
}

bool AccountStore::IsOlderThanBackup() const {
    const auto countBackups = [](const Database& database) -> std::optional<int64_t> {  // null if damaged
        const Value::List count =
            database.Run("SELECT CASE WHEN checksum = checksum(count, '') THEN count END FROM backups");
        return count.empty() ? 0 : count[0].As<int64_t>();
    };
    if (!Files::Exists(PathWith(".backup"))) return false;
    try {
        const auto count = countBackups(*m_database),
                   backupCount = countBackups(Database(PathWith(".backup"), Database::EFileState::Draft));
        return count && backupCount && *count < *backupCount;
    } catch (const DataError&) {  // one of them is damaged, or an earlier version of this program made the backup
        return false;
    }
}

static std::string ModificationTime(const Path& file) {
    struct stat status {};
    stat(file.c_str(), &status);
    return (DateTime::Of(1970, 1, 1) + TimeSpan::OfSeconds(double(status.st_mtime))).ToLocal().ToText();
}

// Takes the file's first page from the backup. It says where the tables are, so without it no account is readable.
void AccountStore::ReplaceDatabaseHeader() {
    m_database.reset();
    Bytes firstPage = Files::Read(PathWith(".backup")).value_or(Bytes());
    firstPage.resize(4096);
    firstPage[92] ^= 1;  // marks the file's length as unknown
    std::fstream file(m_file, std::ios::in | std::ios::out | std::ios::binary);
    file.write(reinterpret_cast<const char*>(firstPage.data()), std::streamsize(firstPage.size()));
    file.close();
    try {
        Open();
    } catch (const DataError&) {  // Restore will take all accounts from the backup
    }
}

// Replaces the damaged database by its backup, updated with all accounts that are still readable.
void AccountStore::Restore(const std::string& damage) {
    const Path backup = PathWith(".backup"), draft = PathWith(".restored.part");
    if (!Files::Exists(backup))
        throw DataError(damage + ". There is no backup of " + m_file.string() +
                        ". To begin without accounts, move this file and its -wal away");
    m_database.reset();
    const auto copy = [](const Path& from, const Path& to) {
        Files::Delete(to);
        std::error_code failure;
        return std::filesystem::copy_file(from, to, failure);
    };
    const bool isFileLost = IsEmpty(m_file);
    if (!isFileLost) {
        copy(m_file, PathWith(".damaged"));
        copy(PathWith("-wal"), PathWith(".damaged-wal"));
    } else if (!IsEmpty(PathWith("-wal"))) {  // has another name, because SQLite would apply it to .damaged
        copy(PathWith("-wal"), PathWith(".lost-wal"));
    }
    if (!copy(backup, draft)) throw DataError(damage + ". The backup could not be copied to " + draft.string());

    auto newDatabase = std::make_unique<Database>(draft, Database::EFileState::Draft);
    try {
        CreateMissingTables(*newDatabase);
        RequireIntact(*newDatabase);
    } catch (const DamagedDatabase&) {
        throw DataError(damage + ". The backup is damaged, too");
    }

    const auto isReadable = [this] {
        try {
            Open();
            return LastPID() != 0;
        } catch (const DamagedDatabase&) {
            return false;
        }
    };
    if (!IsEmpty(m_file) && !isReadable()) ReplaceDatabaseHeader();
    if (m_database && IsOlderThanBackup()) m_database.reset();  // all of its accounts are newer in the backup
    int64_t staleCount = 0;
    std::string stalePIDs;  // PIDs whose accounts had to be taken from the backup
    bool hasUnreadableAccount = false;
    const auto rescue = [&](int64_t pid) {
        try {
            if (!m_database) throw DamagedDatabase("no accounts");
            const std::optional<std::string> account = Read(pid);
            if (account) Write(*newDatabase, pid, *account);
            return bool(account);
        } catch (const DamagedDatabase&) {
            hasUnreadableAccount = true;
            return false;
        }
    };
    const bool isSaved = newDatabase->Transact([&] {
        for (const int64_t pid : ToNumbers(newDatabase->Run("SELECT pid FROM accounts")))
            if (!rescue(pid)) stalePIDs += (staleCount++ ? ", " : "") + std::to_string(pid);
        hasUnreadableAccount = false;
        const int64_t lastPID = LastPID(*newDatabase);
        for (int64_t pid = lastPID + 1; pid <= lastPID + MAX_NEW_ACCOUNTS; ++pid) rescue(pid);
        newDatabase->Run("UPDATE sqlite_sequence SET seq = seq + ? WHERE name = 'accounts'", {MAX_NEW_ACCOUNTS});
    });
    newDatabase.reset();
    m_database.reset();
    if (!isSaved) throw DataError(damage + ". " + m_file.string() + " could not be restored from its backup");
    Database::Install(draft, PathWith(".restored"));
    InstallRestored();

    std::string lossText = staleCount || hasUnreadableAccount ? "" : "No account has lost anything. ";
    if (staleCount)
        lossText +=
            Format("{0} accounts are as they were at {1}: {2}. ", staleCount, ModificationTime(backup), stalePIDs);
    if (hasUnreadableAccount)
        lossText += "Accounts that were created after " + ModificationTime(backup) + " may be lost. ";
    if (!isFileLost) lossText += "The damaged file is " + PathWith(".damaged").string();
    Log(ELog::Error, damage + ". " + m_file.string() + " has been restored from its backup. " + lossText);
}

// Also deletes -wal, because its changes belong to the damaged file.
void AccountStore::InstallRestored() const {
    if (!Files::Delete(PathWith("-wal"))) throw DataError(m_file.string() + " could not be replaced");
    Database::Install(PathWith(".restored"), m_file);
}

// -- backups

void AccountStore::Update(int64_t lastPID) {
    const DateTime now = DateTime::SteadyNow();
    const bool isDue = now >= m_nextBackup || lastPID - m_lastPIDInBackup > MAX_NEW_ACCOUNTS / 2;
    if (!isDue || m_isBackingUp || !lastPID) return;
    m_nextBackup = now + TimeSpan::OfSeconds(BACKUP_INTERVAL_SECONDS);
    m_lastPIDInBackup = lastPID;
    const bool isCounted = Transact([this] {
        m_database->Run(
            "INSERT INTO backups VALUES (1, 1, checksum(1, '')) "
            "ON CONFLICT DO UPDATE SET count = count + 1, checksum = checksum(count + 1, '')");
    });
    if (!isCounted) return;
    m_isBackingUp = true;
    m_backupThread = std::jthread([this](const std::stop_token& stop) {
        try {
            BackUp(stop);
        } catch (const std::exception& failure) {
            Log(ELog::Error, std::string("The accounts could not be backed up. ") + failure.what());
        }
        m_isBackingUp = false;
    });
}

void AccountStore::BackUp(const std::stop_token& stop) const {
    const Path draft = PathWith(".backup.part");
    for (const char* ending : {"", "-wal", "-journal"})
        Files::Delete(draft.string() + ending);  // left by an unfinished backup
    if (!m_database->CopyTo(draft, stop)) return;
    RequireIntact(Database(draft, Database::EFileState::Draft));  // a damaged database must not replace a good backup
    Database::Install(draft, PathWith(".backup"));
}

// -- the format of earlier versions

// Earlier versions saved all accounts in one file with a copy, and later changes in a journal. The journal's last line
// may be incomplete. Journal lines whose `generation` isn't the file's are outdated.
void AccountStore::ImportJson() const {
    const Path file = Path(m_file).replace_extension("json"), copy = file.string() + ".copy",
               journal = file.string() + ".journal";
    const auto readJson = [](const Path& from) { return TryReadJson(ToText(Files::Read(from).value_or(Bytes()))); };
    Value accounts = readJson(file);
    if (!accounts["accounts"].GetIf<Value::List>()) accounts = readJson(copy);
    const bool isReadable = accounts["accounts"].GetIf<Value::List>();
    if (!isReadable && (Files::Exists(file) || Files::Exists(copy)))
        throw DataError(file.string() + " is damaged, and so is its copy");
    const auto generation = [](const Value& value) { return value["generation"].As<int64_t>().value_or(0); };
    Value::List entries;
    entries.push_back(isReadable ? std::move(accounts) : Value(Value::Record{{"accounts", Value::List()}}));
    for (const std::string& line : Split(ToText(Files::Read(journal).value_or(Bytes())), "\n")) {
        Value entry = TryReadJson(line);
        if (entry["PID"]) entry = Value::Record{{"accounts", Value::List{std::move(entry)}}};  // the oldest format
        if (!entry["accounts"].GetIf<Value::List>()) continue;
        if (generation(entry) == generation(entries[0]))
            entries.push_back(std::move(entry));
        else if (!isReadable)
            throw DataError(file.string() + " is missing, but not its journal. To begin without accounts, move " +
                            journal.string() + " away");
    }
    int64_t count = 0;
    const bool isSaved = Transact([&] {
        for (const Value& entry : entries)
            for (const Value& account : *entry["accounts"].GetIf<Value::List>())
                if (const auto pid = account["PID"].As<int64_t>().value_or(0); pid) {
                    Write(pid, WriteJson(account));
                    ++count;
                }
    });
    if (!isSaved) throw DataError(file.string() + " could not be imported");
    if (!count) return;
    for (const Path& oldFile : {file, journal}) {  // otherwise they would be imported again if the database were lost
        std::error_code failure;
        std::filesystem::rename(oldFile, oldFile.string() + ".old", failure);
    }
    Files::Delete(copy);
    Log(ELog::Debug, "The accounts in " + file.string() + " have been imported. The file is called .old now");
}

}  // namespace Practice
