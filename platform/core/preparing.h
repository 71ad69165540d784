// Counts and reports slow work that should happen during loading, since it makes frames stutter. Main thread only.
#pragma once
#include <functional>
#include <string_view>

#include "core/type_fwd.h"

class Asset;
enum class EPreparedResource { Shader, Mesh, Picture, Sound };
NAMES(EPreparedResource, Shader, Mesh, Picture, Sound)

namespace Preparing {
// Call this for each piece of slow work. Listener receives the arguments, which helps to find the cause of a stutter.
void Report(EPreparedResource kind, std::string_view name);
int Count();  // number of reports since the program began
extern std::function<void(EPreparedResource kind, std::string_view name)> Listener;  // may be empty

// Called for each resource that was read, to make it ready for drawing during loading. May be empty.
extern std::function<void(Asset& asset)> Prepare;
// True while a resource is read before it is needed. Prepare may then leave work to the next frames.
extern bool isAhead;
}  // namespace Preparing
