// Addresses, keys and ids of one build. They stand in content/settings.json; --settings <file> replaces single values.
//
// Each folder describes its section as a small record beside the code that uses it.
#pragma once
#include <string>
#include <string_view>

#include "core/bytes.h"
#include "core/flag.h"
#include "core/type.h"
#include "io/files.h"

class Settings {  // main thread
public:
    // Every value must be there and fit; what is wrong throws DataError with its name, such as "net.checkKey".
    template <class T>
    static T Get(std::string_view section) {
        T record{};
        Fill(section, VariableOf(record), WHOLE);
        return record;
    }
    // What is missing keeps the record's default: for services that a build may switch off.
    template <class T>
    static T Find(std::string_view section) {
        T record{};
        Fill(section, VariableOf(record), WITH_GAPS);
        return record;
    }
    static void Use(const Path& file);          // instead of all that the program would find by itself: tools, tests
    static void Override(const Value& values);  // single values, as sections of a record
    static std::string TrustFile();             // io.trustFile; any thread

private:
    using Whole = Flag<struct WholeTag>;
    static constexpr Whole WHOLE = true, WITH_GAPS = false;
    static void Fill(std::string_view section, Variable record, Whole isWhole);
};
