// The players' accounts: opened with a key, kept in one file.
#pragma once
#include <map>
#include <memory>

#include "io/files.h"
#include "practice/account.h"

namespace Practice {

class Accounts {
public:
    explicit Accounts(const Path& file);  // throws DataError: the file is damaged
    ~Accounts();                          // writes what is not written yet

    Account& Create(const std::string& country);
    Account* Find(int64_t pid);
    const std::vector<std::unique_ptr<Account>>& All() const { return m_all; }

    static std::string AddKey(Account& account);  // for one more device
    static bool Opens(const Account& account, const std::string& key);

    void Touch() { m_isTouched = true; }  // something may have changed
    // Before a player is told of it: what he has been told outlives a hard end of this program.
    void Keep(const Account& account);
    void Update();  // writes changes, at most once a second

private:
    void Write();
    Path Journal() const { return m_file.string() + ".journal"; }  // a line an account that has changed since
    void ReadJournal();
    Path m_file;
    std::map<int64_t, std::string> m_kept;  // as the journal has them
    std::vector<std::unique_ptr<Account>> m_all;
    std::string m_written;
    bool m_isTouched = false;
    DateTime m_nextWrite;
};

}  // namespace Practice
