// Opens a popup filled in.
#pragma once
#include "game/screens/prefab_manager.h"
#include "game/screens/ui_popup_panel_manager.h"

// False when the scene has no such screen: then nobody will close it either, and the caller goes on at once.
template <class Panel, class Fill>
bool OpenPopup(bool isSound, Fill&& fill) {
    Ref<Panel> panel = PrefabManager::Get<Panel>();
    if (!panel) return false;
    fill(*panel);
    UIPopupPanelManager::PlayPopup(panel, isSound);
    return true;
}
template <class Panel>
bool OpenPopup(bool isSound) {
    return OpenPopup<Panel>(isSound, [](Panel&) {});
}
