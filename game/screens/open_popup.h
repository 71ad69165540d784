// Opens a popup filled in.
#pragma once
#include "core/flag.h"
#include "game/screens/prefab_manager.h"
#include "game/screens/ui_popup_panel_manager.h"

inline constexpr auto AS_IT_IS = [](auto&) {};

// False when the scene has no such screen: then nobody will close it either, and the caller goes on at once.
template <class Panel, class Fill = decltype(AS_IT_IS)>
bool OpenPopup(const Fill& fill = AS_IT_IS, WithSound hasSound = WITH_SOUND) {
    const Ref<Panel> panel = PrefabManager::Get<Panel>();
    if (!panel) return false;
    fill(*panel);
    UIPopupPanelManager::PlayPopup(panel, hasSound);
    return true;
}
template <class Panel, class Fill = decltype(AS_IT_IS)>
bool OpenPopupSilently(const Fill& fill = AS_IT_IS) {
    return OpenPopup<Panel>(fill, SILENTLY);
}
