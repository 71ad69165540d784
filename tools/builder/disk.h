// Reading sources and writing results, so that what stays equal is not touched.
#pragma once
#include <string>
#include <vector>

#include "core/bytes.h"
#include "tools/builder/problem.h"

namespace Content {

Bytes ReadFile(const Path& file);  // throws SourceError
std::string ReadText(const Path& file);
bool WriteIfChanged(const Path& file, ByteView content);  // false: it was so already; throws SourceError
std::vector<Path> FilesBelow(const Path& folder);         // sorted by name, so that every machine has one order

// Runs a program without a shell, with the given text as its input. Throws what it complained about.
Bytes RunTool(const std::vector<std::string>& command, ByteView input = {});

}  // namespace Content
