/*
 * Turns the texts of a package into rows and puts them into the store's tables. The overloads for
 * bytes and for a file extract the texts and pass them to the last Load. This finds a function for
 * each table's name, which parses the text with ReadRows and hands the rows to the table's
 * RegistRef function, and so to ReplaceTable.
 */
#include "game/refdata/reference_manager.h"

#include <unordered_map>

#include "core/type.h"
#include "game/refdata/columns.h"
#include "game/refdata/file_compressor.h"

namespace NORQ::ReferenceTable {
namespace {
// Rows are separated by "##" and counted from 1: `rows.size()` is read after the new row was
// added.
template <class Row>
std::vector<Row> ReadRows(std::string_view table, std::string_view text) {
    const Type& type = TypeOf<Row>();
    std::vector<Row> rows;
    for (TextPieces pieces(text, "##"); pieces;) {
        Row& row = rows.emplace_back();
        FillRow(type, &row, pieces.Next(), table, rows.size());
    }
    return rows;
}
}  // namespace

CReferenceManager::CReferenceManager() = default;
CReferenceManager::~CReferenceManager() = default;

// Fills a separate table first, so a failure leaves the current one unchanged. Swapping and moving
// hand over the vectors' memory without copying the rows, so pointers to earlier rows still hold.
template <class Table>
bool CReferenceManager::ReplaceTable(Table& table, std::vector<typename Table::RowClass> rows) {
    Table newTable;
    if (rows.empty() || !newTable.Fill(std::move(rows))) return false;
    std::swap(table, newTable);
    if (!newTable.empty()) m_replacedTables.push_back(std::make_shared<Table>(std::move(newTable)));
    return true;
}
#define REGIST_(name, key)                                                  \
    bool CReferenceManager::RegistRef##name(std::vector<CRef##name> rows) { \
        return ReplaceTable(m_DicRef##name, std::move(rows));               \
    }
REFERENCE_TABLES(REGIST_, REGIST_)
#undef REGIST_

bool CReferenceManager::Load(Bytes bytesFileData) {
    TableTexts texts;
    if (bytesFileData.empty() || !CFileCompressor::ExtractToDataStrings(std::move(bytesFileData), texts)) return false;
    return Load(texts);
}

bool CReferenceManager::Load(const Path& refsFilePath) {
    TableTexts texts;
    return refsFilePath.extension() == ".refs" && CFileCompressor::ExtractToDataStrings(refsFilePath, texts) &&
           Load(texts);
}

bool CReferenceManager::Load(const TableTexts& texts) {
    using Registrar = bool (*)(CReferenceManager&, std::string_view table, std::string_view text);
#define ENTRY_(name, key)                                                                       \
    {"Ref" #name, [](CReferenceManager& store, std::string_view table, std::string_view text) { \
         return store.RegistRef##name(ReadRows<CRef##name>(table, text));                       \
     }},
    // Shared by all stores, because the map is static; each function therefore gets its store as
    // an argument.
    static const std::unordered_map<std::string_view, Registrar> registrars = {REFERENCE_TABLES(ENTRY_, ENTRY_)};
#undef ENTRY_
    for (const auto& [name, text] : texts) {
        const auto table = registrars.find(name);
        if (table != registrars.end() && !table->second(*this, name, text)) return false;
    }
    return true;
}

}  // namespace NORQ::ReferenceTable
