#include "tools/builder/texts.h"

#include <algorithm>
#include <map>

#include "tools/builder/disk.h"

std::vector<CsvRow> ReadCsv(const Path& file) {
    const std::string text = ReadText(file);
    std::vector<CsvRow> rows;
    CsvRow row;
    std::string cell;
    int line = 1, quoteLine = 0;
    bool isQuoted = false, isStarted = false;
    const auto endRow = [&] {
        if (!isStarted) return;
        row.push_back(std::move(cell));
        rows.push_back(std::move(row));
        row.clear();
        cell.clear();
        isStarted = false;
    };
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        line += c == '\n';
        if (isQuoted) {
            if (c != '"')
                cell += c;
            else if (i + 1 < text.size() && text[i + 1] == '"')
                cell += text[++i];
            else
                isQuoted = false;
        } else if (c == '"') {
            isQuoted = isStarted = true;
            quoteLine = line;
        } else if (c == ',') {
            row.push_back(std::move(cell));
            cell.clear();
            isStarted = true;
        } else if (c == '\n') {
            endRow();
        } else if (c != '\r') {
            cell += c;
            isStarted = true;
        }
    }
    if (isQuoted) throw SourceError(file, quoteLine, "a quote is not closed");
    endRow();
    return rows;
}

std::string WriteCsv(const std::vector<CsvRow>& rows) {
    std::string text;
    for (const CsvRow& row : rows) {
        for (std::size_t i = 0; i < row.size(); ++i) {
            if (i) text += ',';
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
    std::map<std::string, std::size_t> places;
    for (CsvRow& row : ReadCsv(file)) {
        if (terms.rows.empty() && (row.size() < 2 || row[0] != "Term"))
            throw SourceError(file, 1, "begins with Term and the languages");
        if (!terms.rows.empty()) {
            if (row.size() > terms.rows[0].size())
                throw SourceError(file, "the term " + row[0] + " has more texts than there are languages");
            if (row[0].empty()) throw SourceError(file, "a text has no term: " + WriteCsv({row}));
            row.resize(terms.rows[0].size());
            for (std::size_t i = 2; i < row.size(); ++i)
                if (row[i].empty()) row[i] = row[1];
        }
        const auto [place, isNew] = places.emplace(row[0], terms.rows.size());
        if (isNew)
            terms.rows.push_back(std::move(row));
        else
            terms.rows[place->second] = std::move(row);
    }
    if (terms.rows.empty()) throw SourceError(file, "is empty");
    return terms;
}

std::string TermsWithVersion(const Terms& terms, int version) {
    std::vector<CsvRow> rows = terms.rows;
    rows.push_back(CsvRow(rows[0].size(), std::to_string(version)));
    rows.back()[0] = "VersionInfo";
    return WriteCsv(rows);
}
