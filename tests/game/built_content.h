// Opens the game's layouts, pictures and texts, which are built next to the test program, until it is destroyed.
#pragma once
#include <filesystem>

#include "platform/assets/bundle.h"

struct BuiltContent {
    BuiltContent() { OpenBuiltIn(Folder() / "builtin.bundle"); }
    ~BuiltContent() { OpenBuiltIn({}); }
    BuiltContent(const BuiltContent&) = delete;
    static Path Folder() { return std::filesystem::canonical("/proc/self/exe").parent_path() / "content"; }
};

// Keeps the content open for all tests, because loaded weapons still refer to its clips.
struct LastingContent {
    LastingContent() { [[maybe_unused]] static const BuiltContent& content = *new BuiltContent; }
};
