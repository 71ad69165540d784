#include "practice/accounts.h"

#include <algorithm>
#include <bit>

#include "core/log.h"
#include "core/text.h"
#include "core/type.h"
#include "io/cipher.h"
#include "io/json.h"

namespace Practice {

static constexpr size_t MAX_NEW_KEYS = 8;

static constexpr const char* TABLES[] = {
    "CREATE TABLE IF NOT EXISTS accounts (pid INTEGER PRIMARY KEY, account TEXT CHECK (json_valid(account)))",
    "CREATE INDEX IF NOT EXISTS linked ON accounts (account ->> 'facebookID')",
    "CREATE INDEX IF NOT EXISTS staked ON accounts (pid) WHERE account ->> 'stakes' <> '[]'",
    "CREATE TABLE IF NOT EXISTS receipts (receipt TEXT PRIMARY KEY) WITHOUT ROWID",
    // Accounts as another version of this server wrote them, when they named what is unknown here.
    "CREATE TABLE IF NOT EXISTS older (pid INTEGER PRIMARY KEY, account TEXT NOT NULL)",
};

Accounts::Accounts(const Path& file) : m_database(file) {
    for (const char* one : TABLES) m_database.Run(one);
    const auto last = [&] { return *m_database.Run("SELECT ifnull(max(pid), 0) FROM accounts")[0].If<int64_t>(); };
    if (!last()) TakeOver(Path(file).replace_extension("json"));
    m_lastPID = last();
}

// Earlier versions kept all accounts in one file, and in a journal whoever had changed since.
void Accounts::TakeOver(const Path& file) {
    const auto read = [](const Bytes& content) { return TryReadJson(ToText(content)); };
    const auto content =
        Files::ReadEither(file, [&](const Bytes& one) { return read(one)["accounts"].If<Value::List>() != nullptr; });
    if (!content && Files::Exists(file)) throw DataError(file.string() + " holds no accounts");
    if (!content) return;
    Value::List steps{read(*content)};
    const auto journal = Files::Read(file.string() + ".journal");
    for (const std::string& line : Split(journal ? ToText(*journal) : "", "\n"))
        if (Value step = TryReadJson(line); step && step["generation"] == steps[0]["generation"])
            steps.push_back(std::move(step));
    const bool isKept = m_database.Keep([&] {
        for (const Value& step : steps)
            for (const Value& account : *step["accounts"].If<Value::List>()) Write(account);
    });
    if (!isKept) throw DataError(file.string() + " could not be taken over");
    std::error_code failure;  // it would count again only if the database were lost
    std::filesystem::rename(file, file.string() + ".old", failure);
    Log(ELog::Debug, file.string() + " was taken over and is called .old now");
}

Accounts::~Accounts() { WriteTouched(); }

Account& Accounts::Create(const std::string& country) {
    if (!m_lastPID) {
        // Each server numbers from a place of its own: a player who comes from another one is nobody's namesake.
        std::array<uint8_t, 4> random;
        FillRandom(random);
        m_lastPID = FIRST_PLAYER + int64_t(std::bit_cast<uint32_t>(random) % 900000000);
    }
    Account& account = m_known[++m_lastPID];
    account.PID = m_lastPID;
    account.country = country;
    account.created = DateTime::Steady();
    Touch(account);
    if (m_step) m_step->m_before[account.PID].reset();
    return account;
}

const Account* Accounts::Find(int64_t pid) const {
    if (const auto known = m_known.find(pid); known != m_known.end()) return &known->second;
    const Value::List row = m_database.Run("SELECT account FROM accounts WHERE pid = ?", {pid});
    if (row.empty()) return nullptr;
    Account account;
    if (!VariableOf(account).Set(ReadJson(*row[0].If<std::string>()))) {
        m_database.Run("INSERT OR REPLACE INTO older SELECT * FROM accounts WHERE pid = ?", {pid});
        Log(ELog::Warning,
            "Account " + std::to_string(pid) + " names what is unknown here; it is kept among the older");
    }
    return &m_known.emplace(pid, std::move(account)).first->second;
}

Account* Accounts::Find(int64_t pid) {
    Account* found = const_cast<Account*>(std::as_const(*this).Find(pid));
    if (found) Touch(*found);
    if (found && m_step) m_step->Include(*found);
    return found;
}

const Account* Accounts::FindLinked(const std::string& facebookID) const {
    if (facebookID.empty()) return nullptr;
    const Value::List pids =
        m_database.Run("SELECT pid FROM accounts WHERE account ->> 'facebookID' = ?", {facebookID});
    return pids.empty() ? nullptr : Find(*pids[0].If<int64_t>());
}

std::vector<Account*> Accounts::FindStaked() {
    std::vector<Account*> all;
    for (const Value& pid : m_database.Run("SELECT pid FROM accounts WHERE account ->> 'stakes' <> '[]'"))
        all.push_back(Find(*pid.If<int64_t>()));
    return all;
}

bool Accounts::HasReceipt(const std::string& order) const {
    return !m_database.Run("SELECT 1 FROM receipts WHERE receipt = ?", {order}).empty();
}

// -- writing

void Accounts::Write(const Value& account) const {
    const Value::List row{account["PID"], WriteJson(account)};
    m_database.Run("INSERT INTO accounts VALUES (?1, ?2) ON CONFLICT DO UPDATE SET account = ?2 WHERE account <> ?2",
                   row);
    m_database.Run("INSERT OR IGNORE INTO receipts SELECT value FROM json_each(?2, '$.receipts')", row);
}

void Accounts::WriteTouched() {
    const bool isKept = m_database.Keep([&] {
        for (const int64_t pid : m_touched) Write(m_known.at(pid));
    });
    if (isKept) m_touched.clear();  // else the next second may have more room
}

void Accounts::Update() {
    const DateTime now = DateTime::Steady();
    if (m_touched.empty() || now < m_nextWrite) return;
    m_nextWrite = now + Span::OfSeconds(1);
    WriteTouched();
}

Accounts::Step::Step(Accounts& all) : m_accounts(all) { all.m_step = this; }

void Accounts::Step::Include(Account& account) {
    m_accounts.Touch(account);
    if (!m_before.contains(account.PID)) m_before.emplace(account.PID, account);
}

bool Accounts::Step::Keep() {
    const bool isKept = m_accounts.m_database.Keep([&] {
        for (const auto& [pid, before] : m_before) m_accounts.Write(m_accounts.m_known.at(pid));
    });
    if (isKept) m_before.clear();
    End();
    return isKept;
}

void Accounts::Step::End() {
    for (auto& [pid, before] : std::exchange(m_before, {})) {
        if (before) {
            m_accounts.m_known.at(pid) = std::move(*before);
        } else {
            m_accounts.m_known.erase(pid);
            m_accounts.m_touched.erase(pid);
        }
    }
    if (m_accounts.m_step == this) m_accounts.m_step = nullptr;
}

// -- keys

// Keys are random and long, so one round is enough.
static std::string HashOf(const Account& account, const std::string& key) {
    return ToBase64(DeriveKey(key, AsBytes("account" + std::to_string(account.PID)), 1, 20));
}

std::string Accounts::AddKey(Account& account) {
    std::array<uint8_t, 18> secret;
    FillRandom(secret);
    const std::string key = ToBase64(secret);
    account.newKeys.push_back(HashOf(account, key));
    if (account.newKeys.size() > MAX_NEW_KEYS) account.newKeys.erase(account.newKeys.begin());
    return key;
}

bool Accounts::Opens(const Account& account, const std::string& key) {
    const std::string hash = HashOf(account, key);
    return std::ranges::count(account.keys, hash) || std::ranges::count(account.newKeys, hash);
}

void Accounts::Use(Account& account, const std::string& key) {
    const std::string hash = HashOf(account, key);
    if (std::erase(account.newKeys, hash)) account.keys.push_back(hash);
}

}  // namespace Practice
