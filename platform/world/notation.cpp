/*
 * Reads values from text into variables, guided by their type descriptions. ReadLines first joins
 * physical lines into logical ones and drops comments. A Notation then moves the position `m_at`
 * through its text: the word functions take characters, and Read chooses by the kind of the type
 * and calls itself for items and fields. ReadAny does the same without a type, going by the first
 * character. Names of assets and objects are resolved by the caller's Finder, and text that does
 * not fit throws ParseError, which can leave a variable partly filled.
 */
#include "world/notation.h"

#include <algorithm>
#include <charconv>
#include <cstring>

#include "core/configured_call.h"
#include "core/text.h"

// -- splitting text into lines
static bool BeginsObject(std::string_view text) {
    // The space after the dash is required, so a negative number such as "-5" at the start of a
    // continued line does not count as an object.
    size_t at = text.find_first_not_of(' ');
    return at != text.npos && text[at] == '-' && at + 1 < text.size() && text[at + 1] == ' ';
}

// True if a name is directly followed by "=": "size.x=2" begins fields, but "size = 2" and "=2" do
// not.
static bool BeginsFields(std::string_view text) {
    size_t at = 0;
    while (at < text.size() &&
           (std::isalnum(static_cast<unsigned char>(text[at])) || text[at] == '_' || text[at] == '.'))
        ++at;
    return at && at < text.size() && text[at] == '=';
}

namespace {
class LineReader {  // joins the lines of a value until all of its brackets are closed
public:
    void Read(std::string_view line) {
        // Blank lines count too, so that the numbers match those in the source text.
        ++m_lineNumber;
        if (m_bracketDepth > 0 && BeginsObject(line)) FinishLine();  // ends a value whose closing bracket is missing
        const size_t first = line.find_first_not_of(' ');
        if (first == line.npos) return;
        if (m_line.text.empty()) {
            // A joined value keeps the number and indent of its first line.
            m_line.number = m_lineNumber;
            m_line.indent = int(first);
        } else {
            // The space keeps the last word of one line apart from the first word of the next.
            m_line.text += ' ';
        }
        // FindComment also updates the bracket depth, which the test below needs. Brackets inside
        // a comment are not counted, because the search ends there.
        m_line.text += line.substr(first, FindComment(line, first) - first);
        if (m_bracketDepth <= 0) FinishLine();
    }
    std::vector<NotationLine> All() {
        // Adds a value whose brackets are still open at the end of the text.
        FinishLine();
        return std::move(m_lines);
    }

private:
    size_t FindComment(std::string_view line, size_t at) {  // index of the comment or the end; counts brackets
        // Quotes are tracked so that "//" and brackets inside them count as text. The state starts
        // anew with each line, so a quoted text cannot continue on the next one.
        for (bool isQuoted = false; at < line.size(); ++at) {
            const char c = line[at];
            if (isQuoted) {
                // Skips the escaped character, so that \" does not end the quote.
                if (c == '\\') ++at;
                isQuoted = c != '"';
                continue;
            }
            isQuoted = c == '"';
            if (line.substr(at).starts_with("//")) return at;
            if (c == '[' || c == '(' || c == '{') ++m_bracketDepth;
            if (c == ']' || c == ')' || c == '}') --m_bracketDepth;
        }
        return line.size();
    }
    void FinishLine() {
        NotationLine line = std::exchange(m_line, {});
        // Resetting the depth keeps a missing or surplus bracket from affecting the lines that
        // follow.
        m_bracketDepth = 0;
        while (!line.text.empty() && line.text.back() == ' ') line.text.pop_back();
        // Lines that held just a comment end here and are not added.
        if (line.text.empty()) return;
        line.isObject = line.text[0] == '-';
        line.hasOnlyFields = BeginsFields(line.text);
        m_lines.push_back(std::move(line));
    }

    std::vector<NotationLine> m_lines;
    NotationLine m_line;
    int m_lineNumber = 0, m_bracketDepth = 0;
};
}  // namespace

std::vector<NotationLine> ReadLines(std::string_view text) {
    LineReader reader;
    while (!text.empty()) {
        // The last line may lack a line break; `end` is then the size of the text, and the second
        // minimum keeps the removal within it.
        const size_t end = std::min(text.find('\n'), text.size());
        std::string_view line = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
        if (line.ends_with('\r')) line.remove_suffix(1);
        reader.Read(line);
    }
    return reader.All();
}

// -- characters and words
char Notation::Peek() {
    while (m_at < m_text.size() && (m_text[m_at] == ' ' || m_text[m_at] == '\t')) ++m_at;
    return CurrentChar();
}
// Blanks before the character are skipped even if the result is false.
bool Notation::Take(char wanted) {
    if (Peek() != wanted) return false;
    ++m_at;
    return true;
}
void Notation::Expect(char wanted) {
    if (Take(wanted)) return;
    std::string found = CurrentChar() ? std::string("\"") + CurrentChar() + "\"" : "the line's end";
    throw ParseError{std::string("\"") + wanted + "\" is missing before " + found};
}

static bool EndsWord(char c) { return c == ' ' || c == '\t' || c == ',' || c == ')' || c == ']' || c == '}'; }

// The word is a view into `m_text`, not a copy. Of the punctuation only commas and closing
// brackets end it, so "a=b" is one word; names before "=" need ReadName.
std::string_view Notation::ReadWord() {
    Peek();
    size_t from = m_at;
    while (m_at < m_text.size() && !EndsWord(m_text[m_at])) ++m_at;
    if (m_at == from) throw ParseError{"a value is missing"};
    return m_text.substr(from, m_at - from);
}

// `at` must be on the opening quote and ends up behind the closing one. \n and \t become a line
// break and a tab; any other escaped character stands for itself, so \" gives a quote.
static std::string ReadQuoted(std::string_view text, size_t& at) {
    std::string out;
    for (++at; at < text.size() && text[at] != '"'; ++at) {
        if (text[at] != '\\' || at + 1 == text.size()) {
            out += text[at];
            continue;
        }
        char c = text[++at];
        out += c == 'n' ? '\n' : c == 't' ? '\t' : c;
    }
    if (at++ >= text.size()) throw ParseError{"a closing quote is missing"};
    return out;
}

std::string Notation::ReadText() { return Peek() == '"' ? ReadQuoted(m_text, m_at) : std::string(ReadWord()); }

std::string Notation::ReadName() {
    if (Peek() == '"') return ReadQuoted(m_text, m_at);
    size_t from = m_at;
    while (m_at < m_text.size() &&
           (std::isalnum(static_cast<unsigned char>(m_text[m_at])) || m_text[m_at] == '_' || m_text[m_at] == '.'))
        ++m_at;
    if (m_at == from)
        throw ParseError{CurrentChar() ? std::string("a name cannot begin with \"") + CurrentChar() + "\""
                                       : "a name is missing"};
    return std::string(m_text.substr(from, m_at - from));
}

// Splits a path at each "/" outside quotes: a/"b/c"/d gives the three names a, b/c and d. A
// leading slash gives an empty first name. A "[" ends the path without being taken.
std::vector<std::string> Notation::ReadPath() {
    std::vector<std::string> out(1);
    Peek();
    while (m_at < m_text.size() && !EndsWord(m_text[m_at]) && m_text[m_at] != '[') {
        if (m_text[m_at] == '"')
            out.back() += ReadQuoted(m_text, m_at);
        else if (m_text[m_at++] == '/')
            out.emplace_back();
        else
            out.back() += m_text[m_at - 1];
    }
    if (out.size() == 1 && out[0].empty()) throw ParseError{"a name is missing"};
    return out;
}

std::string_view Notation::ReadAssetName() {
    Expect('<');
    size_t end = m_text.find('>', m_at);
    if (end == m_text.npos) throw ParseError{"\">\" is missing"};
    std::string_view name = m_text.substr(m_at, end - m_at);
    m_at = end + 1;
    return name;
}

// Returns the raw text of a value without interpreting it. Only a space outside all brackets ends
// it: from "(1, 2) b" it takes "(1, 2)". Kinds of brackets are not told apart.
std::string_view Notation::SkipValue() {
    Peek();
    size_t from = m_at;
    int depth = 0;
    for (; m_at < m_text.size(); ++m_at) {
        char c = m_text[m_at];
        if (c == '"') {
            ReadQuoted(m_text, m_at);
            // ReadQuoted stops behind the closing quote, and the loop adds one more, so this steps
            // back.
            --m_at;
        } else if (c == '[' || c == '(' || c == '{' || c == '<') {
            ++depth;
        } else if (c == ']' || c == ')' || c == '}' || c == '>') {
            --depth;
        } else if (c == ' ' && depth <= 0) {
            break;
        }
    }
    if (m_at == from) throw ParseError{"a value is missing"};
    return m_text.substr(from, m_at - from);
}

// -- reading values
static Value ParseNumber(std::string_view word) {
    // from_chars does not accept a leading plus sign.
    if (word.starts_with('+')) word.remove_prefix(1);
    const char *begin = word.data(), *end = begin + word.size();
    int64_t integer;
    // Integers are tried first, so that large ones keep all their digits. The whole word must be
    // used: "7.5" stops at the point and is read as a double below, while "7x" fails both ways and
    // gives an empty value.
    if (auto read = std::from_chars(begin, end, integer); read.ec == std::errc() && read.ptr == end) return integer;
    double number;
    if (auto read = std::from_chars(begin, end, number); read.ec == std::errc() && read.ptr == end)
        if (std::isfinite(number)) return number;  // from_chars also reads "nan" and "inf", which are words here
    return {};
}

static void SetColor(std::string_view digits, const Variable& to) {
    // With 6 digits alpha stays 1. "ff8000" gives 1, 128 / 255 (about 0.5), 0 and 1.
    float channels[4] = {0, 0, 0, 1};
    if (to.type->size != sizeof channels || (digits.size() != 6 && digits.size() != 8))
        throw ParseError{"a color has 6 or 8 digits: #" + std::string(digits)};
    for (size_t i = 0; i < digits.size() / 2; ++i) {
        int channel = 0;
        const char* at = digits.data() + 2 * i;
        if (std::from_chars(at, at + 2, channel, 16).ptr != at + 2)
            throw ParseError{"invalid color: #" + std::string(digits)};
        channels[i] = float(channel) / 255;
    }
    std::memcpy(to.data, channels, sizeof channels);
}

// The caller's variable is written in place. Fields that a record does not mention keep their
// values, and calls of an event are added to those it already has.
void Notation::Read(const Variable& to, const Finder& finder) {
    const Type& type = to.type->Ready();
    switch (type.kind) {
        case ETypeKind::Text: *static_cast<std::string*>(to.data) = ReadText(); return;
        case ETypeKind::Value: *static_cast<Value*>(to.data) = ReadAny(); return;
        case ETypeKind::DateTime: {
            std::string text = ReadText();
            auto time = Parse<DateTime>(text);
            if (!time) throw ParseError{"invalid date: " + text};
            *static_cast<DateTime*>(to.data) = *time;
            return;
        }
        case ETypeKind::Vector: return ReadVector(to, finder);
        case ETypeKind::Reference: return ReadReference(to, finder);
        case ETypeKind::Optional:
            // The word is read on a copy of this reader, which replaces the original only for
            // "none"; otherwise the value is read again from its start. The word includes quotes,
            // so a quoted "none" is a text and not an empty optional.
            if (Notation lookahead = *this; lookahead.ReadWord() == "none") {
                *this = lookahead;
                type.resize(to.data, 0);
                return;
            }
            type.resize(to.data, 1);
            return Read({type.item, type.at(to.data, 0)}, finder);
        case ETypeKind::List: return ReadList(to, finder);
        case ETypeKind::Record:
            // Only curves and gradients may be written without braces; ReadCurve refuses other
            // records.
            if (Peek() != '{') return ReadCurve(to, finder);
            ReadEntries('{', '}', [&] {
                std::string name = ReadName();
                Variable field = to.Find(name);
                if (!field) throw ParseError{"there is no field " + name};
                Expect('=');
                Read(field, finder);
            });
            return;
        case ETypeKind::Event:
            if (Peek() == '[') return ReadEntries('[', ']', [&] { ReadConfiguredCall(to, finder); });
            return ReadConfiguredCall(to, finder);
        default: {
            std::string_view word = ReadWord();
            Value value = ParseNumber(word);
            if (type.kind == ETypeKind::Bool && (word == "true" || word == "false"))
                value = word == "true";
            else if (type.kind == ETypeKind::Enumeration && !value)
                value = word;
            if (!to.Set(value)) throw ParseError{"this does not fit: " + std::string(word)};
        }
    }
}

void Notation::ReadVector(const Variable& to, const Finder& finder) {
    const Type& type = *to.type;
    if (Take('#')) return SetColor(ReadWord(), to);
    float numbers[4];
    size_t count = 0;
    ReadEntries('(', ')', [&] {
        // The limit keeps a fifth number from being written behind the array, while the count
        // still goes up for the check below.
        if (count < 4) Read({&TypeOf<float>(), &numbers[count]}, finder);
        ++count;
    });
    // The type's size tells how many floats it holds: for 12 bytes, "(1, 2)" gives 8 and fails
    // with "3 numbers are needed, not 2".
    if (count * sizeof(float) != type.size)
        throw ParseError{std::to_string(type.size / sizeof(float)) + " numbers are needed, not " +
                         std::to_string(count)};
    std::memcpy(to.data, numbers, type.size);
}

void Notation::ReadReference(const Variable& to, const Finder& finder) {
    const Type& type = *to.type;
    auto& reference = *static_cast<AnyRef*>(to.data);
    // Cleared first, so that the reference is empty after "none" or an error, and does not keep an
    // old target.
    reference = {};
    Ref<Tracked> target;
    if (Peek() == '<') {
        std::string_view name = ReadAssetName();
        target = finder.asset ? finder.asset(type, name) : Ref<Tracked>();
        if (!target) throw ParseError{"there is no <" + std::string(name) + "> of the right type"};
    } else {
        size_t from = m_at;
        auto path = ReadPath();
        std::string_view pathText = m_text.substr(from, m_at - from);
        // Compared with the raw text, quotes included, so an object that is really named none can
        // be reached by quoting its name.
        if (pathText == "none") {
            if (finder.onNone) finder.onNone(to);
            return;
        }
        target = finder.path ? finder.path(type, path) : Ref<Tracked>();
        if (!target) throw ParseError{"there is nothing of the right type at " + std::string(pathText)};
    }
    reference = target;
}

void Notation::ReadList(const Variable& to, const Finder& finder) {
    const Type& type = *to.type;
    if (Peek() != '[') {
        if (ReadWord() != "none") throw ParseError{"a list begins with \"[\""};
        type.resize(to.data, 0);
        return;
    }
    // The count is taken before the list is emptied. A list that refuses to be resized has a fixed
    // size: with 3 places, a fourth entry is an error, and places without an entry keep their
    // values.
    size_t count = 0, fixedCount = type.count(to.data);
    bool isFixedSize = !type.resize(to.data, 0);
    ReadEntries('[', ']', [&] {
        if (isFixedSize ? count >= fixedCount : !type.resize(to.data, count + 1)) throw ParseError{"too many entries"};
        // The item's address is looked up after resizing, because growing can move the items.
        Read({type.item, type.at(to.data, count++)}, finder);
    });
}

// Reads keys such as "step[0:1, 2:5]". For each one it takes the time and the colon, then calls
// `readValue`, which must read the value from the current position.
EEase Notation::ReadKeyList(const std::function<void(float time)>& readValue) {
    EEase ease = EEase::Linear;
    if (Peek() != '[') {
        size_t from = m_at;
        while (std::isalpha(static_cast<unsigned char>(CurrentChar()))) ++m_at;
        std::string_view word = m_text.substr(from, m_at - from);
        // Any word but "step" counts as smooth for a moment; the next line refuses those that are
        // neither.
        ease = word == "step" ? EEase::Step : EEase::Smooth;
        if (word != "step" && word != "smooth") throw ParseError{"a curve begins with \"[\", \"step[\" or \"smooth[\""};
    }
    ReadEntries('[', ']', [&] {
        Peek();
        size_t from = m_at;
        while (m_at < m_text.size() && m_text[m_at] != ':' && !EndsWord(m_text[m_at])) ++m_at;
        auto time = ParseNumber(m_text.substr(from, m_at - from)).As<float>();
        if (!time) throw ParseError{"a key begins with its time"};
        Expect(':');
        readValue(*time);
    });
    return ease;
}

void Notation::ReadCurve(const Variable& record, const Finder& finder) {  // for a Curve or a Gradient
    Variable keys = record.Find("keys"), ease = record.Find("ease");
    // A record without `keys` is not a curve, so its opening brace was missing.
    if (!keys) throw ParseError{"a record begins with \"{\""};
    const Type& list = keys.type->Ready();
    size_t count = 0;
    list.resize(keys.data, 0);
    EEase readEase = ReadKeyList([&](float time) {
        list.resize(keys.data, count + 1);
        Variable key{list.item, list.at(keys.data, count++)};
        const Type& type = key.type->Ready();
        // A key is either a vector, with the time in x and the value in y, or a record whose first
        // field is the time and whose second is the value. Reordering the fields of such a record
        // would change what is read.
        bool isPoint = type.kind == ETypeKind::Vector;  // otherwise it is a record of time and value
        key.Find(isPoint ? "x" : type.fields[0].name).Set(time);
        Read(key.Find(isPoint ? "y" : type.fields[1].name), finder);
    });
    if (ease) *static_cast<EEase*>(ease.data) = readEase;
}

void Notation::ReadConfiguredCall(const Variable& event, const Finder& finder) {
    // The call is read into a new object and added only once it is complete, so an error leaves no
    // half-read call in the event.
    auto call = std::make_shared<ConfiguredCall>();
    Read(VariableOf(*call), finder);
    if (!call->IsComplete()) throw ParseError{"an event needs a target and a call"};
    static_cast<AnyEvent*>(event.data)->AddConfiguredCall(std::move(call));
}

Value Notation::ReadAny() {
    switch (Peek()) {
        case '"': return ReadText();
        // Without a type there is nothing to look up, so the asset's name is kept as text with its
        // angle brackets.
        case '<': return "<" + std::string(ReadAssetName()) + ">";
        case '#': {
            Color color;
            Read(VariableOf(color), {});
            return VariableOf(color).Get();
        }
        case '(':
        case '[': {
            Value::List list;
            // Round and square brackets both give a list. Peek has already moved to the bracket,
            // so CurrentChar can choose the matching end.
            ReadEntries(CurrentChar(), CurrentChar() == '(' ? ')' : ']', [&] { list.push_back(ReadAny()); });
            return list;
        }
        case '{': {
            Value::Record record;
            ReadEntries('{', '}', [&] {
                std::string name = ReadName();
                Expect('=');
                record.emplace_back(std::move(name), ReadAny());
            });
            return record;
        }
        default: {
            std::string_view word = ReadWord();
            if (word == "true" || word == "false") return word == "true";
            if (word == "none") return {};
            Value number = ParseNumber(word);
            // Words that are not numbers become text, so 12 is a number, but 12a and nan are
            // texts.
            return number ? number : Value(word);
        }
    }
}
