// A temporary data folder, deleted at the end of the test.
#pragma once
#include <unistd.h>

#include <atomic>

#include "io/files.h"

class TemporaryDataFolder {
public:
    TemporaryDataFolder() {
        static std::atomic<int> s_count;
        folder = std::filesystem::temp_directory_path() /
                 ("scratch-" + std::to_string(getpid()) + "-" + std::to_string(++s_count));
        std::filesystem::remove_all(folder);  // may be left by a killed program with the same process ID
        std::filesystem::create_directories(folder);
        DataFolders::Use(folder / "content", folder);
    }
    ~TemporaryDataFolder() {
        std::error_code failure;
        std::filesystem::remove_all(folder, failure);
    }
    Path folder;
};
