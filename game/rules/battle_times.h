// How long things take in a battle: the server ends what the client shows meanwhile. Seconds.
#pragma once

namespace CommonDefine {

inline constexpr float PULL_SECONDS = 2;        // a harpoon's victim on the way to it, and then back
inline constexpr float HELP_SECONDS = 3;        // a mate on foot is helped
inline constexpr float KNOCK_MOVE_SECONDS = 1;  // whoever is knocked away slides,
inline constexpr float KNOCK_WAIT_SECONDS = 1;  // then stands

}  // namespace CommonDefine
