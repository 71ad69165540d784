/*
 * Asks for a sale of gold or cash, and shows a notice with an Ok button when the answer is false.
 */
#include "game/ui/framework/lobby_screens.h"

#include "game/ui/framework/ui_popup_panel_manager.h"

constinit LobbyScreens LobbyScreens::s_nobody;
// Constant initialization sets this pointer before dynamic initializers run, so it cannot
// overwrite one that has already put itself here.
constinit LobbyScreens* LobbyScreens::s_answering = &s_nobody;  // those who answer say so before the program begins

void LobbyScreens::OfferGold() {
    if (!SellGold()) UIPopupPanelManager::Instance().SetNoticePopup(NoticeType::NO_Gold, NoticeButtonType::Ok);
}

void LobbyScreens::OfferCash() {
    if (!SellCash()) UIPopupPanelManager::Instance().SetNoticePopup(NoticeType::NO_Cash, NoticeButtonType::Ok);
}
