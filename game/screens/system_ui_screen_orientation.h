// Sets the interface's design size when the device is rotated. Only battles do this: the lobby always keeps its size.
#pragma once
#include <vector>

#include "game/foundation/mono_singleton.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/layer.h"
#include "world/screen.h"

class SystemUIScreenOrientation : public MonoSingleton<SystemUIScreenOrientation> {
public:
    enum class State { None = -1, Portrait, Landscape };
    struct UI {
        State state = State::None;
        Ref<UIPopupPanel> panelUI;
        FIELDS(state, panelUI)
        void SetActive(bool isActive);
    };
    Ref<Root> m_root;
    std::vector<UI> m_listUI;
    FIELDS(m_root, m_listUI)

    void Init();  // uses the device's orientation, or landscape if it is unknown or locked
    void StateUpdate();
    void ChangeUI();
    void Reset() { OnReset(); }
    static bool IsPortrait(DeviceOrientation orientation);
    static bool IsLandScape(DeviceOrientation orientation);
    State GetState() const { return m_curState; }
    DeviceOrientation GetOrientation() const { return m_orientation; }

protected:
    virtual void OnUpdate() {}
    virtual void OnIn() {}
    virtual void OnReset() {}
    void OnFrame() override { OnUpdate(); }

private:
    DeviceOrientation m_orientation = DeviceOrientation::Unknown;  // the last one used
    State m_curState = State::None, m_beState = State::None;       // m_beState: the previous one (unused)
};
NAMES(SystemUIScreenOrientation::State, None, Portrait, Landscape)

class IngameUIMnanager : public SystemUIScreenOrientation {
protected:
    void OnUpdate() override { StateUpdate(); }
    void OnReset() override {}
};

class OutgameUIMnanager : public SystemUIScreenOrientation {};  // Not used yet.
