// The account's link to the social network, and the player's consents.
#include "game/managers/state/account_manager.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/services/facebook_manager.h"
#include "game/managers/state/chest_manager.h"
#include "game/managers/state/gift_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/screens/answers.h"
#include "game/screens/lobby_screens.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "io/preferences.h"
#include "ui/texts.h"
#include "world/world.h"

// -- the link

void AccountManager::SwitchAccount() {
    if (IsLoggedIn() && FacebookManager::Instance().IsLoggedIn()) QueltoNetwork::Instance().InterlockFacebookReq();
}

void AccountManager::GetFacebookFriendList() {
    if (IsFacebookLogin()) SendFriendList();
}

void AccountManager::SendFriendList(std::function<void()> then) {
    FacebookManager::Instance().GetFriendList({this, [then](bool) {
                                                   FacebookManager& social = FacebookManager::Instance();
                                                   QueltoNetwork::Instance().NotifySocialFriendFacebookInfo(
                                                       social.AppFriendList());
                                                   if (then) then();
                                               }});
}

void AccountManager::OnInterlockFacebookAck(const CPData_InterlockFacebookAck& data) {
    if (data.ErrorCode != EErrorCode::SUCCESS) {
        if (World::Current().SceneName() == "title") return;  // it tries again at the next start
        FacebookManager::Instance().LogOut();                 // otherwise the lobby would show the account as linked
        return UIPopupPanelManager::Instance().SetNoticeError(int(data.ErrorCode));
    }
    if (data.InterlockedPlayerPID != m_PID) return ChangeAccount(data.InterlockedPlayerPID, data.AccessKey);
    if (!data.AccessKey.empty()) Save(m_PID, data.AccessKey);
    FacebookUserNewEquipInit(true);
    FacebookID = data.FacebookUserID;
    // The title screen would close before the reward is seen. The lobby shows it with the other gifts.
    if (World::Current().SceneName() == "title") return SendFriendList();
    SendFriendList([this] {
        m_onLinkGiftListed.Listen(QueltoNetwork::Instance().OnNotifyGiftInfo, this,
                                  &AccountManager::OnInterlockFacebookGift);
        OnInterlockFacebookGift();  // the gift may have arrived before the list of friends
    });
}

// Requests the gift for linking the social network if it is already in the list of gifts.
void AccountManager::OnInterlockFacebookGift() {
    const std::optional<CGiftInfo> gift = GiftManager::Instance().GetGiftInfo(EGiftType::InterlockFacebok);
    if (!gift) return;
    QueltoNetwork& network = QueltoNetwork::Instance();
    m_onLinkGiftListed.End();
    m_onLinkGiftReceived.Listen(network.OnRecvGiftAck, this, &AccountManager::OnInterlockFacebookRecvGiftAck);
    // Without an answer, the server may have given the gift. If not, the next login lists it again, and GiftManager
    // receives it at the next visit to the lobby.
    Waiting::Begin(*this, &network.OnRecvGiftAck, [this] {
        m_onLinkGiftReceived.End();
        GiftManager::Instance().Remove(m_linkGiftID);
    });
    m_linkGiftID = gift->GiftID;
    network.RecvGiftReq(m_linkGiftID);
}

void AccountManager::OnInterlockFacebookRecvGiftAck(EErrorCode code, int64_t giftID) {
    if (giftID != 0 && giftID != m_linkGiftID) return;  // another gift's answer; refusals may contain no ID
    m_onLinkGiftReceived.End();
    if (code != EErrorCode::SUCCESS) return;
    GiftManager::Instance().Remove(m_linkGiftID);
    if (const std::optional<CChestRewardInfo>& reward = ChestManager::Instance().GetChestInfo())
        LobbyScreens::Get().ShowChest(*reward, EChestType::None, {});
}

// -- consents and switches

void AccountManager::OnNotifyPrivacyPolicyInfo(const CPData_NotifyPrivacyPolicyInfo& data) {
    const CPrivacyPolicyInfo& policy = data.PrivacyPolicy;
    m_isEnablePrivacyPolicy = policy.IsEnablePrivacyPolicy;
    m_isCheckPrivacyPolicy = policy.IsCheckPrivacyPolicy;
    m_isEnterTargetedAdEntryPoint = policy.IsEnterTargetedAdEntryPoint;
    m_isUnder16 = policy.IsUnderAge16;
    m_isAllowTargetedAd = policy.IsAllowTargetedAd;
    m_nextPrivacyInfoUpdateTime = policy.NextPrivacyInfoUpdateTime;
    if (m_isOnLoginAck)
        AskForConsent();
    else
        m_mustAskForConsent = true;
}

void AccountManager::AskForConsent() {
    if (Upper(m_countryCode) == "KR" && Preferences::GetInt("Terms") == 0)
        LobbyScreens::Get().AskToAcceptTerms();
    else if (m_isEnablePrivacyPolicy && !m_isCheckPrivacyPolicy)
        LobbyScreens::Get().AskToAcceptPrivacy();
    else
        m_isCheckPrivacyPolicy = true;
}

void AccountManager::OnUpdatePrivacyPolicyAck(const CPData_UpdatePrivacyPolicyAck& data) {
    UIPopupPanelManager::Instance().CloseTouchDefence();
    if (data.Result == EErrorCode::SUCCESS)
        m_isCheckPrivacyPolicy = true;
    else
        UIPopupPanelManager::Instance().SetNoticeError(int(data.Result));
}

void AccountManager::OnUpdatePrivacyInfoAck(const CPData_UpdatePrivacyInfoAck& data) {
    UIPopupPanelManager& screens = UIPopupPanelManager::Instance();
    screens.CloseTouchDefence();
    if (data.Result != EErrorCode::SUCCESS)
        screens.SetNoticeError(int(data.Result));
    else
        screens.SetNoticePopup(Texts::Translate("FacebookProfileInfoRefresh"), Texts::Translate("CommonTitleNotice"),
                               NoticeType::None, NoticeButtonType::Ok);
}

std::optional<bool> AccountManager::Config(EPlayerConfig key) const {
    const auto found = std::ranges::find(m_configInfos, key, &CConfigInfo::ConfigKey);
    return found == m_configInfos.end() ? std::nullopt : std::optional(found->ConfigValue);
}
void AccountManager::ChangeConfig(EPlayerConfig key, bool value) {
    const auto found = std::ranges::find(m_configInfos, key, &CConfigInfo::ConfigKey);
    if (found == m_configInfos.end() || found->ConfigValue == value) return;
    found->ConfigValue = value;
    QueltoNetwork::Instance().UpdateConfig(key, value);
}
void AccountManager::OnNotifyConfigInfo(const CPData_NotifyConfigInfo& data) { m_configInfos = data.Configs; }
