// Measures a match on a server with one account and with 5,000 accounts: time for each second of the match, the
// longest update, memory, and the time to open the accounts. Also measures requests of a new player and of one who has
// all items.
#include <malloc.h>
#include <sys/wait.h>
#include <unistd.h>

#include "bench/figure.h"
#include "core/text.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/table_package.h"
#include "io/settings.h"
#include "practice/battle/battle_server.h"
#include "practice/lobby/account_rules.h"
#include "practice/lobby/due_dates.h"
#include "practice/lobby/gifts.h"
#include "practice/lobby/goods.h"
#include "practice/lobby/lobby.h"

using namespace Practice;

static constexpr int FRAMES_PER_SECOND = 60, MATCH_SECONDS = 60;

// Needs the tables to be loaded, because the items and the arenas come from DataManager. The
// friends get the thirty PIDs below the account's own, whether or not accounts with these PIDs
// exist.
static void AddProgress(Account& account) {  // all items, and some weeks of matches
    for (const CRefEquipInfo& item : DataManager::DicRefEquipInfo()) GiveEquip(account, item.ID, 3);
    for (const CRefArena& arena : DataManager::DicRefArena()) account.Record(arena.ArenaID).PlayCnt = 20;
    for (int other = 1; other <= 30; ++other)
        account.friends.push_back({.PID = account.PID - other, .FacebookUserID = std::to_string(other)});
}

static void FillDatabase(const Path& file, int accountCount) {
    Accounts accounts(file);
    // One transaction covers all accounts, so they are committed together. If that fails, the
    // process ends with status 1, which MeasureServer sees as the exit status of its child.
    Accounts::Transaction transaction(accounts);
    for (int i = 0; i < accountCount; ++i) {
        Account& account = accounts.Create("DE");
        FillNewAccount(account);
        AddProgress(account);
        account.facebookID = std::to_string(i + 1);
        Refresh(account, DateTime::SteadyNow());
    }
    if (!transaction.Commit()) std::exit(1);
}

static double UsedMegabytes() {
    // Gives freed heap memory back to the system first. Otherwise pages that are no longer in use
    // would still count as resident.
    malloc_trim(0);
    std::FILE* file = std::fopen("/proc/self/statm", "r");
    // The second number in statm is the count of resident pages. With pages of 4,096 bytes, 25,000
    // of them give 102.4 megabytes.
    long totalPages = 0, usedPages = 0;
    if (std::fscanf(file, "%ld %ld", &totalPages, &usedPages) != 2) std::exit(1);
    std::fclose(file);
    return double(usedPages) * double(sysconf(_SC_PAGESIZE)) / 1e6;
}

// Fills a database, opens it as a server would, and runs one match in simulated time as fast as
// the processor allows. The order matters: the memory baseline comes after the filling and before
// the opening, so that the difference at the end covers the accounts, the lobby and the battle.
static void MeasureServer(const Path& folder, int accountCount) {
    const Path file = folder / std::to_string(accountCount) / "accounts.db";
    if (const pid_t child = fork()) {  // fills the database in another process, so that its memory isn't measured
        int exitStatus = 0;
        waitpid(child, &exitStatus, 0);
        if (exitStatus != 0) std::exit(1);
    } else {
        FillDatabase(file, accountCount);
        // _exit skips the exit handlers and doesn't flush the output buffers that the child
        // inherited, so that earlier reports can't be printed twice.
        _exit(0);
    }
    // The temporary Database is closed at the end of this statement, before the baseline is taken
    // and before Accounts opens the same file.
    const auto lastPID = Database(file).Run("SELECT max(pid) FROM accounts")[0].As<int64_t>().value();
    const double oldMegabytes = UsedMegabytes();
    std::unique_ptr<Accounts> accounts;
    const double openSeconds = Bench::Seconds([&] { accounts = std::make_unique<Accounts>(file); });
    Lobby lobby(*accounts);
    BattleServer battles(*accounts);
    DateTime now = DateTime::Of(2026, 6, 1, 12);
    // The clock reads the local variable by reference, so each change of now in the loop takes
    // effect at once. It must be reset before this function returns, as the last line does.
    DateTime::SetClock([&] { return now; });

    Account* player = accounts->Find(lastPID);
    Battle& battle = *battles.Find(battles.OpenRoom({player}, 101, EMatchMode::KillMode));
    battle.Enter(*battle.Find(lastPID), battles.peers.AddLocalClient([](const CMessage&) {}));
    battle.OnReady(*battle.Find(lastPID));
    double longestUpdateSeconds = 0;
    const auto update = [&] {
        lobby.Update();
        battles.Update();
        accounts->Update();
    };
    const double totalSeconds = Bench::Seconds([&] {
        for (int frame = 0; frame < FRAMES_PER_SECOND * MATCH_SECONDS; ++frame) {
            now = After(now, 1.0 / FRAMES_PER_SECOND);
            // There are 60 * 60 = 3,600 updates, each of which moves the clock by a sixtieth of a
            // second first. The inner measurement finds the slowest update, the outer one the sum.
            longestUpdateSeconds = std::max(longestUpdateSeconds, Bench::Seconds(update));
        }
    });
    const std::string suffix = Format(" with {0} accounts", accountCount);
    // The total is divided by the simulated seconds: 0.6 seconds for the whole match would be
    // reported as 10 milliseconds.
    Bench::Report(("milliseconds for a second of a match" + suffix).c_str(), totalSeconds * 1000 / MATCH_SECONDS, 20);
    Bench::Report(("milliseconds of the longest update" + suffix).c_str(), longestUpdateSeconds * 1000, 100);
    Bench::Report(("megabytes" + suffix).c_str(), UsedMegabytes() - oldMegabytes, 50);
    Bench::Report(("milliseconds until the accounts are open" + suffix).c_str(), openSeconds * 1000, 3000);
    DateTime::SetClock({});
}

// Returns the mean processor time of requests of which every second one changes the account.
static double RequestMilliseconds(const Path& file, bool hasProgress) {
    constexpr int REQUESTS = 500, MAX_GIFTS = 200;
    Accounts accounts(file);
    Account& account = accounts.Create("DE");
    FillNewAccount(account);
    if (hasProgress) AddProgress(account);
    // The condition also tests hasProgress, so a new player gets no gifts at all.
    for (int i = 0; hasProgress && i < MAX_GIFTS; ++i) AddGift(account, EGiftType::System, EItemType::Gold, 0, 10);
    Lobby lobby(accounts);
    CPeer& client = lobby.peers.AddLocalClient([](const CMessage&) {});
    const auto send = [&](const auto& request) {
        // The message is built with the key of this client, and Receive is called directly,
        // without a network. The time for building it is part of the measurement.
        lobby.peers.Receive(client, CMessage(request, client.CryptoSharedKey()));
    };
    // The login comes before the clock starts, so it doesn't enter the mean.
    send(CPData_LoginReq{.PID = account.PID, .AccessKey = Accounts::AddKey(account)});
    const double seconds = Bench::Seconds(
        [&] {
            // Values come in pairs: i = 0 and 1 send true, 2 and 3 send false, 4 and 5 send true
            // again. The second request of a pair therefore repeats the value that is already set.
            // The clock counts the processor time of this thread alone, so waiting for the disk
            // isn't included.
            for (int i = 0; i < REQUESTS; ++i)
                send(CPData_UpdateConfigReq{.Configkey = EPlayerConfig::OnPush, .ConfigValue = i / 2 % 2 == 0});
        },
        CLOCK_THREAD_CPUTIME_ID);
    return seconds * 1000 / REQUESTS;
}

int main() {
    Settings::Use("settings/practice.json");
    std::vector<TableProblem> problems;
    const Bytes tables = PackTables(ReadTableSources("assets/tables", "https://127.0.0.1", problems));
    if (!DataManager::Instance().Load([&] { return tables; })) return 1;
    // The process ID in the name keeps runs at the same time out of each other's databases.
    const Path folder = std::filesystem::temp_directory_path() / ("accounts-" + std::to_string(getpid()));
    Bench::Report("milliseconds for a request of a new player", RequestMilliseconds(folder / "new.db", false), 0.5);
    Bench::Report("milliseconds for a request of a player with all items",
                  RequestMilliseconds(folder / "experienced.db", true), 1.5);
    for (const int count : {1, 5000}) MeasureServer(folder, count);
    // By now the Accounts objects are gone, as they were local to the functions above, so no
    // database in the folder is still open in this process.
    std::filesystem::remove_all(folder);
    return Bench::s_exitCode;
}
