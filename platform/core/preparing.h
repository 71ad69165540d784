// What belongs to loading, since the frame in which it happens stutters. Main thread only.
#pragma once
#include <functional>
#include <string_view>

#include "core/type_fwd.h"

class Asset;
enum class EPreparing { Shader, Mesh, Picture, Sound };
NAMES(EPreparing, Shader, Mesh, Picture, Sound)

namespace Preparing {
// Each piece of such work is counted, and told by name to whoever looks for the cause of a stutter.
void Note(EPreparing kind, std::string_view name);
int Count();                                                                  // since the program began
extern std::function<void(EPreparing kind, std::string_view name)> Listener;  // may be none

// Hears of each resource that was read, and makes it ready for use while the loading still goes on. May be none.
extern std::function<void(Asset& read)> Receiver;
}  // namespace Preparing
