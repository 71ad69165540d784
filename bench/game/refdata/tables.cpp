// Compares loading the tables with unzipping them, and look-ups by key with those in a std::unordered_map.
#include <unordered_map>

#include "bench/figure.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/table_package.h"
#include "io/archive.h"
#include "io/settings.h"

using Bench::BestSeconds, Bench::Report;

// One table package is built in memory and serves both halves of the benchmark. First the times of
// unzipping it and of loading it into the CReferenceManager instance are compared. Then the rows
// are looked up through DataManager and through maps built from the same rows. The maps hold
// pointers to the rows, so they are filled after the last load. A running sum ties each pair of
// look-up loops together and decides the exit code.
int main() {
    Settings::Use("settings/practice.json");
    std::vector<TableProblem> problems;
    const Bytes package = PackTables(ReadTableSources("assets/tables", "https://127.0.0.1", problems));
    const std::string password = Settings::Get<RefdataSettings>("refdata").packagePassword;

    // Each run opens the archive anew and reads every entry, so the time covers the opening as
    // well as the unpacking.
    const double unzipSeconds = BestSeconds(60, [&] {
        const Archive archive = Archive::Open(package, password);
        for (size_t i = 0; i < archive.Names().size(); ++i) (void)archive.Read(i);
    });
    const double loadSeconds = BestSeconds(60, [&] { (void)CReferenceManager::Instance().Load(package); });
    Report("loading the table package / unzipping it", loadSeconds / unzipSeconds, 3);

    std::unordered_map<int32_t, const CRefWeapon*> weaponMap;
    std::vector<int32_t> ids;
    for (const CRefWeapon& row : DataManager::DicRefWeapon()) {
        // The loop variable must stay a reference. With a copy, the map would keep the address of
        // a variable that ends with each pass.
        weaponMap[row.ID] = &row;
        ids.push_back(row.ID);
    }
    constexpr int count = 20000;
    // The map loop adds and the table loop subtracts. A Magazine of 30 adds 20,000 * 30 = 600,000
    // per run and loses the same again. This cancels out only if both loops run equally often, so
    // both pass the same 60 to BestSeconds.
    int64_t sum = 0;
    const double mapSeconds = BestSeconds(60, [&] {
        for (int i = 0; i < count; ++i)
            for (int32_t id : ids) sum += weaponMap.find(id)->second->Magazine;
    });
    const double tableSeconds = BestSeconds(60, [&] {
        for (int i = 0; i < count; ++i)
            for (int32_t id : ids) sum -= DataManager::GetRefWeapon(id)->Magazine;
    });
    if (sum) return 1;  // both loops must find the same rows; if `sum` were unused, the compiler would remove the loops
    Report("finding a table's row / in a std::unordered_map", tableSeconds / mapSeconds, 1);

    std::unordered_map<std::string, const CRefCommonconfig*> settingMap;
    std::vector<std::string> keys;
    for (const CRefCommonconfig& row : DataManager::DicRefCommonconfig()) {
        settingMap[row.ConfigKey] = &row;
        keys.push_back(row.ConfigKey);
    }
    const double textMapSeconds = BestSeconds(60, [&] {
        for (int i = 0; i < count; ++i)
            for (const std::string& key : keys) sum += settingMap.find(key)->second->ConfigKey.size();
    });
    const double textTableSeconds = BestSeconds(60, [&] {
        for (int i = 0; i < count; ++i)
            for (const std::string& key : keys) sum -= DataManager::GetRefCommonconfig(key)->ConfigKey.size();
    });
    Report("finding a setting by its key / in a std::unordered_map", textTableSeconds / textMapSeconds, 1);
    // The sum was 0 before the two text loops. One adds the key lengths and the other subtracts
    // them, so a remainder means that they found different rows.
    return sum ? 1 : Bench::s_exitCode;
}
