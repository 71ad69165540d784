// Small values that outlive the program. Reading is one look-up; a change is written at once, or with the next one when
// the disk refuses it.
#pragma once
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "core/datetime.h"

class Preferences {  // main thread
public:
    static int GetInt(std::string_view key, int otherwise = 0);
    static std::string GetText(std::string_view key, std::string_view otherwise = "");
    // A local time written with DateTime::ToText. Empty if there is none or it is still to come: the device's clock was
    // ahead when it was written, and nothing may wait for that date.
    static std::optional<DateTime> GetPastTime(std::string_view key);
    static void Set(std::string_view key, int value);
    static void Set(std::string_view key, const std::string& value);
    static void Set(std::string_view key, const char* value) { Set(key, std::string(value)); }
    static void Set(std::string_view key, bool value) = delete;  // a truth has no kind of its own here: write 0 or 1
    static bool Has(std::string_view key);
    static void Delete(std::string_view key);
    static void DeleteAll();
};

// What proves who the player is. A phone build puts the system's protected store behind the same operations.
class Credentials {  // main thread
public:
    static std::optional<std::string> Get(std::string_view key);
    [[nodiscard]] static bool Set(std::string_view key, const std::string& value) { return Set({{key, value}}); }
    // Saves all values or none. Returns false if the disk is full or the file can't be opened. A damaged file is moved
    // away.
    [[nodiscard]] static bool Set(std::initializer_list<std::pair<std::string_view, std::string>> values);
    static void Delete(std::string_view key);
};
