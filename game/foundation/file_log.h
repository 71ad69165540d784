// Knows where a log file would lie. The game writes none: its reports go through `Log`.
#pragma once
#include <string>

#include "core/singleton.h"
#include "io/files.h"

class FileLog : public Singleton<FileLog> {
public:
    const std::string fileUrl = (Places::Get().saved / "log.txt").string();
    void WriteLog(const std::string&) {}
};
