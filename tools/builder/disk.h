// Reads sources and writes results. Unchanged files are not written.
#pragma once
#include <string>
#include <vector>

#include "core/bytes.h"
#include "tools/builder/problem.h"

namespace Content {

Bytes ReadFile(const Path& file);  // throws SourceError
std::string ReadText(const Path& file);
bool WriteIfChanged(const Path& file, ByteView content);  // false if the file was unchanged
// Returns all files except hidden ones and those in hidden folders, sorted by name so that the order is always the
// same.
std::vector<Path> FilesBelow(const Path& folder);

// Runs a program without a shell. Returns its output; throws with its error messages if it fails.
Bytes RunTool(const std::vector<std::string>& command, ByteView input = {});

}  // namespace Content
