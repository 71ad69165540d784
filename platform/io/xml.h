// XML as a tree of elements and texts; attributes and comments are dropped.
#pragma once
#include <string>
#include <string_view>
#include <vector>

struct Xml {
    std::string name, text;
    std::vector<Xml> children;
    static Xml Parse(std::string_view text);  // throws DataError
    std::string Write() const;
    Xml* Find(std::string_view child);  // the first child with this name, or null
    const Xml* Find(std::string_view child) const;
};
