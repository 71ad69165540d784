#include "practice/accounts.h"

#include <algorithm>

#include "core/log.h"
#include "core/text.h"
#include "core/type.h"
#include "io/cipher.h"
#include "io/json.h"

namespace Practice {

static constexpr size_t MAX_KEYS = 8;

// Somewhere at random, or a game that was at another server would be taken for one of this server's players. Bots go by
// low numbers, and are looked up by the lower 32 bits, so those stay high, and positive.
static int64_t FirstPID() {
    std::array<uint32_t, 2> random;
    FillRandom({reinterpret_cast<uint8_t*>(random.data()), sizeof random});
    return int64_t(random[0] >> 12) << 32 | (1000001 + (random[1] >> 2));
}

struct AccountsFile {
    std::vector<Account> accounts;
    FIELDS(accounts)
};

Accounts::Accounts(const Path& file) : m_file(file) {
    const auto content = Files::Read(file);
    if (!content) {
        ReadJournal();
        return;
    }
    const Value saved = ReadJson(ToText(*content));
    if (!saved["accounts"].If<Value::List>()) throw DataError(file.string() + " holds no accounts");
    AccountsFile all;
    if (!VariableOf(all).Set(saved)) {  // another version of this server has written it
        const Path copy = file.string() + ".old";
        if (!Files::ReplacePrivate(copy, *content)) throw DataError(copy.string() + " could not be written");
        Log(ELog::Warning, file.string() + " names what is unknown here; it is kept as " + copy.string());
    }
    for (Account& one : all.accounts) m_all.push_back(std::make_unique<Account>(std::move(one)));
    ReadJournal();
}

// The last line may be cut short.
void Accounts::ReadJournal() {
    const auto content = Files::Read(Journal());
    for (const std::string& line : Split(content ? ToText(*content) : "", "\n")) {
        const Value saved = TryReadJson(line);
        Account one;
        if (!saved || !VariableOf(one).Set(saved) || !one.PID) continue;
        if (Account* known = Find(one.PID))
            *known = std::move(one);
        else
            m_all.push_back(std::make_unique<Account>(std::move(one)));
        Touch();
    }
}

void Accounts::Keep(const Account& account) {
    Touch();
    std::string text = WriteJson(Value(account));
    std::string& kept = m_kept[account.PID];
    if (text == kept) return;
    if (!Files::Append(Journal(), text + "\n")) Log(ELog::Warning, "The journal of accounts can't be written");
    kept = std::move(text);
}

Accounts::~Accounts() { Write(); }

Account& Accounts::Create(const std::string& country) {
    auto account = std::make_unique<Account>();
    account->PID = m_all.empty() ? FirstPID() : m_all.back()->PID + 1;
    account->country = country;
    account->created = DateTime::Steady();
    Touch();
    return *m_all.emplace_back(std::move(account));
}

Account* Accounts::Find(int64_t pid) {
    const auto found = std::ranges::find(m_all, pid, &Account::PID);
    return found == m_all.end() ? nullptr : found->get();
}

// Keys are random and long, so one round is enough.
static std::string HashOf(const Account& account, const std::string& key) {
    return ToBase64(DeriveKey(key, AsBytes("account" + std::to_string(account.PID)), 1, 20));
}

std::string Accounts::AddKey(Account& account) {
    std::array<uint8_t, 18> secret;
    FillRandom(secret);
    const std::string key = ToBase64(secret);
    account.keys.push_back(HashOf(account, key));
    if (account.keys.size() > MAX_KEYS) account.keys.erase(account.keys.begin());
    return key;
}

bool Accounts::Opens(const Account& account, const std::string& key) {
    return std::ranges::find(account.keys, HashOf(account, key)) != account.keys.end();
}

void Accounts::Update() {
    const DateTime now = DateTime::Steady();
    if (!m_isTouched || now < m_nextWrite) return;
    m_nextWrite = now + Span::OfSeconds(1);
    Write();
}

void Accounts::Write() {
    if (!std::exchange(m_isTouched, false)) return;
    Value::List all;
    for (const auto& one : m_all) all.push_back(Value(*one));
    std::string text = WriteJson(Value(Value::Record{{"accounts", Value(std::move(all))}}));
    if (text == m_written) return;
    if (Files::ReplacePrivate(m_file, AsBytes(text))) {
        m_written = std::move(text);
        Files::Delete(Journal());
        m_kept.clear();
    } else
        m_isTouched = true;  // the next second may have more room
}

}  // namespace Practice
