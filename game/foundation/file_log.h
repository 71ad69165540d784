// The path of a log file. Not used yet.
#pragma once
#include <string>

#include "core/singleton.h"
#include "io/files.h"

class FileLog : public Singleton<FileLog> {
public:
    const std::string fileUrl = (DataFolders::Get().saved / "log.txt").string();
    void WriteLog(const std::string&) {}
};
