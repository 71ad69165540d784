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

// Stays open from test to test: weapons that were loaded once keep naming its clips.
struct LastingContent {
    LastingContent() { [[maybe_unused]] static const BuiltContent& content = *new BuiltContent; }
};
