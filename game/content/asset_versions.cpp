/*
 * Turns the text of a bundle list into rows, looked up by file name without folder and extension.
 * One malformed line throws, and the whole list is lost.
 */
#include "game/content/asset_versions.h"

#include <algorithm>

#include "core/text.h"
#include "io/files.h"

AssetVersionData AssetVersionData::GetData(std::string_view line) {
    const std::vector<std::string> fields = Split(line, ",");
    const auto version = Parse<int32_t>(fields[0]);
    // With fewer than four fields the revision stays null, so the check below throws before a
    // missing field is read.
    const auto revision = fields.size() < 4 ? std::nullopt : Parse<int32_t>(fields[2]);
    // The name becomes part of addresses and paths, so it must not lead out of the folder.
    if (!version || !revision || !Files::IsSafePath(fields[1])) throw DataError("The asset list has a malformed line");
    return {*version, fields[1], *revision, fields[3]};
}

AssetVersions::Table AssetVersions::Load(ByteView data) {
    Table table;
    std::string text = ToText(data);
    std::replace(text.begin(), text.end(), '\r', '\n');
    for (const std::string& line : Split(text, "\n")) {
        if (line.empty()) continue;
        const AssetVersionData row = AssetVersionData::GetData(line);
        // Without a slash, rfind gives npos, and npos + 1 is 0, which keeps the full name.
        const std::string name = row.filename.substr(row.filename.rfind('/') + 1);
        // If two rows share a name, emplace keeps the first.
        table.emplace(name.substr(0, name.rfind('.')), row);
    }
    return table;
}
