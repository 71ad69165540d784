// The battle camera's settings from the scene, by name.
#pragma once
#include <map>
#include <string>
#include <string_view>

#include "game/foundation/mono_singleton.h"

class CameraOption : public MonoSingleton<CameraOption> {
public:
    float m_defaultFOV = 0, m_deathFOV = 0;               // vertical, degrees
    float m_initLookAtSpeed = 1, m_initLookAtAngleV = 0;  // for intro, kill camera and finish
    float m_lookAtSpeed = 10, m_lookAtAngleV = 5;         // unused
    FIELDS(m_defaultFOV, m_deathFOV, m_initLookAtSpeed, m_initLookAtAngleV, m_lookAtSpeed, m_lookAtAngleV)

    // "DefaultFOV", "DeathFOV", "InitLookAtSpeed", "InitLookAtAngleV", "LookAtSpeed", "LookAtAngleV"; others give 0.
    static float Get(std::string_view key) { return Instance().GetValue(key); }
    float GetValue(std::string_view key);

protected:
    void OnAwake() override;

private:
    std::map<std::string, float, std::less<>> m_dictOptions;  // copied from the fields once
    bool m_isInitialized = false;
};
