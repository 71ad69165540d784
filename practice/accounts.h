// Creates, finds and saves the players' accounts. All of them are in memory.
#pragma once
#include <map>
#include <optional>
#include <set>

#include "practice/account.h"
#include "practice/account_store.h"

namespace Practice {

class Accounts {
public:
    explicit Accounts(const Path& file);  // throws DataError
    ~Accounts();                          // writes all changes

    Account& Create(const std::string& country);
    // Returns null for unknown PIDs. Changes to the account are written by Transaction::Commit, or without a
    // transaction by the next Update. Changes after that need MarkChanged.
    Account* Find(int64_t pid);
    const Account* Find(int64_t pid) const;
    const std::map<int64_t, Account>& All() const { return m_accountsByPID; }
    int64_t FindPIDByFacebookID(const std::string& facebookID) const;  // 0 if no account is linked to it
    const Account* FindByFacebookID(const std::string& facebookID) const;
    std::vector<Account*> FindWithStakes();  // players who have paid for an unfinished match
    bool HasReceipt(const std::string& id) const { return m_store.HasReceipt(id); }  // true if any account has it

    // Returns a key that opens the account on one more device. If too many keys are unused, removes the oldest of them.
    static std::string AddKey(Account& account);
    static bool HasKey(const Account& account, const std::string& key);
    static void MarkKeyUsed(Account& account, const std::string& key);

    void MarkChanged(const Account& account) { m_changedPIDs.insert(account.PID); }  // Update will write the account
    void Update();  // call each frame: writes changes outside transactions once a second, renews the backup
    void Remove(const std::set<int64_t>& pids);  // no pointer to these accounts may exist

    // Saves one request's changes to accounts in one transaction. Send the results to clients after Commit: then
    // clients don't show changes that are lost if this program is killed. Changes that could not be written are undone.
    class Transaction {
    public:
        explicit Transaction(Accounts& accounts);
        ~Transaction() { End(); }
        Transaction(const Transaction&) = delete;
        Transaction& operator=(const Transaction&) = delete;

        void Include(Account& account);  // call it before the account changes
        [[nodiscard]] bool Commit();     // writes all changes or none

    private:
        friend class Accounts;
        void End();  // undoes changes that are not written
        Accounts& m_accounts;
        std::map<int64_t, std::optional<Account>> m_originals;  // accounts before the transaction; null for new ones
    };

private:
    void Load(int64_t pid);
    void Write(const Account& account) const;
    void WriteChanged();

    AccountStore m_store;
    std::map<int64_t, Account> m_accountsByPID;
    std::set<int64_t> m_changedPIDs;
    int64_t m_lastPID = 0;
    Transaction* m_transaction = nullptr;
    DateTime m_nextWrite;
};

}  // namespace Practice
