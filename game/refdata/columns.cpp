/*
 * Turns a table row's text into the fields of a row object. FillRow cuts the text at semicolons
 * with TextPieces and pairs each cell with a field purely by position, so the fields of a row
 * class must stand in the order of the table's columns. ParseCell then picks a parser by the
 * field's kind and writes at the field's offset; a failed parse becomes a DataError.
 */
#include "game/refdata/columns.h"

#include <algorithm>
#include <charconv>

#include "core/bytes.h"
#include "core/datetime.h"
#include "core/text.h"

namespace NORQ::ReferenceTable {

std::string_view TextPieces::Next() {
    const size_t at = m_rest.find(m_separator);
    const std::string_view piece = m_rest.substr(0, at);
    // The last piece has no separator after it: find returns npos and substr takes the whole rest.
    // So "a;" yields "a" and then an empty piece.
    m_isDone = at == m_rest.npos;
    if (!m_isDone) m_rest.remove_prefix(at + m_separator.size());
    return piece;
}

namespace {
template <class T>
bool SetIfParsed(void* field, std::optional<T> value) {
    if (value) *static_cast<T*>(field) = std::move(*value);
    return value.has_value();
}

// Fast path for cells that contain only digits, as nearly all do.
std::optional<int32_t> ParseInteger(std::string_view cell) {
    int32_t value = 0;
    const char* end = cell.data() + cell.size();
    const auto result = std::from_chars(cell.data(), end, value);
    // An empty cell also leaves ptr at end, so the error code must be tested too.
    return result.ptr == end && result.ec == std::errc() ? std::optional(value) : Parse<int32_t>(cell);
}

bool ParseCell(const Type& type, void* field, std::string_view cell) {
    switch (type.kind) {
        case ETypeKind::Integer: return SetIfParsed(field, ParseInteger(cell));
        case ETypeKind::Float: return SetIfParsed(field, ParseFloat(cell));
        case ETypeKind::DateTime: return SetIfParsed(field, Parse<DateTime>(cell));
        case ETypeKind::Text: static_cast<std::string*>(field)->assign(cell); return true;
        // Kinds without a case are written as an optional string, so a field of another type needs
        // its own case.
        default: static_cast<std::optional<std::string>*>(field)->emplace(cell); return true;
    }
}
}  // namespace

void FillRow(const Type& rowType, void* fields, std::string_view text, std::string_view table, size_t rowNumber) {
    TextPieces cells(text, ";");
    for (const Field& column : rowType.fields) {
        if (!cells) return;
        const std::string_view cell = cells.Next();
        if (!ParseCell(*column.type, static_cast<char*>(fields) + column.offset, cell))
            throw DataError(Format("{0}, row {1}: \"{2}\" does not fit {3}", table, rowNumber, cell, column.name));
    }
}

int32_t IntegerColumn(const Type& rowType, const void* fields, std::string_view column) {
    for (const Field& field : rowType.fields)
        if (field.name == column && field.type->kind == ETypeKind::Integer)
            return *reinterpret_cast<const int32_t*>(static_cast<const char*>(fields) + field.offset);
    return 0;
}

std::optional<float> ParseFloat(std::string_view text) {
    if (text.find(',') == text.npos) return Parse<float>(text);
    const std::string number = Trim(text);
    const size_t end = std::min(number.find_first_of(".eE"), number.size());
    const size_t firstComma = number.find(',');
    std::string digits;
    // Each comma must be a multiple of 4 characters before the end of the whole part: 4 in
    // "1,234.5", but 3 in "12,34", which fails. The test i > end rejects "1.234,567", which the
    // remainders alone would let through.
    for (size_t i = 0; i < number.size(); ++i)
        if (number[i] != ',')
            digits += number[i];
        else if (i > end || (end - i) % 4 != 0 || (i - firstComma) % 4 != 0)
            return std::nullopt;
    return Parse<float>(digits);
}

}  // namespace NORQ::ReferenceTable
