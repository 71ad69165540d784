/*
 * Packs a folder's tables and program files into one encrypted archive and unpacks such archives,
 * either into memory as named texts or onto disk. Both directions take the password from the same
 * setting. The extracting calls run inside TryAndLog, which turns a DataError into a logged
 * warning and false, while CompressFiles lets its errors reach the caller. The two disk variants
 * share ExtractAndDelete and differ only in how they convert an entry's bytes.
 */
#include "game/refdata/file_compressor.h"

#include <algorithm>
#include <chrono>

#include "core/log.h"
#include "io/archive.h"
#include "io/settings.h"

namespace NORQ::Engine::Utility {
namespace {
constexpr std::string_view TABLE_EXTENSIONS[] = {".ref", ".sch"};
constexpr std::string_view m_ServerBuildFileExtensions[] = {".dll", ".exe", ".pdb", ".dat"};

bool _IsServerBuildFile(const Path& fileName) {
    return std::ranges::count(m_ServerBuildFileExtensions, fileName.extension().string());
}

std::string PackagePassword() { return Settings::Get<RefdataSettings>("refdata").packagePassword; }

// Catches only DataError; other exceptions pass through to the caller.
template <class F>
bool TryAndLog(F&& call) {
    try {
        return call();
    } catch (const DataError& error) {
        Log(ELog::Warning, std::string("Table package: ") + error.what());
        return false;
    }
}

template <class F>
bool ExtractAndDelete(const Path& archivePath, const Path& folder, F&& convert) {
    return TryAndLog([&] {
        auto bytes = Files::Read(archivePath);
        if (!bytes) return false;
        const Archive archive = Archive::Open(std::move(*bytes), PackagePassword());
        const auto& names = archive.Names();
        // Checks all names before the first write, so one unsafe name leaves the folder untouched.
        if (!std::ranges::all_of(names, Files::IsSafePath)) return false;
        // A failure here keeps the files already replaced, but also the archive, so the call can
        // be repeated.
        for (size_t i = 0; i < names.size(); ++i)
            if (!Files::Replace(folder / names[i], convert(archive.Read(i)))) return false;
        // If only the deletion fails, the result is false although every file has been written.
        return Files::Delete(archivePath);
    });
}
}  // namespace

bool CFileCompressor::ExtractToDataStrings(Bytes bytes, ReferenceTable::TableTexts& texts) {
    texts.clear();
    return TryAndLog([&] {
        const Archive archive = Archive::Open(std::move(bytes), PackagePassword());
        const auto& names = archive.Names();
        texts.reserve(names.size());
        for (size_t i = 0; i < names.size(); ++i) {
            // The stem drops folder and extension, so "Weapon.ref" and "Weapon.sch" both become
            // "Weapon" and count as a repeated table.
            std::string table = Path(names[i]).stem().string();
            if (std::ranges::count(texts, table, &std::pair<std::string, std::string>::first))
                throw DataError("two entries for " + table);
            texts.emplace_back(std::move(table), ToText(archive.Read(i)));
        }
        return true;
    });
}

bool CFileCompressor::ExtractToDataStrings(const Path& archive, ReferenceTable::TableTexts& texts) {
    // Needed here too: a failed read returns before the other overload runs, and old texts would
    // remain.
    texts.clear();
    auto bytes = Files::Read(archive);
    return bytes && ExtractToDataStrings(std::move(*bytes), texts);
}

bool CFileCompressor::CompressFiles(const Path& folderPath, const Path& compressFilePath) {
    const auto files = Files::List(folderPath);
    std::vector<ArchiveFile> entries;
    for (const Path& file : files) {
        if (!std::ranges::count(TABLE_EXTENSIONS, file.extension().string()) && !_IsServerBuildFile(file)) continue;
        auto content = Files::Read(file);
        if (!content) throw DataError("cannot read " + file.string());
        // The epoch of file_clock depends on the platform; to_sys converts to Unix time, which is
        // then cut to whole seconds.
        const auto modifiedTime = std::chrono::file_clock::to_sys(std::filesystem::last_write_time(file));
        entries.push_back({file.filename().string(), std::move(*content),
                           std::chrono::duration_cast<std::chrono::seconds>(modifiedTime.time_since_epoch()).count()});
    }
    if (!Files::Replace(compressFilePath, Archive::Pack(entries, PackagePassword())))
        throw DataError("cannot write " + compressFilePath.string());
    return !files.empty();
}

bool CFileCompressor::ExtractToTextFiles(const Path& compressFilePath, const Path& extractPath) {
    return ExtractAndDelete(compressFilePath, extractPath, [](const Bytes& content) {
        const std::string text = ToText(content);
        return Bytes(text.begin(), text.end());
    });
}

bool CFileCompressor::ExtractToFiles(const Path& compressFilePath, const Path& extractPath) {
    return ExtractAndDelete(compressFilePath, extractPath, [](Bytes content) { return content; });
}

}  // namespace NORQ::Engine::Utility
