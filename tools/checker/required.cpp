/*
 * Turns the table of required names into entries, skipping the column names, padding short rows to
 * four cells and keeping each row's line for later error messages.
 */
#include "tools/checker/required.h"

#include "io/csv.h"
#include "tools/builder/problem.h"

std::vector<RequiredName> ReadRequired(const Path& file) {
    std::vector<RequiredName> names;
    const auto content = Files::Read(file);
    if (!content) return names;
    for (CsvLine& line : Content::NameFileInErrors(file, [&] { return ReadCsv(ToText(*content)); })) {
        if (line.cells[0] == "Kind") continue;
        line.cells.resize(4);
        names.push_back({line.cells[0], line.cells[1], line.cells[2], line.cells[3], line.line});
    }
    return names;
}
