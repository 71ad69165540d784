// The table of translations, assets/texts/terms.csv.
#pragma once
#include <string>
#include <vector>

#include "tools/builder/problem.h"

namespace Content {

using CsvRow = std::vector<std::string>;
std::vector<CsvRow> ReadRows(const Path& file);  // of a CSV file; throws SourceError
std::string WriteCsv(const std::vector<CsvRow>& rows);

struct Terms {
    std::vector<CsvRow> rows;  // the first one heads the columns: term, English, other languages
    bool Has(const std::string& term) const;
};
// Empty cells get the English text, since the game takes no other language instead. A term that
// stands there twice is an error.
Terms ReadTerms(const Path& file);
std::string TermsWithVersion(const Terms& terms, int version);  // adds the term "VersionInfo"

}  // namespace Content
