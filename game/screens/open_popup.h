// Fills a popup and opens it.
#pragma once
#include "core/flag.h"
#include "game/screens/prefab_manager.h"
#include "game/screens/ui_popup_panel_manager.h"

inline constexpr auto FILL_NOTHING = [](auto&) {};

// Returns false if the scene has no such screen. Then no close callback follows, and the caller must continue at once.
template <class Panel, class Fill = decltype(FILL_NOTHING)>
bool OpenPopup(const Fill& fill = FILL_NOTHING, WithSound hasSound = WITH_SOUND) {
    const Ref<Panel> panel = PrefabManager::Get<Panel>();
    if (!panel) return false;
    fill(*panel);
    UIPopupPanelManager::PlayPopup(panel, hasSound);
    return true;
}
template <class Panel, class Fill = decltype(FILL_NOTHING)>
bool OpenPopupSilently(const Fill& fill = FILL_NOTHING) {
    return OpenPopup<Panel>(fill, SILENTLY);
}
