// The whole way from `assets/` to the content that the programs read, in one call.
#pragma once
#include <iosfwd>

#include "core/bytes.h"
#include "tools/builder/problem.h"

namespace Content {

struct BuildPlan {
    Path sources;            // assets/
    Path generated;          // further sources that tools wrote; may be missing, and what `sources` has counts first
    Path target;             // content/
    Path cache;              // finished conversions; may be wiped at any time
    Path settings;           // of the build; none: no tables are made
    Path tool;               // the running program: another one makes everything anew
    std::string server;      // that the tables name, instead of the settings' one: scheme, host and port
    bool isRelease = false;  // without what only developers open
};
// Writes only what changed, and removes what no longer belongs there. Throws with everything that is wrong.
// Gives false when there was nothing to do.
bool BuildContent(const BuildPlan& plan, std::ostream& notes);

// Draws a built model from four sides, or six moments of each of its clips. It is named "buggy/buggy" or, in the
// built-in set, "Prefab/Character01".
Bytes ShowModel(const Path& content, const std::string& model, bool hasClips);

}  // namespace Content
