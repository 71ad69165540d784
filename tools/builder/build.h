// Builds the programs' content from `assets/`.
#pragma once
#include <iosfwd>

#include "core/bytes.h"
#include "tools/builder/problem.h"

namespace Content {

struct BuildPlan {
    Path sources;            // assets/
    Path generated;          // more sources, written by tools; may be missing. Files in `sources` take precedence
    Path target;             // content/
    Path cache;              // results of earlier conversions; may be deleted at any time
    Path settings;           // settings of the build; without them no tables are built
    Path program;            // the running program: if it has changed, the build is not skipped
    std::string server;      // replaces "{server}" in the tables: scheme, host and port; empty: taken from the settings
    bool isRelease = false;  // leaves out assets/devtools
};
// Writes changed files and removes outdated ones. Throws one error that lists the problems found. Returns false if
// the build was skipped.
bool BuildContent(const BuildPlan& plan, std::ostream& notes);

// Draws a built model from four sides, or six moments of each clip of its first ClipPlayer. `model` is a name such as
// "buggy/buggy" or, for a built-in model, "Prefab/Character01".
Bytes DrawModel(const Path& content, const std::string& model, bool showsClips);

}  // namespace Content
