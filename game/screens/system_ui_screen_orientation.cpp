/*
 * Turns the device's orientation into portrait or landscape and resizes the interface's root to
 * match. StateUpdate detects a change, stores the new state and calls ChangeUI, which sets the
 * size and then calls OnReset for subclasses. IngameUIMnanager polls StateUpdate in each frame.
 */
#include "game/screens/system_ui_screen_orientation.h"

#include "io/preferences.h"

COMPONENT(SystemUIScreenOrientation, Component)
COMPONENT(IngameUIMnanager, SystemUIScreenOrientation)
COMPONENT(OutgameUIMnanager, SystemUIScreenOrientation)

void SystemUIScreenOrientation::UI::SetActive(bool isActive) {
    if (!panelUI) return;
    if (isActive)
        panelUI->In();
    else
        panelUI->Out();
}

void SystemUIScreenOrientation::Init() {
    StateUpdate();
    // Still None if the orientation is unknown, rotation is switched off, or the device is neither
    // upright nor sideways.
    if (m_curState != State::None) return;
    m_orientation = DeviceOrientation::LandscapeLeft;
    m_curState = State::Landscape;
    ChangeUI();
}

void SystemUIScreenOrientation::StateUpdate() {
    const DeviceOrientation newOrientation = Screen::Orientation();
    if (newOrientation == m_orientation || Preferences::GetInt("AUTO_ROTATION", 1) == 0) return;
    m_orientation = newOrientation;
    // Any other orientation keeps the current state, so the interface doesn't change.
    const State newState = IsPortrait(newOrientation)    ? State::Portrait
                           : IsLandScape(newOrientation) ? State::Landscape
                                                         : m_curState;
    if (newState == m_curState) return;
    m_beState = m_curState;
    // Must be set before ChangeUI, which reads it.
    m_curState = newState;
    ChangeUI();
}

void SystemUIScreenOrientation::ChangeUI() {
    if (m_root && m_curState != State::None) {
        constexpr int SHORT_SIDE = 640, LONG_SIDE = 1136;
        const bool isPortrait = m_curState == State::Portrait;
        // Portrait gives 640 x 1136, landscape 1136 x 640.
        m_root->SetWidth(isPortrait ? SHORT_SIDE : LONG_SIDE);
        m_root->SetHeight(isPortrait ? LONG_SIDE : SHORT_SIDE);
    }
    OnReset();
}

bool SystemUIScreenOrientation::IsPortrait(DeviceOrientation orientation) {
    return orientation == DeviceOrientation::Portrait || orientation == DeviceOrientation::PortraitUpsideDown;
}
bool SystemUIScreenOrientation::IsLandScape(DeviceOrientation orientation) {
    return orientation == DeviceOrientation::LandscapeLeft || orientation == DeviceOrientation::LandscapeRight;
}
