// The table of translations, assets/texts/terms.csv.
#pragma once
#include <string>
#include <vector>

#include "tools/builder/problem.h"

namespace Content {

using CsvRow = std::vector<std::string>;
std::vector<CsvRow> ReadRows(const Path& file);  // reads a CSV file; throws SourceError
std::string WriteCsv(const std::vector<CsvRow>& rows);

struct Terms {
    std::vector<CsvRow> rows;  // the first row has the column names: term, English, other languages
    bool Has(const std::string& term) const;
};
// Fills empty cells with the English text, because the game has no fallback language. Throws if a term exists twice.
Terms ReadTerms(const Path& file);
std::string TermsWithVersion(const Terms& terms, int version);  // adds the term "VersionInfo"

}  // namespace Content
