// Reads and writes files, and locates the program's folders.
#pragma once
#include <filesystem>
#include <functional>
#include <optional>
#include <string_view>
#include <vector>

#include "core/bytes.h"

using Path = std::filesystem::path;

struct DataFolders {
    Path content;  // read-only: built-in assets, shipped bundles, settings
    Path cache;    // downloads, but also tutorial progress and other player data, so only the game may delete it
    Path saved;    // preferences, credentials, bundle store, log
    static const DataFolders& Get();
    static void Use(const Path& content, const Path& data);  // used by tests and tools; reloads the preferences
    // Locks the data folder until the program ends. Returns false if another program uses it.
    [[nodiscard]] static bool Lock();
};

namespace Files {
[[nodiscard]] std::optional<Bytes> Read(const Path& file);
[[nodiscard]] bool Replace(const Path& file, ByteView content);  // atomic: afterwards the file is completely old or new
[[nodiscard]] bool ReplacePrivate(const Path& file, ByteView content);  // only the user may read the file
[[nodiscard]] bool Append(const Path& file, std::string_view text);     // if it fails, nothing is added
// For data that can't be restored: writes a private file and a copy, from which ReadFileOrBackup restores the file if
// it is damaged or missing.
[[nodiscard]] bool ReplaceAndBackUp(const Path& file, ByteView content);
std::optional<Bytes> ReadFileOrBackup(const Path& file, const std::function<bool(const Bytes&)>& isValid);
bool Exists(const Path& file);
bool Delete(const Path& file);               // true if the file no longer exists
bool DeleteFolder(const Path& folder);       // only `cache`, `saved` and folders in them; follows no links
std::vector<Path> List(const Path& folder);  // the files in it, sorted by name
// Use it to check names from servers, tables, archives and other players before they become part of a path.
bool IsSafeName(std::string_view name);
bool IsSafePath(std::string_view path);  // such names, separated by slashes: "models/car.ab"
}  // namespace Files
