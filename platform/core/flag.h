// Named values for bool parameters: `SetLookAt(killer, AT_ONCE)`. Flags that only one class needs are declared there,
// such as `AssetManager::IN_TURN`. A parameter `AtOnce immediate` accepts AT_ONCE, !AT_ONCE and any calculated bool,
// but no other flag and no number.
#pragma once
#include <concepts>

template <class Tag>
class Flag {
public:
    constexpr Flag(std::same_as<bool> auto value) : m_value(value) {}
    constexpr operator bool() const { return m_value; }

private:
    bool m_value;
};

using AtOnce = Flag<struct AtOnceTag>;
inline constexpr AtOnce AT_ONCE = true;  // the opposite is !AT_ONCE
using Async = Flag<struct AsyncTag>;
inline constexpr Async ASYNC = true, BLOCKING = false;
using WithSound = Flag<struct WithSoundTag>;
inline constexpr WithSound WITH_SOUND = true, SILENTLY = false;
using FirstTime = Flag<struct FirstTimeTag>;
inline constexpr FirstTime FIRST = true, NOT_FIRST = false;
using Fades = Flag<struct FadesTag>;
inline constexpr Fades FADING = true;  // lets a bar fade out after showing a new value
using Looping = Flag<struct LoopingTag>;
inline constexpr Looping LOOPING = true;
using HiddenToo = Flag<struct HiddenTooTag>;
inline constexpr HiddenToo HIDDEN_TOO = true, ONLY_SHOWN = false;  // which objects a search visits
