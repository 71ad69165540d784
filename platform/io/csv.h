// Comma-separated values: cells may stand in double quotes, and then hold commas, line breaks and doubled quotes.
#pragma once
#include <string>
#include <string_view>
#include <vector>

struct CsvLine {
    int line = 0;  // where it begins, from 1
    std::vector<std::string> cells;
};
std::vector<CsvLine> ReadCsv(std::string_view text);  // leaves out empty lines; throws DataError for an open quote
