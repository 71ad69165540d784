// The players' accounts: opened with a key, kept in one file.
#pragma once
#include <map>
#include <memory>
#include <optional>

#include "io/files.h"
#include "practice/account.h"

namespace Practice {

class Accounts {
public:
    explicit Accounts(const Path& file);  // throws DataError: the file is damaged
    ~Accounts();                          // writes what is not written yet

    Account& Create(const std::string& country);
    Account* Find(int64_t pid);  // to be changed: a running step includes it
    const Account* Find(int64_t pid) const;
    const std::vector<std::unique_ptr<Account>>& All() const { return m_all; }
    bool HasReceipt(const std::string& order) const;  // whoever has shown it

    // A key opens the account on one more device. Those that no device has used yet make room for newer ones.
    static std::string AddKey(Account& account);
    static bool Opens(const Account& account, const std::string& key);
    static void Use(Account& account, const std::string& key);

    void Touch() { m_isTouched = true; }  // something may have changed that nobody was told of
    void Update();                        // writes such changes, at most once a second

    // What a request does to accounts, whichever server it came to. It counts once it is written, and only then may
    // anybody be told: that outlives a hard end of this program. What isn't written is taken back.
    class Step {
    public:
        explicit Step(Accounts& all);
        ~Step() { TakeBack(); }
        Step(const Step&) = delete;
        Step& operator=(const Step&) = delete;

        void Include(Account& account);  // before it changes
        [[nodiscard]] bool Keep();       // all or none of them

    private:
        friend class Accounts;
        void TakeBack();
        Accounts& m_accounts;
        std::map<int64_t, std::optional<Account>> m_before;  // none: it is new
    };

private:
    void Write();
    Path Journal() const { return m_file.string() + ".journal"; }  // a line for each step since the file was written
    void ReadJournal();

    Path m_file;
    std::vector<std::unique_ptr<Account>> m_all;
    Step* m_step = nullptr;
    int32_t m_generation = 0;  // of the file; its journal's lines name it, too
    std::string m_written;
    bool m_isTouched = false, m_hasJournal = false;
    DateTime m_nextWrite;
};

}  // namespace Practice
