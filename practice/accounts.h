// The players' accounts: opened with a key, kept in a database, a row each. Only those that somebody has asked for are
// in memory.
#pragma once
#include <map>
#include <optional>
#include <set>

#include "practice/account.h"
#include "practice/database.h"

namespace Practice {

class Accounts {
public:
    explicit Accounts(const Path& file);  // throws DataError: the file is damaged, or another server's
    ~Accounts();                          // writes what is not written yet

    Account& Create(const std::string& country);
    Account* Find(int64_t pid);  // to be changed: within a running step or, if there is none, a second
    const Account* Find(int64_t pid) const;
    const Account* FindLinked(const std::string& facebookID) const;
    std::vector<Account*> FindStaked();               // who has paid for a match
    bool HasReceipt(const std::string& order) const;  // whoever has shown it

    // A key opens the account on one more device. Those that no device has used yet make room for newer ones.
    static std::string AddKey(Account& account);
    static bool Opens(const Account& account, const std::string& key);
    static void Use(Account& account, const std::string& key);

    void Touch(const Account& account) { m_touched.insert(account.PID); }  // it may have changed without a step
    void Update();                                                         // writes such changes, once a second at most

    // What a request does to accounts, whichever server it came to. It counts once it is written, and only then may
    // anybody be told: that outlives a hard end of this program. What isn't written is taken back.
    class Step {
    public:
        explicit Step(Accounts& all);
        ~Step() { End(); }
        Step(const Step&) = delete;
        Step& operator=(const Step&) = delete;

        void Include(Account& account);  // before it changes
        [[nodiscard]] bool Keep();       // all or none of them

    private:
        friend class Accounts;
        void End();  // takes back what is not kept
        Accounts& m_accounts;
        std::map<int64_t, std::optional<Account>> m_before;  // none: it is new
    };

private:
    void TakeOver(const Path& file);
    void Write(const Value& account) const;
    void WriteTouched();

    const Database m_database;
    mutable std::map<int64_t, Account> m_known;
    std::set<int64_t> m_touched;
    int64_t m_lastPID = 0;
    Step* m_step = nullptr;
    DateTime m_nextWrite;
};

}  // namespace Practice
