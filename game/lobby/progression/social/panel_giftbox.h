// Gifts of gold between friends: a tab of the lobby, with tabs of its own.
#pragma once
#include <vector>

#include "game/lobby/progression/social/ui_in_box.h"
#include "game/lobby/progression/social/ui_invite_friends.h"
#include "game/lobby/progression/social/ui_send_request.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/controls.h"
#include "ui/label.h"

namespace Quelto::Protocol {
struct CPData_InterlockFacebookAck;
}

class PanelGiftbox : public UIPopupPanel {
public:
    enum class TapType { None, InBox, Send_Request, InviteFriends };
    struct Badge {
        Ref<Object> Obj;
        Maybe<Label> Num;
        FIELDS(Obj, Num)
        void Show(int count);  // 0 hides the badge
    };
    Ref<Widget> textureGiftBox;
    Ref<Object> objGuest, objTabGray, BtnConnectToFacebook;  // objGuest is shown to guests, objTabGray to other players
    std::vector<Ref<TouchArea>> listBoxCollider;             // disabled for guests
    Ref<Object> objTab, BtnInBox, BtnSendRequest, BtnInviteFriends;
    Ref<Toggle> toggleInBox, toggleSendRequest, toggleInviteFriends;
    Badge badgeInBox, badgeSend_Request;
    Ref<UIInBox> uiInBox;
    Ref<UISendRequest> uiSendRequest;
    Ref<UIInviteFriends> uiInviteFriends;
    FIELDS(textureGiftBox, objGuest, objTabGray, BtnConnectToFacebook, listBoxCollider, objTab, BtnInBox,
           BtnSendRequest, BtnInviteFriends, toggleInBox, toggleSendRequest, toggleInviteFriends, badgeInBox,
           badgeSend_Request, uiInBox, uiSendRequest, uiInviteFriends)

    // Runs when another tab is selected. MainManager sets it.
    Callback<> RefreshSendRequestBadge;

    void SelectTap(TapType type);
    void SetFacebookUser();
    void SetInboxBadge();
    void SetSendRequestBadge();
    void SetAllBadge();
    void OnIn(bool isFirstCall) override;
    void OnBackButton() override;

protected:
    void OnWake() override;
    void OnEnable() override;

private:
    void Play(TapType tab);
    void HideTab(TapType tab);
    void OnNotifySocialGiftInfo();
    void OnInterlockFacebookAck(const Quelto::Protocol::CPData_InterlockFacebookAck& data);

    TapType m_tapType = TapType::None;
    bool IsFacebook = false;  // whether the player was logged in to the social network when last checked
};
