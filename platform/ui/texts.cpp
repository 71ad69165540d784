/*
 * Keeps a table of texts, one row per term and one column per language, and looks terms up in the
 * column of the chosen language. CurrentTable fills it from the built-in asset on first use.
 * ImportCsv parses other texts into a separate table and swaps it in after success, so a failed
 * import leaves the present texts alone. After a change of language or table, the number marks are
 * set first, then the labels, and then subscribers are told, so they find both up to date.
 */
#include "ui/texts.h"

#include <algorithm>
#include <unordered_map>

#include "core/asset.h"
#include "core/log.h"
#include "core/number_marks.h"
#include "device/language.h"
#include "io/csv.h"
#include "io/preferences.h"
#include "ui/text_layout.h"

Event<> Texts::OnLanguageChanged;

namespace {
// Each row of textsByTerm has as many texts as there are languages, in the same order. Lookups
// rely on this and use languageIndex without a check.
struct TextTable {
    std::vector<std::string> languages, languageCodes;
    std::unordered_map<std::string, std::vector<std::string>> textsByTerm;
    size_t languageIndex = 0;
};
TextTable s_table;
bool s_isTableLoaded = false;

constexpr const char* LANGUAGE_KEY = "language";

// -- reading the text table
bool IsUtf8(std::string_view text) {
    for (size_t at = 0; at < text.size();) {
        const size_t from = at;
        // 0xFFFD means that decoding failed, unless the bytes just read are that very character.
        // NextCharacter moves at forward.
        if (NextCharacter(text, at) == 0xFFFD && text.substr(from, at - from) != "\uFFFD") return false;
    }
    return true;
}

// Reads a column's head such as "German [de]": the language's name and, if given, its code.
void AddLanguage(TextTable& table, const std::string& cell) {
    size_t bracket = cell.rfind('[');
    bool hasCode = bracket != cell.npos && Trim(cell).back() == ']';
    table.languages.push_back(Trim(hasCode ? cell.substr(0, bracket) : cell));
    std::string code = hasCode ? Trim(cell.substr(bracket + 1)) : "";
    // For "German [de]", the part after the bracket is "de]", and this cuts it to "de".
    if (!code.empty()) code.pop_back();
    // A missing code is stored as "", so both lists keep the same indexes.
    table.languageCodes.push_back(Lower(Trim(code)));
}

// "\-" in the table is a soft hyphen: "Rummel\-armbrust" may be broken there.
std::string WithSoftHyphens(std::string_view text) {
    std::string out;
    // With "a\-b", at is 1: "a" and the soft hyphen are appended, three characters are dropped,
    // and "b" follows after the loop.
    for (size_t at; (at = text.find("\\-")) != text.npos; text.remove_prefix(at + 2))
        out.append(text.substr(0, at)).append("\u00AD");
    return out.append(text);
}

std::string Read(std::string_view text, TextTable& table) try {
    if (text.substr(0, 3) == "\xEF\xBB\xBF") text.remove_prefix(3);
    if (!IsUtf8(text)) return "The texts are not valid UTF-8";
    std::vector<CsvLine> rows = ReadCsv(text);
    // Dropping rows without content also guarantees that cells[0] exists below.
    std::erase_if(rows, [](const CsvLine& row) { return std::ranges::all_of(row.cells, &std::string::empty); });
    std::vector<size_t> columns;  // columns that have a language
    // Column 0 holds the terms. Columns with an empty head are skipped: heads "", "English", "",
    // "German" give columns {1, 3}, so a German text comes from cell 3 but is stored at index 1.
    for (size_t i = 1; !rows.empty() && i < rows[0].cells.size(); ++i) {
        if (Trim(rows[0].cells[i]).empty()) continue;
        AddLanguage(table, rows[0].cells[i]);
        columns.push_back(i);
    }
    if (table.languages.empty()) return "The first row of the texts names no language";
    for (size_t i = 1; i < rows.size(); ++i) {
        std::vector<std::string>& cells = rows[i].cells;
        std::vector<std::string> texts;
        for (size_t column : columns)
            texts.push_back(column < cells.size() ? WithSoftHyphens(cells[column]) : std::string());
        // A later row with the same term replaces the earlier one.
        table.textsByTerm[std::move(cells[0])] = std::move(texts);
    }
    return {};
} catch (const DataError& error) {
    return std::string("The texts: ") + error.what();
}

// Returns the list's size if the text isn't in it.
size_t IndexOf(const std::vector<std::string>& list, const std::string& text) {
    return size_t(std::find(list.begin(), list.end(), text) - list.begin());
}

// A stored choice goes first. If the table lacks it, the first language is used and the device's
// languages aren't asked. Without a stored choice, the first preferred code found in the table
// decides.
size_t ChooseLanguage(const TextTable& table) {
    size_t chosenIndex = IndexOf(table.languages, Preferences::GetText(LANGUAGE_KEY));
    if (chosenIndex < table.languages.size()) return chosenIndex;
    if (Preferences::Has(LANGUAGE_KEY)) return 0;
    for (const std::string& code : PreferredLanguages())
        if (size_t at = IndexOf(table.languageCodes, code); at < table.languageCodes.size()) return at;
    return 0;
}

void ApplyNumberMarks(const TextTable& table) {
    const auto row = table.textsByTerm.find("NumberMarks");
    const std::string marks = row == table.textsByTerm.end() ? "" : row->second[table.languageIndex];
    // The size counts bytes, so both marks must be ASCII: ",." is accepted, but a comma and a
    // no-break space take three bytes and give the default marks.
    numberMarks = marks.size() == 2 ? NumberMarks{marks[0], marks[1]} : NumberMarks();
}

// Empty if the asset is missing. Unreadable texts are logged and give a table without languages,
// which counts as loaded and isn't parsed again at the next lookup.
std::optional<TextTable> BuiltInTable() {
    const Ref<TextAsset> texts = Load<TextAsset>("Texts");
    if (!texts) return {};
    TextTable table;
    if (const std::string error = Read(texts->text, table); !error.empty()) Log(ELog::Error, error);
    return table;
}

// Loads the built-in table when it is first needed.
TextTable& CurrentTable() {
    // If loading leads back here, the nested call gets the present table instead of starting
    // another load.
    static bool s_isLoading = false;
    if (s_isTableLoaded || s_isLoading) return s_table;
    s_isLoading = true;
    if (std::optional<TextTable> builtInTable = BuiltInTable()) {
        s_table = std::move(*builtInTable);
        if (!s_table.languages.empty()) s_table.languageIndex = ChooseLanguage(s_table);
        s_isTableLoaded = true;
        ApplyNumberMarks(s_table);
    }
    s_isLoading = false;
    return s_table;
}

// The server's texts may lack terms for screens of a newer game.
void AddMissingTerms(TextTable& table, const TextTable& from) {
    if (from.languages.empty()) return;
    for (const auto& [term, texts] : from.textsByTerm) {
        const auto [row, isNew] = table.textsByTerm.try_emplace(term);
        if (!isNew) continue;
        for (const std::string& language : table.languages) {
            const size_t column = IndexOf(from.languages, language);
            // A language that the other table lacks gets the text of its first column: with
            // English and German there, a French column receives the English text.
            row->second.push_back(texts[column < texts.size() ? column : 0]);
        }
    }
}

// Works on s_table, so the new table or index must be stored there first.
void NotifyLanguageChanged() {
    ApplyNumberMarks(s_table);
    TranslateLabels();
    Texts::OnLanguageChanged();
}
}  // namespace

std::string Texts::Translate(std::string_view term) {
    TextTable& table = CurrentTable();
    auto at = table.textsByTerm.find(std::string(term));
    return at == table.textsByTerm.end() ? std::string() : at->second[table.languageIndex];
}
std::string Texts::Translate(std::string_view term, std::span<const Value> arguments) {
    return Format(Translate(term), arguments);
}

std::span<const std::string> Texts::Languages() { return CurrentTable().languages; }
// The reference may lead into the shared table, so it doesn't outlast an import. ImportCsv
// therefore copies the name.
const std::string& Texts::Language() {
    static const std::string s_noLanguage;
    TextTable& table = CurrentTable();
    return table.languages.empty() ? s_noLanguage : table.languages[table.languageIndex];
}

bool Texts::SetLanguage(std::string_view language) {
    TextTable& table = CurrentTable();
    size_t at = IndexOf(table.languages, std::string(language));
    if (at == table.languages.size()) return false;
    if (at == table.languageIndex) return true;
    table.languageIndex = at;
    Preferences::Set(LANGUAGE_KEY, table.languages[at]);
    NotifyLanguageChanged();
    return true;
}

std::string Texts::ImportCsv(std::string_view utf8) {
    TextTable table;
    std::string error = Read(utf8, table), oldLanguage = Language();
    if (!error.empty()) return error;
    size_t column = IndexOf(table.languages, oldLanguage);
    // The old table may have lacked the language that the player had chosen.
    const bool choosesAgain = oldLanguage.empty() || Preferences::Has(LANGUAGE_KEY);
    // Without a stored choice, the language in use is kept by its name, because its column may
    // have moved.
    table.languageIndex = choosesAgain ? ChooseLanguage(table) : column < table.languages.size() ? column : 0;
    // The asset is read again, because s_table may hold an earlier import.
    if (const std::optional<TextTable> builtInTable = BuiltInTable()) AddMissingTerms(table, *builtInTable);
    s_table = std::move(table);
    s_isTableLoaded = true;
    NotifyLanguageChanged();
    return {};
}
