// Names for what a bare true or false would hide in a call: `SetLookAt(killer, AT_ONCE)`. What only one class asks for
// has its name there: `NetworkPlayer::OF_REBIRTH`.
#pragma once

inline constexpr bool AT_ONCE = true;                  // else in its own time
inline constexpr bool FIRST = true, LATER = false;     // of several times
inline constexpr bool FADING = true;                   // a bar follows slowly
inline constexpr bool ASYNC = true, BLOCKING = false;  // while the game goes on, or not
inline constexpr bool LOOPING = true;
inline constexpr bool WITH_SOUND = true, SILENTLY = false;
inline constexpr bool HIDDEN_TOO = true, ONLY_SHOWN = false;  // objects
