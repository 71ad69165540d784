// The notation that templates, scenes and clips share: indented lines, and values written for a described type.
#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "core/type.h"

struct ParseError {  // thrown by what reads; the line's number comes from the caller
    std::string text;
};

struct NotationLine {
    int number = 0, indent = 0;
    std::string text;  // without comments, continued lines joined
    bool isObject = false, isFields = false;
};
std::vector<NotationLine> ReadLines(std::string_view text);

class Notation {  // reads along one line
public:
    explicit Notation(std::string_view text) : m_text(text) {}
    char Peek();  // the next character that is no blank; 0 at the end
    char Next() const { return m_at < m_text.size() ? m_text[m_at] : '\0'; }
    bool Take(char wanted);
    void Need(char wanted);
    std::string_view Skip();          // over a whole value
    std::string Name();               // letters, digits, '_' and '.', or a quoted text
    std::string Text();               // quoted, or a single word
    std::vector<std::string> Path();  // names between slashes; "" in front: from the top
    std::string_view Asset();         // what stands in <>
    std::string_view Word();          // up to a blank or a closing sign

    struct Finder {  // what the values' names mean
        std::function<Ref<Tracked>(const Type& reference, const std::vector<std::string>& path)> path;
        std::function<Ref<Tracked>(const Type& reference, std::string_view name)> asset;
        std::function<void(const Variable& reference)> none;  // told of what is to stay empty
    };
    void Read(const Variable& to, const Finder& finder);  // throws ParseError
    Value ReadAny();                                      // by its form alone
    template <class F>
    void Each(char open, char close, F&& one) {
        Need(open);
        if (++m_depth > 100) throw ParseError{"more than 100 brackets stand inside each other"};
        while (!Take(close)) {
            one();
            if (Peek() != close) Need(',');
        }
        --m_depth;
    }

    // A curve's keys: [0: 1, 0.5: 2], with the way between them in front; `one` reads what stands behind a time.
    EEase Keys(const std::function<void(float time)>& one);

private:
    void ReadVector(const Variable& to, const Finder& finder);
    void ReadReference(const Variable& to, const Finder& finder);
    void ReadList(const Variable& to, const Finder& finder);
    void ReadKeys(const Variable& record, const Finder& finder);
    void ReadConfiguredCall(const Variable& event, const Finder& finder);
    std::string_view m_text;
    size_t m_at = 0;
    int m_depth = 0;
};
