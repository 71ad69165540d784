/*
 * Reports each repeat of a term in the table together with the line of its first entry, which
 * emplace keeps; a missing file gives no findings.
 */
#include "tools/checker/terms.h"

#include <map>

#include "io/csv.h"

std::vector<Finding> CheckTerms(const Path& sources) {
    const std::string file = "texts/terms.csv";
    const auto content = Files::Read(sources / file);
    std::vector<Finding> found;
    std::map<std::string, int> lines;
    if (!content) return found;
    for (const CsvLine& one : ReadCsv(ToText(*content)))
        if (const auto [first, isNew] = lines.emplace(one.cells[0], one.line); !isNew)
            found.push_back({true, file, one.line, one.cells[0] + " stands in line " + std::to_string(first->second)});
    return found;
}
