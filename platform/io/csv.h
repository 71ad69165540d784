// Comma-separated values. Cells in double quotes may contain commas, line breaks and doubled quotes.
#pragma once
#include <string>
#include <string_view>
#include <vector>

struct CsvLine {
    int line = 0;  // number of its first line in the text, from 1
    std::vector<std::string> cells;
};
std::vector<CsvLine> ReadCsv(std::string_view text);  // skips empty lines; throws DataError if a quote isn't closed
