/*
 * Reads CSV files into rows, writes rows back as CSV and enforces the rules of the translation
 * table. ReadTerms returns a rectangular table: its first row names the columns, and each later
 * row has a unique term and a text for each language. Terms::Has and TermsWithVersion rely on that
 * first row being there.
 */
#include "tools/builder/texts.h"

#include <algorithm>
#include <map>

#include "io/csv.h"
#include "tools/builder/disk.h"

namespace Content {

static std::vector<CsvLine> ReadCsvFile(const Path& file) {
    return NameFileInErrors(file, [&] { return ReadCsv(ReadText(file)); });
}

std::vector<CsvRow> ReadRows(const Path& file) {
    std::vector<CsvRow> rows;
    for (CsvLine& line : ReadCsvFile(file)) rows.push_back(std::move(line.cells));
    return rows;
}

std::string WriteCsv(const std::vector<CsvRow>& rows) {
    std::string text;
    for (const CsvRow& row : rows) {
        for (std::size_t i = 0; i < row.size(); ++i) {
            if (i) text += ',';
            // Only cells with a comma, quote or line break need quotes. Quotes inside are doubled,
            // so a"b is written as "a""b".
            if (row[i].find_first_of(",\"\r\n") == std::string::npos) {
                text += row[i];
                continue;
            }
            text += '"';
            for (const char c : row[i]) text += c == '"' ? "\"\"" : std::string(1, c);
            text += '"';
        }
        text += '\n';
    }
    return text;
}

bool Terms::Has(const std::string& term) const {
    return std::any_of(rows.begin() + 1, rows.end(), [&](const CsvRow& row) { return row[0] == term; });
}

Terms ReadTerms(const Path& file) {
    Terms terms;
    std::map<std::string, int> termLines;
    for (auto& [line, row] : ReadCsvFile(file)) {
        if (terms.rows.empty() && (row.size() < 2 || row[0] != "Term"))
            throw SourceError(file, line, "the first row must name Term and the languages");
        if (!terms.rows.empty()) {
            if (row.size() > terms.rows[0].size())
                throw SourceError(file, line, "the term " + row[0] + " has more texts than there are languages");
            if (row[0].empty()) throw SourceError(file, line, "a text has no term: " + WriteCsv({row}));
            // Pads short rows, so that the loop below can fill them. With three languages, the row
            // "ok,Yes" becomes "ok,Yes,Yes,Yes".
            row.resize(terms.rows[0].size());
            if (row[1].empty()) throw SourceError(file, line, "the term " + row[0] + " has no text");
            for (std::size_t i = 2; i < row.size(); ++i)
                if (row[i].empty()) row[i] = row[1];
        }
        // The first row is registered too, so no later term can be called "Term". This must happen
        // before the row is moved away.
        if (const auto [known, isNew] = termLines.emplace(row[0], line); !isNew)
            throw SourceError(file, line, row[0] + " is already in line " + std::to_string(known->second));
        terms.rows.push_back(std::move(row));
    }
    if (terms.rows.empty()) throw SourceError(file, "is empty");
    return terms;
}

std::string TermsWithVersion(const Terms& terms, int version) {
    std::vector<CsvRow> rows = terms.rows;
    // Puts the number in each column, then replaces the first cell by the term. Version 7 with two
    // languages gives "VersionInfo,7,7".
    rows.push_back(CsvRow(rows[0].size(), std::to_string(version)));
    rows.back()[0] = "VersionInfo";
    return WriteCsv(rows);
}

}  // namespace Content
