// Opens a popup filled in.
#pragma once
#include "core/in_words.h"
#include "game/screens/prefab_manager.h"
#include "game/screens/ui_popup_panel_manager.h"

// False when the scene has no such screen: then nobody will close it either, and the caller goes on at once.
template <class Panel, class Fill>
bool OpenPopupSilently(Fill&& fill) {
    const Ref<Panel> panel = PrefabManager::Get<Panel>();
    if (!panel) return false;
    fill(*panel);
    UIPopupPanelManager::PlayPopup(panel, SILENTLY);
    return true;
}
template <class Panel>
bool OpenPopupSilently() {
    return OpenPopupSilently<Panel>([](Panel&) {});
}

template <class Panel, class Fill>
bool OpenPopup(Fill&& fill) {  // with the sound of a popup
    const Ref<Panel> panel = PrefabManager::Get<Panel>();
    if (!panel) return false;
    fill(*panel);
    UIPopupPanelManager::PlayPopup(panel, WITH_SOUND);
    return true;
}
template <class Panel>
bool OpenPopup() {
    return OpenPopup<Panel>([](Panel&) {});
}
