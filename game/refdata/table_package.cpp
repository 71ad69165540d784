/*
 * Turns a folder of CSV tables into joined texts, and those texts into an encrypted archive.
 * ReadTableSources walks the list from AllTables and gives each table its own SourceReader, which
 * checks header, keys and cells, then joins cells with ";" and rows with "##". Problems go into
 * one shared list and reading goes on, so a single run can report errors from several tables. A
 * text may therefore be partial, and PackTables does not check for that, so the list must be empty
 * before the texts are packed.
 */
#include "game/refdata/table_package.h"

#include <algorithm>
#include <map>

#include "core/text.h"
#include "game/refdata/columns.h"
#include "game/refdata/reference_manager.h"
#include "io/archive.h"
#include "io/csv.h"
#include "io/settings.h"

namespace NORQ::ReferenceTable {
namespace {
struct SourceTable {
    std::string_view name;
    const Type& rowType;
    std::string_view uniqueColumn;  // empty if rows may share a key
};
// REFERENCE_TABLES applies the first macro to tables with a unique key and the second to those
// whose rows may share one. An entry named Arena would become the table "RefArena" with the row
// class CRefArena.
std::vector<SourceTable> AllTables() {
#define UNIQUE_(name, key) {"Ref" #name, TypeOf<CRef##name>(), #key},
#define GROUPED_(name, key) {"Ref" #name, TypeOf<CRef##name>(), ""},
    return {REFERENCE_TABLES(UNIQUE_, GROUPED_)};
#undef UNIQUE_
#undef GROUPED_
}

std::string ReplaceAll(std::string text, std::string_view from, std::string_view to) {
    // Continues after the inserted text, so a replacement that contains `from` is not replaced
    // again. `from` must not be empty, or the search would match forever.
    for (size_t at = 0; (at = text.find(from, at)) != text.npos; at += to.size()) text.replace(at, from.size(), to);
    return text;
}

class SourceReader {
public:
    SourceReader(SourceTable table, std::string_view server, std::vector<TableProblem>& problems)
        : m_table(table), m_file(std::string(table.name) + ".csv"), m_server(server), m_problems(problems) {}

    std::string Read(const Path& folder) {
        const auto content = Files::Read(folder / m_file);
        if (!content) return AddError(0, "is missing"), "";
        std::vector<CsvLine> lines;
        try {
            lines = ReadCsv(ToText(*content));
        } catch (const DataError& error) {
            // `lines` stays empty after this, so the row count check below ends the read.
            AddError(0, error.what());
        }
        if (lines.size() < 2) return AddError(0, "needs at least one row"), "";
        if (!HasRightHeader(lines.front())) return "";
        CheckKeys(lines);
        std::string text;
        for (size_t i = 1; i < lines.size(); ++i) text += (i > 1 ? "##" : "") + RowText(lines[i]);
        return text;
    }

private:
    void AddError(int line, std::string text) { m_problems.push_back({m_file, line, std::move(text)}); }

    bool HasRightHeader(const CsvLine& header) {
        const auto& columns = m_table.rowType.fields;
        // Runs to the longer of both lists, so a missing or surplus column shows up as a mismatch
        // with "". Order counts too, since RowText pairs cells with fields by position.
        for (size_t i = 0; i < std::max(columns.size(), header.cells.size()); ++i) {
            const std::string expectedName = i < columns.size() ? columns[i].name : "";
            const std::string foundName = i < header.cells.size() ? header.cells[i] : "";
            if (expectedName == foundName) continue;
            AddError(header.line, Format("column {0} is \"{1}\" and must be \"{2}\"", i + 1, foundName, expectedName));
            return false;
        }
        return true;
    }

    void CheckKeys(const std::vector<CsvLine>& lines) {
        // For an empty `uniqueColumn` the search ends past the last header cell, and the test in
        // the loop then skips each row of the header's width.
        const auto column = size_t(std::ranges::find(lines[0].cells, m_table.uniqueColumn) - lines[0].cells.begin());
        std::map<std::string, int> keyLines;
        for (const CsvLine& line : lines) {
            if (column >= line.cells.size()) continue;
            const std::string& key = line.cells[column];
            // emplace keeps the first line of a key, so a third copy is also reported against the
            // first.
            if (const auto [known, isNew] = keyLines.emplace(key, line.line); !isNew)
                AddError(line.line, Format("{0} {1} is already in line {2}", m_table.uniqueColumn, key, known->second));
        }
    }

    std::string RowText(const CsvLine& line) {
        const auto& columns = m_table.rowType.fields;
        if (line.cells.size() != columns.size()) {
            AddError(line.line, Format("has {0} cells and needs {1}", line.cells.size(), columns.size()));
            return "";
        }
        std::string text;
        for (size_t i = 0; i < columns.size(); ++i)
            text += (i ? ";" : "") + CellText(line, columns[i], ReplaceAll(line.cells[i], "{server}", m_server));
        return text;
    }

    std::string CellText(const CsvLine& line, const Field& column, const std::string& cell) {
        const ETypeKind kind = column.type->kind;
        // Stays unset if the cell is unfit. Text must not contain a separator, nor end in "#":
        // "a#" before the next "##" would give "a###", where the end of the row is ambiguous.
        std::optional<std::string> validCell;
        if (kind == ETypeKind::Integer || kind == ETypeKind::Float) {
            const bool isNumber = kind == ETypeKind::Integer ? bool(Parse<int32_t>(cell)) : bool(ParseFloat(cell));
            if (isNumber || cell.empty()) validCell = cell.empty() ? "0" : cell;
        } else if (kind == ETypeKind::DateTime) {
            if (const auto at = Parse<DateTime>(cell)) validCell = at->ToText();
        } else if (cell.find(';') == cell.npos && cell.find("##") == cell.npos && !cell.ends_with('#'))
            validCell = cell;
        if (!validCell) AddError(line.line, Format("\"{0}\" does not fit {1}", cell, column.name));
        return validCell.value_or("");
    }

    SourceTable m_table;
    std::string m_file;
    std::string_view m_server;
    std::vector<TableProblem>& m_problems;
};
}  // namespace

TableTexts ReadTableSources(const Path& folder, std::string_view server, std::vector<TableProblem>& problems) {
    TableTexts texts;
    for (const SourceTable& table : AllTables())
        texts.emplace_back(table.name, SourceReader(table, server, problems).Read(folder));
    return texts;
}

Bytes PackTables(const TableTexts& texts) {
    std::vector<ArchiveFile> files;
    for (const auto& [table, text] : texts) files.push_back({table + ".ref", Bytes(text.begin(), text.end())});
    return Archive::Pack(files, Settings::Get<RefdataSettings>("refdata").packagePassword);
}

}  // namespace NORQ::ReferenceTable
