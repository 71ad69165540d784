// Names for what a bare true or false would hide in a call: `SetLookAt(killer, AT_ONCE)`. What only one class asks for
// has its name there: `AssetManager::IN_TURN`.
// A parameter of a flag's own type, as in `SetLookAt(Ref<Object> target, AtOnce immediate)`, takes no other flag's
// names and no number; what is reckoned passes as a bool.
#pragma once
#include <concepts>

template <class Tag>
class Flag {
public:
    constexpr Flag(std::same_as<bool> auto is) : m_is(is) {}
    constexpr operator bool() const { return m_is; }
    constexpr Flag operator!() const { return !m_is; }

private:
    bool m_is;
};

using AtOnce = Flag<struct AtOnceTag>;
inline constexpr AtOnce AT_ONCE = true;  // else in its own time
using Async = Flag<struct AsyncTag>;
inline constexpr Async ASYNC = true, BLOCKING = false;  // while the game goes on, or not
using WithSound = Flag<struct WithSoundTag>;
inline constexpr WithSound WITH_SOUND = true, SILENTLY = false;
using FirstTime = Flag<struct FirstTimeTag>;
inline constexpr FirstTime FIRST = true, LATER = false;  // of several times
using Fades = Flag<struct FadesTag>;
inline constexpr Fades FADING = true;  // a bar follows slowly
using Looping = Flag<struct LoopingTag>;
inline constexpr Looping LOOPING = true;
using HiddenToo = Flag<struct HiddenTooTag>;
inline constexpr HiddenToo HIDDEN_TOO = true, ONLY_SHOWN = false;  // objects
