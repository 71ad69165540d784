/*
 * Runs the gift box: guests see a login part, and logged-in players see three tabs with badges.
 * IsFacebook decides between the two, and m_tapType holds the open tab. Clicks and the login lead
 * to SelectTap, which hides the old tab and plays the new one. Network events refresh the badges
 * and, where the inbox is open, may play it again. IsFacebook has to be set before SetFacebookUser
 * or SelectTap is called, since both read it.
 */
#include "game/lobby/progression/social/panel_giftbox.h"

#include "game/lobby/bars/panel_outgame_top.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/services/facebook_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/friend_manager.h"
#include "game/managers/state/gift_box_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/screens/prefab_manager.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "ui/touch_area.h"
#include "world/world.h"

COMPONENT(PanelGiftbox, UIPopupPanel)

// -- opening

void PanelGiftbox::OnWake() {
    Clicked(BtnConnectToFacebook).Set(this, [] { FacebookManager::Instance().Login(); });
    Clicked(BtnInBox).Set(this, [this] { SelectTap(TapType::InBox); });
    Clicked(BtnSendRequest).Set(this, [this] { SelectTap(TapType::Send_Request); });
    Clicked(BtnInviteFriends).Set(this, [this] { SelectTap(TapType::InviteFriends); });
}

void PanelGiftbox::OnEnable() {
    QueltoNetwork& network = QueltoNetwork::Instance();
    Listen(network.OnInterlockFacebookAck, &PanelGiftbox::OnInterlockFacebookAck);
    // The number of friends who can receive a gift changes with the friend list and with each gift
    // sent, so both events recount it.
    Listen(network.OnNotifySocialFriendInfo, &PanelGiftbox::SetSendRequestBadge);
    Listen(network.OnNotifySocialGiftInfo, &PanelGiftbox::OnNotifySocialGiftInfo);
    Listen(network.OnSendSocialGiftAck, &PanelGiftbox::SetSendRequestBadge);
    Listen(network.OnRecvAndSendSocialGiftAck, &PanelGiftbox::SetAllBadge);
}

void PanelGiftbox::OnIn(bool) {
    for (const TapType tab : {TapType::InBox, TapType::Send_Request, TapType::InviteFriends}) HideTab(tab);
    // SelectTap ignores the tab that is already selected. Without this reset, reopening the panel
    // after the inbox was last shown would leave the inbox hidden.
    m_tapType = TapType::None;
    IsFacebook = FacebookManager::Instance().IsLoggedIn();
    SetFacebookUser();
    SelectTap(TapType::InBox);
    // Lets the button of the empty inbox switch to the tab for sending gifts. The parts may be
    // missing from the screen, hence the checks.
    if (uiInBox && uiInBox->EmptyGiftInBox)
        uiInBox->EmptyGiftInBox->SendRequestCallBack = {this, [this] { SelectTap(TapType::Send_Request); }};
}

void PanelGiftbox::OnBackButton() { UIPopupPanelManager::Instance().AskToQuit(); }

// -- tabs

void PanelGiftbox::SelectTap(TapType type) {
    // Guests can't select a tab, so m_tapType stays None until the login succeeds.
    if (type == m_tapType || !IsFacebook) return;
    // The new tab is stored before anything else runs, so the calls below already see it. After
    // opening, the previous tab is None, which HideTab ignores.
    const TapType previousTab = std::exchange(m_tapType, type);
    if (toggleInBox) toggleInBox->SetOn(type == TapType::InBox);
    if (toggleSendRequest) toggleSendRequest->SetOn(type == TapType::Send_Request);
    if (toggleInviteFriends) toggleInviteFriends->SetOn(type == TapType::InviteFriends);
    SetSendRequestBadge();  // by now, more friends may be able to receive a gift
    RefreshSendRequestBadge();
    HideTab(previousTab);
    Play(type);
}

void PanelGiftbox::Play(TapType tab) {
    if (tab == TapType::InBox && uiInBox) uiInBox->Play();
    if (tab == TapType::Send_Request && uiSendRequest) uiSendRequest->Play();
    if (tab == TapType::InviteFriends && uiInviteFriends) uiInviteFriends->Play();
}
void PanelGiftbox::HideTab(TapType tab) {
    if (tab == TapType::InBox && uiInBox) uiInBox->Out();
    if (tab == TapType::Send_Request && uiSendRequest) uiSendRequest->Out();
    if (tab == TapType::InviteFriends && uiInviteFriends) uiInviteFriends->Out();
}

// -- login

void PanelGiftbox::SetFacebookUser() {
    Show(objTab, IsFacebook);
    Show(objTabGray, IsFacebook);
    Show(objGuest, !IsFacebook);
    Show(uiInBox, IsFacebook);
    for (const Ref<TouchArea>& area : listBoxCollider)
        if (area) area->SetEnabled(IsFacebook);
    SetInboxBadge();
    SetSendRequestBadge();
}

// AccountManager handles the rest of the answer, for example the new access key.
void PanelGiftbox::OnInterlockFacebookAck(const CPData_InterlockFacebookAck& data) {
    // An answer that names another player's id must not unlock the tabs for this one.
    if (data.ErrorCode != EErrorCode::SUCCESS || data.InterlockedPlayerPID != AccountManager::Instance().PID()) return;
    IsFacebook = true;
    SetFacebookUser();
    // A guest's m_tapType is still None, so this opens the inbox. If the inbox is already open,
    // nothing happens.
    SelectTap(TapType::InBox);
    if (Ref<PanelOutgameTop> topBar = PrefabManager::Get<PanelOutgameTop>()) topBar->SetName();
}

// -- badges

void PanelGiftbox::Badge::Show(int count) {
    ::Show(Obj, count > 0);
    Num->SetText(std::to_string(count));
}

// Guests get a count of 0, which hides the badge whatever the manager still holds.
void PanelGiftbox::SetInboxBadge() { badgeInBox.Show(IsFacebook ? GiftBoxManager::Instance().InBoxCount() : 0); }

void PanelGiftbox::SetSendRequestBadge() {
    badgeSend_Request.Show(IsFacebook ? int(FriendManager::Instance().GiftableFriends().size()) : 0);
}

void PanelGiftbox::SetAllBadge() {
    SetInboxBadge();
    SetSendRequestBadge();
    // The open inbox is played again only when it has become empty. Going from 3 gifts to 2
    // changes just the badge; going from 1 to 0 also plays the tab.
    if (m_tapType == TapType::InBox && GiftBoxManager::Instance().InBoxCount() == 0) Play(m_tapType);
}

void PanelGiftbox::OnNotifySocialGiftInfo() {
    SetInboxBadge();
    // Unlike in SetAllBadge, the count doesn't matter here: news about gifts plays the open inbox
    // again even if some remain.
    if (m_tapType == TapType::InBox) Play(m_tapType);
}
