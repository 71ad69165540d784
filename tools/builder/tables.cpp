#include "tools/builder/tables.h"

#include "game/refdata/table_check.h"
#include "game/refdata/table_package.h"
#include "io/settings.h"
#include "tools/builder/version.h"

namespace Content {

static void ThrowAll(const Path& folder, const std::vector<TableProblem>& problems) {
    std::string all;
    for (const TableProblem& problem : problems)
        all += (all.empty() ? "" : "\n") +
               std::string(SourceError(folder / problem.file, problem.line, problem.text).what());
    if (!all.empty()) throw std::runtime_error(all);
}

TableTexts ReadTables(const Path& folder, const std::string& server) {
    if (!std::filesystem::is_directory(folder)) return {};
    std::vector<TableProblem> problems;
    TableTexts texts = ReadTableSources(folder, server, problems);
    ThrowAll(folder, problems);
    ThrowAll(folder, CheckTables(texts));
    return texts;
}

TablePackage MakePackage(const TableTexts& texts, Cache& cache) {
    std::string all;
    for (const auto& [name, text] : texts) all += name + "\n" + text + "\n";
    const std::string password = Settings::Get<RefdataSettings>("refdata").packagePassword;
    const Resources packed = cache.Get("tables 1", {AsBytes(all), AsBytes(password)}, [&] {
        return Resources{{"table", "text", PackTables(texts)}};
    });
    return {VersionOf(all), packed[0].content};
}

}  // namespace Content
