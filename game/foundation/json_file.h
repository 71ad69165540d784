// A small record of the player's in the game's cache folder: one JSON object a file.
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

    // The provider and the consumer are kept for the calls without one. False: none is set, or the file can't be
    // written; for a load also: it is missing or empty. Damaged text throws DataError.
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
