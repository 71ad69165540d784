/*
 * Splits CSV text into lines of cells, character by character, where quoted cells may contain
 * commas and line breaks.
 */
#include "io/csv.h"

#include "core/bytes.h"

std::vector<CsvLine> ReadCsv(std::string_view text) {
    std::vector<CsvLine> lines;
    int number = 1;
    for (size_t i = 0; i < text.size();) {
        CsvLine line{number, {""}};
        bool isQuoted = false, isLineEmpty = true;
        for (; i < text.size() && (isQuoted || text[i] != '\n'); ++i) {
            const char c = text[i];
            // A quoted line break continues the record but still counts, so later records keep
            // their true line numbers.
            if (c == '\n') ++number;
            if (c == '"') {
                // A doubled quote inside quotes stands for one: "a""b" in quotes gives a"b.
                if (isQuoted && i + 1 < text.size() && text[i + 1] == '"')
                    line.cells.back() += text[++i];
                else
                    isQuoted = !isQuoted;
            } else if (c == ',' && !isQuoted)
                line.cells.emplace_back();
            else if (c != '\r' || isQuoted)
                line.cells.back() += c;
            // Blank lines, even with a '\r', are left out.
            isLineEmpty = isLineEmpty && c == '\r';
        }
        if (isQuoted) throw DataError("a quote is not closed in line " + std::to_string(line.line));
        if (!isLineEmpty) lines.push_back(std::move(line));
        ++i;
        ++number;
    }
    return lines;
}
