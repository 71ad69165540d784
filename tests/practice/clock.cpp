// A server whose clock was wrong for a while: after the correction, nothing stays locked for long.
#include "practice/lobby/account_rules.h"
#include "practice/lobby/due_dates.h"
#include "tests/practice/practice_world.h"

namespace {
using namespace Practice;
using Server = PracticeWorld;

void ForEachDate(Value& value, const std::string& name,
                 const std::function<void(const std::string&, DateTime&)>& visit) {
    if (auto* date = std::get_if<DateTime>(&value.data)) visit(name, *date);
    if (auto* list = std::get_if<Value::List>(&value.data))
        for (Value& element : *list) ForEachDate(element, name, visit);
    if (auto* record = std::get_if<Value::Record>(&value.data))
        for (auto& [field, content] : *record) ForEachDate(content, name + "." + field, visit);
}

// Also finds dates that CorrectDates forgets. If you add a list with dates to Account, give it an element below.
TEST_F(Server, CorrectsAccountDatesInTheFarFuture) {
    constexpr double MAX_DAYS = 30;  // gifts expire after this time
    const DateTime now = DateTime::SteadyNow(), wrongDate = After(now, 1000 * 86400.0);
    Account account;
    FillNewAccount(account);
    account.winChests[0].ChestID = 4;
    account.gifts.resize(1);
    account.friends.resize(1);
    account.socialGifts.resize(1);
    Value json(account);
    ForEachDate(json, "account", [&](const std::string&, DateTime& date) { date = wrongDate; });
    account = json.As<Account>().value();
    CorrectDates(account, now);
    json = Value(account);
    int slotNumber = 0;
    ForEachDate(json, "account", [&](const std::string& name, DateTime& date) {
        const bool isEmptySlot = name == "account.winChests.OpenTime" && ++slotNumber > 1;  // its date is unused
        if (!isEmptySlot) {
            EXPECT_LE(date, After(now, MAX_DAYS * 86400)) << name;
        }
    });
}

TEST_F(Server, AcceptsLoginsEvenIfFirstStartedWithAWrongClock) {
    for (const double days : {30.0, -20000.0}) {
        SCOPED_TRACE(days);
        server.reset();
        ASSERT_TRUE(std::filesystem::remove(data / "certificate.pem"));
        DateTime::SetClock([=, real = DateTime::UtcNow()] { return After(real, days * 86400); });
        Restart();
        DateTime::SetClock({});
        if (days < 0) Restart();  // replaces the certificate, which has expired by the correct clock
        EXPECT_NE(TestClient(server->Port()).Login().PID, 0);
    }
}

}  // namespace
