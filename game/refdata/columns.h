// From the cells of a table's text to the fields of its row class, by the class's description.
#pragma once
#include <string_view>

#include "core/type.h"

namespace NORQ::ReferenceTable {

// What stands between separators. Every piece counts, also an empty one: there is always at least one.
class Pieces {
public:
    Pieces(std::string_view text, std::string_view separator) : m_rest(text), m_separator(separator) {}
    explicit operator bool() const { return !m_isDone; }
    std::string_view Next();

private:
    std::string_view m_rest, m_separator;
    bool m_isDone = false;
};

// Columns without a cell keep their values, cells without a column are left out. A cell that does not fit throws
// DataError with its place.
void FillRow(const Type& row, void* fields, std::string_view text, std::string_view table, size_t number);

// How screens show a column that a table names: 0 when there is no integer column of that name.
int32_t IntegerColumn(const Type& row, const void* fields, std::string_view column);
template <class Row>
int32_t IntegerColumn(const Row& row, std::string_view column) {
    return IntegerColumn(TypeOf<Row>(), &row, column);
}

// Numbers of tables and settings: a point before the decimals, whole thousands may be parted by commas.
std::optional<float> ParseFloat(std::string_view text);

}  // namespace NORQ::ReferenceTable
