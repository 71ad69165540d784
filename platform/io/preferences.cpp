/*
 * Stores two kinds of small values in the `saved` folder. Preferences live in memory: the first
 * access reads a file of JSON lines, and a change updates the map before it appends a line, so
 * that the whole file can be rebuilt from the map when an append fails. Credentials aren't kept in
 * memory: each call reads and checks the file again, and a change writes the whole record with a
 * checksum and a backup. Damaged credentials are renamed before a new record is started.
 */
#include "io/preferences.h"

#include <zlib.h>

#include <algorithm>
#include <unordered_map>
#include <variant>

#include "core/log.h"
#include "core/text.h"
#include "io/files.h"
#include "io/inner.h"
#include "io/json.h"

namespace {
// `is_transparent`, together with std::equal_to<> in the map, allows lookups by string_view
// without building a std::string.
struct TextHash {
    using is_transparent = void;
    std::size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};
using PreferenceValue = std::variant<int, std::string>;

// A list of two elements sets a key and a list of one deletes it: ["volume",5] or ["volume"]. JSON
// escapes line breaks inside texts, so an entry can't spread over two lines.
std::string MakeLine(std::string_view key, const PreferenceValue* value) {
    Value::List line{Value(key)};
    if (value) line.push_back(std::visit([](const auto& stored) { return Value(stored); }, *value));
    return WriteJson(Value(std::move(line))) + "\n";
}

// Appends one line for most changes, instead of writing the whole file. The last line for a key counts.
class PreferenceStore {
public:
    PreferenceStore() {
        const auto content = Files::Read(m_file);
        if (!content) return;
        std::string_view unreadText(reinterpret_cast<const char*>(content->data()), content->size());
        std::size_t lineCount = 0;
        for (; !unreadText.empty(); ++lineCount) {
            // The last line may lack its line break. Then find returns npos and both calls of min
            // stop at the end of the text: "x\ny" gives "x", then "y", then nothing.
            const std::size_t end = std::min(unreadText.find('\n'), unreadText.size());
            ReadLine(unreadText.substr(0, end));
            unreadText.remove_prefix(std::min(end + 1, unreadText.size()));
        }
        // A line adds at most one value, so equal counts mean that no line is superfluous. The
        // lines ["a",1], ["a",2], ["b",5] give 3 lines but 2 values, and the file is rewritten
        // with 2. It is also rewritten if the last line break is missing, since the next line
        // would be appended to the unfinished one.
        if (lineCount != m_values.size() || (lineCount && content->back() != '\n')) RewriteFile();
    }

    // Returns null if the key is missing or its value has the other type. The pointer is valid
    // only until the entry changes, so callers copy the value at once.
    template <class T>
    const T* Find(std::string_view key) const {
        const auto found = m_values.find(key);
        return found == m_values.end() ? nullptr : std::get_if<T>(&found->second);
    }
    bool Has(std::string_view key) const { return m_values.contains(key); }
    void Set(std::string_view key, PreferenceValue value) {
        const auto found = m_values.find(key);
        // The comparison includes the type: replacing the number 1 with the text "1" is a change
        // and is written.
        if (found != m_values.end() && found->second == value) return;
        // The line must be built before `value` is moved into the map.
        const std::string line = MakeLine(key, &value);
        // The map changes before Write is called, because Write may save the whole map instead of
        // this line.
        m_values.insert_or_assign(std::string(key), std::move(value));
        Write(line);
    }
    void Delete(std::string_view key) {
        const auto found = m_values.find(key);
        if (found == m_values.end()) return;
        m_values.erase(found);
        Write(MakeLine(key, nullptr));
    }
    void DeleteAll() {
        m_values.clear();
        RewriteFile();
    }

private:
    // Applies one line to the map, so later lines override earlier ones. A line whose second
    // element is neither an integer nor a text is skipped and keeps the earlier value; the count
    // of 1 tells a deletion from such a line.
    void ReadLine(std::string_view line) {
        try {
            const Value entry = ReadJson(line);
            const auto* key = entry[0].GetIf<std::string>();
            if (!key) return;
            if (const auto* number = entry[1].GetIf<std::int64_t>())
                m_values.insert_or_assign(*key, int(*number));
            else if (const auto* text = entry[1].GetIf<std::string>())
                m_values.insert_or_assign(*key, *text);
            else if (entry.Count() == 1)
                m_values.erase(*key);
        } catch (const DataError&) {  // the program ended while writing this line
        }
    }
    // A failed append may leave part of a line in the file. The next change therefore replaces the
    // file, which also saves the change that failed.
    void Write(const std::string& line) {
        if (m_isFileOutdated)
            RewriteFile();
        else
            m_isFileOutdated = !Files::Append(m_file, line);
    }
    // Writes one line for each value, in the map's order, which doesn't matter as each key occurs
    // once. Success also clears the mark left by an earlier failure.
    void RewriteFile() {
        std::string content;
        for (const auto& [key, value] : m_values) content += MakeLine(key, &value);
        m_isFileOutdated = !Files::Replace(m_file, AsBytes(content));
    }

    Path m_file = DataFolders::Get().saved / "preferences";
    std::unordered_map<std::string, PreferenceValue, TextHash, std::equal_to<>> m_values;
    bool m_isFileOutdated = false;  // a change could not be written; the next one writes the whole file
};

// Null until the first access and after ForgetPreferences.
std::unique_ptr<PreferenceStore>& CurrentStore() {
    static std::unique_ptr<PreferenceStore> store;
    return store;
}
PreferenceStore& OpenStore() {
    if (!CurrentStore()) CurrentStore() = std::make_unique<PreferenceStore>();
    return *CurrentStore();
}
}  // namespace

// The next access reads the file again. Changes that only exist in memory are dropped.
void ForgetPreferences() { CurrentStore() = nullptr; }

// A value of the other type counts as missing: after Set(key, "5"), GetInt(key, 1) returns 1.
int Preferences::GetInt(std::string_view key, int fallback) {
    const int* value = OpenStore().Find<int>(key);
    return value ? *value : fallback;
}
std::string Preferences::GetText(std::string_view key, std::string_view fallback) {
    const std::string* value = OpenStore().Find<std::string>(key);
    return value ? *value : std::string(fallback);
}
std::optional<DateTime> Preferences::GetPastTime(std::string_view key) {
    const std::optional<DateTime> time = Parse<DateTime>(GetText(key));
    // A time equal to the current one is still returned.
    return time && *time <= DateTime::LocalNow() ? time : std::nullopt;
}
void Preferences::Set(std::string_view key, int value) { OpenStore().Set(key, value); }
void Preferences::Set(std::string_view key, const std::string& value) { OpenStore().Set(key, value); }
bool Preferences::Has(std::string_view key) { return OpenStore().Has(key); }
void Preferences::Delete(std::string_view key) { OpenStore().Delete(key); }
void Preferences::DeleteAll() { OpenStore().DeleteAll(); }

// -- credentials
static Path CredentialFile() { return DataFolders::Get().saved / "credentials"; }

// CRC-32 as a decimal number, for example "3421780262" for "123456789". It detects damage by
// accident, not deliberate changes.
static std::string Checksum(std::string_view text) {
    return std::to_string(crc32(0, AsBytes(text).data(), uInt(text.size())));
}

// The first line contains the credentials, the second its checksum, which files of earlier versions lack.
static Value ParseCredentials(const Bytes& content) {
    const std::vector<std::string> lines = Split(ToText(content), "\n");
    // A single line is accepted without a checksum. With a second line, the first is parsed only
    // if the checksum matches.
    return lines.size() == 1 || lines[1] == Checksum(lines[0]) ? TryReadJson(lines[0]) : Value();
}

// Returns null if there is no valid file.
static std::optional<Value> ReadCredentials() {
    // Only a record is accepted; other valid JSON, such as a list, counts as damaged.
    // Credentials::Set relies on this when it takes the record out of the value.
    const auto content = Files::ReadFileOrBackup(
        CredentialFile(), [](const Bytes& bytes) { return ParseCredentials(bytes).GetIf<Value::Record>() != nullptr; });
    return content ? std::optional(ParseCredentials(*content)) : std::nullopt;
}
static bool Write(const Value& values) {
    const std::string text = WriteJson(values);
    return Files::ReplaceAndBackUp(CredentialFile(), AsBytes(text + "\n" + Checksum(text)));
}

// Moves damaged credentials away, so that new ones can be saved: otherwise the player would get a new account at every
// start. Returns false if a file can't be opened, since that may be temporary.
static bool MoveDamagedFilesAway() {
    // Both files are checked before the first is renamed, so a file that can't be read leaves both
    // where they are. If neither exists, as on the first start, there is nothing to move and the
    // result is true.
    std::vector<Path> damagedFiles;
    for (const Path& file : {CredentialFile(), BackupPathOf(CredentialFile())}) {
        if (IsMissing(file)) continue;
        if (!Files::Read(file)) return false;
        damagedFiles.push_back(file);
    }
    std::error_code failure;
    for (const Path& file : damagedFiles) {
        // Replaces an older file of that name.
        std::filesystem::rename(file, file.string() + ".damaged", failure);
        if (failure) return false;
        Log(ELog::Error, "Damaged credentials are in " + file.string() + ".damaged now");
    }
    return true;
}

static std::optional<std::string> Find(const Value& credentials, std::string_view key) {
    const auto* value = credentials[key].GetIf<std::string>();
    return value ? std::optional(*value) : std::nullopt;
}

std::optional<std::string> Credentials::Get(std::string_view key) {
    const std::optional<Value> credentials = ReadCredentials();
    return credentials ? Find(*credentials, key) : std::nullopt;
}
bool Credentials::Set(std::initializer_list<std::pair<std::string_view, std::string>> values) {
    std::optional<Value> credentials = ReadCredentials();
    // Starts with an empty record only if no file exists or the damaged ones were moved away.
    // Otherwise nothing is written, and existing files aren't replaced.
    if (!credentials && MoveDamagedFilesAway()) credentials = Value(Value::Record());
    if (!credentials) return false;
    const auto isSaved = [&](const auto& entry) { return Find(*credentials, entry.first) == entry.second; };
    if (std::all_of(values.begin(), values.end(), isSaved)) return true;  // succeeds even on a full disk
    auto& record = std::get<Value::Record>(credentials->data);
    for (const auto& [key, value] : values) {
        // Removes the old entry before adding the new one, so that a key occurs once. If `values`
        // names a key twice, the last value counts.
        std::erase_if(record, [&](const auto& entry) { return entry.first == key; });
        record.emplace_back(key, value);
    }
    return Write(*credentials);
}
// Does nothing if the key is missing. A failed write is only logged, as the caller gets no result.
void Credentials::Delete(std::string_view key) {
    std::optional<Value> credentials = ReadCredentials();
    if (!credentials || !Find(*credentials, key)) return;
    std::erase_if(std::get<Value::Record>(credentials->data), [&](const auto& entry) { return entry.first == key; });
    if (!Write(*credentials)) Log(ELog::Error, "A credential could not be deleted");
}
