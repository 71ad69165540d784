// The players' accounts: opened with a key, kept in one file.
#pragma once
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
    void Update();                        // writes changes, at most once a second

private:
    void Write();
    Path m_file;
    std::vector<std::unique_ptr<Account>> m_all;
    std::string m_written;
    bool m_isTouched = false;
    DateTime m_nextWrite;
};

}  // namespace Practice
