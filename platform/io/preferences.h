// Small values, saved on disk at once. A preference that can't be written is written with the next change.
#pragma once
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "core/datetime.h"

class Preferences {  // main thread
public:
    static int GetInt(std::string_view key, int fallback = 0);
    static std::string GetText(std::string_view key, std::string_view fallback = "");
    // Returns a local time that was saved as DateTime::ToText. Empty if there is none, or if it is in the future, for
    // example after the device's clock was set back.
    static std::optional<DateTime> GetPastTime(std::string_view key);
    static void Set(std::string_view key, int value);
    static void Set(std::string_view key, const std::string& value);
    static void Set(std::string_view key, const char* value) { Set(key, std::string(value)); }
    static void Set(std::string_view key, bool value) = delete;  // there is no boolean type: save 0 or 1
    static bool Has(std::string_view key);
    static void Delete(std::string_view key);
    static void DeleteAll();
};

// Secrets that identify the player.
class Credentials {  // main thread
public:
    static std::optional<std::string> Get(std::string_view key);
    [[nodiscard]] static bool Set(std::string_view key, const std::string& value) { return Set({{key, value}}); }
    // Saves all values or none. Returns false if they could not be saved, for example on a full disk.
    [[nodiscard]] static bool Set(std::initializer_list<std::pair<std::string_view, std::string>> values);
    static void Delete(std::string_view key);
};
