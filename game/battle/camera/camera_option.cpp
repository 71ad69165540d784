/*
 * Answers requests for settings by name from a map that is filled once from the scene's fields.
 */
#include "game/battle/camera/camera_option.h"

COMPONENT(CameraOption, Component)

float CameraOption::GetValue(std::string_view key) {
    // Other components may ask before this one awakes, so the map is filled here if necessary.
    OnAwake();
    const auto found = m_dictOptions.find(key);
    return found == m_dictOptions.end() ? 0 : found->second;
}

void CameraOption::OnAwake() {
    if (std::exchange(m_isInitialized, true)) return;
    m_dictOptions = {{"DefaultFOV", m_defaultFOV},           {"DeathFOV", m_deathFOV},
                     {"InitLookAtSpeed", m_initLookAtSpeed}, {"InitLookAtAngleV", m_initLookAtAngleV},
                     {"LookAtSpeed", m_lookAtSpeed},         {"LookAtAngleV", m_lookAtAngleV}};
}
