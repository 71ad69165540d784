// Keeps the game's built layouts, pictures and texts open while the object exists. They are next to the test program.
#pragma once
#include <filesystem>

#include "platform/assets/bundle.h"

struct BuiltContent {
    BuiltContent() { OpenBuiltInBundle(Folder() / "builtin.bundle"); }
    ~BuiltContent() { OpenBuiltInBundle({}); }
    BuiltContent(const BuiltContent&) = delete;
    static Path Folder() { return std::filesystem::canonical("/proc/self/exe").parent_path() / "content"; }
};

// Doesn't close the content after a test, because loaded weapons still refer to its clips.
struct LastingContent {
    LastingContent() { [[maybe_unused]] static const BuiltContent& content = *new BuiltContent; }
};
