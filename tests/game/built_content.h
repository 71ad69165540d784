// The game's layouts, pictures and texts as they were built beside the test program, for as long as this lives.
#pragma once
#include <filesystem>

#include "platform/assets/bundle.h"

struct BuiltContent {
    BuiltContent() { OpenBuiltIn(Folder() / "builtin.bundle"); }
    ~BuiltContent() { OpenBuiltIn({}); }
    BuiltContent(const BuiltContent&) = delete;
    static Path Folder() { return std::filesystem::canonical("/proc/self/exe").parent_path() / "content"; }
};
