// Errors in source files, with the file and, if known, the line.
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
    explicit SourceError(const std::string& messages)
        : runtime_error(messages) {}  // one line per problem, each with its file
};

// Calls `make` and turns standard exceptions into SourceErrors, which name the file.
template <class F>
auto NameFileInErrors(const Path& file, F&& make) {
    try {
        return make();
    } catch (const SourceError&) {
        throw;
    } catch (const std::exception& problem) {
        throw SourceError(file, problem.what());
    }
}

}  // namespace Content
