// Plays nothing. Use VibratorManager for vibrations. Not used yet.
#pragma once
#include "core/singleton.h"

// Accepts calls for haptic feedback without any effect on the device: Play ignores its type and
// reads neither flag, so Init, CheckEnabled and Clear change nothing that a caller could feel.
class HapticManager : public Singleton<HapticManager> {
public:
    enum class Type {
        Selection,
        Impact_light,
        Impact_medium,
        Impact_heavy,
        Notification_success,
        Notification_warning,
        Notification_error,
        Max
    };
    void Init() { m_enabled = true; }
    void CheckEnabled() { m_enabled = true; }
    void Clear() { m_initialized = false; }
    void Play(Type) {}

private:
    bool m_initialized = false, m_enabled = true;
};
