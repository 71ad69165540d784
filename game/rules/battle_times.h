// Durations in a battle, in seconds. The client shows an effect for as long as the server applies it.
#pragma once

namespace CommonDefine {

inline constexpr float PULL_SECONDS = 2;        // a harpoon pulls its victim
inline constexpr float HELP_SECONDS = 3;        // a player helps a teammate on foot
inline constexpr float KNOCK_MOVE_SECONDS = 1;  // sliding after a knockback
inline constexpr float KNOCK_WAIT_SECONDS = 1;  // standing still after that slide

}  // namespace CommonDefine
