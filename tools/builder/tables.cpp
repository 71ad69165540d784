#include "tools/builder/tables.h"

#include "game/refdata/table_package.h"
#include "io/settings.h"
#include "tools/builder/version.h"

TablePackage MakeTables(const Path& folder, const std::string& server, Cache& cache) {
    if (!std::filesystem::is_directory(folder)) return {};
    std::vector<TableProblem> problems;
    const TableTexts texts = ReadTableSources(folder, server, problems);
    std::string complaint;
    for (const TableProblem& one : problems)
        complaint +=
            (complaint.empty() ? "" : "\n") + std::string(SourceError(folder / one.file, one.line, one.text).what());
    if (!problems.empty()) throw std::runtime_error(complaint);
    std::string all;
    for (const auto& [name, text] : texts) all += name + "\n" + text + "\n";
    const std::string password = Settings::Get<RefdataSettings>("refdata").packagePassword;
    const Resources packed = cache.Get("tables 1", {AsBytes(all), AsBytes(password)}, [&] {
        return Resources{{"table", "text", PackTables(texts)}};
    });
    return {VersionOf(all), packed[0].content};
}
