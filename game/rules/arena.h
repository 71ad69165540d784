// The size of the arenas, which client and server must agree on.
#pragma once

inline constexpr float ARENA_HALF_WIDTH = 200;  // greatest distance of a vehicle from the middle, to both sides
