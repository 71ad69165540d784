/*
 * Loads all accounts from the database into a map and works on them there, with the database
 * following by two paths. The Find that returns a changeable account marks it as changed and,
 * while a transaction is set, also keeps a copy of its old state. Commit writes the transaction's
 * accounts at once or puts the old states back; Update writes the marked ones at most once a
 * second. Searches by Facebook ID, stakes or receipt ask the database, so they see only what has
 * been written.
 */
#include "practice/accounts.h"

#include <algorithm>
#include <bit>

#include "core/log.h"
#include "core/text.h"
#include "core/type.h"
#include "io/cipher.h"
#include "io/json.h"

namespace Practice {

static constexpr size_t MAX_NEW_KEYS = 8, MAX_KEYS = 50;

Accounts::Accounts(const Path& file) : m_store(file), m_lastPID(m_store.LastPID()) {
    const bool isLoaded = m_store.Transact([this] {
        for (const int64_t pid : m_store.AllPIDs()) Load(pid);
    });
    if (!isLoaded) throw DataError("The accounts in " + file.string() + " could not be loaded");
}

void Accounts::Load(int64_t pid) {
    // The next write of this account would drop the unknown fields, so its row is copied while it
    // still has them.
    if (VariableOf(m_accountsByPID[pid]).Set(ReadJson(m_store.Read(pid).value()))) return;
    m_store.CopyToOlderTable(pid);
    Log(ELog::Warning, "Account " + std::to_string(pid) +
                           " has fields that this version doesn't know. A copy is in the table \"older\"");
}

Accounts::~Accounts() { WriteChanged(); }

Account& Accounts::Create(const std::string& country) {
    if (!m_lastPID) {
        // Starts at a random number, so that servers issue different PIDs. Five digits are easy to remember: most
        // screens show players without a linked account their PID as their name.
        std::array<uint8_t, 4> randomBytes;
        FillRandom(randomBytes);
        // The remainder is 0 to 79999: 200005 gives 40005, and the increment below makes the first
        // PID FIRST_PLAYER_PID + 40006.
        m_lastPID = FIRST_PLAYER_PID + int64_t(std::bit_cast<uint32_t>(randomBytes) % 80000);
    }
    Account& account = m_accountsByPID[++m_lastPID];
    account.PID = m_lastPID;
    account.country = country;
    account.created = DateTime::SteadyNow();
    MarkChanged(account);
    // An empty original tells End to erase the account instead of restoring it.
    if (m_transaction) m_transaction->m_originals[account.PID].reset();
    return account;
}

const Account* Accounts::Find(int64_t pid) const {
    const auto found = m_accountsByPID.find(pid);
    return found == m_accountsByPID.end() ? nullptr : &found->second;
}

Account* Accounts::Find(int64_t pid) {
    Account* found = const_cast<Account*>(std::as_const(*this).Find(pid));
    if (found) MarkChanged(*found);
    // The copy must be taken before the caller gets the pointer, or it would already contain the
    // caller's changes.
    if (found && m_transaction) m_transaction->Include(*found);
    return found;
}

int64_t Accounts::FindPIDByFacebookID(const std::string& facebookID) const {
    const std::vector<int64_t> pids = m_store.FindByFacebookID(facebookID);
    return pids.empty() ? 0 : pids[0];
}

const Account* Accounts::FindByFacebookID(const std::string& facebookID) const {
    const int64_t pid = FindPIDByFacebookID(facebookID);
    // In this const method Find is the const one, so the account isn't marked as changed.
    return pid ? Find(pid) : nullptr;
}

std::vector<Account*> Accounts::FindWithStakes() {
    std::vector<Account*> accounts;
    for (const int64_t pid : m_store.FindWithStakes()) accounts.push_back(Find(pid));
    return accounts;
}

// -- saving changes

void Accounts::Write(const Account& account) const { m_store.Write(account.PID, WriteJson(Value(account))); }

void Accounts::WriteChanged() {
    const bool isSaved = m_store.Transact([&] {
        // at() throws for a PID without an account, so whoever erases an account must erase its
        // mark too.
        for (const int64_t pid : m_changedPIDs) Write(m_accountsByPID.at(pid));
    });
    if (isSaved) m_changedPIDs.clear();  // otherwise Update tries again after a second
}

void Accounts::Remove(const std::set<int64_t>& pids) {
    const bool isSaved = m_store.Transact([&] {
        for (const int64_t pid : pids) m_store.Remove(pid);
    });
    // If the database keeps the accounts, memory must keep them as well.
    if (!isSaved) return;
    for (const int64_t pid : pids) {
        m_accountsByPID.erase(pid);
        m_changedPIDs.erase(pid);
    }
}

void Accounts::Update() {
    m_store.Update(m_lastPID);
    const DateTime now = DateTime::SteadyNow();
    if (m_changedPIDs.empty() || now < m_nextWrite) return;
    // Set before writing, so that a failed write also waits a second.
    m_nextWrite = now + TimeSpan::OfSeconds(1);
    WriteChanged();
}

Accounts::Transaction::Transaction(Accounts& accounts) : m_accounts(accounts) { accounts.m_transaction = this; }

void Accounts::Transaction::Include(Account& account) {
    m_accounts.MarkChanged(account);
    // Only the first copy counts: a later one would hold a state from the middle of the
    // transaction.
    if (!m_originals.contains(account.PID)) m_originals.emplace(account.PID, account);
}

bool Accounts::Transaction::Commit() {
    const bool isSaved = m_accounts.m_store.Transact([&] {
        for (const auto& [pid, original] : m_originals) m_accounts.Write(m_accounts.m_accountsByPID.at(pid));
    });
    // Without originals, End has nothing to undo.
    if (isSaved) m_originals.clear();
    End();
    return isSaved;
}

void Accounts::Transaction::End() {
    // Takes the map away first, so that the destructor's call after Commit changes nothing.
    for (auto& [pid, original] : std::exchange(m_originals, {})) {
        if (original) {
            // Assigns in place, so pointers to the account stay valid.
            m_accounts.m_accountsByPID.at(pid) = std::move(*original);
        } else {
            m_accounts.m_accountsByPID.erase(pid);
            m_accounts.m_changedPIDs.erase(pid);
        }
    }
    if (m_accounts.m_transaction == this) m_accounts.m_transaction = nullptr;
}

// -- access keys

// Keys are random and long, so one round of hashing is enough.
static std::string HashOf(const Account& account, const std::string& key) {
    // The PID goes into the hash, so the same key has another hash in each account.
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

bool Accounts::HasKey(const Account& account, const std::string& key) {
    const std::string hash = HashOf(account, key);
    return std::ranges::count(account.keys, hash) || std::ranges::count(account.newKeys, hash);
}

void Accounts::MarkKeyUsed(Account& account, const std::string& key) {
    const std::string hash = HashOf(account, key);
    // Only the first use moves the hash; later uses find nothing to erase.
    if (std::erase(account.newKeys, hash)) account.keys.push_back(hash);
    if (account.keys.size() > MAX_KEYS) account.keys.erase(account.keys.begin() + 1);  // keeps the first device's key
}

}  // namespace Practice
