/*
 * Brings the output folder in line with what the current run writes. The constructor refuses a
 * folder with unknown entries, because RemoveOldFiles later deletes files that Write has not
 * recorded; each Write must therefore come first. Both normalise their paths, since the set would
 * otherwise treat "a/./b" and "a/b" as different files.
 */
#include "tools/builder/target.h"

#include <algorithm>
#include <array>

#include "tools/builder/disk.h"

namespace Content {

namespace fs = std::filesystem;

static bool IsContent(std::string_view name) {
    constexpr std::array<std::string_view, 4> CONTENT = {"builtin.bundle", "settings.json", "Android", "download"};
    return name.starts_with('.') || std::ranges::find(CONTENT, name) != CONTENT.end();  // accepts hidden files
}

Target::Target(Path root) : m_root(std::move(root)) {
    // With an error code, a missing folder yields no entries instead of an exception, so a new
    // target is accepted.
    std::error_code failure;
    for (const auto& entry : fs::directory_iterator(m_root, failure))
        if (!IsContent(entry.path().filename().string()))
            throw SourceError(m_root,
                              "is not a content folder, because it contains " + entry.path().filename().string());
}

void Target::Write(const Path& name, ByteView content) {
    m_changeCount += WriteIfChanged(m_root / name, content);
    m_writtenFiles.insert((m_root / name).lexically_normal());
}

static void RemoveEmptyFolders(const Path& folder) {
    std::vector<Path> subfolders;
    for (const auto& entry : fs::directory_iterator(folder))
        if (entry.is_directory() && entry.path().filename().string()[0] != '.') subfolders.push_back(entry.path());
    for (const Path& path : subfolders) {
        // Goes down first, so a folder that held only empty folders is itself empty by the next
        // line.
        RemoveEmptyFolders(path);
        if (fs::is_empty(path)) fs::remove(path);
    }
}

void Target::RemoveOldFiles() {
    for (const Path& file : FilesBelow(m_root))
        if (!m_writtenFiles.contains(file.lexically_normal())) m_changeCount += fs::remove(file);
    RemoveEmptyFolders(m_root);
}

std::string Target::List() const {
    std::string text;
    for (const Path& file : m_writtenFiles) text += std::to_string(fs::file_size(file)) + " " + file.string() + "\n";
    return text;
}

}  // namespace Content
