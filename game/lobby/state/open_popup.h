// What the managers ask of screens: to open filled in, and to show the money.
#pragma once
#include "game/net/protocol/enums.h"
#include "game/ui/framework/prefab_manager.h"
#include "game/ui/framework/ui_popup_panel_manager.h"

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

// The short shop that sells it. Where the scene has none, the player is at least told what is missing.
void OfferGold();
void OfferCash();
void OpenShop(EShopType section);  // the lobby's tab, scrolled to there
void ShowMoney();                  // the lobby's bar shows what the player has now, without counting
