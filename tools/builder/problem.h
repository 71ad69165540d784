// What is wrong with a source, and where.
#pragma once
#include <filesystem>
#include <stdexcept>
#include <string>

namespace Content {

using Path = std::filesystem::path;

struct SourceError : std::runtime_error {
    SourceError(const Path& file, const std::string& text) : runtime_error(file.string() + ": " + text) {}
    SourceError(const Path& file, int line, const std::string& text)
        : runtime_error(file.string() + ":" + std::to_string(line) + ": " + text) {}
};

}  // namespace Content
