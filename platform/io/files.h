// Files, and the folders in which the program keeps them.
#pragma once
#include <filesystem>
#include <functional>
#include <optional>
#include <string_view>
#include <vector>

#include "core/bytes.h"

using Path = std::filesystem::path;

struct Places {
    Path content;  // read only: the built-in set, shipped bundles, settings
    Path cache;    // downloads and the player's records; nobody but the game empties it
    Path saved;    // preferences, credentials, bundle store, log
    static const Places& Get();
    static void Use(const Path& content, const Path& data);  // tests: a temporary folder; preferences start anew
    // Two programs on one data folder would spoil each other's records: the second gets false.
    [[nodiscard]] static bool Occupy();
};

namespace Files {
[[nodiscard]] std::optional<Bytes> Read(const Path& file);
[[nodiscard]] bool Replace(const Path& file, ByteView content);         // whatever happens: wholly old or wholly new
[[nodiscard]] bool ReplacePrivate(const Path& file, ByteView content);  // one that only the user may read
[[nodiscard]] bool Append(const Path& file, std::string_view text);     // all of it or nothing
// For what nobody could replace: a private file and its copy, which counts when the file is damaged.
[[nodiscard]] bool ReplaceTwice(const Path& file, ByteView content);
std::optional<Bytes> ReadEither(const Path& file, const std::function<bool(const Bytes&)>& isWhole);
bool Exists(const Path& file);
bool Delete(const Path& file);               // true when it is gone
bool DeleteFolder(const Path& folder);       // `cache`, `saved` or what lies below them; follows no links
std::vector<Path> List(const Path& folder);  // its files, by name
// Every name that comes from a server, a table, an archive or another player passes this before it joins a path.
bool IsPlainName(std::string_view name);
bool IsPlainPath(std::string_view path);  // such names, in folders: "models/car.ab"
}  // namespace Files
