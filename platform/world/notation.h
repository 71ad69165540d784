// The notation that templates, scenes and clips share: indented lines, and values written for a described type.
#pragma once
#include <functional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "core/type.h"

struct ParseError : std::runtime_error {  // thrown while reading; the caller adds the line number
    using runtime_error::runtime_error;
};

struct NotationLine {
    int number = 0, indent = 0;
    std::string text;  // comments are removed, and continued lines joined
    bool isObject = false, hasOnlyFields = false;
};
std::vector<NotationLine> ReadLines(std::string_view text);

class Notation {  // reads one line, from left to right
public:
    explicit Notation(std::string_view text) : m_text(text) {}
    char Peek();  // skips blanks; returns the next character, or 0 at the end
    char CurrentChar() const { return m_at < m_text.size() ? m_text[m_at] : '\0'; }
    bool Take(char wanted);
    void Expect(char wanted);
    std::string_view SkipValue();         // skips a complete value and returns it
    std::string ReadName();               // letters, digits, '_' and '.', or a quoted text
    std::string ReadText();               // quoted, or a single word
    std::vector<std::string> ReadPath();  // names separated by "/"; the first is "" if the path begins with "/"
    std::string_view ReadAssetName();     // a name in <>
    std::string_view ReadWord();          // up to a blank, comma or closing bracket

    struct Finder {  // resolves the names in values
        std::function<Ref<Tracked>(const Type& reference, const std::vector<std::string>& path)> path;
        std::function<Ref<Tracked>(const Type& reference, std::string_view name)> asset;
        std::function<void(const Variable& reference)> onNone;  // called for references set to "none"
    };
    void Read(const Variable& to, const Finder& finder);  // throws ParseError
    Value ReadAny();                                      // derives the type from the notation
    template <class F>
    void ReadEntries(char open, char close, F&& readEntry) {
        Expect(open);
        if (++m_bracketDepth > 100) throw ParseError{"there are more than 100 nested brackets"};
        while (!Take(close)) {
            readEntry();
            if (Peek() != close) Expect(',');
        }
        --m_bracketDepth;
    }

    // Reads a curve's keys, such as "[0: 1, 0.5: 2]" or "smooth[0: 1, 0.5: 2]". `readValue` reads the value after a
    // time.
    EEase ReadKeyList(const std::function<void(float time)>& readValue);

private:
    void ReadVector(const Variable& to, const Finder& finder);
    void ReadReference(const Variable& to, const Finder& finder);
    void ReadList(const Variable& to, const Finder& finder);
    void ReadCurve(const Variable& record, const Finder& finder);
    void ReadConfiguredCall(const Variable& event, const Finder& finder);
    std::string_view m_text;
    size_t m_at = 0;
    int m_bracketDepth = 0;
};
