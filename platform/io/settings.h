// Addresses, keys and ids of one build, read from content/settings.json. `--settings <file>` replaces single values.
//
// Code that calls Get or Find declares the values it needs as a small struct with FIELDS.
#pragma once
#include <string>
#include <string_view>

#include "core/bytes.h"
#include "core/flag.h"
#include "core/type.h"
#include "io/files.h"

class Settings {
public:
    // Throws DataError with the value's name, such as "net.checkKey", if one is missing or has the wrong type.
    template <class T>
    static T Get(std::string_view section) {
        T record{};
        Fill(section, VariableOf(record), REQUIRED);
        return record;
    }
    // Like Get, but missing values keep the struct's defaults.
    template <class T>
    static T Find(std::string_view section) {
        T record{};
        Fill(section, VariableOf(record), OPTIONAL);
        return record;
    }
    static void Use(const Path& file);          // reads this file only; for tools and tests
    static void Override(const Value& values);  // replaces single values; `values` is a record of sections
    static std::string TrustFile();             // the setting io.trustFile; any thread

private:
    using Required = Flag<struct RequiredTag>;
    static constexpr Required REQUIRED = true, OPTIONAL = false;
    static void Fill(std::string_view section, Variable record, Required isRequired);
};
