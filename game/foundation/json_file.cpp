/*
 * Writes and reads one JSON file through callbacks. The overloads with a callback store it first
 * and then run the plain ones, so later calls can omit it.
 */
#include "game/foundation/json_file.h"

#include "io/json.h"

Path JsonFile::GetFilePath() const { return DataFolders::Get().cache / m_fileName; }

bool JsonFile::Save(Provider provider) {
    onSave = std::move(provider);
    return Save();
}

bool JsonFile::Save() {
    if (!onSave) return false;
    return Files::Replace(GetFilePath(), AsBytes(WriteJson(onSave())));
}

bool JsonFile::Load(Consumer consumer) {
    onLoad = std::move(consumer);
    return Load();
}

bool JsonFile::Load() {
    const std::optional<Bytes> content = Files::Read(GetFilePath());
    // Without a consumer the text isn't parsed, so a damaged file goes unnoticed then.
    if (!content || content->empty() || !onLoad) return false;
    onLoad(ReadJson(std::string(content->begin(), content->end())));
    return true;
}

void JsonFile::Delete() { Files::Delete(GetFilePath()); }
