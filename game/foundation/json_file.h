// A small file with one JSON object, in the game's cache folder.
#pragma once
#include <functional>
#include <string>

#include "core/value.h"
#include "io/files.h"

class JsonFile {
public:
    using Provider = std::function<Value::Record()>;
    using Consumer = std::function<void(const Value& values)>;

    explicit JsonFile(std::string fileName = "jsonfile") : m_fileName(std::move(fileName)) {}
    Path GetFilePath() const;

    // Calls without a provider or consumer use the previous one. They return false if there is none, if the file can't
    // be written, or if the file to load is missing or empty. Load throws DataError for damaged files.
    bool Save(Provider provider);
    bool Save();
    bool Load(Consumer consumer);
    bool Load();
    void Delete();

private:
    Provider onSave;
    Consumer onLoad;
    std::string m_fileName;
};
