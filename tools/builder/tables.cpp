/*
 * Reads and checks the reference tables of one folder, then packs them into an archive with a
 * version. ReadTables works in two stages, so CheckTables sees only tables that were read without
 * a problem. MakePackage joins all names and texts into one string, which is both part of the
 * cache key and the source of the version.
 */
#include "tools/builder/tables.h"

#include "game/refdata/table_check.h"
#include "game/refdata/table_package.h"
#include "io/settings.h"
#include "tools/builder/version.h"

namespace Content {

static void ThrowAnyProblems(const Path& folder, const std::vector<TableProblem>& problems) {
    std::string message;
    for (const TableProblem& problem : problems) {
        const Path file = folder / problem.file;
        const SourceError error =
            problem.line > 0 ? SourceError(file, problem.line, problem.text) : SourceError(file, problem.text);
        message += (message.empty() ? "" : "\n") + std::string(error.what());
    }
    if (!message.empty()) throw std::runtime_error(message);
}

TableTexts ReadTables(const Path& folder, const std::string& server) {
    if (!std::filesystem::is_directory(folder)) return {};
    std::vector<TableProblem> problems;
    TableTexts texts = ReadTableSources(folder, server, problems);
    ThrowAnyProblems(folder, problems);
    ThrowAnyProblems(folder, CheckTables(texts));
    return texts;
}

TablePackage MakePackage(const TableTexts& texts, Cache& cache) {
    std::string allTexts;
    for (const auto& [name, text] : texts) allTexts += name + "\n" + text + "\n";
    const std::string password = Settings::Get<RefdataSettings>("refdata").packagePassword;
    const Resources packedTables = cache.Get("tables 1", {AsBytes(allTexts), AsBytes(password)}, [&] {
        return Resources{{"table", "text", PackTables(texts)}};
    });
    // Hashes the plain texts and not the archive, so packing the same tables again leaves the
    // version as it is.
    return {VersionOf(allTexts), packedTables[0].content};
}

}  // namespace Content
