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

// The whole file. A line of its journal looks the same, and names only who has changed.
struct AccountsFile {
    int32_t generation = 0;
    std::vector<Account> accounts;
    FIELDS(generation, accounts)
};

Accounts::Accounts(const Path& file) : m_file(file) {
    const auto read = [](const Bytes& content) { return TryReadJson(ToText(content)); };
    const auto content =
        Files::ReadEither(file, [&](const Bytes& one) { return read(one)["accounts"].If<Value::List>() != nullptr; });
    if (!content && Files::Exists(file)) throw DataError(file.string() + " holds no accounts");
    if (content) {
        const Value saved = read(*content);
        AccountsFile all;
        if (!VariableOf(all).Set(saved)) {  // another version of this server has written it
            const Path copy = file.string() + ".old";
            if (!Files::ReplacePrivate(copy, *content)) throw DataError(copy.string() + " could not be written");
            Log(ELog::Warning, file.string() + " names what is unknown here; it is kept as " + copy.string());
        }
        m_generation = all.generation;
        for (Account& one : all.accounts) m_all.push_back(std::make_unique<Account>(std::move(one)));
    }
    ReadJournal();
}

// The last line may be cut short. Lines of an earlier generation are in the file already: the program ended before it
// could delete them.
void Accounts::ReadJournal() {
    const auto content = Files::Read(Journal());
    for (const std::string& line : Split(content ? ToText(*content) : "", "\n")) {
        Value saved = TryReadJson(line);
        if (!saved) continue;
        if (saved["PID"]) saved = Value::Record{{"accounts", Value::List{saved}}};  // written by an older version
        AccountsFile step;
        if (!VariableOf(step).Set(saved)) Log(ELog::Warning, "The journal of accounts names what is unknown here");
        if (step.generation != m_generation) continue;
        for (Account& one : step.accounts) {
            if (!one.PID) continue;
            if (Account* known = Find(one.PID))
                *known = std::move(one);
            else
                m_all.push_back(std::make_unique<Account>(std::move(one)));
        }
        m_hasJournal = true;
        Touch();
    }
}

Accounts::~Accounts() { Write(); }

Account& Accounts::Create(const std::string& country) {
    auto account = std::make_unique<Account>();
    // Each server numbers from a place of its own: a player who comes from another one is nobody's namesake.
    std::array<uint8_t, 4> random;
    FillRandom(random);
    const int64_t first = FIRST_PLAYER + int64_t(std::bit_cast<uint32_t>(random) % 900000000);
    account->PID = m_all.empty() ? first : m_all.back()->PID + 1;
    account->country = country;
    account->created = DateTime::Steady();
    Touch();
    if (m_step) m_step->m_before[account->PID].reset();
    return *m_all.emplace_back(std::move(account));
}

const Account* Accounts::Find(int64_t pid) const {
    const auto found = std::ranges::find(m_all, pid, &Account::PID);
    return found == m_all.end() ? nullptr : found->get();
}

Account* Accounts::Find(int64_t pid) {
    Account* found = const_cast<Account*>(std::as_const(*this).Find(pid));
    if (found && m_step) m_step->Include(*found);
    return found;
}

bool Accounts::HasReceipt(const std::string& order) const {
    return std::ranges::any_of(m_all, [&](const auto& one) { return std::ranges::count(one->receipts, order) > 0; });
}

// -- steps

Accounts::Step::Step(Accounts& all) : m_accounts(all) { all.m_step = this; }

void Accounts::Step::Include(Account& account) {
    if (!m_before.contains(account.PID)) m_before.emplace(account.PID, account);
}

bool Accounts::Step::Keep() {
    Value::List changed;
    for (const auto& [pid, before] : m_before) {
        Value now(*std::as_const(m_accounts).Find(pid));
        if (!before || now != Value(*before)) changed.push_back(std::move(now));
    }
    if (!changed.empty()) {
        const Value line(Value::Record{{"generation", m_accounts.m_generation}, {"accounts", std::move(changed)}});
        // Begins a line of its own: the last one may have been cut short.
        if (!Files::AppendPrivate(m_accounts.Journal(), "\n" + WriteJson(line) + "\n")) {
            TakeBack();
            return false;
        }
        m_accounts.m_hasJournal = true;
        m_accounts.Touch();
    }
    m_before.clear();
    m_accounts.m_step = nullptr;
    return true;
}

void Accounts::Step::TakeBack() {
    for (auto& [pid, before] : std::exchange(m_before, {})) {
        const auto found = std::ranges::find(m_accounts.m_all, pid, &Account::PID);
        if (before)
            **found = std::move(*before);
        else
            m_accounts.m_all.erase(found);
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

// -- the file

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
    const Value accounts(std::move(all));
    std::string text = WriteJson(accounts);
    if (text == m_written && !m_hasJournal) return;
    const Value file(Value::Record{{"generation", m_generation + 1}, {"accounts", accounts}});
    if (!Files::ReplaceTwice(m_file, AsBytes(WriteJson(file)))) {
        m_isTouched = true;  // the next second may have more room
        return;
    }
    m_written = std::move(text);
    ++m_generation;
    m_hasJournal = false;
    Files::Delete(Journal());
}

}  // namespace Practice
