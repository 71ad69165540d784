/*
 * Shows the options, with buttons for the social network and a list of settings. OnWake connects
 * the buttons once, OnEnable listens for answers and language changes, and OnIn brings the
 * contents up to date. The login state decides which social buttons appear, and the account's
 * IsFacebookLike decides both the text of the like button and what it does. Each setting is an
 * item that says whether it is offered and fills itself.
 */
#include "game/lobby/progression/social/panel_option_popup.h"

#include "game/content/client_version.h"
#include "game/kit/money.h"
#include "game/kit/rows.h"
#include "game/lobby/bars/panel_outgame_top.h"
#include "game/lobby/progression/social/like_page.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/services/facebook_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "game/screens/answers.h"
#include "game/screens/prefab_manager.h"
#include "game/screens/screen_assets.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "ui/controls.h"
#include "ui/layer.h"
#include "ui/texts.h"
#include "ui/touch_area.h"

COMPONENT(PanelOptionPopup, UIPopupPanel)

static AccountManager& Account() { return AccountManager::Instance(); }

void PanelOptionPopup::OnWake() {
    Clicked(btnOk).Set(this, [this] { Out(); });
    Clicked(BtnFacebookLogin).Set(this, [] { FacebookManager::Instance().Login(); });
    Clicked(BtnFacebookRefresh).Set(this, [this] { RefreshProfile(); });
    Clicked(BtnFacebookLike).Set(this, [this] {
        // Decided at the moment of the tap, so once the account has its like, the same button
        // simply opens the page.
        if (Account().IsFacebookLike)
            OpenFanPage();
        else
            RequestLikeGift(*this);
    });
    // The picture beside the button is that of the chest named in the configuration. If no image
    // is found, the picture is left as it is.
    const RewardLook chest = LookOf(EItemType::Chest, DataManager::GetRefCommonconfigValueToInt("GiftChestRewardID"));
    if (!chest.image.empty()) ShowImage(textureReward, chest.image, chest.imageKind);
    labelVersion->SetText(NameOf(Account().ServerGroupType) + "( " + ClientVersion::BuildVersionDetailString() + ")." +
                          Account().AVversion() + "." + std::to_string(ClientVersion::ResVersion()));
}

void PanelOptionPopup::OnEnable() {
    Listen(QueltoNetwork::Instance().OnInterlockFacebookAck, &PanelOptionPopup::OnInterlockFacebookAck);
    Listen(QueltoNetwork::Instance().OnFacebookLikeRewardAck, &PanelOptionPopup::ShowLikeText);
    Listen(Texts::OnLanguageChanged, &PanelOptionPopup::ShowSettings);  // number formats depend on it
}

void PanelOptionPopup::OnIn(bool) {
    ShowSocialButtons(FacebookManager::Instance().IsLoggedIn());
    if (uipanelItemList) uipanelItemList->SetAlpha(1);
    ShowSettings();
    // Has to follow ShowSettings, which hides settings that aren't offered; laid out earlier, the
    // grid would leave gaps or overlap.
    if (grid) grid->Reposition();
    Restart("Open", OpenList(grid, uiScrollview, objspringPanel, {0, 166, 0}));
}

void PanelOptionPopup::ShowSettings() {
    for (const Ref<PanelOptionPopupItem>& item : items) {
        // Entries of the list may be empty. Settings that aren't offered are hidden and not
        // filled, so their SetData can't count on being called.
        if (!item) continue;
        Show(item, item->IsOffered());
        if (item->IsOffered()) item->SetData();
    }
}

// -- the social network

void PanelOptionPopup::ShowSocialButtons(bool isLoggedIn) {
    for (const Ref<Object>& part : {FacebookLogin, BtnFacebookLogin}) Show(part, !isLoggedIn);
    for (const Ref<Object>& part : {BtnFacebookLike, BtnFacebookRefresh}) Show(part, isLoggedIn);
    // The text is renewed here as well as after the server's answer, since the like may have been
    // recorded while the popup was closed.
    ShowLikeText();
}

void PanelOptionPopup::ShowLikeText() {
    labelLike->SetTerm(Account().IsFacebookLike ? "GiftboxLikeButton" : "OptionLike");  // OptionLike promises a gift
}

static void RenewNameInTopBar() {
    // The top bar may not exist at this moment; then there is no name to renew.
    if (Ref<PanelOutgameTop> topBar = PrefabManager::Get<PanelOutgameTop>()) topBar->SetName();
}

// AccountManager handles the rest of the answer, for example the new access key.
void PanelOptionPopup::OnInterlockFacebookAck(const CPData_InterlockFacebookAck& data) {
    // A failed login, or one that belongs to another player's id, leaves the login button in
    // place.
    if (data.ErrorCode != EErrorCode::SUCCESS || data.InterlockedPlayerPID != Account().PID()) return;
    ShowSocialButtons(true);
    RenewNameInTopBar();
}

void PanelOptionPopup::RefreshProfile() {
    if (Waiting::HasWait(*this)) return;  // a second tap, which the server would refuse
    QueltoNetwork& network = QueltoNetwork::Instance();
    // Uses the server's time, so changing the device's clock doesn't help. A time exactly equal to
    // the limit still counts as too early.
    if (Account().NextPrivacyInfoUpdateTime() < network.ServerTime()) {
        // AccountManager shows the result.
        AwaitAnswer(network.OnUpdatePrivacyInfoAck, this, [](const auto&) { RenewNameInTopBar(); });
        // The wait above is set up before the request starts, so the answer finds its handler, and
        // a second tap meets the check at the top.
        return FacebookManager::Instance().FacebookDataRefresh();
    }
    // Reached when the profile was refreshed too recently: the player gets a notice and no request
    // is sent.
    UIPopupPanelManager::Instance().SetNoticePopup(Texts::Translate("FacebookProfileInfoRefreshRefuse"),
                                                   NoticeType::None, NoticeButtonType::Ok);
}
