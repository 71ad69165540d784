// Fills the fields of row classes from the cells of a table's text.
#pragma once
#include <string_view>

#include "core/type.h"

namespace NORQ::ReferenceTable {

// The parts of a text between separators. Empty parts count, so there is always at least one.
class TextPieces {
public:
    TextPieces(std::string_view text, std::string_view separator) : m_rest(text), m_separator(separator) {}
    explicit operator bool() const { return !m_isDone; }
    std::string_view Next();

private:
    std::string_view m_rest, m_separator;
    bool m_isDone = false;
};

// Fields without a cell keep their values, surplus cells are ignored. Throws DataError with table, row and column for a
// cell that does not fit.
void FillRow(const Type& rowType, void* fields, std::string_view text, std::string_view table, size_t rowNumber);

// Returns the value of an integer column, or 0 if there is none with this name.
int32_t IntegerColumn(const Type& rowType, const void* fields, std::string_view column);
template <class Row>
int32_t IntegerColumn(const Row& row, std::string_view column) {
    return IntegerColumn(TypeOf<Row>(), &row, column);
}

// Parses a number of a table or setting, such as "1,234.5".
std::optional<float> ParseFloat(std::string_view text);

}  // namespace NORQ::ReferenceTable
